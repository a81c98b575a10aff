#pragma once

#include "client/ui/lists/rows/Axis.h"
#include "client/ui/lists/rows/Filling.h"
#include "client/ui/lists/slidewell/CellPlaces.h"
#include "client/ui/lists/slidewell/SlidewellCellView.h"
#include "client/ui/tween/Easing.h"
#include "engine/scene/Routine.h"
#include "engine/ui/LayoutGroup.h"

#include <cmath>

namespace SlidewellUI::Slidewell
{
enum class ScrollDirectionEnum : int32_t
{
    Vertical,
    Horizontal,
};
enum class CellViewPositionEnum : int32_t
{
    Before,
    After,
};
enum class ScrollbarVisibilityEnum : int32_t
{
    OnlyIfNeeded,
    Always,
    Never,
};
enum class LoopJumpDirectionEnum : int32_t
{
    Closest,
    Up,
    Down,
};

/// Makes the scroll rect on its object a list of any length: it keeps views only for the cells that are seen, and uses
/// them again. The list can go round in a loop, jump to a row, and come to rest with a cell at a certain place.
///
/// Places along the list count from its start to that of what is seen. Whatever it tells or asks for may change the
/// list, or end it: so all that changes its cells is done by its `Filling`.
class Slidewell : public Engine::Component, public Engine::IBeginDrag, public Engine::IEndDrag, public Engine::IScroll
{
public:
    template <class... Args>
    using Told = Engine::Delegate<void(Args...)>;
    using CellViewDelegate = Told<SlidewellCellView *>;
    using CellViewMadeDelegate = Told<Slidewell *, SlidewellCellView *>;
    using ScrollerScrolledDelegate = Told<Slidewell *, const Engine::Vector2 &, float>;
    using ScrollerSnappedDelegate = Told<Slidewell *, int32_t, int32_t, SlidewellCellView *>;
    using ScrollerChangedDelegate = Told<Slidewell *, bool>;
    using ScrollerValueChangeDelegate = Told<float, float>;
    using Views = std::vector<Engine::Ref<SlidewellCellView>>;

    ScrollDirectionEnum scrollDirection = ScrollDirectionEnum::Vertical;
    float spacing = 0;
    Engine::Padding padding;
    bool loop = false;
    bool loopWhileDragging = true;
    /// Units a second; 0 or less is no limit.
    float maxVelocity = 0;
    ScrollbarVisibilityEnum scrollbarVisibility = ScrollbarVisibilityEnum::OnlyIfNeeded;

    /// Watches which cell is nearest to a point of the view, and snaps it into its place after a drag.
    bool itemNearestEnable = false;
    bool snapping = false;
    /// Has no effect: a list that somebody drags never snaps.
    bool snapWhileDragging = false;
    /// Units a second at which the list counts as at rest.
    float snapVelocityThreshold = 10;
    /// That point, the one where a cell is snapped to, and which of its own points comes there: from 0 at the start
    /// to 1.
    float snapWatchOffset = 0.5f, snapJumpToOffset = 0.5f, snapCellCenterOffset = 0.5f;
    bool snapUseCellSpacing = false;
    TweenType snapTweenType = TweenType::easeOutQuad;
    float snapTweenTime = 0.2f;
    /// How much of the list may be left for it to count as read to its end.
    float distanceToButtom = 300;

    CellViewDelegate cellViewVisibilityChanged, cellViewWillRecycle;
    CellViewMadeDelegate cellViewInstantiated, cellViewReused;
    ScrollerScrolledDelegate scrollerScrolled;
    ScrollerSnappedDelegate scrollerSnapped, scrollerNearestChanged;
    ScrollerChangedDelegate scrollerScrollingChanged, scrollerTweeningChanged;
    ScrollerValueChangeDelegate scrollerValueChangeDelegate;
    Told<> onBeginDragDelegate, onEndDragDelegate;

    /// The list is loaded with the next frame, unless somebody does so before. None for no cells.
    void SetDelegate(ISlidewellDelegate *aSource);
    /// Also for the source, which fills the cells.
    Quillmark::UI::Filling &Filling() { return mFilling; }

