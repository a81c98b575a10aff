#pragma once

#include "engine/core/Object.h"

#include <vector>

namespace Engine
{
/// All objects that live, for the call in hand.
std::vector<Object *> AllObjects();
}
