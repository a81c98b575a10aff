#include "engine/gestures/Gesture.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto states = Describe<EGesture>("Engine.EGesture")
                               .Members<EGesture::READY, EGesture::STARTED, EGesture::IN_PROGRESS, EGesture::FAILED,
                                        EGesture::RECOGNISED, EGesture::MORE, EGesture::RETRY>();
static const auto description = Describe<Gesture>("Engine.Gesture")
                                    .Members<&Gesture::Cluster, &Gesture::Position, &Gesture::OnStateChanged>()
                                    .Derived<&Gesture::State>();

void Gesture::SetState(EGesture aState)
{
    if (std::exchange(mState, aState) != aState) OnStateChanged(*this);
}
}