    /// Asks for all sizes and cells anew and goes to a part of the whole length, from 0 to 1.
    void ReloadData(float aScrollPositionFactor = 0);
    /// The same, but it stays where it is, or on its way.
    void Reload()
    {
        mFilling.Do([this] { Load(); });
    }
    /// Asks for the sizes anew, and stays where it is.
    void Resize();
    void RefreshActiveCellViews()
    {
        mFilling.Do([this] { Refresh(); });
    }
    /// A copy of the cell's template that is free, or a new one.
    SlidewellCellView *GetCellView(SlidewellCellView *aCellTemplate);
    void ClearAll();
    void ClearActive();
    void ClearRecycled() { Clear(mParked); }

    float ScrollPosition() const { return float(mPlace); }
    void SetScrollPosition(float aPosition);
    float ScrollSize() const;
    float NormalizedScrollPosition() const;
    /// Puts a point of the row's cell at a point of the view, both from 0 at the start to 1.
    void JumpToDataIndex(int32_t aDataIndex, float aScrollerOffset = 0, float aCellOffset = 0, bool aUseSpacing = true,
                         TweenType aTweenType = TweenType::immediate, float aTweenTime = 0,
                         const Told<> &aJumpComplete = nullptr,
                         LoopJumpDirectionEnum aLoopJumpDirection = LoopJumpDirectionEnum::Closest);
    void TweenPosition(TweenType aTweenType, float aTime, float aStart, float aEnd, const Told<> &aTweenComplete);
    /// Jumps with the cell at the watched point.
    void Snap();
    void ClearSnapData();
    /// The watch tells of the nearest cell also if the list hasn't moved.
    void Reset() { mWatched.reset(); }

    bool Loop() const { return loop; }
    void SetLoop(bool aLoop);
    void ToggleLoop() { SetLoop(!loop); }
    ScrollbarVisibilityEnum ScrollbarVisibility() const { return scrollbarVisibility; }
    void SetScrollbarVisibility(ScrollbarVisibilityEnum aVisibility);
    /// How far beyond what is seen cells have views.
    float lookAheadBefore() const { return mLookAheadBefore; }
    void SetLookAheadBefore(float aMargin) { mLookAheadBefore = Margin(aMargin); }
    float lookAheadAfter() const { return mLookAheadAfter; }
    void SetLookAheadAfter(float aMargin) { mLookAheadAfter = Margin(aMargin); }

    Engine::Vector2 Velocity() const;
    void SetVelocity(const Engine::Vector2 &aVelocity);
    float LinearVelocity() const;
    void SetLinearVelocity(float aVelocity);
    bool IsScrolling() const { return mIsScrolling; }
    bool IsTweening() const { return mIsTweening; }

    int32_t NumberOfCells();
    int32_t StartCellViewIndex() const { return mFirst; }
    int32_t EndCellViewIndex() const { return mLast; }
    int32_t StartDataIndex() const { return DataIndexOf(mFirst); }
    int32_t EndDataIndex() const { return DataIndexOf(mLast); }
    /// In their order.
    const Views &GetActiveCellViews() const { return mViews; }
    /// None if it isn't in the list now.
    SlidewellCellView *GetCellViewAtDataIndex(int32_t aDataIndex) const;
    SlidewellCellView *GetCellViewByDataIndex(int32_t aDataIndex) const { return GetCellViewAtDataIndex(aDataIndex); }
    float GetScrollPositionForCellViewIndex(int32_t aCellViewIndex, CellViewPositionEnum aInsertPosition) const;
    float GetScrollPositionForDataIndex(int32_t aDataIndex, CellViewPositionEnum aInsertPosition) const;
    int32_t GetCellViewIndexAtPosition(float aPosition) const;

    Engine::ScrollRect *ScrollRect() const;
    /// Along the list.
    float ScrollRectSize() const;
    /// What holds the cells.
    Engine::RectTransform *Container() const;
    /// Of the container, as seen from the list's own object.
    Engine::Bounds GetBounds() const;
    /// More than `distanceToButtom` of the list is still to come.
    bool CheckContainerBorderOverBottom() const;
    void RegisterScrollerDelegate(const ScrollerValueChangeDelegate &aDelegate);
    void UnRegisterScrollerDelegate(const ScrollerValueChangeDelegate &aDelegate);

    void OnBeginDrag(Engine::PointerEvent &aEvent) override;
    void OnEndDrag(Engine::PointerEvent &aEvent) override;
    void OnScroll(Engine::PointerEvent & /*aEvent*/) override { Halt(); }

