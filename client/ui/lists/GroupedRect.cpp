/*
 * Shows a long list of groups by keeping objects just for the lines near the view and reusing them
 * as it scrolls. SetGroups stores the records, Refresh begins to show them, and from then on
 * OnLateUpdate runs Pass when something has moved or changed size. Pass lets Match drop far lines
 * and add missing ones, then places what is live. Lines are measured once filled, and Learn
 * corrects the places by that. Filling calls scripts that may refresh, clear or end the list;
 * mPass and mOpening tell the interrupted code to stop.
 */
#include "client/ui/lists/GroupedRect.h"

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

// Prepares the list once; later calls return at once. Content that lacks what the list needs is
// logged rather than thrown, and SetGroups then stores nothing.
bool GroupedRect::Open()
{
    if (IsOpen()) return true;
    try
    {
        if (!Content) throw std::logic_error("there is no content");
        mAxis = Quillmark::UI::Axis(IsVertical);
        LineGroup *line = IsVertical ? static_cast<LineGroup *>(Content->Get<VerticalGroup>())
                                     : static_cast<LineGroup *>(Content->Get<HorizontalGroup>());
        if (!line) throw std::logic_error("the content has no layout group of the list's direction");
        Padding padding = line->Padding();
        (IsVertical ? padding.Top : padding.Left) = 0;
        line->SetPadding(padding);
        mAxis.Prepare(*this);
        const RectTransform &view = Viewport ? Viewport->MakeRect() : Rect();
        mStock.Open(Content->MakeRect(), MakeStore(), mAxis, mAxis.Across(view.Size()), HasOwnSizes());
        mSpacing = line->Spacing();
    }
    catch (const std::logic_error &error)
    {
        Log::Fatal(CallName("Refit") + ": " + error.what());
    }
    return IsOpen();
}

// Until the list is opened, the first child of each group in the content is switched off, so that
// it doesn't show before there is data.
void GroupedRect::OnCreate()
{
    ScrollViewRect::OnCreate();
    if (IsOpen() || !Content) return;
    for (const Engine::Transform *group : Content->Transform().Children())
        if (const Engine::Transform *item = group->Child(0)) item->Owner().SetActive(false);
}

// The new pass number makes IsCurrent fail for code further up the stack that is waiting for a
// script to return.
void GroupedRect::OnDestroy()
{
    ++mPass;
    mFades.Clear();
    ForgetCallbacks();
}

// After SetGroups, mShown may still hold records that mGroups no longer has, so both are gone
// through.
void GroupedRect::ForgetCallbacks()
{
    for (auto *groups : {&mGroups, &mShown})
        for (const auto &group : *groups) ForgetFill(*group);
    mFades.OnStart = mFades.OnFinish = nullptr;
    mFades.OnRunFinish = nullptr;
}

void GroupedRect::CheckGroup(const char *aMethod, int32_t aGroup, int32_t aGroups) const
{
    if (aGroup < 0 || aGroup >= aGroups)
        throw std::out_of_range(CallName(aMethod) + ": there is no group " + std::to_string(aGroup) + " among " +
                                std::to_string(aGroups));
}

int32_t GroupedRect::Checked(const char *aMethod, int32_t aCount) const
{
    if (aCount >= 0 && aCount <= MOST_ITEMS) return aCount;
    Log::Warn(CallName(aMethod) + ": a group can't have " + std::to_string(aCount) + " items");
    return std::clamp(aCount, 0, MOST_ITEMS);
}

// Before anything is shown, this just stores the groups. Empty pointers are taken out, which moves
// later groups up: B in {A, none, B} becomes group 1. A group with a style out of range keeps its
// number but gets no items. The warning names the first fault alone.
void GroupedRect::SetGroups(std::vector<std::shared_ptr<GroupRecord>> aGroups)
{
    if (!Open()) return;
    std::string faults;
    for (size_t i = 0; i < aGroups.size() && faults.empty(); ++i)
        if (!aGroups[i]) faults = "group " + std::to_string(i) + " is none";
        else if (aGroups[i]->Style < 0 || aGroups[i]->Style >= mStock.Styles())
            faults = "group " + std::to_string(i) + " has the style " + std::to_string(aGroups[i]->Style) +
                     ", but there are " + std::to_string(mStock.Styles());
    if (!faults.empty()) Log::Warn(CallName("Refit") + ": " + faults + ": such groups are left out");
    std::erase(aGroups, nullptr);
    mGroups = std::move(aGroups);
    if (mReached == 0) return;
    // What has been reached stays until it is shown anew.
    mShown.resize(size_t(mReached));
    for (size_t i = mShown.size(); i < mGroups.size(); ++i) mShown.push_back(mGroups[i]);
    mPlaces.Resize(int32_t(mShown.size()));
    for (int32_t i = mReached; i < Groups(); ++i) SetItems(i);
    Follow();
}

