#pragma once

#include "engine/core/Delegate.h"

#include <memory>
#include <vector>

namespace Engine
{
class Camera;
class Renderer;

/// Work of its own in the middle of what a camera draws: a blur behind a window, say.
class RenderPass
{
public:
    /// Lower numbers come first, equal ones in the order in which they were given. These lie next to what a camera
    /// draws: solid things, then the sky, then all others. Later ones work on the finished picture, such as a glow, and
    /// are left out for cameras without `PostProcessing`.
    static constexpr int32_t BEFORE_SOLID = 250, AFTER_SOLID = 300, AFTER_SKY = 400, BEFORE_TRANSPARENT = 450,
                             AFTER_TRANSPARENT = 500;

    explicit RenderPass(int32_t aMoment) : Moment(aMoment) {}
    virtual ~RenderPass() = default;

    const int32_t Moment;

    /// What it sets as the target stays that until another one is set, or the camera is done.
    virtual void Draw(Renderer &aRenderer, Camera &aCamera) = 0;
    /// The camera has drawn all, and all passes are done: gives back what it or another one has taken.
    virtual void Clean(Renderer &, Camera &) {}
};

using RenderPasses = std::vector<std::shared_ptr<RenderPass>>;
}
