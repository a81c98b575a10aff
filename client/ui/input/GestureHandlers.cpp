#include "client/ui/input/GestureHandlers.h"

#include "client/ui/input/InputInterface.h"

using Engine::Gesture;
using enum Engine::EGesture;

void OnClickHandler::OnGetstrueChange(const Gesture &aGesture)
{
    if (aGesture.State == IN_PROGRESS) return;
    const InputInterface &input = InputInterface::Instance();
    const bool isClick = std::exchange(clickDownOn3D, aGesture.State == STARTED) && aGesture.State == RECOGNISED;
    if (isClick) input.onclick(aGesture.Cluster, aGesture.Position);
    if (aGesture.State == MORE) input.clickMore(aGesture.Cluster, aGesture.Position);
    if (aGesture.State == RECOGNISED) input.clickUp(aGesture.Cluster, aGesture.Position);
    if (aGesture.State == STARTED) input.clickDown(aGesture.Cluster, aGesture.Position);
}

void DragHandler::OnGetstrueChange(const Gesture &aGesture)
{
    const InputInterface &input = InputInterface::Instance();
    const auto &[state, index, position, move, spread, fingers] = aGesture;
    if (state == STARTED)
    {
        dragStartOn3D = true;
        input.dragBegin(index, position, fingers);
    }
    else if (state == IN_PROGRESS && dragStartOn3D)
    {
        if (fingers.size() == 1) input.dragMove(index, position, move, fingers);
        if (fingers.size() == 2) input.dragMove2F(index, position, move, fingers);
    }
    else if (state == RECOGNISED || state == FAILED)
    {
        dragStartOn3D = false;
        input.dragEnd(index, position, fingers);
    }
}

/// Whether that is on a page is asked only for those who listen. A quick finger is further on already.
template <class Listeners, class... Move>
static void TellFreely(const Listeners &aListeners, const Gesture &aGesture, const Move &...aMove)
{
    if (!aListeners) return;
    Engine::Finger finger = aGesture.Fingers.front();
    finger.Position = aGesture.Position;
    const bool isOnUI = InputInterface::IsOnUI(finger);
    aListeners(aGesture.Cluster, aGesture.Position, aMove..., isOnUI);
}

void FreeDragHandler::OnGetstrueChange(const Gesture &aGesture)
{
    const InputInterface &input = InputInterface::Instance();
    if (aGesture.State == STARTED) TellFreely(input.freeDragBegin, aGesture);
    if (aGesture.State == IN_PROGRESS) TellFreely(input.freeDragMove, aGesture, aGesture.Move);
    if (aGesture.State == RECOGNISED || aGesture.State == FAILED) TellFreely(input.freeDragEnd, aGesture);
}

void OnFreeClickHandler::OnGetstrueChange(const Gesture &aGesture)
{
    const InputInterface &input = InputInterface::Instance();
    if (aGesture.State == STARTED) TellFreely(input.freeClickDown, aGesture);
    if (aGesture.State == RECOGNISED) TellFreely(input.freeClickUp, aGesture);
}

void PinchHandler::OnGetstrueChange(const Gesture &aGesture)
{
    const InputInterface &input = InputInterface::Instance();
    const auto &[state, index, position, move, spread, fingers] = aGesture;
    if (state == STARTED) input.zoomBegin(index, position, spread);
    if (state == IN_PROGRESS) input.zoomDoing(index, position, spread);
    if (state == RECOGNISED || state == FAILED) input.zoomEnd(index, position);
}
