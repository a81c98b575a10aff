/*
 * Describes the states and the gesture's fields while statics are initialised. Both lists are kept
 * by hand: a new state or field is described only once it is added here.
 */
#include "engine/gestures/Gesture.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto states = Describe<EGesture>("Engine.EGesture")
                               .Members<EGesture::READY, EGesture::STARTED, EGesture::IN_PROGRESS, EGesture::FAILED,
                                        EGesture::RECOGNISED, EGesture::MORE, EGesture::RETRY>();
static const auto description = Describe<Gesture>("Engine.Gesture")
                                    .Members<&Gesture::State, &Gesture::Cluster, &Gesture::Position, &Gesture::Move,
                                             &Gesture::Spread, &Gesture::Fingers>();
}
