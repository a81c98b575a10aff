#include "client/ui/widgets/TweenSkewImage.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description =
    Describe<TweenSkewImage, UITweener>("Quillmark.UI.TweenSkewImage")
        .Members<&TweenSkewImage::from, &TweenSkewImage::to, &TweenSkewImage::SetStartToCurrentValue,
                 &TweenSkewImage::SetEndToCurrentValue>()
        .Method<&TweenSkewImage::ShowStart>("SetCurrentValueToStart")
        .Method<&TweenSkewImage::ShowEnd>("SetCurrentValueToEnd")
        .Derived<&TweenSkewImage::value, &TweenSkewImage::SetValue>();

namespace
{
constexpr Vector3 SkewImage::*CORNERS[] = {&SkewImage::OffsetLeftTop, &SkewImage::OffsetRightTop,
                                           &SkewImage::OffsetLeftButtom, &SkewImage::OffsetRightButtom};

/// Templates and scripts may tell too few.
Vector3 CornerOf(const TweenSkewImage::Offsets &aOffsets, size_t aCorner)
{
    return aCorner < aOffsets.size() ? aOffsets[aCorner] : Vector3(0);
}
}

void TweenSkewImage::OnCreate()
{
    UITweener::OnCreate();
    mSkewImage = Owner().Get<SkewImage>();
}

TweenSkewImage::Offsets TweenSkewImage::value() const
{
    Offsets offsets(4);
    for (size_t i = 0; mSkewImage && i < 4; ++i) offsets[i] = (*mSkewImage).*CORNERS[i];
    return offsets;
}

void TweenSkewImage::SetValue(const Offsets &aValue)
{
    for (size_t i = 0; mSkewImage && i < 4; ++i) (*mSkewImage).*CORNERS[i] = CornerOf(aValue, i);
}

void TweenSkewImage::OnFactor(float aFactor, bool)
{
    if (!mSkewImage) return;
    bool isChange = false;
    for (size_t i = 0; i < 4; ++i)
    {
        const Vector3 wanted = CornerOf(from, i) * (1 - aFactor) + CornerOf(to, i) * aFactor;
        Vector3 &offset = (*mSkewImage).*CORNERS[i];
        const Vector3 way = wanted - offset;
        constexpr float UNSEEN = 1e-10f;
        if (glm::dot(way, way) < UNSEEN) continue;
        offset = wanted;
        isChange = true;
    }
    if (isChange) mSkewImage->MarkMesh();
}
}