// A folded group, or one of an unknown style, stays in the order with no items. It borrows the
// shape of style 0, as its own style may not be a valid index. A count out of range is corrected
// in the record itself.
void GroupedRect::SetItems(int32_t aGroup, int32_t aGone)
{
    GroupRecord &group = Record(aGroup);
    const bool isShown = !group.Fold && group.Style >= 0 && group.Style < mStock.Styles();
    if (isShown && group.Count != 0) group.Count = Checked("Refit", group.Count);
    mPlaces.Set(aGroup, mStock.Shape(isShown ? group.Style : 0), isShown ? group.Count : 0, aGone);
}

void GroupedRect::Refresh(bool aPlayFadeIn, bool aPlayFadeOut, const ItemStep &aItemFadeInStart,
                          const ItemStep &aItemFadeInFinish, int32_t aStartGroup, int32_t aStartItem,
                          bool aFadeOnCreateOnly)
{
    if (!IsOpen()) return Log::Warn(CallName("Refresh") + ": it needs groups first, by Refit");
    if (aStartGroup != 0) CheckGroup("Refresh", aStartGroup, int32_t(mGroups.size()));
    ClearLive();
    // Taken after ClearLive, which raises it. If a script refreshes or clears the list during
    // Show, the numbers differ, and this call leaves the rest to the later one.
    const uint32_t opening = mOpening;
    mShown = mGroups;
    mPlaces.Assign(int32_t(mShown.size()), mSpacing);
    for (int32_t i = 0; i < Groups(); ++i) SetItems(i);
    mFades.IsOnlyOfRun = aFadeOnCreateOnly;
    mFades.OnStart = aItemFadeInStart;
    mFades.OnFinish = aItemFadeInFinish;

    while (aStartGroup > 0 && Record(aStartGroup).Fold) --aStartGroup;
    double place = 0;
    if (aStartGroup > 0 || aStartItem > 0)
    {
        const int32_t items = mPlaces.Items(aStartGroup);
        place = mPlaces.Start(aStartGroup);
        if (items > 0)
        {
            const GroupShape &shape = mPlaces.Shape(aStartGroup);
            const int32_t line = std::clamp(aStartItem, 0, items - 1) / shape.ItemPerLine;
            place = mPlaces.Start({aStartGroup, line}) - double(shape.PaddingStart);
        }
    }
    mBegin = BeginFor(place);
    mOrigin = 0;
    // While building, AddLine keeps new items out of mFades.Join; their fades begin together
    // below, once the layout is arranged.
    mIsBuilding = true;
    mPlaysReset = aPlayFadeOut;
    Show(mBegin + place);
    if (opening != mOpening || IsEnding()) return;
    mIsBuilding = false;
    OnLengthChanged();
    SetEnabled(true);
    Layout::ArrangeMarked();
    if (aPlayFadeIn) mFades.Begin();
}

// Leaves mGroups alone, so that Refresh can show them right after. mOrigin is zeroed before
// SetViewStart, which subtracts it.
void GroupedRect::ClearLive()
{
    ++mPass;
    ++mOpening;
    mIsBuilding = false;
    SetEnabled(false);
    mFades.Clear();
    RecycleFrom(0, 0);
    mReached = 0;
    mPlaces.Assign(0, mSpacing);
    mShown.clear();
    mBegin = mOrigin = mGrown = 0;
    SetViewStart(0);
    Settle();
    SetLengths();
    mStock.Park();
}

void GroupedRect::Clear()
{
    if (!IsOpen()) return;
    ClearLive();
    ForgetCallbacks();
}

