#pragma once

#include "client/ui/lists/groups/GroupedList.h"

namespace Quillmark::Framework::UI
{
/// A list of groups of items, such as harbours by regions, of any length. Scripts say how many items each group has and
/// fill those that come into view:
///
///   list:Refit({ list:CreateGroupInfo(0, 1, false, fillTitle), list:CreateGroupInfo(1, 5000, false, fillShip) })
///   list:Refresh(false, false, nil, nil, 0, 0, true)
///
/// Groups and items count from 0.
class LayoutScrollRect : public GroupedList<LayoutScrollRect>
{
public:
    /// How fast items enter: the speed given last.
    float FadeInTimeScale = 1;

    /// Folds a group, or shows it again; not one that begins above the view.
    void Fold(int32_t aGroup, bool aFold);
    /// These fill again what is alive.
    void UpdateSingleItem(int32_t aGroup, int32_t aItem);
    void UpdateGroupItemList(int32_t aGroup);

    int32_t GetShowItemCount(int32_t aGroup) const;
    /// How many of its items a view has room for.
    int32_t GetMaxItemShowNum(int32_t aGroup) const;
    /// Whether it is alive, and its end not below the view.
    bool CheckItemShow(int32_t aGroup, int32_t aItem) const;
    /// Its place among those of its group that are alive; -1, with a warning, if it isn't.
    int32_t GetViewIndex(const std::shared_ptr<Item> &aItem) const;

    /// Lets the view begin at that place, after so many seconds.
    void ScrollTarget(float aTarget, float aTime);
    /// The item comes to the view's start, or as near as its group's end allows.
    void ScrollTo(int32_t aGroup, int32_t aItem, float aTime, float aOffset);
    /// No further than it takes to see the item as a whole.
    void SnapTo(int32_t aGroup, int32_t aItem, float aTime);
    // These jump, whatever time they are given.
    void ScrollToEnd(float aTime);
    void ScrollToBegin(float aTime);

    /// Tells how long an item is whose group has items of different sizes. Otherwise, those on the way to one are
    /// filled to find out.
    void SetUpdateItemSizeFunction(const LuaIntegration::FuncFloatInt2 &aFunction) { mItemSize = aFunction; }
    /// The player pulls the list beyond its end; and then it has come to rest there: time to load more.
    void SetDragOverCallback(const Step &aCallback) { mDragOver = aCallback; }
    void SetDragToEndCallback(const Step &aCallback) { mDragToEnd = aCallback; }

    /// Begins a run, unless there was one since the last `Refresh`.
    void PlayFadeInAnimManual();
    void BreakFadeInAnimManual() { mFades.Break(); }
    /// Calls back once that item has entered.
    void SetGuideFadeInCallback(int32_t aGroup, int32_t aItem, const Step &aCallback);
    void SetFadeInTimeScale(float aScale);
    /// Does nothing.
    void PlayFadeOutAnim(int32_t aGroup, int32_t aItem, const Step &aCallback);
    void PlayResetAnim(int32_t aGroup, int32_t aItem, const Step &aCallback);

    /// As `Movement`, which is another one while all of the list is in view.
    EMovement OwnMovement() const { return mOwnMovement.value_or(Movement); }
    void SetOwnMovement(EMovement aMovement) { (mOwnMovement ? *mOwnMovement : Movement) = aMovement; }

    void Clear() override;
    void StopMovement() override
    {
        mScrollTime = 0;
        GroupedList::StopMovement();
    }

protected:
    void ShowRows() override;
    Engine::Transform &MakeStore() override;
    double BeginFor(double aDistance) const override;
    void Settle(double aGrown) override;
    void Advance() override;

private:
    // For functions that move the view.
    /// The item's line, with all before it measured. None if the group is empty, or scripts have asked for something
    /// else meanwhile.
    Line Find(const char *aMethod, int32_t aGroup, int32_t aItem);
    bool MeasureUpTo(const Line &aLine);
    void MoveTo(double aPlace, float aTime);
    bool Jump(double aPlace, bool aIsEnd = false);

    bool IsAllInView() const;
    void TellOfDrag();

    /// Stands in for all that is before the first live group.
    Engine::Ref<Engine::RectTransform> mPalaceHolder;
    std::optional<EMovement> mOwnMovement;
    double mScrollTarget = 0, mScrollTime = 0; // where it scrolls to, and when it gets there; 0 if it doesn't scroll
    bool mIsPulled = false;
    LuaIntegration::FuncFloatInt2 mItemSize;
    Step mDragOver, mDragToEnd;
};
}

namespace Quillmark::Framework::LuaIntegration
{
using ActionItem = UI::LayoutScrollRect::ItemAction;
}
