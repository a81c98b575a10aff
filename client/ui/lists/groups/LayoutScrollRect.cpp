/*
 * Drives a list whose content keeps the full length: a placeholder in front stands in for what is
 * no longer alive there. Ways to a place are handed to `Go` as functions, which first measure the
 * lines up to the target and then jump or set a target and an end time. `Advance` covers such a
 * way frame by frame, while `Settle` shifts view and target together when lines turn out longer.
 * Calls that change items or fades mostly run through `mFilling`, since filling can run scripts
 * that change the list in turn.
 */
#include "client/ui/lists/groups/LayoutScrollRect.h"

#include "client/core/Log.h"
#include "client/ui/lists/groups/DescribeGrouped.h"
#include "client/ui/widgets/CallBack.h"
#include "engine/core/Time.h"

#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description =
    DescribeGrouped<LayoutScrollRect, ScrollRect>("Quillmark.Framework.UI.LayoutScrollRect",
                                                  "Quillmark.Framework.UI.LayoutScrollRect.Item",
                                                  "Quillmark.Framework.UI.LayoutScrollRect.GroupInfo")
        .Members<&LayoutScrollRect::FadeInTimeScale, &LayoutScrollRect::Fold, &LayoutScrollRect::UpdateSingleItem,
                 &LayoutScrollRect::UpdateGroupItemList, &LayoutScrollRect::GetShowItemCount,
                 &LayoutScrollRect::GetMaxItemShowNum, &LayoutScrollRect::CheckItemShow,
                 &LayoutScrollRect::GetViewIndex, &LayoutScrollRect::ScrollTarget, &LayoutScrollRect::ScrollTo,
                 &LayoutScrollRect::SnapTo, &LayoutScrollRect::ScrollToEnd, &LayoutScrollRect::ScrollToBegin,
                 &LayoutScrollRect::SetUpdateItemSizeFunction, &LayoutScrollRect::SetDragOverCallback,
                 &LayoutScrollRect::SetDragToEndCallback, &LayoutScrollRect::PlayFadeInAnimManual,
                 &LayoutScrollRect::BreakFadeInAnimManual, &LayoutScrollRect::SetGuideFadeInCallback,
                 &LayoutScrollRect::SetFadeInTimeScale, &LayoutScrollRect::PlayFadeOutAnim,
                 &LayoutScrollRect::PlayResetAnim>()
        .Property<&LayoutScrollRect::OwnMovement, &LayoutScrollRect::SetOwnMovement>();

namespace
{
/// Seconds up to which a way to go is a jump.
constexpr float JUMP = 0.001f;
/// How near to its end a list has come to rest there.
constexpr double AT_END = 0.1;
}

Transform &LayoutScrollRect::MakeStore()
{
    // `Settle` overwrites `Movement`, so the mode that was set is kept here first; `Settle` relies
    // on it as soon as there are groups.
    mOwnMovement = Movement;
    if (!mPalaceHolder)
    {
        RectTransform &holder = SceneObject::Make("mPalaceHolder", &Content->Transform())->MakeRect();
        holder.SetAnchorMin({0, 1});
        holder.SetAnchorMax({1, 1});
        holder.SetSizeDelta({0, 0});
        // First among its siblings, so that the layout puts its length before all groups.
        holder.SetSiblingIndex(0);
        mPalaceHolder = &holder;
    }
    return *mPalaceHolder;
}

// The padding behind the last group doesn't count: a total of 520 with 20 of padding fits a view
// of 500. A list without lines gives false.
bool LayoutScrollRect::IsAllInView() const
{
    const Line last = Places().Last();
    return last && Places().Total() - double(Places().Shape(last.Group).PaddingEnd) <= double(ViewLength());
}

// Any list begins at 0 unless it runs to the right, is to be centred, ends in its first group and
// fits. Then 300 of items in a view of 500 begin at 100, rounded down to whole units.
double LayoutScrollRect::BeginFor(double /*aDistance*/) const
{
    const Line last = Places().Last();
    if (!mLessOneLineToCenter || Axis().IsVertical() || last.Group != 0 || !IsAllInView()) return 0;
    const double end = Places().Total() - double(Places().Shape(0).PaddingEnd);
    return std::floor((double(ViewLength()) - end) / 2);
}

