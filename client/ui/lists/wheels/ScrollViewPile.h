#pragma once

#include "client/lua/Callbacks.h"
#include "client/ui/lists/rows/Filling.h"
#include "client/ui/lists/wheels/Grip.h"
#include "engine/animation/Animation.h"

#include <algorithm>

namespace Quillmark::Framework::UI_v2
{
/// A carousel: a row or column of slots in groups, of which the middle one shows the current item. Each group has its
/// size, and lies spread out or piled up. Dragging moves the items along the slots, which glide and grow on their way.
class ScrollViewPile : public Engine::Component, public Quillmark::UI::Grip
{
public:
    struct GroupInfo
    {
        float Scale = 1;
        int32_t ItemNum = 0;
        /// Between the items of a group that is no pile.
        int32_t Spacing = 0;
        /// Piles share what the others leave free of the viewport.
        bool PileItem = false;
        /// Earlier items lie on top of later ones.
        bool FrontPileBehind = false;
        Engine::Vector2 StartPos{}; // nobody reads it
        /// Those of higher groups lie on top. Each group needs its own.
        int32_t Order = 0;
    };
    /// A place at which a slot can be.
    struct ItemTemplateInfo
    {
        int32_t GroupIndex = 0;
        bool Pile = false;
        Engine::Vector2 Pos{};
        float Scale = 0;
        float Length = 0;
        float Spacing = 0;
        int32_t ItemOrder = 0;
    };

    /// A row; otherwise a column.
    bool mHorizontal = true;
    /// An odd number, at least 3.
    std::vector<GroupInfo> GroupInfoList;
    /// Where the row lies across the viewport, from 0 to 1.
    float ItemAttachRate = 0;
    /// Pixels that the player drags for one item; 0 is as far as the item in the middle moves.
    int32_t MoveOneItemDis = 0;
    Engine::Ref<Engine::RectTransform> mViewport;
    /// Copied for each slot.
    Engine::Ref<Engine::RectTransform> mItem;
    /// Where the player can drag: on the viewport or above it.
    Engine::Ref<UIButtonExtension> mButton;
    /// Goes on to the nearest item after a drag.
    bool AutoReset = true;
    /// Pixels a second, measured as drags are.
    float AutoScrollSpeed = 100;
    /// Begins anew behind the last item.
    bool Loop = false;
    float FadeInIntervalTime = 0.1f;
    bool FadeInFromMiddle = false;
    /// Pixels from which on a drag clicks nothing.
    float ScrollNeedDist = 5;
    /// Lies over all while it is dragged; made by itself.
    Engine::Ref<Engine::SceneObject> mBlockObj;
    /// Nothing moves.
    bool LockInput = false;
    Engine::Vector3 NormalScale{1};

    using UpdateItem = LuaIntegration::Callback<void(int32_t aIndex, Engine::SceneObject *aItem)>;
    using ActionVoid = LuaIntegration::ActionVoid;
    /// Fills a slot; hears that the player has let go; hears that it has come to where it scrolled by itself.
    void SetUpdateFunc(const UpdateItem &aFunc, const ActionVoid &aStopInputFunc, const ActionVoid &aScrollEndFunc);
    void UpdateItemInfo(int32_t aItemNum, int32_t aShowItemIndex, bool aPlayFadeInAnim);
    /// Not if it loops.
    void ScrollTo(int32_t aTargetIndex);
    void SetShowIndex(int32_t aShowIndex);
    /// The first item in the middle group. In a loop it counts on beyond the ends.
    int64_t GetCurShowIndex() const { return mCurShowIndex; }
    /// Of the item that a slot shows, or -1.
    int64_t FindIndex(const Engine::SceneObject *aItem) const;
    int64_t GetRealItemIndex(int64_t aIndex) const;
    int32_t GetGroupInfoNum() const { return int32_t(GroupInfoList.size()); }
    /// All 0 where there is none.
    GroupInfo GetGroupInfo(int32_t aInfoIndex) const;
    /// One slot after the other plays its clip "item_fadein".
    void PlayFadeInAnim();
    bool Clean() { return true; }
    ItemTemplateInfo CreateItemInitInfo(const GroupInfo &aGrpInfo, int32_t aGrpIndex, int32_t aItemIndex) const;

    void OnPack(const Complaints &aTell) const override;
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override { LetGo(); }
    void OnDestroy() override { EndFadeIn(); }

private:
    struct ItemInfo
    {
        Engine::Ref<Engine::RectTransform> RectTrans;
        int64_t ItemTemplateIndex; // the place it is at, in `mPlaces`
        bool IsFilled = false;
    };

    void OnHeld(const Engine::Vector2 &aPoint) override;
    void OnPulled(const Engine::Vector2 &aPoint) override;
    void OnLetGo() override;
    void OnTurned(int32_t aSteps) override;

    /// Why there can be no such groups; empty if there can.
    std::string FindFault() const;
    /// Makes the slots, once all that it needs is there.
    bool SetUp();
    /// For that method: fills all slots, beginning with that item.
    void ShowFrom(std::string_view aMethod, int32_t aCount, int32_t aIndex);
    /// Works out the places.
    void Measure();
    void PlaceItems();
    void SortItems();
    /// Shows the slots that have an item, and fills those that don't show it yet.
    void RefreshItemVisible();
    void PutAway(ItemInfo &aSlot) const;

    // Ways are pixels of a drag, and lead to later items above 0.
    float WayTo(const Engine::Vector2 &aPoint) const { return mHorizontal ? -aPoint.x : aPoint.y; }
    double StepLength() const;
    /// The last item that the player can bring to where the current one is.
    int64_t LastIndex() const { return std::max(mItemNum - std::max(mMiddle, 1), 0); }
    /// Moves it as far as its ends let it.
    void Drag(double aWay);
    void MoveTo(double aWay);
    void GlideTo(int64_t aIndex);
    void Glide();

    int64_t ItemAt(const ItemInfo &aSlot) const { return mCurShowIndex + aSlot.ItemTemplateIndex - mBefore; }

    void FadeInNext();
    void EndFadeIn();

    Quillmark::UI::Filling mFilling{*this};
    std::vector<GroupInfo> mGroups; // `GroupInfoList` as it was when the slots were made
    std::vector<ItemTemplateInfo> mPlaces;
    std::vector<ItemInfo> mItems;
    int32_t mBefore = 1, mMiddle = 0; // places before the middle group, and in it
    Engine::Vector2 mViewSize{};

    int32_t mItemNum = 0;
    int64_t mCurShowIndex = 0;
    double mMoveLen = 0;         // how far it has moved on from that item
    float mStart = 0, mLast = 0; // where the pointer was along the list: at the press, and last
    bool mInManualScrolling = false;
    bool mIsSent = false; // by a script, such as a click on a slot: letting go changes nothing about that

    bool mAutoScrolling = false;
    int64_t mAutoScrollTargetIndex = -1;

    std::vector<Engine::Ref<Engine::Animation>> mFadeIns;
    size_t mFadedIn = 0;
    int32_t mTimer = -1;

    UpdateItem mUpdateItemFunc;
    ActionVoid mStopInputFunc, mScrollEndFunc;
};
}