// Acts on the last reached group and ignores calls for others. After SetGroups its record in
// mShown can differ from the one in mGroups, so both get the count. Items past the new count leave
// before mPlaces learns of it: from 10 to 7, those with the indices 7 to 9.
void GroupedRect::RefreshGroupCount(int32_t aGroup, int32_t aCount)
{
    if (mReached == 0 || aGroup != mReached - 1) return;
    Record(aGroup).Count = Checked("RefreshGroupCount", aCount);
    if (aGroup < std::ssize(mGroups)) mGroups[size_t(aGroup)]->Count = Record(aGroup).Count;
    RecycleFrom(aGroup, Record(aGroup).Count);
    SetItems(aGroup);
    Follow();
}

void GroupedRect::AddFadeInFinishCallback(const Step &aCallback) { mFades.OnRunFinish += aCallback; }

void GroupedRect::PlayFadeInAnim(int32_t aGroup, int32_t aItem, const Step &aThen)
{
    mFades.Play(aGroup, aItem, aThen);
}

void GroupedRect::OnLateUpdate()
{
    const Vector3 scale = Transform().Scale();
    if (!IsOpen() || scale.x == 0 || scale.y == 0) return;
    ScrollViewRect::OnLateUpdate();
    if (IsActive()) Advance();
    if (!IsActive()) return; // a script has closed it
    // HasLost is asked before HaveResized, which reads the transforms of live items and needs them
    // to be there.
    if (HasLost() || HaveResized() || ViewStart() != mSeenStart || ViewLength() != mSeenLength) Pass();
}

void GroupedRect::OnEnable()
{
    ScrollViewRect::OnEnable();
    mSeenLength = -1; // what was filled while it was off had no layout
}

float GroupedRect::ViewLength() const { return mAxis.Along((Viewport ? Viewport->MakeRect() : Rect()).Size()); }

// Places in the list are doubles, while the content's own position is a float counted from
// mOrigin, so it can stay small far down. With mOrigin 5000 and the view 120 into the content,
// this gives 5120.
double GroupedRect::ViewStart() const { return double(mAxis.ViewStart(Content->MakeRect())) + mOrigin; }

void GroupedRect::SetViewStart(double aPlace) { mAxis.SetViewStart(Content->MakeRect(), float(aPlace - mOrigin)); }

// ListStart is the least, for lists shorter than the view: with a total of 300 and a view of 500,
// the other value is mBegin - 200.
double GroupedRect::LastViewStart() const
{
    return std::max(ListStart(), mBegin + mPlaces.Total() - double(ViewLength()));
}

// DragOrigin moves by the same step, so a drag that is under way doesn't jump.
void GroupedRect::MoveContent(double aForward)
{
    if (aForward == 0) return;
    RectTransform &content = Content->MakeRect();
    const Vector2 before = content.AnchoredPosition();
    mAxis.SetViewStart(content, float(double(mAxis.ViewStart(content)) + aForward));
    DragOrigin += content.AnchoredPosition() - before;
    Remember();
}

// The content begins at mOrigin, so aReach is widened to the whole list. Vertically, with the
// content's top at 0, 200 of the list before it and a length of 1000, Position.y becomes 0 + 200 -
// 1000 = -800, and the top 200.
void GroupedRect::Extend(Engine::Rect &aReach) const
{
    if (Groups() == 0) return;
    const float before = float(mOrigin - ListStart()), length = float(mBegin + mPlaces.Total() - ListStart());
    if (mAxis.IsVertical()) aReach.Position.y = aReach.Max().y + before - length;
    else aReach.Position.x -= before;
    aReach.Size[mAxis.IsVertical() ? 1 : 0] = length;
}

// A pass can find lines shorter than reckoned, which moves the end: if 1000 was asked for and the
// last place turns out to be 900, the next round goes there. With aIsEnd, a view short of the end
// goes on as well. After the last round the place is taken as it is; false means that a pass
// didn't finish.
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

void GroupedRect::Follow()
{
    OnLengthChanged();
    if (!Pass()) return;
    OnLengthChanged(); // as it has turned out
    Layout::ArrangeMarked();
}

