#include "engine/ui/LayoutGroup.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto padding = Describe<Padding>("Engine.Padding")
                                .Constructor<>()
                                .Constructor<int32_t, int32_t, int32_t, int32_t>()
                                .Members<&Padding::Left, &Padding::Right, &Padding::Top, &Padding::Bottom>();
static const auto group = Describe<LayoutGroup, UIPart>("Engine.LayoutGroup")
                              .Property<&LayoutGroup::Padding, &LayoutGroup::SetPadding>()
                              .Property<&LayoutGroup::Alignment, &LayoutGroup::SetAlignment>();
static const auto line = Describe<LineGroup, LayoutGroup>("Engine.LineGroup")
                             .Property<&LineGroup::Spacing, &LineGroup::SetSpacing>()
                             .Property<&LineGroup::ControlsWidth, &LineGroup::SetControlsWidth>()
                             .Property<&LineGroup::ControlsHeight, &LineGroup::SetControlsHeight>()
                             .Property<&LineGroup::ExpandsWidth, &LineGroup::SetExpandsWidth>()
                             .Property<&LineGroup::ExpandsHeight, &LineGroup::SetExpandsHeight>();
static const auto horizontal = Describe<HorizontalGroup, LineGroup>("Engine.HorizontalGroup");
static const auto vertical = Describe<VerticalGroup, LineGroup>("Engine.VerticalGroup");
static const auto constraints =
    Describe<GridGroup::EConstraint>("Engine.GridGroup.EConstraint")
        .Members<GridGroup::EConstraint::FLEXIBLE, GridGroup::EConstraint::COLUMNS, GridGroup::EConstraint::ROWS>();
static const auto grid = Describe<GridGroup, LayoutGroup>("Engine.GridGroup")
                             .Property<&GridGroup::CellSize, &GridGroup::SetCellSize>()
                             .Property<&GridGroup::Spacing, &GridGroup::SetSpacing>()
                             .Property<&GridGroup::Constraint, &GridGroup::SetConstraint>()
                             .Property<&GridGroup::Count, &GridGroup::SetCount>();
static const auto element = Describe<LayoutElement, UIPart>("Engine.LayoutElement")
                                .Property<&LayoutElement::MinWidth, &LayoutElement::SetMinWidth>()
                                .Property<&LayoutElement::MinHeight, &LayoutElement::SetMinHeight>()
                                .Property<&LayoutElement::PreferredWidth, &LayoutElement::SetPreferredWidth>()
                                .Property<&LayoutElement::PreferredHeight, &LayoutElement::SetPreferredHeight>()
                                .Property<&LayoutElement::FlexibleWidth, &LayoutElement::SetFlexibleWidth>()
                                .Property<&LayoutElement::FlexibleHeight, &LayoutElement::SetFlexibleHeight>()
                                .Property<&LayoutElement::IgnoresLayout, &LayoutElement::SetIgnoresLayout>();
static const auto fits =
    Describe<ContentFitter::EFit>("Engine.ContentFitter.EFit")
        .Members<ContentFitter::EFit::NONE, ContentFitter::EFit::LEAST, ContentFitter::EFit::PREFERRED>();
static const auto fitter = Describe<ContentFitter, UIPart>("Engine.ContentFitter")
                               .Property<&ContentFitter::Width, &ContentFitter::SetWidth>()
                               .Property<&ContentFitter::Height, &ContentFitter::SetHeight>();

void LayoutGroup::Measure(int32_t aAxis)
{
    if (aAxis != 0) return; // they are the same as before
    mChildren.clear();
    for (Engine::Transform *child : Transform().Children())
    {
        const auto *own = child->Owner().Get<LayoutElement>();
        const bool isLeftOut = own && own->IsActive() && own->IgnoresLayout();
        if (child->AsRect() && child->Owner().Active() && !isLeftOut) mChildren.push_back(child->AsRect());
    }
}

float LayoutGroup::PaddingOf(int32_t aAxis) const
{
    return float(aAxis == 0 ? mPadding.Left + mPadding.Right : mPadding.Top + mPadding.Bottom);
}

float LayoutGroup::AlignmentAlong(int32_t aAxis) const
{
    return float(aAxis == 0 ? int(mAlignment) % 3 : int(mAlignment) / 3) / 2;
}

float LayoutGroup::StartOf(int32_t aAxis, float aSize) const
{
    return PaddingBefore(aAxis) + (Room(aAxis) - aSize) * AlignmentAlong(aAxis);
}

void LayoutGroup::Place(RectTransform &aChild, int32_t aAxis, float aFrom, float aSize)
{
    aChild.Inset(aAxis == 0 ? EEdge::LEFT : EEdge::TOP, aFrom, aSize < 0 ? aChild.SizeDelta()[aAxis] : aSize);
}

Wish LineGroup::NeedOf(const RectTransform &aChild, int32_t aAxis) const
{
    Wish need{aChild.SizeDelta()[aAxis], aChild.SizeDelta()[aAxis], 0};
    if (mControls[aAxis]) need = Layout::NeedOf(aChild, aAxis);
    if (mExpands[aAxis]) need.Flexible = std::max(need.Flexible, 1.0f);
    return need;
}

