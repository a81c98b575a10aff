#pragma once

#include "engine/render/Picture.h"

#include <string>

/// Fails unless the picture looks like the stored one, a PNG of the repository such as "docs/sample.png". Then it says
/// where both can be looked at, and how to store the new one.
void ExpectStored(const Engine::Picture &aDrawn, const std::string &aStored);
