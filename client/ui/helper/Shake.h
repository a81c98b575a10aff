#pragma once

#include "engine/scene/Transform.h"

namespace Quillmark::UI
{
/// Shakes things on pages.
class Shake
{
public:
    /// Puts a rect to chance places around its anchors, at most that far off, a new one every so many milliseconds;
    /// after so many seconds it stays at (0, 0). It may end meanwhile.
    static void PlayShake(Engine::Transform *aTransform, float aStrengthX, float aStrengthY, float aSeconds,
                          float aInterval);
};
}