// The seen values are noted once everything is placed, so that OnLateUpdate finds no change
// afterwards. TellEnd comes last, as its listeners may start another pass; the result tells
// whether this one is still the latest.
bool GroupedRect::Pass()
{
    const uint32_t pass = ++mPass;
    if (!Match())
    {
        if (IsCurrent(pass)) mSeenLength = -1; // a script has ended an item: once more in the next frame
        return false;
    }
    FollowReached();
    Settle();
    mGrown = 0;
    SetLengths();
    mStock.Park();
    if (mItemMask) Mask();
    mSeenStart = ViewStart();
    mSeenLength = ViewLength();
    mFades.TellEnd();
    return IsCurrent(pass);
}

// Drops far lines at both ends, then extends the rest, first towards the start and then towards
// the end, until the view is covered. With no live lines it begins at the view's start. False
// means that a script interfered.
bool GroupedRect::Match()
{
    const double start = ViewStart(), end = start + double(ViewLength());
    if (HasLost()) RecycleFrom(0, 0);
    while (!mLive.empty() && !KeepsHead())
    {
        const Line line = EdgeLine(true);
        // With the view at 1000 and no PaddingEnd, a line at 800 of length 100 goes, as 800 + 100
        // + 50 = 950; one of length 160 reaches 1010 and stays.
        const float after = mPlaces.Length(line) + mPlaces.Shape(line.Group).PaddingEnd + MARGIN;
        if (PlaceOf(line) + double(after) >= start) break;
        RecycleLine(true);
    }
    while (!mLive.empty())
    {
        const Line line = EdgeLine(false);
        if (PlaceOf(line) <= end + double(mPlaces.Shape(line.Group).PaddingStart + MARGIN)) break;
        RecycleLine(false);
    }
    if (mLive.empty())
        if (const Line line = mPlaces.At(start - mBegin); line && !AddLine(line, false)) return false;
    for (const bool isFirst : {true, false})
        while (!mLive.empty())
        {
            const Line edge = EdgeLine(isFirst);
            // A line that is there in part is completed first, even if it already covers the edge
            // of the view.
            const bool isCut = IsCut(isFirst);
            const bool isFull = isFirst ? PlaceOf(edge) <= start : PlaceOf(edge) + double(mPlaces.Length(edge)) >= end;
            if (isFull && !isCut) break;
            const Line next = isCut ? edge : isFirst ? mPlaces.Before(edge) : mPlaces.After(edge);
            if (!next) break;
            if (!AddLine(next, isFirst)) return false;
        }
    return true;
}

// If the last live group is complete, the groups without items after it count as reached, and so
// does the next one with items. For counts of 4, 0, 0 and 6 with group 0 complete, reached goes
// from 1 to 4.
void GroupedRect::FollowReached()
{
    int32_t reached = mLive.empty() ? 0 : mLive.back().Id + 1;
    if (mLive.empty() || IsCompleteAt(mLive.back()))
        while (reached < Groups())
            if (mPlaces.Items(reached++) > 0) break;
    mReached = std::max(mReached, reached);
}

// Needs an ItemList that isn't empty, which Recycle ensures by removing a group along with its
// last item.
bool GroupedRect::IsCompleteAt(const LiveGroup &aGroup) const
{
    return IndexOf(*aGroup.ItemList.back()) + 1 >= mPlaces.Items(aGroup.Id);
}

bool GroupedRect::IsEndLive() const
{
    return !mLive.empty() && IsCompleteAt(mLive.back()) && !mPlaces.After(EdgeLine(false));
}

GroupPlaces::Line GroupedRect::EdgeLine(bool aFirst) const
{
    const LiveGroup &group = aFirst ? mLive.front() : mLive.back();
    const ListItem &item = *(aFirst ? group.ItemList.front() : group.ItemList.back());
    return {group.Id, IndexOf(item) / mPlaces.Shape(group.Id).ItemPerLine};
}

// With 3 items per line, a first item of index 4 means a cut, as 4 % 3 = 1. So does a last one of
// index 4, as 5 % 3 = 2, unless the group ends there: its last line may be short.
bool GroupedRect::IsCut(bool aFirst) const
{
    const LiveGroup &group = aFirst ? mLive.front() : mLive.back();
    const int32_t perLine = mPlaces.Shape(group.Id).ItemPerLine;
    return aFirst ? IndexOf(*group.ItemList.front()) % perLine != 0
                  : !IsCompleteAt(group) && (IndexOf(*group.ItemList.back()) + 1) % perLine != 0;
}