void LayoutScrollRect::Settle(double aGrown)
{
    // Comes first, as the placeholder's length below is reckoned from it.
    mBegin = BeginFor(0);
    // A list that fits is clamped, so that it can't be pulled off its place; a longer one gets its
    // own mode back.
    if (Groups() > 0) Movement = IsAllInView() ? EMovement::CLAMPED : *mOwnMovement;
    // Lines above have grown by this much, so a flight must end that much farther on to reach the
    // same items.
    mScrollTarget += aGrown;
    MoveContent(aGrown);
    if (!mPalaceHolder) return;
    // The layout puts the spacing between groups behind it, too.
    Axis().SetLength(*mPalaceHolder, Live().IsEmpty() ? 0 : float(Live().Start(mBegin) - double(Spacing())));
}

void LayoutScrollRect::Fold(int32_t aGroup, bool aFold)
{
    mFilling.Do(
        [this, aGroup, aFold]
        {
            if (aGroup < 0 || aGroup >= Reached()) return;
            GroupRecord &group = Record(aGroup);
            // An empty group can't be folded, but one that is folded already can be opened even if
            // it is empty.
            if (group.Fold == aFold || (group.Count <= 0 && !group.Fold)) return;
            const LiveGroups::Group *live = Live().Find(aGroup);
            // Where the first item is: as it stands if the group is alive, otherwise reckoned from
            // the places.
            const double first = live ? double(live->ItemList.front()->Pos)
                                      : mBegin + Places().Start(aGroup) + double(Places().Shape(aGroup).PaddingStart);
            // A group that begins above the view keeps its state, as changing it would shift what
            // is being looked at.
            if (first < ViewStart() - AT_END) return;
            group.Fold = aFold;
            // All behind this group has to be reached anew, since its places change with the fold.
            ForgetReached(aGroup + 1);
            SetItems(aGroup);
            Adapt();
        });
}

void LayoutScrollRect::UpdateSingleItem(int32_t aGroup, int32_t aItem)
{
    mFilling.Do(
        [this, aGroup, aItem]
        {
            // An item that isn't alive is passed over.
            if (const ItemPointer item = Live().Find(aGroup, aItem)) FillAgain(item);
        });
}

void LayoutScrollRect::UpdateGroupItemList(int32_t aGroup)
{
    mFilling.Do(
        [this, aGroup]
        {
            // Goes over a copy, because filling can run scripts that change the group's own list
            // during the loop. A negative group means the first.
            if (const LiveGroups::Group *group = Live().Find(std::max(aGroup, 0)))
                for (const ItemPointer &item : std::vector(group->ItemList)) FillAgain(item);
        },
        std::max(aGroup, 0));
}

// Counts living items, not those of the record; a group with none alive gives 0.
int32_t LayoutScrollRect::GetShowItemCount(int32_t aGroup) const
{
    const LiveGroups::Group *group = Live().Find(aGroup);
    return group ? int32_t(group->ItemList.size()) : 0;
}

int32_t LayoutScrollRect::GetMaxItemShowNum(int32_t aGroup) const
{
    CheckGroup("GetMaxItemShowNum", aGroup, Reached());
    const GroupShape &shape = Places().Shape(aGroup);
    // A view of 500 with items of 120 takes 5 lines, which at 3 in a line makes 15. Spacing is
    // left out, and the size is the shape's, not that of single items.
    return int32_t(std::ceil(ViewLength() / shape.ItemSize)) * shape.ItemPerLine;
}

// True for a living item whose end is not beyond the view's end, give or take `AT_END`; its start
// is not looked at.
bool LayoutScrollRect::CheckItemShow(int32_t aGroup, int32_t aItem) const
{
    const ItemPointer item = Live().Find(aGroup, aItem);
    return item && double(item->Pos + item->Size) <= ViewStart() + double(ViewLength()) + AT_END;
}

// The index counts living items, not ids: if 7, 8 and 9 are alive, 8 has index 1. An item that
// isn't alive gives -1 and a warning, but a group not yet reached throws.
int32_t LayoutScrollRect::GetViewIndex(const std::shared_ptr<Item> &aItem) const
{
    if (!aItem)
    {
        Log::Warn(CallName("GetViewIndex") + ": there is no item");
        return -1;
    }
    CheckGroup("GetViewIndex", aItem->GrpId, Reached());
    if (const LiveGroups::Group *group = Live().Find(aItem->GrpId))
        if (const auto found = std::ranges::find(group->ItemList, aItem); found != group->ItemList.end())
            return int32_t(found - group->ItemList.begin());
    Log::Warn("Invalid Item " + std::to_string(aItem->GrpId) + " " + std::to_string(aItem->Id));
    return -1;
}

