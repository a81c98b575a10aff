#pragma once

#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"

namespace Quillmark::UI
{
/// Plays what objects have animations for. Missing ones are let pass.
class StateAnimations
{
public:
    /// From its beginning. Gives how long it takes at its usual speed, in seconds; 0 if there is none of that name.
    static float TryPlayAnim(Engine::Animation *aAnimation, const std::string &aState, float aSpeed);
    /// Gives that of the state that it is in then.
    static float TryPlayAnim(Engine::Animator *aAnimator, const std::string &aState);
    static void SetAnimSpeed(Engine::Animation *aAnimation, const std::string &aState, float aSpeed);
};
}