void GroupedRect::RecycleLine(bool aFirst)
{
    const Line line = EdgeLine(aFirst);
    const int32_t perLine = mPlaces.Shape(line.Group).ItemPerLine;
    std::vector<ItemPointer> &items = (aFirst ? mLive.front() : mLive.back()).ItemList;
    const auto isInLine = [&](const ItemPointer &aItem) { return IndexOf(*aItem) / perLine == line.Number; };
    const auto first = std::ranges::find_if(items, isInLine), last = std::find_if_not(first, items.end(), isInLine);
    Recycle(aFirst ? mLive.begin() : std::prev(mLive.end()), first, last);
}

// Works from the back: later groups go whole, aGroup from aIndex on. If group 2 holds 3 to 7 and
// group 3 is live too, (2, 5) takes group 3 and then 5 to 7.
void GroupedRect::RecycleFrom(int32_t aGroup, int32_t aIndex)
{
    while (!mLive.empty() && mLive.back().Id >= aGroup)
    {
        std::vector<ItemPointer> &items = mLive.back().ItemList;
        const bool isThere = mLive.back().Id == aGroup;
        const auto first =
            std::ranges::find_if(items, [&](const auto &aItem) { return !isThere || IndexOf(*aItem) >= aIndex; });
        // Asked before Recycle, which makes the iterator invalid. If items stay, the loop must
        // end, or this group would come up again.
        const bool isAll = first == items.begin();
        Recycle(std::prev(mLive.end()), first, items.end());
        if (!isAll) break;
    }
}

void GroupedRect::Recycle(std::vector<LiveGroup>::iterator aGroup, std::vector<ItemPointer>::iterator aFirst,
                          std::vector<ItemPointer>::iterator aLast)
{
    for (auto item = aFirst; item != aLast; ++item)
    {
        mFades.Leave(**item);
        mStock.Return(*item);
    }
    aGroup->ItemList.erase(aFirst, aLast);
    if (!aGroup->ItemList.empty()) return;
    mStock.Return(aGroup->Style, aGroup->Trans.Get());
    mLive.erase(aGroup);
}

bool GroupedRect::AddLine(const Line &aLine, bool aFirst)
{
    const GroupShape &shape = mPlaces.Shape(aLine.Group);
    int32_t from = aLine.Number * shape.ItemPerLine;
    int32_t to = from + std::min(shape.ItemPerLine, mPlaces.Items(aLine.Group) - from);
    if (const LiveGroup *group = FindLive(aLine.Group)) // part of the line may be there
    {
        if (aFirst) to = std::min(to, IndexOf(*group->ItemList.front()));
        else from = std::max(from, IndexOf(*group->ItemList.back()) + 1);
    }
    float length = 0;
    std::vector<ItemPointer> entering;
    for (int32_t i = 0, count = to - from; i < count; ++i)
    {
        const ItemPointer item = AddItem(aLine.Group, aFirst ? to - 1 - i : from + i, aFirst);
        if (!item) return false;
        length = std::max(length, item->Size);
        if (mItemFadein) entering.push_back(item);
    }
    Learn(aLine, length, aFirst);
    if (!mIsBuilding && !aFirst) mFades.Join(entering, FirstId(aLine.Group), shape.ItemPerLine);
    if (mIsBuilding && mPlaysReset)
        for (const ItemPointer &item : entering) mFades.Reset(*item);
    return true;
}

// A length that is NaN, infinite or below the least becomes the least. If a line above grows from
// 100 to 130, the starts after it rise by 30 and mBegin falls by 30, so what is in view keeps its
// place.
void GroupedRect::Learn(const Line &aLine, float aLength, bool aStaysBelow)
{
    const float least = mPlaces.Shape(aLine.Group).LeastSize();
    const double more = mPlaces.Learn(aLine, aLength >= least && std::isfinite(aLength) ? aLength : least);
    if (!aStaysBelow) return;
    mBegin -= more;
    mGrown += more;
}

