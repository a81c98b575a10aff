/*
 * Describes the recogniser and its base while statics are initialised, with `FingerCount` as the
 * one listed member.
 */
#include "engine/gestures/DragRecogniser.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<DragRecogniser, Recogniser>("Engine.DragRecogniser").Members<&DragRecogniser::FingerCount>();
}
