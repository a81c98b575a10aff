/*
 * Runs a scrolling list of groups that keeps objects just for lines in or near the view.
 * `SetGroups` notes what there is and `Refresh` builds it; later, `ShowRows` calls `Follow` when
 * the view or a length has changed. `Follow` runs a waiting way or a plain `Pass`, in which
 * `Match` recycles lines and adds others, with places from mPlaces and objects from mStock.
 * Filling runs scripts that may change the list meanwhile, so changes go through mFilling, and a
 * pass that finds it over breaks off and is run again.
 */
#include "client/ui/lists/groups/GroupedRect.h"

#include "client/core/Log.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LineGroup.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::UI
{
namespace
{
/// Lines stay alive until they are so far out of view.
constexpr float MARGIN = 50;
/// More would not only be useless, but not even find room in memory.
constexpr int32_t MOST_ITEMS = 10'000'000;

/// How much two places may differ that are the same: far down, floats know only whole units.
double Tolerance(double aPlace) { return 0.01 + std::abs(aPlace) * 2e-7; }
}

// Null without a content or without the line group that fits the direction; `FindFault` reports
// both.
LineGroup *GroupedRect::ContentLine() const
{
    if (!Content) return nullptr;
    return IsVertical ? static_cast<LineGroup *>(Content->Get<VerticalGroup>())
                      : static_cast<LineGroup *>(Content->Get<HorizontalGroup>());
}

// An empty text means that the content can work. The order counts: each check relies on those
// before it.
std::string GroupedRect::FindFault() const
{
    if (!Content) return "there is none";
    if (!ContentLine()) return std::string("it needs a ") + (IsVertical ? "VerticalGroup" : "HorizontalGroup");
    const std::vector<Engine::Transform *> &groups = Content->Transform().Children();
    if (groups.empty()) return "it has no group";
    const auto empty = std::ranges::find(groups, 0, &Engine::Transform::ChildCount);
    return empty == groups.end() ? "" : "its group \"" + (*empty)->Name() + "\" has no item";
}

void GroupedRect::OnPack(const Complaints &aTell) const
{
    if (const std::string fault = FindFault(); !fault.empty()) aTell("Content", fault);
}

// Takes the content apart once; later calls return at once. A fault leaves the list closed, so a
// later call tries again.
bool GroupedRect::Open()
{
    if (IsOpen()) return true;
    // Templates noted in a list that isn't open mean that its items may lie outside their groups,
    // where `FindFault` would miss them.
    if (Content) Restore();
    if (const std::string fault = FindFault(); !fault.empty())
    {
        Log::Fatal(CallName("Refit") + ": the content can't work: " + fault);
        return false;
    }
    LineGroup &line = *ContentLine();
    mSpacing = Quillmark::UI::Finite(line.Spacing());
    // Places count from 0 at the first group, so padding before it would shift all lines against
    // them.
    Padding padding = line.Padding();
    (IsVertical ? padding.Top : padding.Left) = 0;
    line.SetPadding(padding);
    mAxis = Quillmark::UI::Axis(IsVertical);
    mAxis.Prepare(*this);
    const RectTransform &view = Viewport ? Viewport->MakeRect() : Rect();
    // Noted as group, item, group, item, which `Restore` relies on, and before mStock.Open takes
    // the items out of their groups.
    for (Engine::Transform *group : Content->Transform().Children())
        for (const Engine::Transform *one : {group, group->Child(0)}) Templates.emplace_back(&one->Owner().MakeRect());
    mStock.Open(Content->MakeRect(), MakeStore(), mAxis, mAxis.Across(view.Size()), HasOwnSizes());
    mLive.OnLeave = [this](ListItem &aItem) { mFades.Leave(aItem); };
    return true;
}

// Undoes what opening did to the content: items go back into their groups, and whatever else lies
// below the content is destroyed. The exchange empties Templates, so this happens once.
void GroupedRect::Restore()
{
    const std::vector<Ref<RectTransform>> templates = std::exchange(Templates, {});
    if (templates.empty()) return;
    for (size_t i = 0; i + 1 < templates.size(); i += 2)
        if (templates[i] && templates[i + 1])
        {
            templates[i + 1]->SetParent(templates[i].Get(), false);
            // The first child is the one that opening takes as the item.
            templates[i + 1]->SetSiblingIndex(0);
        }
    // Goes through a copy, as destroying changes the children. Items have gone back by now, or
    // they would end together with a store that lies below the content.
    for (Engine::Transform *child : std::vector(Content->Transform().Children()))
        if (std::ranges::find(templates, Ref(child->AsRect())) == templates.end()) DestroyNow(&child->Owner());
}

void GroupedRect::OnCreate()
{
    ScrollViewRect::OnCreate();
    // Until the first groups are set, the item templates would be seen as if they were entries.
    // Once they have been noted, this has been dealt with.
    if (IsOpen() || !Content || !Templates.empty()) return;
    for (const Engine::Transform *group : Content->Transform().Children())
        if (const Engine::Transform *item = group->Child(0)) item->Owner().SetActive(false);
}

void GroupedRect::OnDestroy()
{
    mFades.Clear();
    ForgetCallbacks();
}

void GroupedRect::ForgetCallbacks()
{
    // Both lists are needed: between `Refit` and `Refresh` they may hold different records.
    for (auto *groups : {&mGroups, &mShown})
        for (const auto &group : *groups) ForgetFill(*group);
    mFades.OnRunFinish = nullptr;
}

void GroupedRect::CheckGroup(const char *aMethod, int32_t aGroup, int32_t aGroups) const
{
    if (aGroup < 0 || aGroup >= aGroups)
        throw std::out_of_range(CallName(aMethod) + ": there is no group " + std::to_string(aGroup) + " among " +
                                std::to_string(aGroups));
}

// Unlike `CheckGroup`, which throws, this warns and goes on with the nearest count: -3 becomes 0,
// and 20'000'000 becomes 10'000'000.
int32_t GroupedRect::Checked(const char *aMethod, int32_t aCount) const
{
    if (aCount >= 0 && aCount <= MOST_ITEMS) return aCount;
    Log::Warn(CallName(aMethod) + ": a group can't have " + std::to_string(aCount) + " items");
    return std::clamp(aCount, 0, MOST_ITEMS);
}

// Notes the groups, and changes what is shown just from the first group that hasn't been reached.
void GroupedRect::SetGroups(std::vector<std::shared_ptr<GroupRecord>> aGroups)
{
    if (!Open()) return;
    std::string faults;
    // Stops at the first fault, so there is one warning however many groups are wrong.
    for (size_t i = 0; i < aGroups.size() && faults.empty(); ++i)
        if (!aGroups[i]) faults = "group " + std::to_string(i) + " is none";
        else if (aGroups[i]->Style < 0 || aGroups[i]->Style >= mStock.Styles())
            faults = "group " + std::to_string(i) + " has the style " + std::to_string(aGroups[i]->Style) +
                     ", but there are " + std::to_string(mStock.Styles());
    if (!faults.empty()) Log::Warn(CallName("Refit") + ": " + faults + ": such groups are left out");
    // Groups behind a null one move up by one number. One with an unknown style keeps its place,
    // but `SetItems` gives it no items.
    std::erase(aGroups, nullptr);
    mGroups = std::move(aGroups);
    mFilling.Renew();
    mFilling.Do(
        [this]
        {
            // Nothing has been shown yet, so the groups wait for `Refresh`.
            if (mReached == 0) return;
            // What has been reached stays until it is shown anew.
            mShown.resize(size_t(mReached));
            // With 3 of 5 groups reached and 6 new ones, the first 3 records stay and numbers 3 to
            // 5 come from the new list. With 2 new ones, the 3 old ones remain.
            for (size_t i = mShown.size(); i < mGroups.size(); ++i) mShown.push_back(mGroups[i]);
            mPlaces.Resize(int32_t(mShown.size()));
            for (int32_t i = mReached; i < Groups(); ++i) SetItems(i);
            Adapt();
        });
}

// Brings places and live items in line with the group's record. A folded group, or one of an
// unknown style, counts as empty.
void GroupedRect::SetItems(int32_t aGroup)
{
    GroupRecord &group = Record(aGroup);
    const bool isShown = !group.Fold && group.Style >= 0 && group.Style < mStock.Styles();
    if (isShown) group.Count = Checked("Refit", group.Count);
    const int32_t items = isShown ? group.Count : 0;
    // With a StartId of 1 and 5 items, ids 1 to 5 may stay alive; what is from 6 on or before 1
    // goes back to the stock.
    mLive.RecycleFrom(aGroup, group.StartId + items);
    mLive.RecycleBefore(aGroup, group.StartId);
    // An empty group needs a shape too; style 0 exists whenever the list is open.
    mPlaces.Set(aGroup, mStock.Shape(isShown ? group.Style : 0), group.StartId, items);
}

void GroupedRect::Refresh(bool aPlayFadeIn, bool aPlayFadeOut, const ItemStep &aItemFadeInStart,
                          const ItemStep &aItemFadeInFinish, int32_t aStartGroup, int32_t aStartItem,
                          bool aFadeOnCreateOnly)
{
    if (!IsOpen()) return Log::Warn(CallName("Refresh") + ": it needs groups first, by Refit");
    // Group 0 passes even if there are no groups, so an empty list can be refreshed.
    if (aStartGroup != 0) CheckGroup("Refresh", aStartGroup, int32_t(mGroups.size()));
    mFilling.Do(
        [=, this, groups = mGroups]
        {
            // Compared before `ClearLive` empties mShown. With the same groups, returned items
            // stay on and can be taken again for their old entries; with others they are switched
            // off first.
            const bool areOthers = mShown != groups;
            ClearLive();
            if (areOthers) mStock.Park();
            mShown = groups;
            mPlaces.Assign(int32_t(mShown.size()), mSpacing);
            for (int32_t i = 0; i < Groups(); ++i) SetItems(i);
            mFades.IsOnlyOfRun = aFadeOnCreateOnly;
            mFades.OnStart = aItemFadeInStart;
            mFades.OnFinish = aItemFadeInFinish;
            mIsBuilding = true;
            mPlaysReset = aPlayFadeOut;
            mPlaysFadeIn = aPlayFadeIn;
            mBegin = BeginFor(StartOf(aStartGroup, aStartItem));
            // Reckoned anew at each run, as passes learn lengths that move the start group.
            mWay = [=, this] { Show(mBegin + StartOf(aStartGroup, aStartItem)); };
            Follow();
        });
}

// The place, from the first group's start, at which the view is to begin for that item, which is
// counted from 0 and not by its id. Numbers beyond the end mean the last one, and a folded group
// gives way to the nearest unfolded one before it.
double GroupedRect::StartOf(int32_t aGroup, int32_t aItem) const
{
    aGroup = std::min(aGroup, Groups() - 1);
    while (aGroup > 0 && Record(aGroup).Fold) --aGroup;
    if (aGroup < 0 || (aGroup == 0 && aItem <= 0)) return 0;
    const int32_t items = mPlaces.Items(aGroup);
    if (items == 0) return mPlaces.Start(aGroup);
    const GroupShape &shape = mPlaces.Shape(aGroup);
    const int32_t line = std::clamp(aItem, 0, items - 1) / shape.ItemPerLine;
    // Starts earlier by the padding, so that the line has the same room before it as the first one
    // of its group.
    return mPlaces.Start({aGroup, line}) - double(shape.PaddingStart);
}

// Back to an empty list at place 0. Scrolling stays disabled until `Follow` has finished a new
// build.
void GroupedRect::ClearLive()
{
    mIsBuilding = false;
    mWay = nullptr;
    StopMovement();
    SetEnabled(false);
    mFades.Clear();
    // The lowest id there is, so that no item of group 0 or a later one stays.
    mLive.RecycleFrom(0, INT32_MIN);
    mReached = 0;
    mPlaces.Assign(0, mSpacing);
    mShown.clear();
    // Must precede `SetViewStart`, which subtracts mOrigin.
    mBegin = mOrigin = mGrown = 0;
    SetViewStart(0);
    Settle();
    mAxis.SetLength(Content->MakeRect(), 0);
}

void GroupedRect::Clear()
{
    if (!IsOpen()) return;
    // mGroups keeps its records, but without their callbacks.
    ForgetCallbacks();
    mFilling.Do(
        [this]
        {
            ClearLive();
            mStock.Park();
        });
}

// Works for the group reached last and for the last one of all; for others, and before anything is
// shown, the call does nothing.
void GroupedRect::RefreshGroupCount(int32_t aGroup, int32_t aCount)
{
    mFilling.Do(
        [this, aGroup, aCount]
        {
            if (mReached == 0 || (aGroup != mReached - 1 && aGroup != Groups() - 1)) return;
            Record(aGroup).Count = Checked("RefreshGroupCount", aCount);
            // After a `Refit`, mGroups may hold another record for this number; without the count,
            // the next `Refresh` would show the old one.
            if (aGroup < std::ssize(mGroups)) mGroups[size_t(aGroup)]->Count = Record(aGroup).Count;
            SetItems(aGroup);
            Adapt();
        });
}

void GroupedRect::AddFadeInFinishCallback(const Step &aCallback) { mFades.OnRunFinish += aCallback; }
void GroupedRect::RemoveFadeInFinishCallback(const Step &aCallback) { mFades.OnRunFinish -= aCallback; }

bool GroupedRect::HasFadedIn() const
{
    // A list whose groups have nothing alive counts as faded in, as no fade would ever begin
    // there.
    return !mFades.IsUnderWay() && (mFades.HasBegun() || (Groups() > 0 && mLive.IsEmpty()));
}

void GroupedRect::PlayFadeInAnim(int32_t aGroup, int32_t aItem, const Step &aThen)
{
    mFades.Play(aGroup, aItem, aThen);
}

bool GroupedRect::CanTell() const
{
    if (!ScrollViewRect::CanTell() || !IsOpen()) return false;
    const Vector3 scale = Transform().Scale();
    return scale.x != 0 && scale.y != 0;
}

void GroupedRect::OnLateUpdate()
{
    if (!CanTell()) return;
    Advance();
    ScrollViewRect::OnLateUpdate();
}

void GroupedRect::ShowRows()
{
    Layout::ArrangeMarked(); // texts may have changed, and with them the rows' lengths
    // The order matters: `HaveResized` reads each item's object, so lost ones must be ruled out
    // first. It also notes new lengths, which `Follow` then turns into places.
    if (mLive.HasLost() || HaveResized() || ViewStart() != mSeenStart || ViewLength() != mSeenLength) Follow();
}

void GroupedRect::SetAlong(int aAxis, float aPosition)
{
    mFilling.Do(
        [=, this]
        {
            // A position set from outside replaces a waiting way, which would otherwise move the
            // view again.
            mWay = nullptr;
            ScrollViewRect::SetAlong(aAxis, aPosition);
        });
}

// The content's own position is a float and stays small by leaving out mOrigin: 250.5 with an
// origin of 1'000'000 is the place 1'000'250.5.
double GroupedRect::ViewStart() const { return double(mAxis.ViewStart(Content->MakeRect())) + mOrigin; }

void GroupedRect::SetViewStart(double aPlace) { mAxis.SetViewStart(Content->MakeRect(), float(aPlace - mOrigin)); }

double GroupedRect::LastViewStart() const
{
    // A list shorter than the view would give a place before its start, hence the lower bound.
    return std::max(ListStart(), mBegin + mPlaces.Total() - double(ViewLength()));
}

void GroupedRect::MoveContent(double aForward)
{
    if (aForward != 0) SetViewStart(ViewStart() + aForward);
}

// Widens the reach from the lines that are alive to the whole list. With y growing upwards, a top
// at 0, 400 units before the content and a length of 1000, the top becomes 400 and the position
// -600. The size is set last, as Max() depends on it.
void GroupedRect::Extend(Engine::Rect &aReach) const
{
    if (Groups() == 0) return;
    const float before = float(mOrigin - ListStart()), length = float(mBegin + mPlaces.Total() - ListStart());
    if (mAxis.IsVertical()) aReach.Position.y = aReach.Max().y + before - length;
    else aReach.Position.x -= before;
    aReach.Size[mAxis.IsVertical() ? 1 : 0] = length;
}

// Moves the view and fills it, again and again while the lengths found leave it beyond the end, or
// with aIsEnd also short of it. In a list of 1000 with a view of 300, asking for 900 leads to 700
// in the second round. False if a pass broke off.
bool GroupedRect::Show(double aPlace, bool aIsEnd)
{
    constexpr int MOST_ROUNDS = 20; // each finds out how long some more lines are
    for (int round = 0; round < MOST_ROUNDS; ++round)
    {
        SetViewStart(aPlace);
        if (!Pass()) return false;
        aPlace = LastViewStart();
        const double beyond = ViewStart() - aPlace;
        if (beyond <= Tolerance(aPlace) && (!aIsEnd || beyond >= -Tolerance(aPlace))) break;
    }
    return true;
}

void GroupedRect::Go(const Step &aWay)
{
    mFilling.Do(
        [this, aWay]
        {
            mWay = aWay;
            Follow();
        });
}

void GroupedRect::Follow()
{
    mFilling.Do(
        [this]
        {
            // Works on a copy, as the way may replace or drop mWay while it runs.
            if (const Step way = mWay) way();
            else Pass();
            // mWay and mIsBuilding are still set here, so the repeated run goes the same way and
            // still counts as building.
            if (mFilling.IsOver()) return Follow();
            mWay = nullptr;
            const bool isNew = std::exchange(mIsBuilding, false);
            if (isNew) SetEnabled(true);
            Layout::ArrangeMarked();
            if (isNew && mPlaysFadeIn) mFades.Begin();
        });
}

void GroupedRect::Adapt()
{
    Settle();
    // Who pulls it beyond the end goes on to do so; but nobody is left behind there by what has gone.
    const double last = LastViewStart();
    // If the view was 40 beyond the end at the last pass and the list then loses 500, it would be
    // 540 beyond, so it goes to the new end. At 40 it stays. A way that was waiting runs
    // afterwards.
    if (ViewStart() - last > mSeenBeyond + Tolerance(last))
        mWay = [this, way = mWay]
        {
            if (Show(LastViewStart()) && way) way();
        };
    Follow();
}

// Fills the view once and brings content, masks and notes up to date. True if it got to its end
// and nothing asked for another run.
bool GroupedRect::Pass()
{
    const double start = ViewStart();
    const bool isWhole = Match();
    mSeenLength = -1; // if this ends early, the next frame tries again
    if (IsEnding() || mLive.HasLost()) return false;
    if (ViewStart() != start) Go(nullptr); // a script has moved it, and that counts
    if (isWhole) FollowReached();
    Settle();
    mSeenStart = ViewStart();
    // The content reaches just to the end of the live lines, measured from mOrigin.
    mAxis.SetLength(Content->MakeRect(), mLive.IsEmpty() ? 0 : float(mLive.Place(mBegin, mAxis) - mOrigin));
    // Not before this: what `Match` gave back and took again has stayed on, and only what is left
    // over is switched off.
    mStock.Park();
    mSeenBeyond = std::max(mSeenStart - LastViewStart(), 0.0);
    if (isWhole) mSeenLength = ViewLength();
    if (mItemMask) mLive.Fade(mSeenStart, mSeenStart + double(ViewLength()));
    mFades.TellEnd();
    return isWhole && !mFilling.IsOver();
}

// Recycles lines at both ends, then adds lines until the view is covered. Lines are added as soon
// as room shows but leave 50 units later, so small movements to and fro don't refill them.
bool GroupedRect::Match()
{
    const double start = ViewStart(), end = start + double(ViewLength());
    if (mLive.HasLost()) mLive.RecycleFrom(0, INT32_MIN);
    while (!mLive.IsEmpty() && !KeepsHead())
    {
        const Line line = mLive.Edge(true);
        const float after = mPlaces.Length(line) + mPlaces.Shape(line.Group).PaddingEnd + MARGIN;
        // A line at 100 with a length of 80 and no padding stays until the view starts beyond 230.
        if (PlaceOf(line) + double(after) >= start) break;
        mLive.RecycleLine(true);
    }
    while (!mLive.IsEmpty())
    {
        const Line line = mLive.Edge(false);
        if (PlaceOf(line) <= end + double(mPlaces.Shape(line.Group).PaddingStart + MARGIN)) break;
        mLive.RecycleLine(false);
    }
    if (mLive.IsEmpty())
        if (const Line line = mPlaces.At(start - mBegin); line && !AddLine(line, false)) return false;
    for (const bool isFirst : {true, false})
        while (!mLive.IsEmpty())
        {
            // Asked for anew each time, as `AddLine` may change the edge, its length and mBegin.
            const Line edge = mLive.Edge(isFirst);
            const bool isCut = mLive.IsCut(isFirst);
            const bool isFull = isFirst ? PlaceOf(edge) <= start : PlaceOf(edge) + double(mPlaces.Length(edge)) >= end;
            if (isFull && !isCut) break;
            // An edge line that is there in part is completed before the next one is begun.
            const Line next = isCut ? edge : isFirst ? mPlaces.Before(edge) : mPlaces.After(edge);
            if (!next) break;
            if (!AddLine(next, isFirst)) return false;
        }
    return true;
}

void GroupedRect::FollowReached()
{
    // Up to the group that comes next into view; all, if nothing is left to come.
    const Line next = mLive.IsEmpty() ? Line{} : mPlaces.After(mLive.Edge(false));
    // Never goes down here, so groups that were scrolled past keep their records at a `Refit`.
    mReached = std::max(mReached, next ? next.Group + 1 : Groups());
}

// Makes the items that the line still lacks. False means that an object was lost or the filling is
// over, and the pass must stop.
bool GroupedRect::AddLine(const Line &aLine, bool aFirst)
{
    const GroupShape &shape = mPlaces.Shape(aLine.Group);
    const int32_t before = aLine.Number * shape.ItemPerLine;
    int32_t from = mPlaces.FirstId(aLine.Group) + before;
    int32_t to = from + std::min(shape.ItemPerLine, mPlaces.Items(aLine.Group) - before);
    if (const LiveGroups::Group *group = mLive.Find(aLine.Group)) // part of the line may be there
    {
        if (aFirst) to = std::min(to, group->ItemList.front()->Id);
        else from = std::max(from, group->ItemList.back()->Id + 1);
    }
    // Noted before filling: a script that calls `Refit` meanwhile must not replace this group's
    // record.
    mReached = std::max(mReached, aLine.Group + 1);
    float length = 0;
    std::vector<ItemPointer> entering;
    for (int32_t i = 0, count = to - from; i < count; ++i)
    {
        // At the start they are made backwards, as each goes in front of those alive.
        const ItemPointer item = AddItem(aLine.Group, aFirst ? to - 1 - i : from + i, aFirst);
        if (!item) return false;
        length = std::max(length, item->Size);
        if (mItemFadein) entering.push_back(item);
        if (mFilling.IsOver()) break;
    }
    Learn(aLine, length, aFirst);
    if (!mIsBuilding && !aFirst) mFades.Join(entering, mPlaces.FirstId(aLine.Group), shape.ItemPerLine);
    if (mIsBuilding && mPlaysReset)
        for (const ItemPointer &item : entering) mFades.Reset(*item);
    return !mFilling.IsOver();
}

// If a line before the view turns out to be 120 long instead of 100, mBegin goes back by 20, so
// that the lines behind it stay where they are. Otherwise those behind it move on.
void GroupedRect::Learn(const Line &aLine, float aLength, bool aStaysBelow)
{
    const double more = mPlaces.Learn(aLine, mPlaces.Shape(aLine.Group).Proper(aLength));
    if (!aStaysBelow) return;
    mBegin -= more;
    mGrown += more;
}

ItemPointer GroupedRect::AddItem(int32_t aGroup, int32_t aId, bool aFirst)
{
    Ref<RectTransform> parent;
    const LiveGroups::Group *live = mLive.Find(aGroup);
    const int32_t style = mPlaces.Shape(aGroup).Style;
    if (live) parent = live->Trans;
    else
    {
        parent = &mStock.TakeGroup(style);
        parent->Owner().SetName("group_" + std::to_string(aGroup));
        if (!aFirst || mLive.IsEmpty()) parent->SetSiblingIndex(INT32_MAX);
        else
        {
            // One that comes from further up leaves its place to those behind it.
            const int32_t next = mLive.All().front().Trans->SiblingIndex();
            // Taking it out shifts those behind it down by one: with the next group at 5, one from
            // 2 goes to 4, and one from 8 to 5.
            parent->SetSiblingIndex(parent->SiblingIndex() < next ? next - 1 : next);
        }
        parent->Owner().SetActive(true);
    }
    const ItemPointer item = TakeFilled(aGroup, aId, *parent);
    if (!item)
    {
        // A group taken for this item alone must go back, or it would stay on without being alive.
        if (!live) mStock.Return(style, parent.Get());
        return nullptr;
    }
    mLive.Add(item, *parent, aFirst);
    Guard([&] { return CallName("UpdateItem"); }, [&] { TellUpdated(item); });
    if (!item->Trans) return nullptr;
    // Measured after the callback, which may still change what decides the length.
    item->Size = mStock.Measure(*item);
    return item;
}

// Gives an item with its numbers set and its content written, but not yet alive. Null if a script
// has ended its object meanwhile.
ItemPointer GroupedRect::TakeFilled(int32_t aGroup, int32_t aId, RectTransform &aParent)
{
    const int32_t style = mPlaces.Shape(aGroup).Style;
    ItemPointer item = mStock.TakeItem(style, aParent, aGroup, aId);
    const bool isNew = !item;
    if (isNew)
    {
        item = NewItem();
        mStock.MakeItem(*item, style, aParent);
    }
    item->Id = aId;
    item->GrpId = aGroup;
    item->Pos = 0;
    item->Trans->Owner().SetName(std::to_string(item->Id));
    item->Trans->Owner().SetActive(true);
    if (isNew) Guard([&] { return CallName("CreateNewItem"); }, [&] { TellNew(item); });
    Write(item);
    return item->Trans ? item : nullptr;
}

void GroupedRect::Write(const ItemPointer &aItem)
{
    if (!aItem->Trans) return; // a script has ended it
    // The group goes into the upper 32 bits and the id into the lower: group 2 and id 5 give
    // 8589934597. The unsigned cast keeps a negative id from overwriting the group.
    mFilling.Begin(aItem->Trans->Owner(), int64_t(aItem->GrpId) << 32 | uint32_t(aItem->Id));
    Guard([&] { return CallName("FillItem"); }, [&] { Fill(Record(aItem->GrpId), aItem); });
}

// Fills a line just to learn its length, and returns the item at once. FirstId plus the line's
// number is its id for shapes with own sizes, as these have one item per line.
void GroupedRect::Try(const Line &aLine)
{
    const int32_t style = mPlaces.Shape(aLine.Group).Style;
    const LiveGroups::Group *group = mLive.Find(aLine.Group);
    const bool isLive = group && group->Trans;
    const Ref<RectTransform> parent = isLive ? group->Trans : Ref(&mStock.TakeGroup(style));
    parent->Owner().SetActive(true);
    if (const ItemPointer item = TakeFilled(aLine.Group, mPlaces.FirstId(aLine.Group) + aLine.Number, *parent))
    {
        Learn(aLine, mStock.Measure(*item), PlaceOf(aLine) < ViewStart());
        mStock.Return(item);
    }
    if (!isLive) mStock.Return(style, parent.Get());
}

// Doesn't measure; for shapes with own sizes, `HaveResized` notices a new length later.
void GroupedRect::FillAgain(const ItemPointer &aItem)
{
    Write(aItem);
    if (aItem->Trans) Guard([&] { return CallName("UpdateItem"); }, [&] { TellUpdated(aItem); });
}

// Expects that no live item has lost its object. An item's length is its line's here, as shapes
// with own sizes have one per line.
bool GroupedRect::HaveResized()
{
    bool have = false;
    for (const LiveGroups::Group &group : mLive.All())
    {
        if (!mPlaces.Shape(group.Id).HasOwnSizes) continue;
        for (const ItemPointer &item : group.ItemList)
        {
            if (mAxis.Along(item->Trans->SizeDelta()) == item->Size) continue;
            item->Size = mStock.Measure(*item);
            const Line line = mPlaces.LineOf(group.Id, item->Id);
            // Growth of a line that starts before the view goes upwards, so what is seen doesn't
            // jump.
            Learn(line, item->Size, PlaceOf(line) < ViewStart());
            have = true;
        }
    }
    return have;
}
}