ItemPointer GroupedRect::AddItem(int32_t aGroup, int32_t aIndex, bool aFirst)
{
    Ref<RectTransform> parent;
    const LiveGroup *live = FindLive(aGroup);
    const int32_t style = mPlaces.Shape(aGroup).Style;
    if (live) parent = live->Trans;
    else
    {
        parent = &mStock.TakeGroup(style);
        parent->Owner().SetName("group_" + std::to_string(aGroup));
        if (!aFirst || mLive.empty()) parent->SetSiblingIndex(INT32_MAX);
        else
        {
            // One that comes from further up leaves its place to those behind it.
            const int32_t next = mLive.front().Trans->SiblingIndex();
            // Moving from index 2 to before the one at 5 lets that one slip to 4, so 5 - 1 is
            // right; coming from index 8, it is 5.
            parent->SetSiblingIndex(parent->SiblingIndex() < next ? next - 1 : next);
        }
        parent->Owner().SetActive(true);
    }
    const ItemPointer item = TakeFilled(aGroup, aIndex, *parent);
    if (!item)
    {
        if (!live && !IsEnding()) mStock.Return(style, parent.Get()), mStock.Park();
        return nullptr;
    }
    // The group joins mLive together with its first item, so that no live group is empty.
    if (!live) mLive.insert(aFirst ? mLive.begin() : mLive.end(), {.Trans = parent, .Id = aGroup, .Style = style});
    std::vector<ItemPointer> &items = (aFirst ? mLive.front() : mLive.back()).ItemList;
    items.insert(aFirst ? items.begin() : items.end(), item);
    item->Trans->SetSiblingIndex(aFirst ? 0 : INT32_MAX);
    const uint32_t pass = mPass;
    Guard([&] { return CallName("UpdateItem"); }, [&] { TellUpdated(item); });
    if (!IsCurrent(pass) || !item->Trans) return nullptr;
    item->Size = mStock.Measure(*item);
    return item;
}

// Takes a used item from the stock or makes one; TellNew is for those just made and comes before
// Fill. Number and group are set first, so that scripts can read them. If a script overtakes the
// pass, the item goes back hidden.
ItemPointer GroupedRect::TakeFilled(int32_t aGroup, int32_t aIndex, RectTransform &aParent)
{
    const uint32_t pass = mPass;
    const int32_t style = mPlaces.Shape(aGroup).Style;
    ItemPointer item = mStock.TakeItem(style, aParent);
    const bool isNew = !item;
    if (isNew)
    {
        item = NewItem();
        mStock.MakeItem(*item, style, aParent);
    }
    item->Id = FirstId(aGroup) + aIndex;
    item->GrpId = aGroup;
    item->Pos = 0;
    item->Trans->Owner().SetName(std::to_string(item->Id));
    item->Trans->Owner().SetActive(true);
    if (isNew) Guard([&] { return CallName("CreateNewItem"); }, [&] { TellNew(item); });
    if (IsCurrent(pass)) Guard([&] { return CallName("FillItem"); }, [&] { Fill(Record(aGroup), item); });
    if (IsCurrent(pass) && item->Trans) return item;
    if (item->Trans && !IsEnding())
    {
        item->Trans->Owner().SetActive(false);
        mStock.Return(item);
    }
    return nullptr;
}

// Finds out a line's length without making it live: an item is filled, measured and returned to
// the stock. For a line above the view, Learn moves mBegin, so that what is in view stays put.
bool GroupedRect::Try(const Line &aLine)
{
    const uint32_t pass = mPass;
    const int32_t style = mPlaces.Shape(aLine.Group).Style;
    const LiveGroup *live = FindLive(aLine.Group);
    RectTransform &parent = live && live->Trans ? *live->Trans : mStock.TakeGroup(style);
    if (!live) parent.Owner().SetActive(true);
    const ItemPointer item = TakeFilled(aLine.Group, aLine.Number, parent);
    if (item)
    {
        Learn(aLine, mStock.Measure(*item), PlaceOf(aLine) < ViewStart());
        mStock.Return(item);
    }
    if (live || IsEnding()) return IsCurrent(pass);
    if (!IsCurrent(pass)) parent.Owner().SetActive(false); // no pass will follow that does
    mStock.Return(style, &parent);
    return IsCurrent(pass);
}

// Doesn't measure: for shapes with their own sizes, HaveResized notices a changed size in
// OnLateUpdate.
void GroupedRect::FillAgain(const ItemPointer &aItem)
{
    const uint32_t pass = mPass;
    Guard([&] { return CallName("FillItem"); }, [&] { Fill(Record(aItem->GrpId), aItem); });
    if (IsCurrent(pass)) Guard([&] { return CallName("UpdateItem"); }, [&] { TellUpdated(aItem); });
}

