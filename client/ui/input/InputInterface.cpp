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

    const std::pair<Recogniser *, GestureHandler *> handlers[] = {{tap, &onclickHandler},   {drag, &dragHandler},
                                                                  {drag2F, &drag2FHandler}, {tap, &freeClickHandler},
                                                                  {drag, &freeDragHandler}, {pinch, &pinchHandler}};
    for (const auto &[recogniser, handler] : handlers)
    {
        const auto callback = Bind(handler, &GestureHandler::OnGetstrueChange);
        recogniser->IsExclusive = true;
        mSubscriptions.emplace_back(recogniser, callback);
        recogniser->OnGesture.Add(mSubscriptions.back().second);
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