bool LayoutScrollRect::MeasureUpTo(const Line &aLine)
{
    bool haveAllBeenKnown = true;
    for (int32_t i = 0; i <= aLine.Group; ++i)
    {
        // Groups whose items share one size have nothing to learn.
        if (Places().Items(i) == 0 || !Places().Shape(i).HasOwnSizes) continue;
        const int32_t lines = i == aLine.Group ? aLine.Number + 1 : Places().Shape(i).Lines(Places().Items(i));
        for (Line line{i, 0}; line.Number < lines; ++line.Number)
        {
            if (Places().IsKnown(line)) continue;
            haveAllBeenKnown = false;
            if (mItemSize)
            {
                float size = 0;
                Guard([&] { return CallName("SetUpdateItemSizeFunction"); }, [&] { size = mItemSize(i, line.Number); });
                // The script may have ended the list. A line that starts above the view grows
                // upwards, so that what is seen stays put.
                if (!IsEnding()) Learn(line, size, PlaceOf(line) < ViewStart());
            }
            else Try(line);
            // Groups and lines may be others by now, so the loop can't go on with its indices.
            if (mFilling.IsOver()) return !IsEnding() && Pass(); // a script has changed the list
        }
    }
    // If nothing had to be learned, no places have changed and no pass is needed.
    return haveAllBeenKnown || Pass();
}

GroupPlaces::Line LayoutScrollRect::Find(const char *aMethod, int32_t aGroup, int32_t aItem)
{
    // Callers check against `Known`, which can be more than the groups shown.
    const int32_t items = aGroup < Groups() ? Places().Items(aGroup) : 0;
    if (aItem < 0 || aItem >= items)
        Log::Warn(CallName(aMethod) + ": group " + std::to_string(aGroup) + " has no item " + std::to_string(aItem));
    if (items == 0) return {};
    const Line line{aGroup, std::clamp(aItem, 0, items - 1) / Places().Shape(aGroup).ItemPerLine};
    return MeasureUpTo(line) ? line : Line{};
}

bool LayoutScrollRect::Jump(double aPlace, bool aIsEnd)
{
    StopMovement();
    SetEnabled(false); // makes a finger let go of it
    SetEnabled(true);
    return Show(aPlace, aIsEnd);
}

void LayoutScrollRect::MoveTo(double aPlace, float aTime)
{
    if (!std::isfinite(aPlace)) return Log::Warn(CallName("ScrollTarget") + ": the target is no number");
    // The list's start is the lower bound here; `Show` sees to the end.
    if (aTime <= JUMP) return void(Jump(std::max(aPlace, ListStart())));
    StopMovement();
    // Kept as asked for: `Advance` bounds it in each frame, as the list's end can still move while
    // sizes are learned.
    mScrollTarget = aPlace;
    // Unscaled time, so the way goes on while the game's time is slowed or stopped.
    mScrollTime = Time::UnscaledNow() + double(aTime);
}

void LayoutScrollRect::ScrollTarget(float aTarget, float aTime)
{
    if (!IsOpen()) return Log::Warn(CallName("ScrollTarget") + ": there are no groups");
    Go([=, this] { MoveTo(double(aTarget), aTime); });
}

void LayoutScrollRect::ScrollTo(int32_t aGroup, int32_t aItem, float aTime, float aOffset)
{
    CheckGroup("ScrollTo", aGroup, Known());
    // Captured by value, because `Go` may call the function once more after this method has
    // returned.
    Go(
        [=, this]
        {
            const Line line = Find("ScrollTo", aGroup, aItem);
            if (!line) return;
            const Line last{aGroup, Places().Shape(aGroup).Lines(Places().Items(aGroup)) - 1};
            const double end = PlaceOf(last) + double(Places().Length(last) + Places().Shape(aGroup).PaddingEnd);
            // Goes no farther than to where the group's end meets the view's end: a line at 900 in
            // a group that ends at 1200 is shown from 700 in a view of 500. The offset comes on
            // top of that.
            const double place = std::min(PlaceOf(line), std::max(end - double(ViewLength()), 0.0));
            MoveTo(place + double(aOffset), aTime);
        });
}

// Moves no more than needed. A view of 500 at 200 goes to 250 for a line from 650 to 750, to 100
// for one from 100 to 200, and stays for one in between.
void LayoutScrollRect::SnapTo(int32_t aGroup, int32_t aItem, float aTime)
{
    CheckGroup("SnapTo", aGroup, Known());
    Go(
        [=, this]
        {
            const Line line = Find("SnapTo", aGroup, aItem);
            if (!line) return;
            const double start = PlaceOf(line), end = start + double(Places().Length(line));
            const double view = double(ViewLength());
            if (end > ViewStart() + view + AT_END) MoveTo(end - view, aTime);
            else if (start < ViewStart() - AT_END) MoveTo(start, aTime);
            else Pass();
        });
}

