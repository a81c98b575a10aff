#pragma once

#include "engine/render/QuadBatch.h"
#include "engine/render/Surface.h"

namespace Engine
{
class Camera;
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
    struct Sprite
    {
        const SpriteRenderer *Source;
        Texture *Picture;
        // As the camera sees it: its middle, and from there to its right and upper edge.
        Vector3 Middle;
        Vector2 Right, Up;
        bool NeedsMipmaps;
    };

    void DrawFrame();
    void DrawView(const Camera &aCamera);
    void Gather(const Camera &aCamera);

    const Surface &mSurface;
    QuadBatch mQuads;
    std::vector<Sprite> mSprites;
    int32_t mDrawCalls = 0;
};
}
