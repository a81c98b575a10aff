/*
 * Connects scripts with a `Slidewell`: scripts set counts and callbacks, and the scroller asks
 * back through the delegate methods for row lengths and cells. What the script says of a row is
 * kept in `mItems`, so that laying the list and making its cells go by the same answer. Counts are
 * changed before the scroller is told to lay anew, because it reads them back through
 * `GetNumberOfCells`. Calls that need the scroller go through `SetUp`, which finds it and binds
 * its events at first use.
 */
#include "client/ui/lists/slidewell/QuillEnhanceScrollView.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::UI::LuaPart;

namespace Framework::UI::Component::V2
{
using List = QuillEnhanceScrollView;

static const auto cellDescription =
    Describe<CellView, SlidewellUI::Slidewell::SlidewellCellView>("Framework.UI.Component.V2.CellView")
        .Members<&CellView::luaPart, &CellView::lastIndex>();
static const auto tween =
    Describe<EnhanceTweenData>("Framework.UI.Component.V2.EnhanceTweenData")
        .Constructor()
        .Members<&EnhanceTweenData::scrollerOffset, &EnhanceTweenData::cellOffset, &EnhanceTweenData::useSpacing,
                 &EnhanceTweenData::tweenType, &EnhanceTweenData::tweenTime, &EnhanceTweenData::loopJumpDirection>();
// `SetParam` with a count alone begins at row 0 with a maximum of -1, which makes no cycle.
// `JumpToDataIndex` with a row alone goes by `tweenData`.
static const auto description =
    Describe<List, Engine::Component>("Framework.UI.Component.V2.QuillEnhanceScrollView")
        .Members<&List::lua_adapter, &List::tweenData, &List::CellViewSize>()
        .Members<&List::SetProtos, &List::SetCellInfoCallback, &List::SetFillItemCallback,
                 &List::SetRecycleCellCallBack, &List::SetSnapCallback, &List::SetChangeNearestSnapCallback,
                 &List::AddScrollRectValueChangeListener, &List::SetJumpCompleteCallback, &List::SetOnBeginDragCallback,
                 &List::SetOnEndDragCallback>()
        .Members<&List::SetParam, &List::SetTotalNum, &List::SetLoopModel, &List::AddItem, &List::InsertItem,
                 &List::DeleteItem, &List::ReloadData, &List::RefreshActiveCellViews, &List::Clear,
                 &List::JumpToDataIndex, &List::SetScrollPosition, &List::GetScrollPosition, &List::SetLookHeadAndTail,
                 &List::CheckContainerBorderOverBottom, &List::GetActiveCellIndexList>()
        .Members<&List::RefreshCellView, &List::ScrollerValueChange, &List::RecycleCell, &List::OnBeginDragHander,
                 &List::OnEndDragHander, &List::JumpCompleteAction>()
        .Defaults<&List::SetParam>({0, -1})
        .Defaults<&List::SetTotalNum>({-1})
        .Defaults<&List::AddItem>({0})
        .Defaults<&List::InsertItem>({0})
        .Defaults<&List::DeleteItem>({false})
        .Defaults<&List::ReloadData>({0})
        .Defaults<&List::JumpToDataIndex>({false});

// Once the scroller is found, later calls return at the first line, so the events are added only
// once. If none is found, nothing is kept and the next call looks again, so a scroller that is
// added later is still found.
List::Scroller *List::SetUp()
{
    if (mScroller) return mScroller.Get();
    mScroller = Owner().Get<Scroller>();
    if (!mScroller)
    {
        Complain("there is no Slidewell on the object");
        return nullptr;
    }
    mScroller->scrollerValueChangeDelegate += Bind(this, &List::ScrollerValueChange);
    mScroller->cellViewWillRecycle += Bind(this, &List::RecycleCell);
    mScroller->scrollerSnapped += Bind(this, &List::Snapped);
    mScroller->scrollerNearestChanged += Bind(this, &List::NearestChanged);
    // The two drag delegates are assigned, not added to as those above: a handler that was there
    // before is replaced.
    mScroller->onBeginDragDelegate = Bind(this, &List::OnBeginDragHander);
    mScroller->onEndDragDelegate = Bind(this, &List::OnEndDragHander);
    return mScroller.Get();
}

// The flag is cleared by `SetTotalNum` and `Renew`. The text names `SetParam` whichever method
// complains.
void List::Complain(const std::string &aText)
{
    if (!std::exchange(mHasComplained, true)) Log::Warn(CallName("SetParam") + ": " + aText);
}

template <class F, class... Args>
void List::Call(const F &aFunction, const Args &...aArgs)
{
    // Callbacks are optional: one that was never set or has been cleared is skipped.
    if (!aFunction.IsGone()) Guard([this] { return CallName("a callback"); }, [&] { aFunction(aArgs...); });
}

// The rows

void List::SetProtos(const std::vector<SceneObject *> &aObjCopys)
{
    mPrototypes.clear();
    for (SceneObject *object : aObjCopys)
    {
        // A null object still takes its place in the list, so that the numbers scripts use stay
        // right: of {A, null, C}, C is still number 2, and a row that wants number 1 gets a
        // warning in `GetCellView`.
        CellView *prototype = object ? object->GetOrAdd<CellView>() : nullptr;
        mPrototypes.emplace_back(prototype);
        if (!prototype) continue;
        prototype->luaPart = object->GetOrAdd<LuaPart>();
        // The scroller reuses a parked view if its identifier equals that of the template, so
        // prototypes need objects with different names for their copies to be kept apart.
        prototype->cellIdentifier = object->Name() + "i";
    }
}

void List::SetFillItemCallback(const Callback<const LuaTable &, int32_t, int32_t> &aFunction)
{
    mFill = aFunction;
    if (Scroller *scroller = SetUp()) scroller->Filling().Renew();
}

// A negative count becomes 0. In a cycle with a maximum of 5, 8 rows become 5; without a maximum
// they stay 8.
int32_t List::Limited(int32_t aCount) const
{
    constexpr int32_t MOST = 10'000'000; // beyond, places have no room in a number
    return std::clamp(aCount, 0, mIsCycle && mMaxCount > 0 ? std::min(mMaxCount, MOST) : MOST);
}

void List::SetTotalNum(int32_t aTotalNum, int32_t aMaxCount)
{
    mHasComplained = false;
    mMaxCount = aMaxCount;
    // A cycle lasts until `Clear`: a later call without a maximum lifts the limit on the count,
    // but lengths are still asked for each time. Both fields are set before `Limited` reads them.
    mIsCycle |= aMaxCount > 0;
    mCount = Limited(aTotalNum);
    mItems.clear();
    if (aTotalNum < 0) Complain("a list can't have " + std::to_string(aTotalNum) + " rows");
}

void List::SetParam(int32_t aCount, int32_t aCurrIndex, int32_t aCountMax)
{
    SetTotalNum(aCount, aCountMax);
    Scroller *scroller = SetUp();
    if (!scroller) return;
    // A wrong start only warns, since `Slidewell::ReloadData` brings the factor into 0 to 1. The
    // count itself is accepted as a start and means the very end.
    if (aCurrIndex < 0 || aCurrIndex > std::max(aCount, 0))
        Complain("it can't begin at row " + std::to_string(aCurrIndex) + " of " + std::to_string(aCount));
    scroller->SetDelegate(this);
    // The row becomes a part of the scroll range, not the start of that row. Row 5 of 20 gives
    // 0.25; with rows of 100 in a view of 500 that is 0.25 * 1500 = 375, while row 5 starts at
    // 500.
    scroller->ReloadData(aCount > 0 ? float(aCurrIndex) / float(aCount) : 0);
}

void List::SetLoopModel(bool aIsLoop)
{
    if (Scroller *scroller = SetUp()) scroller->SetLoop(aIsLoop);
}

// The answers in `mItems` are kept, because the rows before the new one don't change. Outside a
// cycle only the new row has to be asked for.
void List::AddItem(int32_t)
{
    mCount = Limited(mCount + 1);
    if (Scroller *scroller = SetUp()) scroller->Resize();
}

// Answers are kept by row number, and a row put in or taken out shifts the numbers behind it, so
// all of them are dropped. Deleting from an empty list leaves the count at 0.
void List::Renew(int32_t aCount, bool aIsResetTop)
{
    mCount = Limited(aCount);
    mItems.clear();
    mHasComplained = false;
    Scroller *scroller = SetUp();
    if (!scroller) return;
    if (aIsResetTop) scroller->ReloadData();
    else scroller->Reload();
}

void List::InsertItem(int32_t) { Renew(mCount + 1, false); }
void List::DeleteItem(bool aIsResetTop) { Renew(mCount - 1, aIsResetTop); }

void List::ReloadData(float aScrollPositionFactor)
{
    if (Scroller *scroller = SetUp()) scroller->ReloadData(aScrollPositionFactor);
}

void List::RefreshActiveCellViews()
{
    if (Scroller *scroller = SetUp()) scroller->RefreshActiveCellViews();
}

// The callbacks and the count go first, so nothing that happens while the scroller is cleared can
// reach the old script functions for filling. Prototypes and the callbacks for recycling, snapping
// and value changes stay. Afterwards the scroller has no delegate, so the list needs `SetParam` to
// show rows again.
void List::Clear()
{
    mCellInfo = nullptr;
    mFill = nullptr;
    mJumpComplete = mBeginDrag = mEndDrag = nullptr;
    mCount = mMaxCount = 0;
    mItems.clear();
    mIsCycle = false;
    Scroller *scroller = SetUp();
    if (!scroller) return;
    scroller->ClearAll();
    scroller->SetDelegate(nullptr);
    scroller->SetScrollPosition(0);
}

// No value makes the scroller ask `GetCellViewSize` for each row; a value lets it lay all rows by
// that one length without asking.
std::optional<float> List::EvenSize()
{
    if (IsAsking()) return std::nullopt;
    return Fitting(CellViewSize, "by CellViewSize");
}

template <class Row>
float List::Fitting(float aSize, const Row &aRow)
{
    constexpr float LONGEST = 1e7f, STANDARD = 100;
    // What is no number fails both comparisons here and the one below, so it ends as the standard
    // length. Thus -5 becomes 0, which gets no view, while NaN and 2e7 become 100.
    if (aSize > 0 && aSize < LONGEST) return aSize;
    Complain("row " + Value(aRow).ToText() + " can't be " + Value(aSize).ToText() + " long");
    return aSize <= 0 ? 0 : STANDARD;
}

float List::GetCellViewSize(Scroller &, int32_t aDataIndex)
{
    if (aDataIndex < 0 || aDataIndex >= mCount) return 0;
    if (!IsAsking()) return CellViewSize;
    const auto index = size_t(aDataIndex);
    if (mItems.size() <= index) mItems.resize(size_t(mCount));
    // A kept answer counts only outside a cycle and only if it has a length and a prototype; a row
    // of length 0 is therefore asked for again each time.
    if (!mIsCycle && mItems[index].Size > 0 && mItems[index].Prototype >= 0) return mItems[index].Size;

    // The script writes into a local, because it may change `mItems` while it runs and a reference
    // into it would dangle. If it throws or sets no length, NaN leads `Fitting` to the standard
    // length; if it sets no prototype, the row gets the first one.
    Item item{std::numeric_limits<float>::quiet_NaN(), 0};
    try
    {
        mCellInfo(aDataIndex, item.Size, item.Prototype);
    }
    catch (const std::exception &error)
    {
        Complain("row " + std::to_string(aDataIndex) + ": " + error.what());
    }
    item.Size = Fitting(item.Size, aDataIndex);
    if (index < mItems.size()) mItems[index] = item; // the script may have asked for fewer rows
    return item.Size;
}

List::SlidewellCellView *List::GetCellView(Scroller &aScroller, int32_t aDataIndex, int32_t)
{
    if (aDataIndex < 0 || aDataIndex >= mCount) return nullptr;
    const auto index = size_t(aDataIndex);
    // A prototype of -1 marks a row that hasn't been asked for yet. The call is made for what it
    // leaves in `mItems`; its result isn't needed.
    if (IsAsking() && (index >= mItems.size() || mItems[index].Prototype < 0)) GetCellViewSize(aScroller, aDataIndex);
    const int32_t number = IsAsking() && index < mItems.size() ? mItems[index].Prototype : 0;
    const Ref<CellView> prototype =
        number >= 0 && size_t(number) < mPrototypes.size() ? mPrototypes[size_t(number)] : nullptr;
    if (!prototype)
    {
        Complain("row " + std::to_string(aDataIndex) + " is to look like prototype " + std::to_string(number) +
                 ", which isn't there");
        return nullptr;
    }
    // The cast relies on the view being a copy of the prototype or a parked view with the same
    // identifier, both of type `CellView`.
    auto *view = static_cast<CellView *>(aScroller.GetCellView(prototype.Get()));
    if (!view) return nullptr;
    view->SetName("Cell " + std::to_string(aDataIndex) + " " + std::to_string(number));
    view->Owner().SetActive(true);
    // The scroller sets `dataIndex` only after this method returns, so the row is passed on from
    // here. A view reused from row 3 for row 9 is filled with 3 and 9; a later refresh passes 9
    // and 9.
    const int32_t last = std::exchange(view->lastIndex, aDataIndex);
    Fill(*view, last, aDataIndex);
    return view;
}

void List::RefreshCellView(SlidewellCellView &aCellView)
{
    if (auto *view = dynamic_cast<CellView *>(&aCellView)) Fill(*view, view->lastIndex, view->dataIndex);
}

void List::Fill(const CellView &aView, int32_t aLastIndex, int32_t aIndex)
{
    if (!mFill || !aView.luaPart || !mScroller) return;
    mScroller->Filling().Begin(aView.Owner(), aIndex);
    Call(mFill, aView.luaPart->GetLuaTableParts(), aLastIndex, aIndex);
}

// The scroller tells this before it sets `dataIndex` back to 0, so the script still gets the row
// that the view showed.
void List::RecycleCell(SlidewellCellView *aCellView)
{
    if (aCellView) Call(mRecycle, aCellView->dataIndex);
}

// Where it is

void List::JumpToDataIndex(int32_t aDataIndex, bool aIsUseDefault)
{
    Scroller *scroller = SetUp();
    if (!scroller) return;
    // On this path `JumpCompleteAction` isn't bound, so the script's callback for a finished jump
    // isn't called.
    if (aIsUseDefault) return scroller->JumpToDataIndex(aDataIndex);
    // Scripts can set `tweenData` to nothing; the defaults of the struct are used then.
    const EnhanceTweenData by = tweenData ? *tweenData : EnhanceTweenData();
    scroller->JumpToDataIndex(aDataIndex, by.scrollerOffset, by.cellOffset, by.useSpacing, by.tweenType, by.tweenTime,
                              Bind(this, &List::JumpCompleteAction), by.loopJumpDirection);
}

void List::SetScrollPosition(float aScrollPosition)
{
    Scroller *scroller = SetUp();
    if (!scroller) return;
    const auto move = [scroller, aScrollPosition, isCycle = mIsCycle] // the scroller may outlive this component
    {
        // The limit is worked out inside the step, so that it fits the scroll size at the time the
        // step runs.
        scroller->SetScrollPosition(std::clamp(aScrollPosition, 0.f, scroller->ScrollSize()));
        if (isCycle) scroller->Resize(); // rows of a cycle may have got other lengths
    };
    scroller->Filling().Do(move);
}

float List::GetScrollPosition()
{
    const Scroller *scroller = SetUp();
    return scroller ? scroller->ScrollPosition() : 0;
}

void List::SetLookHeadAndTail(const Value &aOver)
{
    Vector2 over;
    Scroller *scroller = SetUp();
    // x is the distance before the view and y the one after it; both are set or neither.
    if (!scroller || aOver.IsNone() || !aOver.To(TypeOf<Vector2>(), &over)) return;
    scroller->SetLookAheadBefore(over.x);
    scroller->SetLookAheadAfter(over.y);
}

bool List::CheckContainerBorderOverBottom()
{
    const Scroller *scroller = SetUp();
    return scroller && scroller->CheckContainerBorderOverBottom();
}

std::vector<int32_t> List::GetActiveCellIndexList()
{
    std::vector<int32_t> rows;
    const Scroller *scroller = SetUp();
    if (!scroller) return rows;
    for (const Ref<SlidewellCellView> &cell : scroller->GetActiveCellViews())
        if (cell)
        {
            rows.push_back(cell->dataIndex + 1);
            Console::Error("cellView.dataIndex " + std::to_string(rows.back()));
        }
    return rows;
}
}