void LayoutScrollRect::ScrollToEnd(float /*aTime*/)
{
    Go(
        [this]
        {
            // Folded groups at the end show nothing, so the last open one counts.
            int32_t last = Groups() - 1;
            while (last >= 0 && Record(last).Fold) --last;
            if (last < 0 || Places().Items(last) == 0) return;
            // Sizes can become known during the jump, so the place below is taken from where the
            // view then stands. With 30 of padding, 1000 becomes 970.
            if (!Jump(LastViewStart(), true)) return;
            // The last item is at the view's end, not the room behind it.
            const double place = ViewStart() - double(Places().Shape(last).PaddingEnd);
            Show(std::max(place, ListStart()));
        });
}

// A time of 0 is below `JUMP`, so it stands there at once, whatever time is handed in.
void LayoutScrollRect::ScrollToBegin(float /*aTime*/) { ScrollTarget(0, 0); }

void LayoutScrollRect::Advance()
{
    // 0 means that no flight is under way.
    if (mScrollTime == 0) return;
    const double now = Time::UnscaledNow(), frame = double(Time::UnscaledDelta()), from = ViewStart();
    const double to = std::clamp(mScrollTarget, ListStart(), LastViewStart());
    // Also keeps the division below sound: if the frame doesn't reach the end time, what is left
    // is longer than the frame and so above zero.
    const bool isThere = now + frame >= mScrollTime;
    // Takes the frame's share of the time left: with 300 to go in 0.3 seconds, a frame of 0.1
    // covers 100, and so does the next. Reckoned anew each time, it takes in a target that has
    // moved.
    SetViewStart(isThere ? to : from + (to - from) * frame / (mScrollTime - now));
    if (isThere) mScrollTime = 0;
}

void LayoutScrollRect::ShowRows()
{
    GroupedList::ShowRows();
    // Asked after the base has shown its rows, as that can change both. With the last item alive
    // there is a last group to take the size from.
    if (IsActive() && Live().HasEnd()) TellOfDrag();
}

// Tells once when a finger pulls the view more than half an item past the end, and once more when
// it has let go and the list has come to rest there. With items of 100 and an end at 2000, the
// view's end must pass 2050.
void LayoutScrollRect::TellOfDrag()
{
    const double end = mBegin + Places().Total(), seen = ViewStart() + double(ViewLength());
    const double half = double(Places().Shape(Places().Last().Group).ItemSize) / 2;
    if (IsDragging())
    {
        if (mIsPulled || seen <= end + half) return;
        // Set before the call, so that a callback that leads back here isn't told again.
        mIsPulled = true;
        CallBack(*this, mDragOver);
    }
    else if (mIsPulled && std::abs(ViewStart() - LastViewStart()) <= AT_END)
    {
        mIsPulled = false;
        CallBack(*this, mDragToEnd);
    }
}

void LayoutScrollRect::PlayFadeInAnimManual()
{
    mFilling.Do(
        [this]
        {
            // A run that has begun is not started over.
            if (!mFades.HasBegun()) mFades.Begin();
        });
}

void LayoutScrollRect::SetGuideFadeInCallback(int32_t aGroup, int32_t aItem, const Step &aCallback)
{
    mFades.Await(aGroup, aItem, aCallback);
}

void LayoutScrollRect::SetFadeInTimeScale(float aScale)
{
    // 0 is allowed, unlike a negative scale; NaN fails the comparison and is refused too.
    if (!(aScale >= 0) || !std::isfinite(aScale))
        return Log::Warn(CallName("SetFadeInTimeScale") + ": " + std::to_string(aScale) + " is no speed");
    FadeInTimeScale = aScale;
    mFades.SetTimeScale(aScale);
}

void LayoutScrollRect::PlayFadeOutAnim(int32_t /*aGroup*/, int32_t /*aItem*/, const Step & /*aCallback*/) {}

void LayoutScrollRect::PlayResetAnim(int32_t aGroup, int32_t aItem, const Step &aCallback)
{
    CheckGroup("PlayResetAnim", aGroup, Reached());
    // If the item isn't alive, nothing plays and the callback isn't passed on.
    if (const ItemPointer item = Live().Find(aGroup, aItem)) mFades.PlayReset(*item, aCallback);
}

void LayoutScrollRect::Clear()
{
    // A list that isn't open returns here and so keeps a size function that was handed in
    // beforehand.
    if (!IsOpen()) return;
    GroupedList::Clear();
    mItemSize = nullptr;
}
}
