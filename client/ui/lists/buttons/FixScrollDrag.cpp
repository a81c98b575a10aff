/*
 * Hands drags that begin on a button to the scroll rect around it and, unless `cDragClick` is set,
 * keeps them from clicking the button. `FindList` picks the list on enabling and on a change of
 * parent, and the drag hooks pass their events on as long as `Forwards` holds. `OnBeginDrag`
 * switches the button off and `mIsOff` remembers it, so that `OnEndDrag` or `OnDisable` can switch
 * it on again.
 */
#include "client/ui/lists/buttons/FixScrollDrag.h"

#include "client/ui/pages/UIProxy.h"
#include "client/ui/widgets/QuillToggle.h"
#include "engine/core/Describe.h"
#include "engine/ui/EventSystem.h"

using namespace Engine;
using Quillmark::Lua::UIEventListener;

namespace Quillmark::UI
{
static const auto description =
    Describe<FixScrollDrag, Component>("Quillmark.UI.FixScrollDrag")
        .Members<&FixScrollDrag::scrollView, &FixScrollDrag::slidewell, &FixScrollDrag::draggablePanel,
                 &FixScrollDrag::bEnable, &FixScrollDrag::bScrollEnable, &FixScrollDrag::cDragClick,
                 &FixScrollDrag::QuillButtonEnable, &FixScrollDrag::StopMove>()
        .Derived<&FixScrollDrag::ScrollListener>();

void FixScrollDrag::FindList()
{
    if (draggablePanel && !scrollView) scrollView = std::exchange(draggablePanel, nullptr);
    auto *nearest = Owner().GetAbove<ScrollRect>();
    // A list set by hand stays, unless it is the nearest one anyway: then it counts as found, and
    // is replaced when the button moves under another list. With no list above, this leaves null
    // and nothing is passed on.
    if (!scrollView || scrollView == mFound || scrollView == Ref(nearest)) scrollView = mFound = nearest;
}

UIEventListener *FixScrollDrag::ScrollListener() const
{
    return scrollView ? scrollView->Owner().Get<UIEventListener>() : nullptr;
}

Component *FixScrollDrag::Rows() const
{
    // `scrollView` is used unchecked here, so callers have to ask `Forwards` first.
    return slidewell ? slidewell.Get() : scrollView->Owner().Get<SlidewellUI::Slidewell::Slidewell>();
}

void FixScrollDrag::QuillButtonEnable(bool aEnable)
{
    auto *listener = Owner().Get<UIEventListener>();
    if (!listener) return;
    listener->bEnable = aEnable;
    // Only a real change touches the toggle. A second switching off would store false in
    // `mWasInteractable`, and the toggle would stay dead after the drag.
    if (auto *toggle = Owner().Get<QuillToggle>(); toggle && mIsOff == aEnable)
    {
        if (!aEnable) mWasInteractable = toggle->IsInteractable();
        toggle->SetInteractable(aEnable && mWasInteractable);
    }
    mIsOff = !aEnable;
    if (UIProxy *screens = UIProxy::Instance()) screens->selectObj = aEnable ? nullptr : this;
}

void FixScrollDrag::StopMove(PointerEvent &)
{
    if (Forwards()) scrollView->StopMovement();
}

/// Tells it if it listens to that.
template <auto Hook>
static void TellOne(Component *aComponent, PointerEvent &aEvent)
{
    // Null, or a component without this hook, gives a null cast, so callers may pass on whatever
    // they have found.
    auto *listener = dynamic_cast<decltype(HookOwner(Hook))>(aComponent);
    if (listener && aComponent->IsActive()) (listener->*Hook)(aEvent);
}

void FixScrollDrag::OnPotentialDrag(PointerEvent &aEvent)
{
    if (Forwards()) TellOne<&IPotentialDrag::OnPotentialDrag>(scrollView.Get(), aEvent);
}

void FixScrollDrag::OnBeginDrag(PointerEvent &aEvent)
{
    if (!Forwards()) return;
    mIsDragging = true;
    if (bScrollEnable) TellOne<&IBeginDrag::OnBeginDrag>(ScrollListener(), aEvent);
    TellOne<&IBeginDrag::OnBeginDrag>(Rows(), aEvent);
    TellOne<&IBeginDrag::OnBeginDrag>(scrollView.Get(), aEvent);
    if (cDragClick) return;
    aEvent.Clicked = nullptr;
    QuillButtonEnable(false);
}

void FixScrollDrag::OnDrag(PointerEvent &aEvent)
{
    if (!Forwards()) return;
    if (bScrollEnable) TellOne<&IDrag::OnDrag>(ScrollListener(), aEvent);
    TellOne<&IDrag::OnDrag>(scrollView.Get(), aEvent);
}

void FixScrollDrag::OnEndDrag(PointerEvent &aEvent)
{
    mIsDragging = false;
    if (Forwards())
    {
        if (bScrollEnable) TellOne<&IEndDrag::OnEndDrag>(ScrollListener(), aEvent);
        TellOne<&IEndDrag::OnEndDrag>(scrollView.Get(), aEvent);
        // After the list, while at the beginning it comes before it: the rows' maker hears of both
        // ends of a drag outside of the list's own handling.
        TellOne<&IEndDrag::OnEndDrag>(Rows(), aEvent);
    }
    // Outside of the check, so the button comes back even if `bEnable` was cleared or the list
    // ended during the drag.
    if (mIsOff) QuillButtonEnable(true);
}

void FixScrollDrag::OnDisable()
{
    // The list has put the button's row away while it was dragged by it: from now on it is dragged itself.
    EventSystem *system = EventSystem::Current();
    if (std::exchange(mIsDragging, false) && system && Forwards()) system->PassDrags(Owner(), scrollView->Owner());
    if (mIsOff) QuillButtonEnable(true);
}
}
