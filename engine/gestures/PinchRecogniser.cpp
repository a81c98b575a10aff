/*
 * Plays a wheel turn as a whole pinch within one call, unless a gesture is already on; it breaks
 * off once a listener has led to another Follow.
 */
#include "engine/gestures/PinchRecogniser.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<PinchRecogniser, Recogniser>("Engine.PinchRecogniser").Members<&PinchRecogniser::WheelStep>();

void PinchRecogniser::Turn(float aTurns, const Vector2 &aPlace)
{
    if (mGesture.IsOn()) return;
    mGesture = {.Position = aPlace};
    if (!Tell(EGesture::STARTED)) return;
    mGesture.Spread = aTurns * ToScreen(WheelStep);
    if (!Tell(EGesture::IN_PROGRESS)) return;
    mGesture.Spread = 0;
    Tell(EGesture::RECOGNISED);
}
}
