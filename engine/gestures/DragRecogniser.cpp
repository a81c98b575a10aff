#include "engine/gestures/DragRecogniser.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description =
    Describe<DragRecogniser, MoveRecogniser>("Engine.DragRecogniser").Members<&DragRecogniser::FingerCount>();
}
