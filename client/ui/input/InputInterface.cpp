#include "client/ui/input/InputInterface.h"

#include "engine/gestures/DragRecogniser.h"
#include "engine/gestures/GestureSystem.h"
#include "engine/gestures/PinchRecogniser.h"
#include "engine/gestures/TapRecogniser.h"
#include "engine/scene/GameEnd.h"
#include "engine/ui/EventSystem.h"

using namespace Engine;

static const bool registered = (GameEnd::On<&InputInterface::Clear>(EGameEnd::PARTS), true);

bool InputInterface::Init()
{
    Unsubscribe();
    onclickHandler = {};
    dragHandler = drag2FHandler = {};
    mUpdateInit = !Subscribe();
    return true;
}

void InputInterface::Update()
{
    if (mUpdateInit) Init();
}

bool InputInterface::Subscribe()
{
    GestureSystem *main = GestureSystem::Current();
    if (!main) return false;
    mGestureMain = main;
    auto *tap = main->Owner().GetBelow<TapRecogniser>();
    auto *pinch = main->Owner().GetBelow<PinchRecogniser>();
    DragRecogniser *drag = nullptr, *drag2F = nullptr;
    const auto drags = main->Owner().GetAllBelow<DragRecogniser>();
    if (!drags.empty()) (drags[0]->FingerCount == 1 ? drag : drag2F) = drags[0];
    if (drags.size() > 1) (drags[1]->FingerCount == 2 ? drag2F : drag) = drags[1];
    if (!tap || !pinch || !drag || !drag2F) return false;

    using Self = InputInterface;
    const std::pair<Recogniser *, void (Self::*)(const Gesture &)> callbacks[] = {
        {tap, &Self::OnTagStateChanged},
        {drag, &Self::OnDragGestureStateChanged},
        {drag2F, &Self::OnDrag2FGestureStateChanged},
        {tap, &Self::OnTagStateChangedIgnore3Dor2D},
        {drag, &Self::OnDragGestureStateChangedIgnor3Dor2D},
        {pinch, &Self::OnPinchGesture}};
    for (const auto &[recogniser, method] : callbacks)
    {
        recogniser->IsExclusive = true;
        recogniser->OnGesture.Add(mSubscriptions.emplace_back(recogniser, Bind(this, method)).second);
    }
    return true;
}

void InputInterface::Unsubscribe()
{
    for (const auto &[recogniser, callback] : std::exchange(mSubscriptions, {}))
        if (recogniser) recogniser->OnGesture.Remove(callback);
}

void InputInterface::SetEnable(bool val)
{
    if (mGestureMain) mGestureMain->SetEnabled(val);
}

void InputInterface::Clear()
{
    clickDown = clickUp = clickMore = onclick = nullptr;
    dragBegin = dragEnd = nullptr;
    dragMove = dragMove2F = nullptr;
    freeClickDown = freeClickUp = freeDragBegin = freeDragEnd = nullptr;
    freeDragMove = nullptr;
    zoomBegin = zoomDoing = nullptr;
    zoomEnd = nullptr;
    Unsubscribe();
    mUpdateInit = false;
    if (mGestureMain) mGestureMain->Forget(); // who listens next isn't told of half a drag
}

bool InputInterface::IsOnUI()
{
    const std::vector<Finger> &fingers = Input::Fingers();
    if (fingers.empty()) return IsOnUI(Finger{.Id = -1, .Position = Input::MousePosition()});
    return IsOnUI(Finger{.Id = fingers[0].Id, .Position = fingers[0].Position});
}

bool InputInterface::IsOnUI(const Finger &aFinger)
{
    const EventSystem *events = EventSystem::Current();
    if (!events) return false;
    // One that has just come is about to take the selection away.
    if (aFinger.Id >= 0 && !aFinger.JustDown && events->IsSelectionOf(aFinger.Id)) return true;
    return !EventSystem::Hits(aFinger.Position).empty();
}

void InputInterface::OnTagStateChanged(const Gesture &aGesture)
{
    onclickHandler.OnGetstrueChange(aGesture);
    if (aGesture.State == EGesture::MORE) clickMore(aGesture.Cluster, aGesture.Position);
    if (aGesture.State == EGesture::RECOGNISED) clickUp(aGesture.Cluster, aGesture.Position);
    if (aGesture.State == EGesture::STARTED) clickDown(aGesture.Cluster, aGesture.Position);
}

void InputInterface::OnTagStateChangedIgnore3Dor2D(const Gesture &aGesture)
{
    freeClickHandler.OnGetstrueChange(aGesture);
}

void InputInterface::OnDragGestureStateChanged(const Gesture &aGesture) { dragHandler.OnGetstrueChange(aGesture); }
void InputInterface::OnDrag2FGestureStateChanged(const Gesture &aGesture) { drag2FHandler.OnGetstrueChange(aGesture); }

void InputInterface::OnDragGestureStateChangedIgnor3Dor2D(const Gesture &aGesture)
{
    freeDragHandler.OnGetstrueChange(aGesture);
}

void InputInterface::OnPinchGesture(const Gesture &aGesture)
{
    const auto &[state, index, position, move, spread, fingers] = aGesture;
    if (state == EGesture::STARTED) zoomBegin(index, position, spread);
    if (state == EGesture::IN_PROGRESS) zoomDoing(index, position, spread);
    if (state == EGesture::RECOGNISED || state == EGesture::FAILED) zoomEnd(index, position);
}