bool GroupedRect::HasLost() const
{
    return std::ranges::any_of(mLive,
                               [](const LiveGroup &aGroup) {
                                   return !aGroup.Trans || std::ranges::any_of(aGroup.ItemList, [](const auto &aItem)
                                                                               { return !aItem->Trans; });
                               });
}

// Compares SizeDelta and measures just the items that differ. With mSeenLength at -1 it measures
// without that comparison, as there may have been no layout yet.
bool GroupedRect::HaveResized()
{
    bool have = false;
    for (const LiveGroup &group : mLive)
    {
        const GroupShape &shape = mPlaces.Shape(group.Id);
        if (!shape.HasOwnSizes) continue;
        for (const ItemPointer &item : group.ItemList)
        {
            const bool isSeen = mSeenLength >= 0;
            const float size = isSeen ? mAxis.Along(item->Trans->SizeDelta()) : mStock.Measure(*item);
            if (size == item->Size) continue;
            item->Size = isSeen ? mStock.Measure(*item) : size;
            const Line line{group.Id, IndexOf(*item) / shape.ItemPerLine};
            Learn(line, item->Size, PlaceOf(line) < ViewStart());
            have = true;
        }
    }
    return have;
}

// A group that starts at 200, with PaddingStart 10, lines at 210 and 270, items 50 long and
// PaddingEnd 10, ends at 270 + 50 + 10 = 330. So it is 130 long, and its first item lies at 10 in
// it.
void GroupedRect::SetLengths()
{
    if (mLive.empty()) return mAxis.SetLength(Content->MakeRect(), 0);
    double end = 0;
    for (const LiveGroup &group : mLive)
    {
        const GroupShape &shape = mPlaces.Shape(group.Id);
        const double start = GroupStart(group);
        for (const ItemPointer &item : group.ItemList)
        {
            const double place = PlaceOf({group.Id, IndexOf(*item) / shape.ItemPerLine});
            item->Pos = float(place);
            mStock.Place(*item, float(place - start));
            end = place + double(item->Size + shape.PaddingEnd);
        }
        mAxis.SetLength(*group.Trans, float(end - start));
    }
    mAxis.SetLength(Content->MakeRect(), float(end - mOrigin));
}

// Counts from the first live line, so a group whose earlier lines are gone starts just before that
// one.
double GroupedRect::GroupStart(const LiveGroup &aGroup) const
{
    const GroupShape &shape = mPlaces.Shape(aGroup.Id);
    return PlaceOf({aGroup.Id, IndexOf(*aGroup.ItemList.front()) / shape.ItemPerLine}) - double(shape.PaddingStart);
}

// Reads Pos, so SetLengths must have run. An item 100 long gets 2 - 1.5 = 0.5 when the view's
// start is 75 into it, and 0 at 100; at the other end, 25 in view gives 0.5. Between these halves
// it stays at 1.
void GroupedRect::Mask()
{
    const double start = ViewStart(), end = start + double(ViewLength());
    for (const LiveGroup &group : mLive)
        for (const ItemPointer &item : group.ItemList)
        {
            if (!item->MaskAnim) continue;
            const double size = double(item->Size), left = start - double(item->Pos), come = end - double(item->Pos);
            double alpha = 1;
            if (left >= size / 2 && left <= size) alpha = 2 - 2 * left / size;
            else if (come >= 0 && come <= size / 2) alpha = 2 * come / size;
            item->MaskAnim->SetAlpha(float(alpha));
        }
}

const GroupedRect::LiveGroup *GroupedRect::FindLive(int32_t aGroup) const
{
    const auto found = std::ranges::find(mLive, aGroup, &LiveGroup::Id);
    return found == mLive.end() ? nullptr : &*found;
}

// aItem is the item's Id, which counts on from the group's FirstId, not its index in the group.
ItemPointer GroupedRect::FindLive(int32_t aGroup, int32_t aItem) const
{
    const LiveGroup *group = FindLive(aGroup);
    if (!group) return nullptr;
    const auto found = std::ranges::find(group->ItemList, aItem, [](const auto &aLive) { return aLive->Id; });
    return found == group->ItemList.end() ? nullptr : *found;
}
}
