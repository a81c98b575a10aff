#pragma once

#include "engine/text/TextLayout.h"
#include "engine/ui/Layout.h"

namespace Engine
{
struct Padding
{
    int32_t Left = 0, Right = 0, Top = 0, Bottom = 0;

    bool operator==(const Padding &) const = default;
};
template <>
inline constexpr bool IS_VALUE<Padding> = true;

/// The base of components that place their object's children. Switched off objects are left out, and so are those with
/// a `LayoutElement` that says so.
class LayoutGroup : public UIPart
{
public:
    const Engine::Padding &Padding() const { return mPadding; }
    void SetPadding(const Engine::Padding &aPadding) { Change(mPadding, aPadding); }
    /// Where children are that don't fill their room.
    ETextAnchor Alignment() const { return mAlignment; }
    void SetAlignment(ETextAnchor aAlignment) { Change(mAlignment, aAlignment); }

    void Measure(int32_t aAxis) override;
    Wish Wants(int32_t aAxis) const override { return mWishes[aAxis]; }
    bool IsArranging() const override { return true; }

    void OnResized() override { MarkLayout(); }
    void OnChildrenChanged() override { MarkLayout(); }
    void OnChildChanged() override { MarkLayout(); }
    void OnAnimated() override { MarkLayout(); }

protected:
    /// Those that are placed, in order; since the last `Measure`. To be gone through by number: what hooks of a resized
    /// child do may bring about another one.
    const std::vector<RectTransform *> &Children() const { return mChildren; }
    void SetWish(int32_t aAxis, const Wish &aWish) { mWishes[aAxis] = aWish; }

    /// From the left or from the top.
    float PaddingBefore(int32_t aAxis) const { return float(aAxis == 0 ? mPadding.Left : mPadding.Top); }
    float PaddingOf(int32_t aAxis) const;
    float Room(int32_t aAxis) const { return Rect().Size()[aAxis] - PaddingOf(aAxis); }
    /// Where something of that size begins, counted as `Place` does.
    float StartOf(int32_t aAxis, float aSize) const;
    float AlignmentAlong(int32_t aAxis) const;
    /// So far from the left or from the top; with that size, or its own if that is below 0.
    static void Place(RectTransform &aChild, int32_t aAxis, float aFrom, float aSize = -1);

private:
    Engine::Padding mPadding;
    ETextAnchor mAlignment = ETextAnchor::UPPER_LEFT;
    std::vector<RectTransform *> mChildren; // from `Measure` to `Arrange`
    Wish mWishes[2];
};
}
