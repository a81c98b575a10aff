#pragma once

#include "client/ui/binding/LuaPart.h"
#include "client/ui/lists/slidewell/Slidewell.h"

/// The list that scripts fill: they say how many rows there are, how long each is and from which template, and write
/// into its widgets when it comes into view. Rows count from 0.
namespace Framework::UI::Component::V2
{
class CellView : public SlidewellUI::Slidewell::SlidewellCellView
{
public:
    Engine::Ref<Quillmark::UI::LuaPart> luaPart;
    /// The row that it showed before the one now.
    int32_t lastIndex = 0;

    void OnCreate() override { luaPart = Owner().Get<Quillmark::UI::LuaPart>(); }
};

/// How the list jumps to a row; see `Slidewell::JumpToDataIndex`.
struct EnhanceTweenData
{
    float scrollerOffset = 0.5f, cellOffset = 0.5f;
    bool useSpacing = true;
    SlidewellUI::Slidewell::TweenType tweenType = SlidewellUI::Slidewell::TweenType::immediate;
    float tweenTime = 0.5f;
    SlidewellUI::Slidewell::LoopJumpDirectionEnum loopJumpDirection =
        SlidewellUI::Slidewell::LoopJumpDirectionEnum::Closest;
};

/// Stands beside a `Slidewell` and gives it its cells.
class QuillEnhanceScrollView : public Engine::Component, public SlidewellUI::Slidewell::ISlidewellDelegate
{
public:
    using Scroller = SlidewellUI::Slidewell::Slidewell;
    using SlidewellCellView = SlidewellUI::Slidewell::SlidewellCellView;
    template <class... Args>
    using Callback = Engine::Delegate<void(Args...)>;
    using CellInfo = Callback<int32_t, float &, int32_t &>;

    /// For scripts alone.
    Engine::LuaTable lua_adapter;
    std::shared_ptr<EnhanceTweenData> tweenData = std::make_shared<EnhanceTweenData>();
    /// Of all cells, if no script is asked.
    float CellViewSize = 100;

    /// The objects that rows are copied from, each with a `LuaPart`.
    void SetProtos(const std::vector<Engine::SceneObject *> &aObjCopys);
    /// Gives the row's length and the number of its prototype, from 0. Asked once for each row.
    void SetCellInfoCallback(const CellInfo &aFunction) { mCellInfo = aFunction; }
    /// Gets the widgets, the row that they showed before, and the one to write.
    void SetFillItemCallback(const Callback<const Engine::LuaTable &, int32_t, int32_t> &aFunction);
    void SetRecycleCellCallBack(const Callback<int32_t> &aFunction) { mRecycle = aFunction; }
    void SetSnapCallback(const Callback<int32_t> &aFunction) { mSnapped = aFunction; }
    void SetChangeNearestSnapCallback(const Callback<int32_t> &aFunction) { mNearestChanged = aFunction; }
    void AddScrollRectValueChangeListener(const Callback<float, float> &aFunction) { mValueChanged = aFunction; }
    void SetJumpCompleteCallback(const Callback<> &aFunction) { mJumpComplete = aFunction; }
    void SetOnBeginDragCallback(const Callback<> &aFunction) { mBeginDrag = aFunction; }
    void SetOnEndDragCallback(const Callback<> &aFunction) { mEndDrag = aFunction; }

    /// Loads the list and shows it from a row on, as a part of the whole. A maximum of 1 or more makes a cycle: more
    /// rows than that are never shown, and their lengths are asked for each time.
    void SetParam(int32_t aCount, int32_t aCurrIndex, int32_t aCountMax);
    /// The same without showing anything yet.
    void SetTotalNum(int32_t aTotalNum, int32_t aMaxCount);
    void SetLoopModel(bool aIsLoop);
    /// One more row at the end.
    void AddItem(int32_t aIndex);
    /// One row more or less somewhere: all are asked for anew.
    void InsertItem(int32_t aIndex);
    void DeleteItem(bool aIsResetTop);
    void ReloadData(float aScrollPositionFactor);
    void RefreshActiveCellViews();
    /// Ends the rows and forgets what they were filled by.
    void Clear();

    /// By `tweenData`; or, by default, at once and to the start of the view.
    void JumpToDataIndex(int32_t aDataIndex, bool aIsUseDefault);
    void SetScrollPosition(float aScrollPosition);
    float GetScrollPosition();
    /// How far beyond the start and the end of the view rows are kept; anything but a vector changes nothing.
    void SetLookHeadAndTail(const Engine::Value &aOver);
    bool CheckContainerBorderOverBottom();
    /// From 1.
    std::vector<int32_t> GetActiveCellIndexList();

    void ScrollerValueChange(float aX, float aY) { Call(mValueChanged, aX, aY); }
    void RecycleCell(SlidewellCellView *aCellView);
    void OnBeginDragHander() { Call(mBeginDrag); }
    void OnEndDragHander() { Call(mEndDrag); }
    void JumpCompleteAction() { Call(mJumpComplete); }

    int32_t GetNumberOfCells(Scroller &) override { return mCount; }
    float GetCellViewSize(Scroller &aScroller, int32_t aDataIndex) override;
    SlidewellCellView *GetCellView(Scroller &aScroller, int32_t aDataIndex, int32_t aCellIndex) override;
    void RefreshCellView(SlidewellCellView &aCellView) override;
    std::optional<float> EvenSize() override;

    void OnCreate() override { SetUp(); }

private:
    struct Item
    {
        float Size = 0;
        int32_t Prototype = -1;
    };

    /// The scroller, with everything that it tells bound to this; none, with a warning, if there is none.
    Scroller *SetUp();
    template <class F, class... Args>
    void Call(const F &aFunction, const Args &...aArgs);
    bool IsAsking() const { return !mCellInfo.IsGone(); }
    /// The size, or one that the list can work with.
    template <class Row>
    float Fitting(float aSize, const Row &aRow);
    void Fill(const CellView &aView, int32_t aLastIndex, int32_t aIndex);
    int32_t Limited(int32_t aCount) const;
    /// All rows may be others now.
    void Renew(int32_t aCount, bool aIsResetTop);
    /// Once until the rows are told anew: a script that errs does so for each of them.
    void Complain(const std::string &aText);
    void Snapped(Scroller *, int32_t, int32_t aRow, SlidewellCellView *) { Call(mSnapped, aRow); }
    void NearestChanged(Scroller *, int32_t, int32_t aRow, SlidewellCellView *) { Call(mNearestChanged, aRow); }

    Engine::Ref<Scroller> mScroller;
    std::vector<Engine::Ref<CellView>> mPrototypes;
    std::vector<Item> mItems; // only if a script is asked for them
    int32_t mCount = 0, mMaxCount = -1;
    bool mIsCycle = false;
    bool mHasComplained = false;

    CellInfo mCellInfo;
    Callback<const Engine::LuaTable &, int32_t, int32_t> mFill;
    Callback<int32_t> mRecycle, mSnapped, mNearestChanged;
    Callback<float, float> mValueChanged;
    Callback<> mJumpComplete, mBeginDrag, mEndDrag;
};
}