void LineGroup::Measure(int32_t aAxis)
{
    LayoutGroup::Measure(aAxis);
    Wish total{0, 0, 0};
    for (const RectTransform *child : Children())
    {
        const Wish need = NeedOf(*child, aAxis);
        if (aAxis == mAxis)
            total = {total.Least + need.Least, total.Preferred + need.Preferred, total.Flexible + need.Flexible};
        else
            total = {std::max(total.Least, need.Least), std::max(total.Preferred, need.Preferred),
                     std::max(total.Flexible, need.Flexible)};
    }
    float more = PaddingOf(aAxis);
    if (aAxis == mAxis && !Children().empty()) more += mSpacing * float(Children().size() - 1);
    SetWish(aAxis, {total.Least + more, std::max(total.Preferred, total.Least) + more, total.Flexible});
}

void LineGroup::Arrange(int32_t aAxis)
{
    const float room = Room(aAxis);
    if (aAxis != mAxis)
    {
        for (size_t i = 0; i < Children().size(); ++i)
        {
            RectTransform *child = Children()[i];
            const Wish need = NeedOf(*child, aAxis);
            const float size = std::max(need.Least, std::min(room, need.Flexible > 0 ? room : need.Preferred));
            const float own = mControls[aAxis] ? size : child->SizeDelta()[aAxis];
            Place(*child, aAxis, StartOf(aAxis, own), mControls[aAxis] ? size : -1);
        }
        return;
    }

    const Wish all = Wants(aAxis);
    const float size = Rect().Size()[aAxis], left = size - all.Preferred;
    // Between the least and the preferred sizes all give way alike; beyond, those that are flexible take their shares.
    const float part =
        all.Preferred > all.Least ? std::clamp((size - all.Least) / (all.Preferred - all.Least), 0.0f, 1.0f) : 1;
    const float share = left > 0 && all.Flexible > 0 ? left / all.Flexible : 0;
    float from =
        left > 0 && all.Flexible <= 0 ? StartOf(aAxis, all.Preferred - PaddingOf(aAxis)) : PaddingBefore(aAxis);
    for (size_t i = 0; i < Children().size(); ++i)
    {
        RectTransform *child = Children()[i];
        const Wish need = NeedOf(*child, aAxis);
        const float given = need.Least + (need.Preferred - need.Least) * part + need.Flexible * share;
        if (mControls[aAxis]) Place(*child, aAxis, from, given);
        else Place(*child, aAxis, from + (given - child->SizeDelta()[aAxis]) * AlignmentAlong(aAxis));
        from += given + mSpacing;
    }
}

std::pair<int32_t, int32_t> GridGroup::Cells(float aWidth) const
{
    const auto count = std::max(int32_t(Children().size()), 1);
    const auto need = [&](int32_t aOthers) { return (count + aOthers - 1) / aOthers; };
    if (mConstraint == EConstraint::COLUMNS) return {mCount, need(mCount)};
    if (mConstraint == EConstraint::ROWS) return {need(mCount), mCount};
    const float step = mCellSize.x + mSpacing.x;
    const float fitting = std::max(1.0f, (aWidth + mSpacing.x + 0.001f) / step); // also of no number
    const int32_t columns = step > 0 && fitting < float(count) ? int32_t(fitting) : count;
    return {columns, need(columns)};
}

void GridGroup::Measure(int32_t aAxis)
{
    LayoutGroup::Measure(aAxis);
    const auto [columns, rows] = Cells(Room(0));
    const auto size = [&](int32_t aCount)
    { return float(aCount) * (mCellSize[aAxis] + mSpacing[aAxis]) - mSpacing[aAxis] + PaddingOf(aAxis); };
    const int32_t count = aAxis == 0 ? columns : rows;
    if (aAxis == 1 || mConstraint != EConstraint::FLEXIBLE) return SetWish(aAxis, {size(count), size(count), -1});
    // Left to itself, it is as good as square.
    const auto square = int32_t(std::ceil(std::sqrt(float(Children().size()))));
    SetWish(aAxis, {size(1), size(std::max(square, 1)), -1});
}

void GridGroup::Arrange(int32_t aAxis)
{
    const auto [columns, rows] = Cells(Room(0));
    const bool goesDown = mConstraint == EConstraint::ROWS;
    const int32_t count = std::min(aAxis == 0 ? columns : rows, int32_t(Children().size()));
    const float step = mCellSize[aAxis] + mSpacing[aAxis];
    const float start = StartOf(aAxis, float(count) * step - mSpacing[aAxis]);
    for (int32_t i = 0; i < std::ssize(Children()); ++i)
    {
        const int32_t column = goesDown ? i / rows : i % columns, row = goesDown ? i % rows : i / columns;
        Place(*Children()[size_t(i)], aAxis, start + float(aAxis == 0 ? column : row) * step, mCellSize[aAxis]);
    }
}

void ContentFitter::SetWidth(EFit aFit)
{
    if (Store(mFits[0], aFit)) MarkLayout();
}

void ContentFitter::SetHeight(EFit aFit)
{
    if (Store(mFits[1], aFit)) MarkLayout();
}

void ContentFitter::Fit(int32_t aAxis)
{
    if (mFits[aAxis] == EFit::NONE) return;
    const Wish need = Layout::NeedOf(Rect(), aAxis);
    Vector2 size = Rect().Size();
    size[aAxis] = mFits[aAxis] == EFit::LEAST ? need.Least : need.Preferred;
    if (size != Rect().Size()) Rect().SetSize(size);
}
}
