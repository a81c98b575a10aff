/*
 * Describes the feed list to scripts and keeps its places as items go at the start and new ones
 * come at the end. Going to the end works in two ways: a flag lets `Advance` take one step in each
 * pass until the end is reached, or a function handed to `Go` stands there at once. The content
 * starts at the first living item, so a change at the front has to be evened out by moving the
 * content.
 */
#include "client/ui/lists/groups/LayoutBidirectionScrollRect.h"

#include "client/core/Log.h"
#include "client/ui/lists/groups/DescribeGrouped.h"

#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto group =
    Describe<LayoutBidirectionScrollRect::GroupInfo>("Quillmark.Framework.UI.LayoutBidirectionScrollRect.GroupInfo")
        .Members<&LayoutBidirectionScrollRect::GroupInfo::StartId>();
// Statics of one file are set up from top to bottom, so `group` is described before the list that
// names it.
static const auto description =
    DescribeGrouped<LayoutBidirectionScrollRect, ScrollViewRect>(
        "Quillmark.Framework.UI.LayoutBidirectionScrollRect", "Quillmark.Framework.UI.LayoutBidirectionScrollRect.Item",
        "Quillmark.Framework.UI.LayoutBidirectionScrollRect.GroupInfo")
        .Members<&LayoutBidirectionScrollRect::mIsInScroll, &LayoutBidirectionScrollRect::ReplaceItem,
                 &LayoutBidirectionScrollRect::HadShowEndItem, &LayoutBidirectionScrollRect::IsScrollEnd,
                 &LayoutBidirectionScrollRect::ScrollToEnd, &LayoutBidirectionScrollRect::SetScrollVelocity,
                 &LayoutBidirectionScrollRect::FastScrollToEnd>();

void LayoutBidirectionScrollRect::Settle(double /*aGrown*/)
{
    // The content begins with what is alive.
    const double start = Live().Start(mBegin);
    // Reads the old origin, so it must come before the next line. If the first living item goes
    // from 0 to 300, the content moves by -300.
    MoveContent(mOrigin - start);
    mOrigin = start;
}

void LayoutBidirectionScrollRect::ReplaceItem(int32_t aGroup)
{
    mFilling.Do(
        [this, aGroup]
        {
            // Works on the first group, and while some of it is alive.
            if (aGroup != 0 || !Live().Find(0)) return;
            const Line first{0, 0};
            // Start, list and length are taken before `SetItems` and `mBegin` change what they are
            // reckoned from.
            const double start = ViewStart(), list = ListStart();
            const GroupShape &shape = Places().Shape(0);
            const double length = double(Places().Length(first) + shape.Spacing);
            // The count stays, so a start of 5 with 10 items turns ids 5 to 14 into 6 to 15.
            ++Record(0).StartId;
            SetItems(0);
            if (shape.ItemPerLine > 1) Live().RecycleFrom(0, INT32_MIN); // each item moves on by one place
            else mBegin += length;
            // What is in view stays there, unless nothing is left before it: then it moves up, however far it is
            // pulled.
            MoveContent(std::max(0.0, mBegin + std::min(start - list, 0.0) - start));
            Adapt();
        });
}

bool LayoutBidirectionScrollRect::IsScrollEnd() const
{
    constexpr double NEAR = 1;
    // An empty list counts as being at its end. Otherwise the last item must be alive, as until
    // then the end may rest on template sizes.
    return Live().IsEmpty() || (HadShowEndItem() && LastViewStart() <= ViewStart() + NEAR);
}

void LayoutBidirectionScrollRect::SetScrollVelocity(float aStep)
{
    // The negated test also refuses NaN. The old step stays in force.
    if (!(aStep > 0) || !std::isfinite(aStep))
        return Log::Warn(CallName("SetScrollVelocity") + ": " + std::to_string(aStep) + " leads nowhere");
    mDeltaScrollPos = aStep;
}

void LayoutBidirectionScrollRect::Advance()
{
    if (!mIsInScroll) return;
    mIsInScroll = !IsScrollEnd();
    // With the view at 95, a step of 10 and the last start at 100, it stands at 100, not 105.
    SetViewStart(mIsInScroll ? std::min(ViewStart() + double(mDeltaScrollPos), LastViewStart()) : LastViewStart());
}

void LayoutBidirectionScrollRect::ScrollToEnd()
{
    StopMovement(); // it may be springing back from beyond its end
    // `StopMovement` clears this flag, so it is set afterwards.
    mFilling.Do([this] { mIsInScroll = true; });
}

void LayoutBidirectionScrollRect::FastScrollToEnd()
{
    if (!IsOpen()) return;
    Go(
        [this]
        {
            StopMovement();
            Show(LastViewStart(), true);
        });
}
}
