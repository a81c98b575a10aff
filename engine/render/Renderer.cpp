#include "engine/render/Renderer.h"

#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Frame.h"

#include <GLES3/gl3.h>
#include <algorithm>
#include <tuple>

namespace Engine
{
namespace
{
void Clear(const Color &aColor)
{
    glClearColor(aColor.r, aColor.g, aColor.b, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

Pixel ToPixel(const Color &aColor)
{
    return Pixel(glm::clamp(Vector4(aColor.r, aColor.g, aColor.b, aColor.a), 0.0f, 1.0f) * 255.0f + 0.5f);
}
}

Renderer::Renderer(const Surface &aSurface) : mSurface(aSurface)
{
    Frame::On(EPhase::DRAW, Bind(this, &Renderer::DrawFrame));
}

Renderer::~Renderer() { Frame::Off(EPhase::DRAW, Bind(this, &Renderer::DrawFrame)); }

void Renderer::DrawFrame()
{
    glViewport(0, 0, mSurface.Width(), mSurface.Height());
    Clear({0, 0, 0});
    mDrawCalls = 0;
    const std::vector<Camera *> cameras = Camera::Active(); // hooks may end some
    for (Camera *camera : cameras)
    {
        if (camera->IsActive()) camera->Owner().Tell<&Component::OnCull>();
        if (camera->IsActive()) DrawView(*camera);
    }
    mAudience.TellOfView();
}

void Renderer::DrawView(Camera &aCamera)
{
    Gather(aCamera);
    if (!mHearing.empty() && mAudience.TellOfDrawing(mHearing, aCamera)) Gather(aCamera); // as the hooks left things
    if (aCamera.Background.a > 0) Clear(aCamera.Background);

    // Of those that are equally far, equal textures come together: fewer draw calls.
    const auto before = [](const Seen &aLeft, const Seen &aRight)
    {
        const auto key = [](const Seen &aSprite)
        {
            return std::tuple(aSprite.Source->Order, -aSprite.Distance, aSprite.Picture->InstanceId(),
                              aSprite.Source->InstanceId());
        };
        return key(aLeft) < key(aRight);
    };
    if (!std::is_sorted(mSprites.begin(), mSprites.end(), before)) std::sort(mSprites.begin(), mSprites.end(), before);

    for (const Seen &sprite : mSprites)
    {
        const Vector2 &middle = sprite.Middle;
        const Pixel color = ToPixel(sprite.Source->Color);
        const Vector2 whole(sprite.Picture->Width(), sprite.Picture->Height());
        const Vector2 begin = sprite.Image->Rect.Position / whole, end = begin + sprite.Image->Rect.Size / whole;
        const auto [left, right] = sprite.Source->FlipX ? std::pair(end.x, begin.x) : std::pair(begin.x, end.x);
        const auto [bottom, top] = sprite.Source->FlipY ? std::pair(end.y, begin.y) : std::pair(begin.y, end.y);
        mQuads.Add(*sprite.Picture,
                   {{{middle - sprite.Right - sprite.Up, {left, bottom}, color},
                     {middle + sprite.Right - sprite.Up, {right, bottom}, color},
                     {middle - sprite.Right + sprite.Up, {left, top}, color},
                     {middle + sprite.Right + sprite.Up, {right, top}, color}}},
                   sprite.NeedsMipmaps);
    }
    mDrawCalls += mQuads.Draw();
}

bool Renderer::Sees(const Camera &aCamera, const Matrix &aView, const Drawable &aDrawable)
{
    const SceneObject &owner = aDrawable.Owner();
    if (!(aCamera.Layers >> owner.Layer() & 1)) return false;

    // Written so that a place which is no number is never seen: it could not be sorted.
    const auto [middle, reach] = aDrawable.Bounds().Through(aView);
    const bool sees = std::abs(middle.x) < 1 + reach.x && std::abs(middle.y) < 1 + reach.y && middle.z + reach.z >= 0;
    if (sees && owner.HearsCameras()) mHearing.push_back(&owner);
    return sees;
}

void Renderer::Gather(const Camera &aCamera)
{
    const Vector2 surface(mSurface.Width(), mSurface.Height());
    const Matrix view = aCamera.ToView(surface.x / surface.y);
    const auto needsMipmaps = [&](const Vector2 &aHalf, float aPixels)
    { return glm::length(aHalf * surface) < aPixels * 0.7f; };
    const glm::mat3 turn(view);
    mSprites.clear();
    mHearing.clear();
    for (const SpriteRenderer *source : SpriteRenderer::Active())
    {
        const Sprite *sprite = source->Sprite.Get();
        Texture *texture = sprite ? sprite->Texture.Get() : nullptr;
        if (!texture || !Sees(aCamera, view, *source)) continue;

        const Matrix &place = source->Transform().ToWorld();
        const Vector2 half = sprite->Size() * 0.5f, middle = source->Middle(*sprite);
        const Vector2 right = turn * Vector3(place[0]), up = turn * Vector3(place[1]);
        const Vector3 pivot = view * place[3];
        mSprites.push_back(
            {source, sprite, texture, pivot.z, Vector2(pivot) + right * middle.x + up * middle.y, right * half.x,
             up * half.y,
             needsMipmaps(right * half.x, sprite->Rect.Size.x) || needsMipmaps(up * half.y, sprite->Rect.Size.y)});
    }
}
}
