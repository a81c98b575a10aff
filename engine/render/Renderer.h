#pragma once

#include "engine/render/Audience.h"
#include "engine/render/Camera.h"
#include "engine/render/Painter.h"
#include "engine/render/RenderPass.h"
#include "engine/render/ShadowMap.h"
#include "engine/render/Surface.h"

namespace Engine
{
class Drawable;

/// Draws what the active cameras see on the surface, every frame as long as it lives; and then what lies over all
/// cameras.
class Renderer
{
public:
    explicit Renderer(const Surface &aSurface);
    ~Renderer();
    /// The one that lives, or none.
    static Renderer *Current();

    /// Before a camera chooses what it draws, in every frame.
    static Delegate<void(Camera &)> Begins;
    /// Asked for each camera in every frame: they add the passes that they want. The camera knows what it draws on.
    static Delegate<void(Camera &, RenderPasses &)> Features;

    /// Cameras see it in this frame, though its object is in no scene.
    static void Show(Drawable &aThing);

    /// Draws what a camera sees on a texture, also in the middle of what another one draws.
    void DrawOnce(Camera &aCamera, RenderTexture &aTarget);

    // For passes, and for whoever draws on textures at any other time.
    Engine::Painter &Painter() { return mPainter; }
    /// What is drawn from now on goes there; none is the camera's own target.
    void SetTarget(RenderTexture *aTarget);
    /// Fills all of a target; none is the camera's own. Nothing covers anything there any more.
    void Clear(RenderTexture *aTarget, const Color &aColor);
    /// Puts a picture over all of a target, in place of what is there, as a material draws it; no target is the
    /// camera's own. With `Paint::ALL_PASSES` those of the shader follow each other.
    void Fill(RenderTexture *aTarget, Texture *aPicture, Material *aMaterial, uint8_t aPass);
    /// On several textures at once, the outputs of the shader in their order. They are equally large.
    void Fill(std::span<const Ref<RenderTexture>> aTargets, Texture *aPicture, Material *aMaterial, uint8_t aPass);
    /// Takes over what the camera has drawn so far, in the texture's size; also what a pass has it draw elsewhere now.
    void CopyTo(RenderTexture &aTexture);

private:
    /// What the camera sees, ordered as it is drawn.
    struct Seen
    {
        uint64_t Rank;
        int32_t Group; // of solid things: by kind, then from near to far
        float Distance;
        int32_t Kind, Id;
        Drawable *What;

        auto operator<=>(const Seen &) const = default;
    };
    /// What goes on while one camera draws.
    struct Work
    {
        Ref<Camera> Eye;           // none is the screen itself
        Ref<RenderTexture> Own;    // target of the camera; none is the surface
        Ref<RenderTexture> Target; // that is drawn on
        std::vector<std::pair<Ref<RenderTexture>, Engine::Painter::Layers>> Layers; // of all that was drawn on
        std::vector<Renderer::Seen> Seen;         // in the order in which they are drawn
        std::vector<const SceneObject *> Hearing; // objects in the camera's view that want to know that
    };

    void DrawFrame();
    void DrawAll();
    void DrawCamera(Camera &aCamera);
    /// No hook has ended the camera that is about to draw, or switched it off.
    bool IsStillWanted() const;
    void DrawView(Camera *aCamera);
    /// Has the painter see as the camera does.
    void Look();
    /// Goes on with what is drawn on.
    void Aim();
    /// Draws on the camera's target as if on a new one, colours aside; or goes on there.
    void Begin(bool aAnew);
    /// Fills the camera's target. A transparent background leaves what it has from earlier cameras of the frame.
    /// Whether the background is seen.
    bool ClearFor(const Color &aBackground, bool aClears);
    void DrawSeen(std::span<const Seen> aSeen);
    void DrawSky(const Camera &aCamera);
    void Gather(const Matrix &aToView);
    Engine::Painter::Layers &LayersOf(const Ref<RenderTexture> &aTarget);

    const Surface &mSurface;
    Engine::Painter mPainter;
    ShadowMap mShadows;
    Work mWork;
    std::vector<Ref<RenderTexture>> mCleared;        // in this frame; none is the surface
    std::vector<std::pair<Camera *, bool>> mDrawing; // each amid the one before, and whether it was active
    std::vector<Drawable *> mFound;
    Audience mAudience;
    uint32_t mSeveral = 0; // OpenGL's number of what stands for several textures
};
}
