/*
 * Blends the offsets of a skewed image's four corners between two sets as the tween runs. The sets
 * list the upper corners first, while the image numbers its vertices from the lower left, so reads
 * and writes go through the same table. Without a `SkewImage` found on creation, writes do nothing
 * and reads give zeros.
 */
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
/// The numbers that the image's corners have.
constexpr int32_t CORNERS[] = {1, 2, 0, 3};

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
    for (size_t i = 0; mSkewImage && i < 4; ++i) offsets[i] = mSkewImage->GetOffsetVector(CORNERS[i]);
    return offsets;
}

void TweenSkewImage::SetValue(const Offsets &aValue)
{
    for (size_t i = 0; mSkewImage && i < 4; ++i) mSkewImage->SetOffsetVector(CORNERS[i], CornerOf(aValue, i));
}

void TweenSkewImage::OnFactor(float aFactor, bool)
{
    // Both ends are weighed anew in each call, so no error adds up: from 2 to 10, a factor of 0.25
    // gives 1.5 + 2.5 = 4.
    for (size_t i = 0; mSkewImage && i < 4; ++i)
        mSkewImage->SetOffsetVector(CORNERS[i], CornerOf(from, i) * (1 - aFactor) + CornerOf(to, i) * aFactor);
}
}
