/*
 * Shows a long or endless list on a scroll rect with views only for the cells in or near the view.
 * `Lay` reads the count and lengths from the delegate into `mPlaces`; scrolling arrives through
 * `Follow`, moves by code through `MoveTo`, and all of them end in `Show`. That parks views that
 * have left the range and adds the missing ones, and `GetCellView` prefers a parked view to a new
 * copy. `mViews` stays sorted by `cellIndex`. Delegates and listeners may change the list while it
 * is being filled, so such work goes through `mFilling`. After `SetDelegate` nothing is shown
 * until `Load` has run.
 */
#include "client/ui/lists/slidewell/Slidewell.h"

#include "client/core/Log.h"
#include "client/ui/binding/LuaPart.h"
#include "client/ui/tween/DescribeEasings.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::UI::LuaPart;

namespace SlidewellUI::Slidewell
{
static const auto directions = Describe<ScrollDirectionEnum>("SlidewellUI.Slidewell.Slidewell.ScrollDirectionEnum")
                                   .Members<ScrollDirectionEnum::Vertical, ScrollDirectionEnum::Horizontal>();
static const auto edges = Describe<CellViewPositionEnum>("SlidewellUI.Slidewell.Slidewell.CellViewPositionEnum")
                              .Members<CellViewPositionEnum::Before, CellViewPositionEnum::After>();
static const auto visibilities =
    Describe<ScrollbarVisibilityEnum>("SlidewellUI.Slidewell.Slidewell.ScrollbarVisibilityEnum")
        .Members<ScrollbarVisibilityEnum::OnlyIfNeeded, ScrollbarVisibilityEnum::Always,
                 ScrollbarVisibilityEnum::Never>();
static const auto jumps =
    Describe<LoopJumpDirectionEnum>("SlidewellUI.Slidewell.Slidewell.LoopJumpDirectionEnum")
        .Members<LoopJumpDirectionEnum::Closest, LoopJumpDirectionEnum::Up, LoopJumpDirectionEnum::Down>();
static const auto cellDescription =
    Describe<SlidewellCellView, Component>("SlidewellUI.Slidewell.SlidewellCellView")
        .Members<&SlidewellCellView::cellIdentifier, &SlidewellCellView::cellIndex, &SlidewellCellView::dataIndex,
                 &SlidewellCellView::active, &SlidewellCellView::RefreshCellView>();
static const auto description = DescribeEasings(
    Describe<Slidewell, Component>("SlidewellUI.Slidewell.Slidewell")
        .Members<&Slidewell::scrollDirection, &Slidewell::spacing, &Slidewell::padding, &Slidewell::loop,
                 &Slidewell::loopWhileDragging, &Slidewell::maxVelocity, &Slidewell::scrollbarVisibility,
                 &Slidewell::itemNearestEnable, &Slidewell::snapping, &Slidewell::snapWhileDragging,
                 &Slidewell::snapVelocityThreshold, &Slidewell::snapWatchOffset, &Slidewell::snapJumpToOffset,
                 &Slidewell::snapCellCenterOffset, &Slidewell::snapUseCellSpacing, &Slidewell::snapTweenType,
                 &Slidewell::snapTweenTime, &Slidewell::distanceToButtom>()
        .Members<&Slidewell::cellViewVisibilityChanged, &Slidewell::cellViewWillRecycle,
                 &Slidewell::cellViewInstantiated, &Slidewell::cellViewReused, &Slidewell::scrollerScrolled,
                 &Slidewell::scrollerSnapped, &Slidewell::scrollerNearestChanged, &Slidewell::scrollerScrollingChanged,
                 &Slidewell::scrollerTweeningChanged, &Slidewell::scrollerValueChangeDelegate,
                 &Slidewell::onBeginDragDelegate, &Slidewell::onEndDragDelegate>()
        .Members<&Slidewell::ReloadData, &Slidewell::Resize, &Slidewell::RefreshActiveCellViews,
                 &Slidewell::GetCellView, &Slidewell::ClearAll, &Slidewell::ClearActive, &Slidewell::ClearRecycled,
                 &Slidewell::JumpToDataIndex, &Slidewell::TweenPosition, &Slidewell::Snap, &Slidewell::ClearSnapData,
                 &Slidewell::Reset, &Slidewell::ToggleLoop, &Slidewell::GetActiveCellViews,
                 &Slidewell::GetCellViewAtDataIndex, &Slidewell::GetCellViewByDataIndex,
                 &Slidewell::GetScrollPositionForCellViewIndex, &Slidewell::GetScrollPositionForDataIndex,
                 &Slidewell::GetCellViewIndexAtPosition, &Slidewell::GetBounds,
                 &Slidewell::CheckContainerBorderOverBottom, &Slidewell::RegisterScrollerDelegate,
                 &Slidewell::UnRegisterScrollerDelegate>()
        .Defaults<&Slidewell::ReloadData>({0})
        .Defaults<&Slidewell::JumpToDataIndex>({0, 0, true, 0, 0, nullptr, 0})
        .Defaults<&Slidewell::TweenPosition>({nullptr})
        .Property<&Slidewell::lookAheadBefore, &Slidewell::SetLookAheadBefore>()
        .Property<&Slidewell::lookAheadAfter, &Slidewell::SetLookAheadAfter>()
        .Derived<&Slidewell::ScrollPosition, &Slidewell::SetScrollPosition>()
        .Derived<&Slidewell::ScrollSize>()
        .Derived<&Slidewell::NormalizedScrollPosition>()
        .Derived<&Slidewell::Loop, &Slidewell::SetLoop>()
        .Derived<&Slidewell::ScrollbarVisibility, &Slidewell::SetScrollbarVisibility>()
        .Derived<&Slidewell::Velocity, &Slidewell::SetVelocity>()
        .Derived<&Slidewell::LinearVelocity, &Slidewell::SetLinearVelocity>()
        .Derived<&Slidewell::IsScrolling>()
        .Derived<&Slidewell::IsTweening>()
        .Derived<&Slidewell::NumberOfCells>()
        .Derived<&Slidewell::StartCellViewIndex>()
        .Derived<&Slidewell::EndCellViewIndex>()
        .Derived<&Slidewell::StartDataIndex>()
        .Derived<&Slidewell::EndDataIndex>()
        .Derived<&Slidewell::ScrollRect>()
        .Derived<&Slidewell::ScrollRectSize>()
        .Derived<&Slidewell::Container>());

// Can be called again at any time: with a container it returns at once, and if the content is lost
// it makes another but keeps the object for parked views.
bool Slidewell::SetUp()
{
    if (Container()) return true;
    if (IsEnding()) return false;
    mView = Owner().Get<Engine::ScrollRect>();
    if (!mView)
    {
        Log::Warn(CallName("OnCreate") + " finds no scroll rect on its object: the list stays empty");
        return false;
    }
    if (!mView->Content)
    {
        RectTransform &content = SceneObject::Make("Container", &Owner().MakeRect())->MakeRect();
        // Ties the container to the edge where the list starts and stretches it across. Vertical
        // gives anchors (0, 1) to (1, 1), the top edge; horizontal gives (0, 0) to (0, 1), the
        // left edge.
        const Vector2 start(0, Axis().IsVertical() ? 1 : 0);
        content.SetAnchorMin(start);
        content.SetAnchorMax({start.y, 1});
        content.SetPivot(Axis().IsVertical() ? Vector2(0.5f, 1) : Vector2(0, 0.5f));
        content.SetOffsetMin({});
        content.SetOffsetMax({});
        mView->Content = &content.Owner();
    }
    Axis().Prepare(*mView);
    // The loop runs over a copy of the components, so that it holds even if disabling one changes
    // the object's own list.
    for (Component *component : std::vector(Container()->Owner().Components()))
        if (component->Is(ClassOf<UIPart>()) && static_cast<UIPart *>(component)->IsArranging())
            component->SetEnabled(false); // the list places its cells itself
    if (mFree) return true;
    mFree = SceneObject::Make("Recycled Cells", &Owner().Transform());
    mFree->MakeRect();
    mFree->SetActive(false);
    return true;
}

void Slidewell::SetDelegate(ISlidewellDelegate *aSource)
{
    mSource = aSource;
    mSourceObject = dynamic_cast<Object *>(aSource);
    // Until `Load` clears the flag, `Show` returns early, so the new delegate isn't asked for
    // cells by places that were laid for the old one.
    mFilling.Do([this] { mMustReload = true; });
}

// What is where

int32_t Slidewell::NumberOfCells()
{
    ISlidewellDelegate *source = Source();
    return source ? source->GetNumberOfCells(*this) : 0;
}

// The new places are built aside and replace `mPlaces` only at the end, because the old ones are
// needed to find where the list stands and which cell each view is now.
void Slidewell::Lay()
{
    if (!SetUp()) return;
    const bool isVertical = Axis().IsVertical();
    spacing = Quillmark::UI::Finite(spacing);
    mLaidSpacing = spacing;
    mLaidSize = ScrollRectSize();
    mLaidLoop = IsLooping();
    const CellPlaces::Room room{spacing, float(isVertical ? padding.Top : padding.Left),
                                float(isVertical ? padding.Bottom : padding.Right), mLaidSize};
    ISlidewellDelegate *source = Source();
    // Without a delegate the size is 0 and there are no rows. No value means that the loop below
    // asks for each row.
    const std::optional<float> size = source ? source->EvenSize() : 0;
    CellPlaces places(NumberOfCells(), size.value_or(0), room);
    for (int32_t i = 0; !size && i < places.RowCount(); ++i)
    {
        places.SetLength(i, source->GetCellViewSize(*this, i));
        // The delegate may run scripts, and these may replace it or take the container away.
        // Laying stops then, and `mPlaces` stays as it was.
        if (Source() != source || !SetUp()) return;
    }
    if (mLaidLoop) places.Repeat();

    const double place = places.PlaceFrom(mPlaces, mPlace);
    // Views that are gone are dropped first, since the loop below uses each one unchecked. Both
    // this and the line above need the old `mPlaces`, so they stand before the move.
    std::erase(mViews, nullptr);
    for (const Ref<SlidewellCellView> &view : mViews)
        view->cellIndex = places.CellFrom(mPlaces, mPlace, view->cellIndex);
    mPlaces = std::move(places);
    Axis().SetLength(*Container(), float(mPlaces.Total()));
    // A loop needs free movement, so the scroll rect's own setting is put aside and given back
    // when the loop ends. The test of `mMovement` keeps a second laying of a loop from storing
    // FREE as the setting to give back.
    if (mPlaces.IsLoop() && !mMovement) mMovement = std::exchange(mView->Movement, ScrollRect::EMovement::FREE);
    else if (!mPlaces.IsLoop() && mMovement) mView->Movement = *std::exchange(mMovement, std::nullopt);
    Put(Within(place));
    // Without this `Show` could take the shift caused by laying for a turn of the loop and number
    // the views wrongly.
    mShownPlace = mPlace;
    ShowScrollbar();
    // Cells may have other places or lengths though the first and last are the same, so `Show`
    // mustn't stop early.
    mMustShow = true;
    Show();
}

// The furthest place that code can move to: the last cell at the start of the view, which lies
// beyond the scroll size. With 10 cells of 100 in a view of 300 it is 900, while `ScrollSize` is
// 700. It is 0 for a single cell or if everything fits.
double Slidewell::LastStart() const
{
    return mPlaces.Count() > 1 && ScrollSize() > 0 ? mPlaces.Start(mPlaces.Count() - 1) : 0;
}

// With free movement the list may rest as far as the last cell's start, 900 in the example above;
// otherwise it rests at 700, where the end of the list meets the end of the view.
double Slidewell::LastRest() const
{
    return mView->Movement == ScrollRect::EMovement::FREE ? LastStart() : std::min(LastStart(), double(ScrollSize()));
}

double Slidewell::Within(double aPlace) const
{
    return mPlaces.IsLoop() ? mPlaces.Wrap(aPlace) : std::clamp(aPlace, 0.0, LastStart());
}

void Slidewell::SetScrollPosition(float aPosition)
{
    const auto move = [this, aPosition]
    {
        // The test stands before `Halt`, so a place that is refused leaves a running movement
        // alone.
        if (mView && !Axis().CanGo(*mView, float(Within(aPosition)))) return;
        Halt();
        MoveTo(aPosition);
    };
    mFilling.Do(move);
}

void Slidewell::MoveTo(double aPlace)
{
    if (!Container()) return; // there are no rows yet, or a template is being read
    // `std::clamp` would let NaN through to `mPlace` and the container, so it is stopped here.
    if (!std::isfinite(aPlace))
        return Log::Warn(CallName("ScrollPosition") + " would be no number: the list stays where it is");
    Put(Within(aPlace));
    Show();
}

// `mPlace` keeps the place as a double, while the view gets a float. Above 16777216 a float can't
// hold every whole number, so in a very long list the container's place is coarser than `mPlace`.
void Slidewell::Put(double aPlace)
{
    mPlace = aPlace;
    Axis().SetViewStart(*mView, float(aPlace));
}

// Takes over the place of the container after something else has moved it, such as a drag.
void Slidewell::Track()
{
    const double start = Axis().ViewStart(*Container()), place = mPlaces.Wrap(start);
    // `Put` gave the container a float, so `mPlace` is rounded the same way before comparing;
    // otherwise rounding alone would look like a move and drop `mArrival`.
    if (!mIsTweening && start != double(float(mPlace))) mArrival = nullptr; // others have moved it while it was hidden
    // In a loop a place beyond the turn is put back into it, which moves the container too.
    // Otherwise the container stays where it was pulled and only `mPlace` is limited: at -40 the
    // list counts as being at 0.
    if (place != start) Put(place);
    else mPlace = mPlaces.IsLoop() ? place : std::clamp(place, 0.0, LastStart());
}

// `Track` comes first, so that listeners get the new position. `scrollerScrolled` is told before
// the cells are brought up to date, `scrollerValueChangeDelegate` after that step is handed over,
// and only if there still is a delegate.
void Slidewell::Follow(const Vector2 &aNormalizedPosition)
{
    Track();
    Tell(scrollerScrolled, this, aNormalizedPosition, ScrollPosition());
    mFilling.Do([this] { Show(); });
    if (Source()) Tell(scrollerValueChangeDelegate, aNormalizedPosition.x, aNormalizedPosition.y);
    Watch();
}

// The views of the cells

void Slidewell::Show()
{
    if (mPlaces.IsLoop())
        if (const auto turns = int32_t(std::lround((mPlace - mShownPlace) / mPlaces.Turn())); turns != 0)
        {
            // The same rows are seen as before, but as other cells.
            for (const Ref<SlidewellCellView> &view : mViews)
                if (view) view->cellIndex += turns * mPlaces.RowCount();
            mMustShow = true;
        }
    mShownPlace = mPlace;
    const bool isEmpty = mPlaces.Count() == 0;
    // An empty list gives the range 0 to -1, which holds no cell, so all views are parked.
    const int32_t first = isEmpty ? 0 : mPlaces.At(mPlace - mLookAheadBefore);
    const int32_t last = isEmpty ? -1 : mPlaces.At(mPlace + ScrollRectSize() + mLookAheadAfter);
    if (mMustReload || (!mMustShow && first == mFirst && last == mLast)) return;

    mFirst = first;
    mLast = last;
    // The flag stays set during the work and is cleared only at the end, so if the work is broken
    // off, the next call does everything again. `haveMoved` tells whether views that stay must be
    // placed anew and gaps looked for.
    const bool haveMoved = std::exchange(mMustShow, true);
    const auto isOver = [this] { return mFilling.IsOver(); };
    for (size_t i = 0; i < mViews.size() && !isOver();)
        if (SlidewellCellView *view = mViews[i].Get(); view && view->cellIndex >= first && view->cellIndex <= last)
        {
            if (haveMoved) Place(*view);
            ++i;
        }
        else Park(i);

    // Listeners called by `Park` may have destroyed views, and the next lines use the first and
    // last unchecked.
    std::erase(mViews, nullptr);
    const int32_t before = mViews.empty() ? first : mViews.front()->cellIndex;
    const int32_t after = mViews.empty() ? first - 1 : mViews.back()->cellIndex;
    // The range is filled outwards from the views that are left. With none left, `before` is
    // `first` and `after` is `first - 1`, so this loop does nothing and the last one adds all
    // cells.
    for (int32_t cell = before - 1; cell >= first && !isOver(); --cell) AddView(cell);
    for (int32_t cell = before + 1; haveMoved && cell < after && !isOver(); ++cell)
        if (ViewAfter(cell - 1) == ViewAfter(cell)) AddView(cell); // one between others has no view yet
    for (int32_t cell = after + 1; cell <= last && !isOver(); ++cell) AddView(cell);
    // The work was broken off from within a callback. `mMustShow` is still set, so the next run
    // starts again from the views as they are then.
    if (isOver()) return mFilling.Do([this] { Show(); });
    mMustShow = false;
    // Parked views are moved away only now, so that those reused during this run needn't leave the
    // container and come back.
    Stow();
}

// Gives the first view with a higher cell, or the end if there is none. It relies on `mViews`
// being sorted; asking only the last view is enough when cells are added at the end.
Slidewell::Views::const_iterator Slidewell::ViewAfter(int32_t aCell) const
{
    if (mViews.empty() || (mViews.back() && mViews.back()->cellIndex <= aCell)) return mViews.end(); // the usual case
    return std::ranges::find_if(mViews, [&](const auto &aView) { return aView && aView->cellIndex > aCell; });
}

void Slidewell::AddView(int32_t aCell)
{
    ISlidewellDelegate *source = Source();
    // Cells of length 0 get no view and the delegate isn't asked for them.
    if (!source || mPlaces.Length(aCell) <= 0) return;
    const Ref<SlidewellCellView> view = source->GetCellView(*this, DataIndexOf(aCell), aCell);
    if (!view) return;
    view->cellIndex = aCell;
    view->dataIndex = DataIndexOf(aCell);
    view->active = true;
    const auto next = ViewAfter(aCell);
    // The order among siblings follows the order of cells. Without a next view the number is as
    // large as can be, to ask for the end.
    const int32_t place = next != mViews.end() ? (*next)->Transform().SiblingIndex() : INT32_MAX;
    // Taking the view out of a lower place moves the next one down by one. From 2 to before 5 it
    // must go to 4; from 7 to before 5 it goes to 5.
    view->Transform().SetSiblingIndex(view->Transform().SiblingIndex() < place ? place - 1 : place);
    // Inserting before `next` keeps `mViews` sorted. Nothing may change `mViews` between the
    // search and this line, or the iterator is no longer valid.
    mViews.insert(next, view);
    Place(*view);
    Tell(cellViewVisibilityChanged, view.Get());
}

void Slidewell::Place(SlidewellCellView &aView) const
{
    const bool isVertical = Axis().IsVertical();
    RectTransform &rect = aView.Owner().MakeRect();
    if (rect.LocalScale() != Vector3(1)) rect.SetLocalScale(Vector3(1));

    // Across the list it fills the room.
    const int across = isVertical ? 0 : 1;
    const float low = float(isVertical ? padding.Left : padding.Bottom),
                high = float(isVertical ? padding.Right : padding.Top);
    Vector2 from = rect.AnchorMin(), to = rect.AnchorMax(), size = rect.SizeDelta(), position = rect.AnchoredPosition();
    // With anchors at 0 and 1 the size is what the cell lacks of the container's width. Padding of
    // 10 on the left and 30 on the right with a pivot of 0.5 gives a size of -40 and a position of
    // 5 - 15 = -10; in a container of 200 the cell reaches from 10 to 170.
    const float pivot = rect.Pivot()[across], middle = low * (1 - pivot) - high * pivot;
    // A view that already fits isn't written to, which is the usual case for one that is only
    // moved along the list.
    if (from[across] != 0 || to[across] != 1 || size[across] != -low - high || position[across] != middle)
    {
        from[across] = 0;
        to[across] = 1;
        size[across] = -low - high;
        position[across] = middle;
        rect.SetAnchorMin(from);
        rect.SetAnchorMax(to);
        rect.SetSizeDelta(size);
        rect.SetAnchoredPosition(position);
    }
    // The cell number must belong to the present `mPlaces`, which is why `Lay` renumbers the views
    // before showing them.
    rect.Inset(isVertical ? EEdge::TOP : EEdge::LEFT, float(mPlaces.Start(aView.cellIndex)),
               mPlaces.Length(aView.cellIndex));
}

// The view leaves `mViews` before anyone is told, so a listener that calls back doesn't find it
// among the active ones. Each call may destroy it, so it is tested again after each. Listeners of
// `cellViewWillRecycle` still see its row; those of `cellViewVisibilityChanged` see it inactive
// with row 0.
void Slidewell::Park(size_t aView)
{
    const Ref<SlidewellCellView> view = mViews[aView];
    mViews.erase(mViews.begin() + ptrdiff_t(aView));
    if (view) Tell(cellViewWillRecycle, view.Get());
    if (view) LuaPart::PutAway(view->Owner()); // what is written in it is still for its row
    if (!view) return;
    mParked.push_back(view);
    view->cellIndex = view->dataIndex = 0;
    view->active = false;
    Tell(cellViewVisibilityChanged, view.Get());
}

void Slidewell::Stow()
{
    if (!mFree) return;
    std::erase(mParked, nullptr);
    for (const Ref<SlidewellCellView> &view : mParked)
        if (view) view->Transform().SetParent(&mFree->Transform(), false);
}

// Gives a parked view with the template's identifier, or else a new copy. The caller sets its
// cell, row and `active`, as `AddView` does. The result may be null: a listener may have destroyed
// the view, or the copy may have no cell component.
SlidewellCellView *Slidewell::GetCellView(SlidewellCellView *aCellTemplate)
{
    if (!SetUp()) return nullptr;
    if (!aCellTemplate)
    {
        Log::Warn(CallName("GetCellView") + " has got no template");
        return nullptr;
    }
    Engine::Transform *container = Container();
    const auto free = std::ranges::find_if(mParked, [&](const auto &aView)
                                           { return aView && aView->cellIdentifier == aCellTemplate->cellIdentifier; });
    if (free != mParked.end())
    {
        const Ref<SlidewellCellView> view = *free;
        // Taken out before listeners are told, so that the same view can't be given to a second
        // cell.
        mParked.erase(free);
        // It may have been parked earlier in the same run and still be in the container, or have
        // been moved away by `Stow`; this covers both.
        view->Transform().SetParent(container, false);
        view->Owner().SetActive(true);
        Tell(cellViewReused, this, view.Get());
        return view.Get();
    }
    SceneObject *copy = SceneObject::Copy(aCellTemplate->Owner(), container);
    copy->Transform().SetLocalPosition({});
    copy->Transform().SetLocalRotation({1, 0, 0, 0});
    const Ref<SlidewellCellView> view = copy->Get<SlidewellCellView>();
    Tell(cellViewInstantiated, this, view.Get());
    return view.Get();
}

void Slidewell::ReloadData(float aScrollPositionFactor)
{
    const double factor =
        aScrollPositionFactor >= 0 ? std::min(aScrollPositionFactor, 1.f) : 0; // also for what is no number
    // The scroll size is read after `Load`, since laying changes it. A factor of 0.25 with a
    // scroll size of 1200 goes to 300.
    const auto reload = [this, factor]
    {
        Halt();
        Load();
        MoveTo(factor * ScrollSize());
    };
    mFilling.Do(reload);
}

// Parks every view before laying, so that each visible row is asked for and filled anew, mostly in
// reused views. The flag must be cleared first, or `Show` would return at once.
void Slidewell::Load()
{
    mMustReload = false;
    ClearSnapData();
    while (!mViews.empty()) Park(0);
    Lay();
    mIsLoaded = Source() != nullptr;
}

// Unlike `Load` this keeps the views that are still in range, and the delegate isn't asked to fill
// them again.
void Slidewell::Resize()
{
    if (Source()) mFilling.Do([this] { Lay(); });
}

void Slidewell::Refresh()
{
    for (const Ref<SlidewellCellView> &view : mViews)
    {
        // A callback may have changed the list under this loop, so it stops and asks for a new
        // round. For the same reason the delegate is looked up again for each view.
        if (mFilling.IsOver()) return RefreshActiveCellViews();
        if (ISlidewellDelegate *source = Source(); source && view) source->RefreshCellView(*view);
    }
}

void Slidewell::ClearAll()
{
    ClearActive();
    ClearRecycled();
    ClearSnapData();
    Reset();
}

void Slidewell::ClearActive()
{
    // Otherwise the next `Show` after one that was broken off would fill the emptied list again,
    // even for the same range.
    mMustShow = false;
    Clear(mViews);
}

void Slidewell::Clear(Views &aViews)
{
    // The step holds the list by reference, so it must be a member of this object and not a local.
    const auto clear = [&aViews]
    {
        // The list is emptied before the first object is destroyed, so code that runs during the
        // destruction finds no half-destroyed views in it.
        for (const Ref<SlidewellCellView> &view : std::exchange(aViews, {}))
            if (view) DestroyNow(&view->Owner());
    };
    mFilling.Do(clear);
}

// In a loop several cells may show the same row; the one with the lowest cell number is given.
SlidewellCellView *Slidewell::GetCellViewAtDataIndex(int32_t aDataIndex) const
{
    const auto view =
        std::ranges::find_if(mViews, [&](const auto &aView) { return aView && aView->dataIndex == aDataIndex; });
    return view != mViews.end() ? view->Get() : nullptr;
}

// Places

Engine::ScrollRect *Slidewell::ScrollRect() const { return mView.Get(); }

RectTransform *Slidewell::Container() const { return mView && mView->Content ? &mView->Content->MakeRect() : nullptr; }

float Slidewell::ScrollRectSize() const { return mView ? Axis().ViewLength(mView->View()) : 0; }

// With a total of 800 in a view of 500 it is 300; a list that fits gives 0, not a negative number.
float Slidewell::ScrollSize() const { return float(std::max(mPlaces.Total() - ScrollRectSize(), 0.0)); }

float Slidewell::NormalizedScrollPosition() const
{
    // The result can exceed 1, because the place may go up to the last cell's start: 900 of 700
    // gives about 1.29. A list that fits gives 0 instead of a division by zero.
    return mPlace > 0 && ScrollSize() > 0 ? ScrollPosition() / ScrollSize() : 0;
}

float Slidewell::GetScrollPositionForCellViewIndex(int32_t aCellViewIndex, CellViewPositionEnum aInsertPosition) const
{
    const bool isBefore = aInsertPosition == CellViewPositionEnum::Before;
    // The place before the first cell is the very start of the list, whatever `Start` says of that
    // cell. Numbers beyond the last cell are taken as the last one.
    if (mPlaces.Count() == 0 || (isBefore && aCellViewIndex <= 0)) return 0;
    const int32_t cell = std::clamp(aCellViewIndex, 0, mPlaces.Count() - 1);
    return float(isBefore ? mPlaces.Start(cell) : mPlaces.End(cell));
}

float Slidewell::GetScrollPositionForDataIndex(int32_t aDataIndex, CellViewPositionEnum aInsertPosition) const
{
    // In a loop a row has several cells; adding `Middle()` picks one of them.
    return GetScrollPositionForCellViewIndex(aDataIndex + mPlaces.Middle(), aInsertPosition);
}

// An empty list gives 0 as well, so the result alone doesn't prove that there is a cell.
int32_t Slidewell::GetCellViewIndexAtPosition(float aPosition) const
{
    return mPlaces.Count() > 0 ? mPlaces.At(aPosition) : 0;
}

Bounds Slidewell::GetBounds() const
{
    const RectTransform *container = Container();
    if (!container) return {};
    const Rect &rect = container->Rect();
    // The matrices work from right to left: from the container to the world, then into the space
    // of this object.
    return Bounds{{rect.Center(), 0}, {rect.Size * 0.5f, 0}}.Through(Transform().FromWorld() * container->ToWorld());
}

bool Slidewell::CheckContainerBorderOverBottom() const
{
    if (!Container()) return false;
    const double left = mPlaces.Total() - Axis().ViewStart(*Container()) - ScrollRectSize();
    // True while the end is still further away than `distanceToButtom`, so false means that it has
    // been reached. A total of 2000 at 1200 in a view of 500 leaves 300. Pulled past the end, a
    // vertical list has a negative rest and gives false; a horizontal one counts the distance
    // either way. The container's own place is used, as `mPlace` doesn't follow it past the ends.
    return (Axis().IsVertical() ? left : std::abs(left)) > distanceToButtom;
}

void Slidewell::RegisterScrollerDelegate(const ScrollerValueChangeDelegate &aDelegate)
{
    scrollerValueChangeDelegate += aDelegate;
}

void Slidewell::UnRegisterScrollerDelegate(const ScrollerValueChangeDelegate &aDelegate)
{
    scrollerValueChangeDelegate -= aDelegate;
}

Vector2 Slidewell::Velocity() const { return mView ? mView->Velocity : Vector2(0); }

void Slidewell::SetVelocity(const Vector2 &aVelocity)
{
    if (mView) mView->Velocity = aVelocity;
}

float Slidewell::LinearVelocity() const { return Axis().Along(Velocity()); }

void Slidewell::SetLinearVelocity(float aVelocity) { SetVelocity(Axis().Size(aVelocity, 0)); }

void Slidewell::SetLoop(bool aLoop)
{
    // Only a real change lays the list again, since that may ask the delegate for every length.
    if (std::exchange(loop, aLoop) != aLoop) Resize();
}

void Slidewell::SetScrollbarVisibility(ScrollbarVisibilityEnum aVisibility)
{
    scrollbarVisibility = aVisibility;
    ShowScrollbar();
}

// Depends on the total length, so `Lay` calls it after the new places are in. An empty list leaves
// the bar as it is.
void Slidewell::ShowScrollbar()
{
    mShownVisibility = scrollbarVisibility;
    if (!mView || mPlaces.Count() == 0) return;
    const Ref<Scrollbar> bar = Axis().IsVertical() ? mView->VerticalScrollbar : mView->HorizontalScrollbar;
    if (!bar) return;
    // A loop has no end for a bar to show, so it never needs one. A list that just fits counts as
    // needing it. With 400 in a view of 500 it isn't needed, and only `Always` shows it.
    const bool isNeeded = !mPlaces.IsLoop() && mPlaces.Total() >= ScrollRectSize();
    bar->Owner().SetActive(isNeeded ? scrollbarVisibility != ScrollbarVisibilityEnum::Never
                                    : scrollbarVisibility == ScrollbarVisibilityEnum::Always);
}
}
