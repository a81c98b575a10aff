#pragma once

#include "engine/render/Lighting.h"

namespace Engine
{
class Drawable;
class Painter;

/// How far the sun's light gets: what it meets first, drawn from its side, around what a camera sees.
class ShadowMap
{
public:
    ShadowMap() = default;
    ~ShadowMap();
    ShadowMap(const ShadowMap &) = delete;

    /// Leaves another target and view than before.
    ShadowPlace Draw(Painter &aPainter, const Camera &aCamera, const Light &aSun);

private:
    void Target();

    uint32_t mTexture = 0, mFrame = 0;
    std::vector<Drawable *> mFound;
};
}
