/*
 * Plays animations by name and gives their length. A null player gives 0 or is passed over.
 */
#include "client/ui/helper/StateAnimations.h"

using namespace Engine;

namespace Quillmark::UI
{
float StateAnimations::TryPlayAnim(Animation *aAnimation, const std::string &aState, float aSpeed)
{
    if (!aAnimation || !aAnimation->Play(aState)) return 0;
    // Relies on Play having accepted the name: the state is used without a check.
    const auto state = aAnimation->Find(aState);
    state->SetSpeed(aSpeed);
    return state->Length();
}

float StateAnimations::TryPlayAnim(Animator *aAnimator, const std::string &aState)
{
    if (!aAnimator) return 0;
    // Must come before Length, which is asked of the state that is playing.
    aAnimator->Play(aState, 0);
    return aAnimator->Length();
}

void StateAnimations::SetAnimSpeed(Animation *aAnimation, const std::string &aState, float aSpeed)
{
    const auto state = aAnimation ? aAnimation->Find(aState) : nullptr;
    if (state) state->SetSpeed(aSpeed);
}
}
