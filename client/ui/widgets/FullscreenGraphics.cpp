/*
 * Places a picture behind a page, either stretched over its parent or at the canvas's width in its
 * texture's shape.
 */
#include "client/ui/widgets/FullscreenGraphics.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/ui/Image.h"

using namespace Engine;

static const auto description = Describe<FullscreenGraphics, Component>("FullscreenGraphics")
                                    .Members<&FullscreenGraphics::fixedAnchor, &FullscreenGraphics::Fix>();

void FullscreenGraphics::Fix(const Vector2 &aOffset, const Vector2 &aDelta, float aCanvasWidth)
{
    auto *rect = dynamic_cast<RectTransform *>(&Transform());
    if (!rect)
    {
        Quillmark::Framework::Log::Warn("invalid/ineffective script");
        return SetEnabled(false);
    }
    rect->SetPivot({0.5f, 0.5f});
    rect->SetAnchoredPosition(-aOffset);
    rect->SetAnchorMin(fixedAnchor ? Vector2(0.5f) : Vector2(0));
    rect->SetAnchorMax(fixedAnchor ? Vector2(0.5f) : Vector2(1));
    // With the anchors at the parent's corners, the size delta is the difference from the parent's
    // size, so a negative one shrinks it.
    if (!fixedAnchor) return rect->SetSizeDelta(-aDelta);

    Vector2 size = rect->SizeDelta();
    const auto *image = Owner().Get<Image>();
    const Texture *texture = image && image->Sprite() ? image->Sprite()->Texture.Get() : nullptr;
    if (texture) size = {texture->Width(), texture->Height()};
    // A texture of 1000 by 500 on a canvas 2000 wide becomes 2000 by 1000. A width of 0 is left
    // out, as it would be divided by.
    if (size.x > 0) rect->SetSizeDelta(size * (aCanvasWidth / size.x));
}
