#pragma once

#include "engine/render/Audience.h"
#include "engine/render/Painter.h"
#include "engine/render/RenderPass.h"
#include "engine/render/Surface.h"

namespace Engine
{
class Camera;
class Drawable;
class RenderTexture;

/// Draws what the active cameras see on the surface, every frame as long as it lives; and then what lies over all
/// cameras.
class Renderer
{
public:
    explicit Renderer(const Surface &aSurface);
    ~Renderer();

    /// Asked for each camera in every frame: they add the passes that they want.
    static Delegate<void(Camera &, RenderPasses &)> Features;

    // For passes.
    Engine::Painter &Painter() { return mPainter; }
    /// What is drawn from now on goes there; none is the camera's own target.
    void SetTarget(RenderTexture *aTarget);

private:
    struct Seen
    {
        uint64_t Rank;
        int32_t Group; // of solid things: by kind, then from near to far
        float Distance;
        int32_t Kind, Id;
        Drawable *What;
    };

    void DrawFrame();
    /// None is the screen itself.
    void DrawView(Camera *aCamera);
    /// Draws on the camera's target as if on a new one, colours aside.
    void Begin();
    /// Fills the camera's target. A transparent background leaves what it has from earlier cameras of the frame.
    void Clear(const Color &aBackground);
    void DrawSeen(std::span<const Seen> aSeen);
    void Gather(const Camera *aCamera, const Matrix &aToView);

    const Surface &mSurface;
    Engine::Painter mPainter;
    Ref<RenderTexture> mTarget;               // the camera's
    std::vector<Ref<RenderTexture>> mCleared; // in this frame; none is the surface
    Engine::Painter::Layers mLayers;          // of the camera's target, while something else is drawn on
    bool mIsElsewhere = false;
    std::vector<Seen> mSeen; // in the order in which they are drawn
    std::vector<Drawable *> mFound;
    Audience mAudience;
    std::vector<const SceneObject *> mHearing; // objects in the camera's view that want to know that
};
}
