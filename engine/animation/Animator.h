#pragma once

#include "engine/animation/AnimationPlayer.h"
#include "engine/animation/AnimatorController.h"

#include <set>

namespace Engine
{
/// Plays what its controller says for the state that it is in, on its object and below.
class Animator : public AnimationPlayer
{
public:
    Ref<AnimatorController> Controller;
    float Speed = 1;

    void SetTrigger(const std::string &aName);
    /// The same where not every controller has to know it: buttons offer whatever happens to them.
    void OfferTrigger(const std::string &aName) { mTriggers.insert(aName); }
    /// It only leads to the state that it is in anyway: set now, it would fire later.
    bool IsOver(const std::string &aTrigger);
    void ResetTrigger(const std::string &aName) { mTriggers.erase(aName); }
    void Set(const std::string &aParameter, const Value &aValue);
    /// As it was set, or as the controller has it.
    Value Get(const std::string &aParameter) const;

    /// Goes to a state at once, at that part of its clip. False if there is none of that name.
    bool Play(const std::string &aState, float aNormalizedTime);
    void Advance(float aSeconds) override;

    /// The one it is in, or where it begins. Empty without a controller.
    const std::string &State();
    /// The clip of that state.
    AnimationClip *Clip();
    /// The length of that clip, in seconds.
    float Length();
    /// From 0 to 1, and on with further rounds.
    float NormalizedTime();
    /// It goes to another state next, or its clip has yet to come to its end. A state without a clip never does.
    bool IsUnderWay();
    /// All of the controller's, each once.
    std::vector<AnimationClip *> Clips() const;

private:
    /// The state that it is in; it begins where the controller does.
    const AnimatorController::State *Current();
    void Enter(const AnimatorController::State &aState, float aSeconds);
    bool IsDue(const AnimatorController::Transition &aTransition) const;
    void Follow();
    /// Tells of names that nothing in the controller asks for.
    void CheckName(const std::string &aName) const;
    void CheckStates() const;

    Ref<AnimatorController> mEntered; // whose state it is in
    std::string mState;
    AnimationPlay mPlay;
    std::vector<std::shared_ptr<AnimationPlay>> mLeaving; // earlier states that fade out
    std::set<std::string> mTriggers;
    std::unordered_map<std::string, Value> mParameters;
};
}
