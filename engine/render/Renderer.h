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
        float Distance;
        int32_t Kind, Id;
        Drawable *What;
    };
    /// What a camera sees, as planes that look inwards: left, right, bottom, top, near and far.
    using View = std::array<Vector4, 6>;

    void DrawFrame();
    /// None is the screen itself.
    void DrawView(Camera *aCamera);
    /// Fills the camera's target. A transparent background leaves what it has from earlier cameras of the frame.
    void Clear(const Color &aBackground);
    void DrawSeen();
    void Gather(const Camera *aCamera, const Matrix &aToView);

    const Surface &mSurface;
    Engine::Painter mPainter;
    Ref<RenderTexture> mTarget;               // the camera's
    std::vector<Ref<RenderTexture>> mCleared; // in this frame; none is the surface
    std::vector<Seen> mSeen;
    Audience mAudience;
    std::vector<const SceneObject *> mHearing; // objects in the camera's view that want to know that
};
}
