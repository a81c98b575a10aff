/*
 * Draws a texture, or the part of it that `mUvRect` names, as one rectangle in the graphic's
 * colour.
 */
#include "engine/ui/RawImage.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto rawImage = Describe<RawImage, Graphic>("Engine.RawImage")
                                 .Property<&RawImage::Texture, &RawImage::SetTexture>()
                                 .Property<&RawImage::UvRect, &RawImage::SetUvRect>()
                                 .Members<&RawImage::SetNativeSize>();

void RawImage::SetUvRect(const Engine::Rect &aRect)
{
    mUvRect = aRect;
    MarkMesh();
}

void RawImage::SetNativeSize()
{
    // Without a texture the size stays as it is. With 256 by 128 pixels and a `mUvRect` size of
    // 0.5 by 1, it becomes 128 by 128.
    if (const Engine::Texture *texture = mTexture.Get())
        Rect().SetSize(Vector2(texture->Width(), texture->Height()) * mUvRect.Size);
}

void RawImage::Fill(UIMesh &aMesh)
{
    const Engine::Rect &area = Rect().Rect();
    aMesh.AddRect(area.Position, area.Max(), mUvRect.Position, mUvRect.Max(), ToPixel(Color()));
}
}
