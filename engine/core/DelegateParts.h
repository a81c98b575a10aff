#pragma once

#include "engine/core/AnyDelegate.h"

namespace Engine
{
/// Each function of a delegate by itself.
std::vector<AnyDelegate> PartsOf(const AnyDelegate &aDelegate);
/// One delegate of all that can still be called, at once: each `Add` copies what is there.
AnyDelegate Join(const std::vector<AnyDelegate> &aParts);
}
