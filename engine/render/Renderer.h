#pragma once

#include "engine/render/Audience.h"
#include "engine/render/QuadBatch.h"
#include "engine/render/Surface.h"

namespace Engine
{
class Drawable;
class Sprite;
class SpriteRenderer;

/// Draws what the active cameras see on the surface, every frame as long as it lives.
class Renderer
{
public:
    explicit Renderer(const Surface &aSurface);
    ~Renderer();

    /// Of the last frame.
    int32_t DrawCalls() const { return mDrawCalls; }

private:
    /// A sprite that a camera sees.
    struct Seen
    {
        const SpriteRenderer *Source;
        const Sprite *Image;
        Texture *Picture;
        float Distance;
        // As the camera sees it: its middle, and from there to its right and upper edge.
        Vector2 Middle;
        Vector2 Right, Up;
        bool NeedsMipmaps;
    };

    void DrawFrame();
    void DrawView(Camera &aCamera);
    void Gather(const Camera &aCamera);
    /// Whether some of it is in the camera's view, to which the matrix leads.
    bool Sees(const Camera &aCamera, const Matrix &aView, const Drawable &aDrawable);

    const Surface &mSurface;
    QuadBatch mQuads;
    std::vector<Seen> mSprites;
    Audience mAudience;
    std::vector<const SceneObject *> mHearing; // objects in the camera's view that want to know that
    int32_t mDrawCalls = 0;
};
}
