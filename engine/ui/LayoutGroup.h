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

    template <class T>
    void Change(T &aField, const std::type_identity_t<T> &aValue)
    {
        if (Store(aField, aValue)) MarkLayout();
    }

private:
    Engine::Padding mPadding;
    ETextAnchor mAlignment = ETextAnchor::UPPER_LEFT;
    std::vector<RectTransform *> mChildren; // from `Measure` to `Arrange`
    Wish mWishes[2];
};

/// Places children one after the other.
class LineGroup : public LayoutGroup
{
public:
    float Spacing() const { return mSpacing; }
    void SetSpacing(float aSpacing) { Change(mSpacing, aSpacing); }
    /// Gives children the size that they wish; otherwise they keep their own.
    bool ControlsWidth() const { return mControls[0]; }
    void SetControlsWidth(bool aControls) { Change(mControls[0], aControls); }
    bool ControlsHeight() const { return mControls[1]; }
    void SetControlsHeight(bool aControls) { Change(mControls[1], aControls); }
    /// Shares out what room is left, also to children that don't ask for it.
    bool ExpandsWidth() const { return mExpands[0]; }
    void SetExpandsWidth(bool aExpands) { Change(mExpands[0], aExpands); }
    bool ExpandsHeight() const { return mExpands[1]; }
    void SetExpandsHeight(bool aExpands) { Change(mExpands[1], aExpands); }

    void Measure(int32_t aAxis) override;
    void Arrange(int32_t aAxis) override;

protected:
    explicit LineGroup(int32_t aAxis) : mAxis(aAxis) {}

private:
    Wish NeedOf(const RectTransform &aChild, int32_t aAxis) const;

    const int32_t mAxis;
    float mSpacing = 0;
    bool mControls[2] = {false, false}, mExpands[2] = {false, false};
};

class HorizontalGroup : public LineGroup
{
public:
    HorizontalGroup() : LineGroup(0) {}
};

class VerticalGroup : public LineGroup
{
public:
    VerticalGroup() : LineGroup(1) {}
};

/// Places children in cells of one size, row after row.
class GridGroup : public LayoutGroup
{
public:
    enum class EConstraint : int32_t
    {
        FLEXIBLE, // as many columns as there is room for
        COLUMNS,
        ROWS, // column after column
    };

    const Vector2 &CellSize() const { return mCellSize; }
    void SetCellSize(const Vector2 &aSize) { Change(mCellSize, aSize); }
    const Vector2 &Spacing() const { return mSpacing; }
    void SetSpacing(const Vector2 &aSpacing) { Change(mSpacing, aSpacing); }
    EConstraint Constraint() const { return mConstraint; }
    void SetConstraint(EConstraint aConstraint) { Change(mConstraint, aConstraint); }
    /// Of columns or rows.
    int32_t Count() const { return mCount; }
    void SetCount(int32_t aCount) { Change(mCount, std::max(aCount, 1)); }

    void Measure(int32_t aAxis) override;
    void Arrange(int32_t aAxis) override;

private:
    /// Columns and rows, with that room for columns.
    std::pair<int32_t, int32_t> Cells(float aWidth) const;

    Vector2 mCellSize{100, 100}, mSpacing{};
    EConstraint mConstraint = EConstraint::FLEXIBLE;
    int32_t mCount = 2;
};

/// Says what its object wishes for, in place of other components on it. Below 0: what they say.
class LayoutElement : public UIPart
{
public:
    float MinWidth() const { return mWishes[0].Least; }
    void SetMinWidth(float aWidth) { Change(mWishes[0].Least, aWidth); }
    float MinHeight() const { return mWishes[1].Least; }
    void SetMinHeight(float aHeight) { Change(mWishes[1].Least, aHeight); }
    float PreferredWidth() const { return mWishes[0].Preferred; }
    void SetPreferredWidth(float aWidth) { Change(mWishes[0].Preferred, aWidth); }
    float PreferredHeight() const { return mWishes[1].Preferred; }
    void SetPreferredHeight(float aHeight) { Change(mWishes[1].Preferred, aHeight); }
    float FlexibleWidth() const { return mWishes[0].Flexible; }
    void SetFlexibleWidth(float aShare) { Change(mWishes[0].Flexible, aShare); }
    float FlexibleHeight() const { return mWishes[1].Flexible; }
    void SetFlexibleHeight(float aShare) { Change(mWishes[1].Flexible, aShare); }
    /// The group above leaves it where it is.
    bool IgnoresLayout() const { return mIgnoresLayout; }
    void SetIgnoresLayout(bool aIgnores) { Change(mIgnoresLayout, aIgnores); }

    Wish Wants(int32_t aAxis) const override { return mWishes[aAxis]; }
    int32_t WishPriority() const override { return 1; }

private:
    template <class T>
    void Change(T &aField, const std::type_identity_t<T> &aValue)
    {
        if (Store(aField, aValue)) MarkLayout();
    }

    Wish mWishes[2];
    bool mIgnoresLayout = false;
};

/// Makes its object as large as what is on it wishes.
class ContentFitter : public UIPart
{
public:
    enum class EFit : int32_t
    {
        NONE,
        LEAST,
        PREFERRED,
    };

    EFit Width() const { return mFits[0]; }
    void SetWidth(EFit aFit);
    EFit Height() const { return mFits[1]; }
    void SetHeight(EFit aFit);

    void Fit(int32_t aAxis) override;
    bool IsArranging() const override { return true; }
    void OnResized() override { MarkLayout(); }

private:
    EFit mFits[2] = {EFit::NONE, EFit::NONE};
};
}
