/*
 * Runs a carousel on a fixed set of places: SetUp makes one copy of the template for each place
 * that Measure works out, and afterwards the slots only trade places. The position is a current
 * item plus an offset in pixels. Drags and glides both end in MoveTo, which turns whole steps of
 * that offset into a new current item, lays the slots out again and has the ones that changed
 * their item filled by the script's callback. OnUpdate drives this: it measures again after a
 * resize, follows the pointer, then glides. A running fade-in holds LockInput, which stops both.
 */
#include "client/ui/lists/wheels/ScrollViewPile.h"

#include "client/core/Log.h"
#include "client/core/Timer.h"
#include "client/ui/binding/LuaPart.h"
#include "client/ui/lists/rows/Axis.h"
#include "client/ui/widgets/TransparentGraphic.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"

#include <cmath>

using namespace Engine;
using Quillmark::UI::Axis;
using Quillmark::UI::LuaPart;

namespace Quillmark::Framework::UI_v2
{
using GroupInfo = ScrollViewPile::GroupInfo;
using ItemTemplateInfo = ScrollViewPile::ItemTemplateInfo;

static const auto groups =
    Describe<GroupInfo>("Quillmark.Framework.UI_v2.ScrollViewPile.GroupInfo")
        .Constructor<>()
        .Members<&GroupInfo::Scale, &GroupInfo::ItemNum, &GroupInfo::Spacing, &GroupInfo::PileItem,
                 &GroupInfo::FrontPileBehind, &GroupInfo::StartPos, &GroupInfo::Order>();
static const auto places = Describe<ItemTemplateInfo>("Quillmark.Framework.UI_v2.ScrollViewPile.ItemTemplateInfo")
                               .Members<&ItemTemplateInfo::GroupIndex, &ItemTemplateInfo::Pile, &ItemTemplateInfo::Pos,
                                        &ItemTemplateInfo::Scale, &ItemTemplateInfo::Length, &ItemTemplateInfo::Spacing,
                                        &ItemTemplateInfo::ItemOrder>();
// The defaults stand for trailing parameters: UpdateItemInfo with a count alone shows from item 0
// without a fade-in.
static const auto description =
    Describe<ScrollViewPile, Component>("Quillmark.Framework.UI_v2.ScrollViewPile")
        .Members<&ScrollViewPile::mHorizontal, &ScrollViewPile::GroupInfoList, &ScrollViewPile::ItemAttachRate,
                 &ScrollViewPile::MoveOneItemDis, &ScrollViewPile::mViewport, &ScrollViewPile::mItem,
                 &ScrollViewPile::mButton, &ScrollViewPile::AutoReset, &ScrollViewPile::AutoScrollSpeed,
                 &ScrollViewPile::Loop, &ScrollViewPile::FadeInIntervalTime, &ScrollViewPile::FadeInFromMiddle,
                 &ScrollViewPile::ScrollNeedDist, &ScrollViewPile::mBlockObj, &ScrollViewPile::LockInput,
                 &ScrollViewPile::NormalScale>()
        .Members<&ScrollViewPile::SetUpdateFunc, &ScrollViewPile::UpdateItemInfo, &ScrollViewPile::ScrollTo,
                 &ScrollViewPile::SetShowIndex, &ScrollViewPile::GetCurShowIndex, &ScrollViewPile::FindIndex,
                 &ScrollViewPile::GetRealItemIndex, &ScrollViewPile::GetGroupInfoNum, &ScrollViewPile::GetGroupInfo,
                 &ScrollViewPile::PlayFadeInAnim, &ScrollViewPile::Clean, &ScrollViewPile::CreateItemInitInfo>()
        .Defaults<&ScrollViewPile::SetUpdateFunc>({Value(), Value()})
        .Defaults<&ScrollViewPile::UpdateItemInfo>({0, false});

namespace
{
constexpr const char *FADE_IN = "item_fadein", *BEFORE_FADE_IN = "item_init";
constexpr int32_t MOST_PLACES = 100; // of a group: with more, its order would run into the next group's

/// Also of numbers below 0.
int64_t Wrap(int64_t aIndex, int64_t aCount) { return (aIndex % aCount + aCount) % aCount; }
}

// An empty list fails too, as 0 is even; OnPack and OnCreate test for it themselves, since a
// script may still fill the list. The odd count gives Measure a single middle group, the one at
// `last / 2`.
std::string ScrollViewPile::FindFault() const
{
    const size_t count = GroupInfoList.size();
    // The first and the last group get one place more than they have items, so 98 items make 99
    // places, and the order within a group stays below MOST_PLACES.
    const auto isBad = [](const GroupInfo &aGroup) { return aGroup.ItemNum < 0 || aGroup.ItemNum > MOST_PLACES - 2; };
    if (count % 2 == 0) return "Group num must be odd! GroupNum: " + std::to_string(count);
    if (count == 1) return "one group has no neighbours, there must be 3 at least";
    return std::ranges::any_of(GroupInfoList, isBad) ? "a group must have from 0 to 98 items" : "";
}

void ScrollViewPile::OnPack(const Complaints &aTell) const
{
    if (const std::string fault = FindFault(); !fault.empty() && !GroupInfoList.empty()) aTell("GroupInfoList", fault);
}

void ScrollViewPile::OnCreate()
{
    if (!GroupInfoList.empty()) SetUp(); // otherwise a script will say what it is to be
}

// Does its work once: filled `mItems` mean that it is done. Methods that need the slots call it
// first, because the groups may come from a script after OnCreate, and they do nothing if it
// returns false.
bool ScrollViewPile::SetUp()
{
    if (!mItems.empty()) return true;
    const std::string fault = !mViewport || !mItem ? "mViewport and mItem must be set" : FindFault();
    if (!fault.empty())
    {
        Log::Fatal(CallName("SetUp") + ": " + fault);
        return false;
    }

    mItem->Owner().SetActive(false);
    // Measure runs again on each resize and must then yield as many places as there are slots, so
    // it reads this copy; later changes to GroupInfoList don't reach the layout.
    mGroups = GroupInfoList;
    Measure();
    int32_t group = -1, number = 0;
    for (const ItemTemplateInfo &place : mPlaces)
    {
        // `group` still holds the previous place's group when it is compared, so the number starts
        // at 0 in each group: groups of 1, 3 and 1 items give Item_0_0, Item_0_1, Item_1_0 and so
        // on.
        number = std::exchange(group, place.GroupIndex) == place.GroupIndex ? number + 1 : 0;
        SceneObject *slot = SceneObject::Copy(mItem->Owner(), mItem->Parent());
        slot->SetName("Item_" + std::to_string(group) + "_" + std::to_string(number));
        slot->Transform().SetSiblingIndex(mItem->SiblingIndex()); // among what lies behind and before the template
        if (auto *animation = slot->Get<Animation>())
        {
            animation->PlaysAtStart = false;
            animation->IgnoresTimeScale = true; // it can't be dragged until all are there, also in a halted game
        }
        // Slot n starts at place n. From here on each place has exactly one slot, which MoveTo
        // preserves and PlayFadeInAnim relies on.
        mItems.push_back({&slot->MakeRect(), int64_t(mItems.size())});
    }
    PlaceItems();
    SortItems();
    if (mBlockObj) return true;
    mBlockObj = SceneObject::Make("MoveBlock", mViewport.Get());
    mBlockObj->SetActive(false);
    mBlockObj->Add<TransparentGraphic>();
    mBlockObj->MakeRect().FillParent();
    return true;
}

// Position and order stay 0 here, for Measure to fill in. The length is already scaled: a template
// 100 long in a group of scale 1.5 gives 150.
ItemTemplateInfo ScrollViewPile::CreateItemInitInfo(const GroupInfo &aGrpInfo, int32_t aGrpIndex, int32_t) const
{
    const float length = mItem ? Axis(!mHorizontal).Along(mItem->Size()) : 0;
    return {aGrpIndex, aGrpInfo.PileItem, {}, aGrpInfo.Scale, length * aGrpInfo.Scale, float(aGrpInfo.Spacing), 0};
}

// Takes two passes: the first adds up the room that is needed to find the step within piles, the
// second walks along the list and sets down one place after the other. It needs `mViewport` and
// `mItem`.
void ScrollViewPile::Measure()
{
    const Axis axis(!mHorizontal);
    mViewSize = mViewport->Size();
    const float view = axis.Along(mViewSize);

    float taken = 0;
    int32_t piled = 0; // steps within piles: they share the room that is left
    for (const GroupInfo &group : mGroups)
    {
        if (group.ItemNum == 0) continue;
        const auto count = float(group.ItemNum);
        const float length = CreateItemInitInfo(group, 0, 0).Length;
        // A pile counts as one item's length, and its other items only as steps. With a viewport
        // of 600, a template of 100 and groups of 3 piled, 1 at scale 2 and 3 piled, `taken` is
        // 100 + 200 + 100 = 400 and `piled` is 4, so a step is 200 / 4 = 50.
        if (group.PileItem) piled += group.ItemNum - 1;
        taken += group.PileItem ? length : length * count + (count - 1) * float(group.Spacing);
    }
    const float pileStep = piled > 0 ? (view - taken) / float(piled) : 0;
    const float attach = mHorizontal ? 0.5f - ItemAttachRate : ItemAttachRate - 0.5f;
    const float across = axis.Across(mViewSize) * attach;

    // From the middle of the viewport. Rows without piles lie in its middle.
    float along = mHorizontal && piled == 0 ? -taken / 2 : -view / 2;
    mPlaces.clear();
    mBefore = 1;
    mMiddle = 0;
    const auto last = int32_t(mGroups.size()) - 1;
    for (int32_t i = 0; i <= last; ++i)
    {
        const GroupInfo &group = mGroups[size_t(i)];
        ItemTemplateInfo place = CreateItemInitInfo(group, i, 0);
        const float step = group.PileItem ? pileStep : place.Length + place.Spacing;
        // The first and the last group have one more, beyond the ends, where items come from and go to.
        const int32_t count = group.ItemNum + (i == 0) + (i == last);
        for (int32_t number = 0; number < count; ++number)
        {
            // The first place starts one step too early, so that the second lies flush with the
            // edge. In the example above, with the edge at -300, place 0 is centred on -300 and
            // place 1 on -250. Between groups, half of each length makes neighbours touch.
            if (number > 0) along += step;
            else if (i == 0) along += place.Length / 2 - step;
            else along += (mPlaces.back().Length + place.Length) / 2;
            place.Pos = axis.PositionOf(along, across);
            // With Order 2 and three places this gives 200, 201, 202, or 203, 202, 201 when
            // earlier items are to lie on top.
            place.ItemOrder = group.Order * MOST_PLACES + (group.FrontPileBehind ? count - number : number);
            mPlaces.push_back(place);
        }
        // `mBefore` began at 1 for the extra place at the start: groups of 1, 3 and 1 items give
        // 2, so place 2 is where the current item lies.
        if (i < last / 2) mBefore += group.ItemNum;
        else if (i == last / 2) mMiddle = group.ItemNum;
    }
}

// Sets each slot between its place and the neighbour it is heading for, in position and scale
// alike, according to the share of a step that `mMoveLen` covers.
void ScrollViewPile::PlaceItems()
{
    const auto part = float(mMoveLen / StepLength());
    for (const ItemInfo &item : mItems)
    {
        if (!item.RectTrans) continue;
        const ItemTemplateInfo &from = mPlaces[size_t(item.ItemTemplateIndex)];
        // Moving on to later items shifts slots towards earlier places, hence the minus for a
        // positive part. A slot with no place beyond it stays where it is.
        const int64_t next = item.ItemTemplateIndex - (part > 0) + (part < 0);
        const bool isEnd = next < 0 || next >= int64_t(mPlaces.size());
        const ItemTemplateInfo &to = isEnd ? from : mPlaces[size_t(next)];
        const float way = std::abs(part);
        item.RectTrans->SetAnchoredPosition(from.Pos + (to.Pos - from.Pos) * way);
        item.RectTrans->SetLocalScale(NormalScale * (from.Scale + (to.Scale - from.Scale) * way));
    }
}

// Hands out sibling indices upwards from the lowest one that a slot has now. The slots lie next to
// each other, so siblings outside their range keep their position relative to them.
void ScrollViewPile::SortItems()
{
    std::vector<std::pair<int32_t, RectTransform *>> slots;
    int32_t index = INT32_MAX;
    for (const ItemInfo &item : mItems)
    {
        if (!item.RectTrans) continue;
        slots.emplace_back(mPlaces[size_t(item.ItemTemplateIndex)].ItemOrder, item.RectTrans.Get());
        index = std::min(index, item.RectTrans->SiblingIndex());
    }
    std::ranges::stable_sort(slots, {}, [](const auto &aSlot) { return aSlot.first; });
    for (const auto &[order, slot] : slots)
    {
        if (slot->SiblingIndex() != index) slot->SetSiblingIndex(index);
        ++index;
    }
}

void ScrollViewPile::PutAway(ItemInfo &aSlot) const
{
    aSlot.IsFilled = false;
    if (aSlot.RectTrans) LuaPart::PutAway(aSlot.RectTrans->Owner());
}

// Without a loop, only slots whose IsFilled was cleared are filled, which keeps a move by one step
// cheap; in a loop every slot is filled again each time.
void ScrollViewPile::RefreshItemVisible()
{
    if (mUpdateItemFunc && mUpdateItemFunc.IsGone()) return; // the game begins anew
    bool isMissing = false;
    for (ItemInfo &item : mItems)
    {
        const int64_t place = ItemAt(item), index = GetRealItemIndex(place);
        // GetRealItemIndex wraps around, so the two are equal only within the list: of 10 items,
        // place -1 becomes 9, and the slot is empty unless it loops.
        const bool isThere = mItemNum > 0 && (Loop || place == index);
        if (!isThere) PutAway(item);
        if (!isThere || !item.RectTrans) continue;
        // Marked before the callback runs, so that a repeated refresh doesn't fill this slot again
        // in a list without a loop.
        const bool wasFilled = std::exchange(item.IsFilled, true);
        if (wasFilled && !Loop) continue;
        SceneObject &slot = item.RectTrans->Owner();
        slot.SetActive(true);
        isMissing |= !mUpdateItemFunc;
        const auto name = [&] { return CallName("SetUpdateFunc") + ", filling item " + std::to_string(index); };
        mFilling.Begin(slot, index);
        Guard(name, [&] { mUpdateItemFunc(int32_t(index), &slot); });
        // The callback may have ended this round of filling; the loop then stops, as its indices
        // may be outdated, and the refresh is run anew.
        if (mFilling.IsOver()) return mFilling.Do([this] { RefreshItemVisible(); });
    }
    if (isMissing) Log::Warn(CallName("RefreshItemVisible") + ": Update Func is null!");
}

void ScrollViewPile::SetUpdateFunc(const UpdateItem &aFunc, const ActionVoid &aStopInputFunc,
                                   const ActionVoid &aScrollEndFunc)
{
    mUpdateItemFunc = aFunc;
    mStopInputFunc = aStopInputFunc;
    mScrollEndFunc = aScrollEndFunc;
    mFilling.Renew();
}

void ScrollViewPile::UpdateItemInfo(int32_t aItemNum, int32_t aShowItemIndex, bool aPlayFadeInAnim)
{
    if (!SetUp()) return;
    if (aItemNum < 0) Log::Warn(CallName("UpdateItemInfo") + ": " + std::to_string(aItemNum) + " items count as none");
    mFilling.Do(
        [=, this]
        {
            EndFadeIn();
            // Otherwise ShowFrom would keep a running glide for an unchanged index, and the slots
            // would fade in between two places.
            if (aPlayFadeInAnim) mAutoScrolling = false;
            ShowFrom("UpdateItemInfo", std::max(aItemNum, 0), aShowItemIndex);
            if (aPlayFadeInAnim && !mFilling.IsOver()) PlayFadeInAnim();
        });
}

void ScrollViewPile::SetShowIndex(int32_t aShowIndex)
{
    if (SetUp()) mFilling.Do([this, aShowIndex] { ShowFrom("SetShowIndex", mItemNum, aShowIndex); });
}

// An index outside the list is reported but still shown. The slots keep their places, so their
// order needs no sorting here.
void ScrollViewPile::ShowFrom(std::string_view aMethod, int32_t aCount, int32_t aIndex)
{
    // For another item the slots are cleared; for the same one they stay on view and are only
    // marked to be filled again, with the new data.
    for (ItemInfo &item : mItems)
        if (aIndex != mCurShowIndex) PutAway(item);
        else item.IsFilled = false;
    mItemNum = aCount;
    if (!Loop && (aIndex < 0 || aIndex >= std::max(mItemNum, 1)))
        Log::Warn(CallName(aMethod) + ": there is no item " + std::to_string(aIndex) + " among " +
                  std::to_string(mItemNum));
    // News of the items that are shown already disturb no movement.
    if (aIndex != mCurShowIndex || !(IsHeld() || mAutoScrolling))
    {
        mMoveLen = 0;
        mAutoScrolling = mIsSent = false;
    }
    // A list that shrinks during a glide mustn't leave it heading past the end: with a target of
    // 12 and 5 items left, it goes to 4.
    mAutoScrollTargetIndex = std::min(mAutoScrollTargetIndex, std::max<int64_t>(mItemNum - 1, 0));
    mCurShowIndex = aIndex;
    PlaceItems();
    RefreshItemVisible();
}

int64_t ScrollViewPile::GetRealItemIndex(int64_t aIndex) const { return mItemNum > 0 ? Wrap(aIndex, mItemNum) : -1; }

int64_t ScrollViewPile::FindIndex(const SceneObject *aItem) const
{
    for (const ItemInfo &item : mItems)
        if (item.RectTrans && &item.RectTrans->Owner() == aItem) return GetRealItemIndex(ItemAt(item));
    return -1;
}

GroupInfo ScrollViewPile::GetGroupInfo(int32_t aInfoIndex) const
{
    const bool isThere = aInfoIndex >= 0 && aInfoIndex < GetGroupInfoNum();
    // Scale is set because it defaults to 1, unlike the other fields.
    return isThere ? GroupInfoList[size_t(aInfoIndex)] : GroupInfo{.Scale = 0};
}

// The drag in pixels that makes one item. Unless it is given, it is the distance from the place
// before the middle group to that group's first, which exists as `mBefore` is at least 1. It never
// falls below 1, as others divide by it.
double ScrollViewPile::StepLength() const
{
    if (MoveOneItemDis > 0) return MoveOneItemDis;
    const auto middle = size_t(mBefore);
    const float units = middle < mPlaces.size() ? glm::distance(mPlaces[middle].Pos, mPlaces[middle - 1].Pos) : 0;
    return std::max(1.0, double(units) * double(Canvas::PixelsPerUnitAt(Owner())));
}

// Takes the whole offset from the current item, not a difference. With a step of 100, 250 moves
// the current item on by 2 and leaves 50; -250 moves it back by 2 and leaves -50.
void ScrollViewPile::MoveTo(double aWay)
{
    const double step = StepLength(), steps = std::trunc(aWay / step);
    if (steps == 0)
    {
        mMoveLen = aWay;
        return PlaceItems();
    }
    mFilling.Do(
        [=, this]
        {
            mMoveLen = aWay - steps * step;
            const auto count = int64_t(mPlaces.size()), by = int64_t(steps);
            // Slots that leave one end come back at the other with a different item, so they are
            // emptied first, while the old places are still known. Of 7 places, moving by 2 takes
            // place 1 to 6, but place 3 just to 1.
            for (ItemInfo &item : mItems)
                if (const int64_t place = item.ItemTemplateIndex - by; Wrap(place, count) != place) PutAway(item);
            // The current item rises by as much as the places fall, so ItemAt yields the same item
            // for a slot that didn't wrap, and its content stays valid.
            mCurShowIndex += by;
            for (ItemInfo &item : mItems) item.ItemTemplateIndex = Wrap(item.ItemTemplateIndex - by, count);
            PlaceItems();
            SortItems();
            RefreshItemVisible();
        });
}

void ScrollViewPile::Drag(double aWay)
{
    // All items fit into the middle group, so there is nowhere to go.
    if (mMiddle >= mItemNum) return;
    double to = mMoveLen + aWay;
    if (!Loop)
    {
        const double step = StepLength(), current = double(mCurShowIndex);
        const double first = -current * step, last = (double(LastIndex()) - current) * step;
        // With a step of 100, item 3 current and 5 as the last, the offset may run from -300 to
        // 200. A list that is already past an end, as ScrollTo can bring it, isn't pulled back by
        // this, but gets no further out.
        to = aWay > 0 ? std::min(to, std::max(last, mMoveLen)) : std::max(to, std::min(first, mMoveLen));
    }
    MoveTo(to);
}

void ScrollViewPile::OnHeld(const Vector2 &aPoint) { mStart = mLast = WayTo(aPoint); }

void ScrollViewPile::OnPulled(const Vector2 &aPoint)
{
    const float way = WayTo(aPoint), last = std::exchange(mLast, way);
    // The list follows the pointer from the first pixel; the threshold only decides when the block
    // is laid over it and when a script's target is dropped. The test against `mStart` keeps a
    // distance of 0 from counting a still pointer as a drag.
    if (!mInManualScrolling && way != mStart && std::abs(way - mStart) >= ScrollNeedDist)
    {
        mInManualScrolling = true;
        if (mBlockObj) mBlockObj->SetActive(true);
    }
    if (mInManualScrolling) mIsSent = false;
    if (way != last) Drag(double(way - last));
}

void ScrollViewPile::OnLetGo()
{
    mInManualScrolling = false;
    if (mBlockObj) mBlockObj->SetActive(false);
    const double half = StepLength() / 2;
    // Half a step is enough for the neighbour: with a step of 100, an offset of 50 goes on, 49
    // goes back.
    const int64_t nearest = mCurShowIndex + (mMoveLen >= half) - (mMoveLen <= -half);
    if (mIsSent) GlideTo(mAutoScrollTargetIndex); // from wherever the finger has moved it since
    else if (AutoReset && !Loop) GlideTo(std::clamp<int64_t>(nearest, 0, LastIndex()));
    if (!mStopInputFunc.IsGone()) mStopInputFunc();
}

void ScrollViewPile::OnTurned(int32_t aSteps)
{
    if (LockInput || mMiddle >= mItemNum) return;
    // Turns during a glide add to its target rather than to the item passing by, so quick turns
    // add up.
    const int64_t to = (mAutoScrolling ? mAutoScrollTargetIndex : mCurShowIndex) + aSteps;
    GlideTo(Loop ? to : std::clamp<int64_t>(to, 0, LastIndex()));
}

void ScrollViewPile::ScrollTo(int32_t aTargetIndex)
{
    if (Loop) return;
    // This reaches further than a drag: with 10 items and 3 in the middle group, dragging ends at
    // item 7, but a script can bring item 9 to the front of the group.
    const int32_t target = std::clamp(aTargetIndex, 0, std::max(mItemNum - 1, 0));
    if (target != aTargetIndex)
        Log::Warn(CallName("ScrollTo") + ": there is no item " + std::to_string(aTargetIndex) + " among " +
                  std::to_string(mItemNum));
    mIsSent = true;
    GlideTo(target);
}

void ScrollViewPile::GlideTo(int64_t aIndex)
{
    // A list that already rests at its target doesn't start, so it doesn't report an end of
    // scrolling either.
    mAutoScrolling |= aIndex != mCurShowIndex || mMoveLen != 0;
    mAutoScrollTargetIndex = aIndex;
}

void ScrollViewPile::Glide()
{
    // Both are offsets from the current item: from item 2 to 5 with steps of 100 the goal is 300,
    // and 30 already covered leave 270. Unscaled time keeps it gliding in a halted game.
    const double goal = double(mAutoScrollTargetIndex - mCurShowIndex) * StepLength(), left = goal - mMoveLen;
    const double way = double(AutoScrollSpeed) * double(Time::UnscaledDelta());
    if (AutoScrollSpeed > 0 && way < std::abs(left)) return MoveTo(mMoveLen + std::copysign(way, left));
    // Cleared before the move, because filling slots may call ScrollTo, which sets it again;
    // clearing it afterwards would lose that target.
    mAutoScrolling = false;
    MoveTo(goal);
    if (!mAutoScrolling && !mScrollEndFunc.IsGone()) mScrollEndFunc(); // unless a slot's filling has sent it elsewhere
}

void ScrollViewPile::OnUpdate()
{
    if (mItems.empty()) return;
    if (mViewport && mItem && mViewport->Size() != mViewSize)
    {
        Measure();
        PlaceItems();
    }
    if (LockInput) return LetGo();
    if (mButton) Follow(*mButton);
    // Only after Follow, whose release still has to see the flag; a target sent during one press
    // has no say in the next.
    if (!IsHeld()) mIsSent = false;
    if (mAutoScrolling && !IsHeld() && IsActive()) Glide();
}

void ScrollViewPile::PlayFadeInAnim()
{
    if (!SetUp()) return;
    EndFadeIn();
    auto *animation = mItem ? mItem->Owner().Get<Animation>() : nullptr;
    if (!animation || !animation->Find(FADE_IN)) return;

    const auto count = int64_t(mItems.size());
    std::vector<int64_t> order;
    // Leaves out the first and the last place, which lie beyond the ends. From the middle it
    // swings out in growing steps: of 7 places it takes 3, 2, 4, 1, 5, which needs an odd number.
    if (!FadeInFromMiddle)
        for (int64_t place = 1; place < count - 1; ++place) order.push_back(place);
    else if (count % 2 == 0) return Log::Fatal(CallName("PlayFadeInAnim") + ": FadeInFromMiddle need odd item num!");
    else
        for (int64_t i = 1, place = count / 2; i < count - 1; place += i % 2 ? -i : i, ++i) order.push_back(place);
    for (const int64_t place : order)
    {
        const auto item = std::ranges::find(mItems, place, &ItemInfo::ItemTemplateIndex);
        if (item->RectTrans && item->RectTrans->Owner().Active())
            mFadeIns.emplace_back(item->RectTrans->Owner().Get<Animation>());
    }
    if (mFadeIns.empty()) return;

    LockInput = true;
    // All slots take their starting pose at once, or those that wait for their turn would be seen
    // finished until then.
    for (const Ref<Animation> &slot : mFadeIns)
        if (slot && slot->Play(BEFORE_FADE_IN)) slot->Sample();
    mFadedIn = 0;
    FadeInNext();
}

// Starts one slot and sets the timer for the next. With 5 slots and an interval of 0.1 they start
// at 0 to 0.4 seconds, and EndFadeIn follows when the last clip has run its length. A slot that is
// gone still uses up its turn.
void ScrollViewPile::FadeInNext()
{
    const Ref<Animation> slot = mFadeIns[mFadedIn++];
    if (slot) slot->Play(FADE_IN);
    const bool isLast = mFadedIn == mFadeIns.size();
    const auto state = slot && isLast ? slot->Find(FADE_IN) : nullptr;
    constexpr float SHORTEST = 0.001f;
    mTimer = isLast ? Timer::ExecuteInRealTime(Bind(this, &ScrollViewPile::EndFadeIn),
                                               std::max(SHORTEST, state ? state->Length() : 0))
                    : Timer::ExecuteInRealTime(Bind(this, &ScrollViewPile::FadeInNext), FadeInIntervalTime);
}

void ScrollViewPile::EndFadeIn()
{
    Timer::Cancel(std::exchange(mTimer, -1));
    // Without a fade-in the input stays as it is, so a lock that a script has set survives this
    // call.
    if (mFadeIns.empty()) return;
    for (const Ref<Animation> &slot : std::exchange(mFadeIns, {}))
    {
        const auto state = slot ? slot->Find(FADE_IN) : nullptr;
        if (!state || !state->Play.Clip) continue;
        slot->Stop(""); // or slots that still wait would keep the pose of `BEFORE_FADE_IN`
        // Puts each slot into the clip's last pose, also if the fade-in is cut short by new data.
        state->Play.Clip->Sample(slot->Owner(), state->Length());
    }
    LockInput = false;
}
}