    void OnCreate() override { SetUp(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    enum class ESnap : uint8_t
    {
        WAITING, // for the list to rest
        DUE,
        DONE,
    };

    /// On demand too: scripts may drive a list that was never active.
    bool SetUp();
    ISlidewellDelegate *Source() const { return mSourceObject ? mSource : nullptr; }
    static float Margin(float aMargin) { return std::isfinite(aMargin) ? std::abs(aMargin) : 0; }
    Quillmark::UI::Axis Axis() const { return Quillmark::UI::Axis(scrollDirection == ScrollDirectionEnum::Vertical); }
    bool IsLooping() const { return loop && (loopWhileDragging || !mView->IsDragging()); }
    int32_t DataIndexOf(int32_t aCell) const { return mPlaces.Count() > 0 ? aCell % mPlaces.RowCount() : 0; }
    template <class D, class... Args>
    void Tell(const D &aDelegate, const Args &...aArgs)
    {
        aDelegate.Each([this](auto &&aCall) { Engine::Guard([this] { return CallName("Tell"); }, aCall); }, aArgs...);
    }

    /// Asks its source for everything anew.
    void Load();
    /// Finds out where all cells are, and shows the same rows as before.
    void Lay();
    /// Brings the cells to what is seen now.
    void Show();
    void Refresh();
    void AddView(int32_t aCell);
    Views::const_iterator ViewAfter(int32_t aCell) const;
    void Place(SlidewellCellView &aView) const;
    void Park(size_t aView);
    /// Moves what is free out of the container.
    void Stow();
    void Clear(Views &aViews);

    double LastStart() const;
    /// Where the list can rest: what lies further on would be pulled back.
    double LastRest() const;
    /// The nearest place at which the view can begin.
    double Within(double aPlace) const;
    void MoveTo(double aPlace);
    void Put(double aPlace);
    /// Learns where the content is, whoever moved it.
    void Track();
    void Follow(const Engine::Vector2 &aNormalizedPosition);

    /// Where the view has to begin for a jump's sake.
    double TargetOf(int32_t aRow, float aScrollerOffset, float aCellOffset, bool aUseSpacing,
                    LoopJumpDirectionEnum aDirection) const;
    void Jump(double aTarget, TweenType aTweenType, float aTweenTime, const Told<> &aJumpComplete);
    void Tween(TweenType aTweenType, float aTime, double aStart, double aEnd, const Told<> &aTweenComplete);
    Engine::Routine Glide(uint32_t aTween, TweenType aTweenType, float aTime, double aStart, double aEnd);
    void Arrive(uint32_t aTween, double aEnd, const Told<> &aTweenComplete);
    /// Wherever it is on its way to, it doesn't go on.
    void Halt();
    void SetTweening(bool aIsTweening);

    void Watch();
    void EndSnap();
    void ShowScrollbar();

    Engine::Ref<Engine::ScrollRect> mView;
    Engine::Ref<Engine::SceneObject> mFree;                 // holds what is parked
    std::optional<Engine::ScrollRect::EMovement> mMovement; // the view's own, while a loop has taken its ends away
    ISlidewellDelegate *mSource = nullptr;
    Engine::Ref<Engine::Object> mSourceObject;

    Quillmark::UI::Filling mFilling{*this};
    CellPlaces mPlaces;
    double mPlace = 0, mShownPlace = 0;
    Views mViews, mParked;
    int32_t mFirst = 0, mLast = 0;
    float mLookAheadBefore = 0, mLookAheadAfter = 0;
    uint32_t mTween = 0; // the number of the latest; earlier ones stop
    Told<> mArrival;     // what is left to do at its end
    bool mMustReload = false, mMustShow = false, mIsLoaded = false;
    bool mIsScrolling = false, mIsTweening = false;

    // As they were when the list was last laid out or shown.
    float mLaidSpacing = 0, mLaidSize = 0;
    bool mLaidLoop = false;
    ScrollbarVisibilityEnum mShownVisibility = ScrollbarVisibilityEnum::OnlyIfNeeded;

    std::optional<double> mWatched;
    int32_t mNearest = 0, mSnapCell = 0;
    ESnap mSnap = ESnap::WAITING;
    bool mIsSnapJump = false, mHasDragged = false;
};
}
