/*
 * Steers an object through the states of its controller and blends their clips into one pose.
 * `Advance` makes sure of a current state, follows at most one transition, moves the current play
 * and the fading ones on, and adds them all to the pose before writing it. Triggers wait in a set
 * until a transition uses them up or they are reset, while parameters set here hide the
 * controller's own. The state is kept by name and looked up anew by `Current`, which the public
 * queries go through, so asking for the state may already enter the first one.
 */
#include "engine/animation/Animator.h"

#include "engine/core/Describe.h"
#include "engine/scene/WarnOnce.h"

#include <algorithm>

namespace Engine
{
using State = AnimatorController::State;
using Transition = AnimatorController::Transition;

static const auto states = Describe<State>("Engine.AnimatorState").Members<&State::Name, &State::Clip, &State::Speed>();
static const auto transitions =
    Describe<Transition>("Engine.AnimatorTransition")
        .Members<&Transition::From, &Transition::To, &Transition::Trigger, &Transition::Parameter, &Transition::Above,
                 &Transition::Below, &Transition::AtEnd, &Transition::Seconds>();
static const auto controller =
    Describe<AnimatorController, Asset>("Engine.AnimatorController")
        .Members<&AnimatorController::States, &AnimatorController::Transitions, &AnimatorController::Parameters>();
static const auto description =
    Describe<Animator, AnimationPlayer>("Engine.Animator")
        .Members<&Animator::Controller, &Animator::Speed, &Animator::SetTrigger, &Animator::OfferTrigger,
                 &Animator::ResetTrigger, &Animator::Set, &Animator::Get, &Animator::Play, &Animator::Clips>()
        .Defaults<&Animator::Play>({0.0})
        .Derived<&Animator::State>()
        .Derived<&Animator::Clip>()
        .Derived<&Animator::Length>()
        .Derived<&Animator::NormalizedTime>();

void Animator::CheckName(const std::string &aName) const
{
    if (!Controller || aName.empty() || Controller->Parameters.contains(aName)) return;
    // A transition may ask for a parameter that the controller gives no value for; that is a known
    // name too.
    const auto asksForIt = [&](const Transition &aOne) { return aOne.Trigger == aName || aOne.Parameter == aName; };
    if (std::ranges::none_of(Controller->Transitions, asksForIt))
        WarnOnce(Owner(), "its animator has no trigger or parameter \"" + aName + '"');
}

// Needs a controller. `Current` calls it when it meets another controller than before, not in
// every frame.
void Animator::CheckStates() const
{
    for (const Transition &transition : Controller->Transitions)
        for (const std::string *name : {&transition.From, &transition.To})
            if (!name->empty() && !std::ranges::count(Controller->States, *name, &AnimatorController::State::Name))
                WarnOnce(Owner(), "its animator has no state \"" + *name + "\" for a transition");
}

void Animator::SetTrigger(const std::string &aName)
{
    CheckName(aName);
    mTriggers.insert(aName);
}

static bool Leaves(const Transition &aTransition, const std::string &aState)
{
    // Without a `From`, a transition leaves every state but its own target, or it would enter that
    // one again and again. One that names the same state in `From` and `To` does start it anew.
    return aTransition.From.empty() ? aTransition.To != aState : aTransition.From == aState;
}

// True if a transition with this trigger leads to the present state and none with it leaves that
// state. With "Halt" leading from anywhere to "Rest", it is true in "Rest" and false in "Run".
bool Animator::IsOver(const std::string &aTrigger)
{
    bool isOver = false;
    if (Controller)
        for (const Transition &transition : Controller->Transitions)
        {
            if (transition.Trigger != aTrigger) continue;
            if (Leaves(transition, State())) return false;
            isOver |= transition.To == State();
        }
    return isOver;
}

void Animator::Set(const std::string &aParameter, const Value &aValue)
{
    CheckName(aParameter);
    mParameters[aParameter] = aValue;
}

Value Animator::Get(const std::string &aParameter) const
{
    if (const auto own = mParameters.find(aParameter); own != mParameters.end()) return own->second;
    if (!Controller) return {};
    const auto first = Controller->Parameters.find(aParameter);
    return first == Controller->Parameters.end() ? Value() : first->second;
}

const State *Animator::Current()
{
    if (!Controller || Controller->States.empty()) return nullptr;
    const std::vector<AnimatorController::State> &all = Controller->States;
    const auto own = std::ranges::find(all, mState, &AnimatorController::State::Name);
    // A state of the same name in another controller doesn't count: a new controller begins with
    // its first state. So does the old one if the state is gone from it.
    if (own != all.end() && mEntered == Controller)
    {
        mPlay.Clip = own->Clip; // it may be another one by now
        return &*own;
    }
    if (mEntered != Controller) CheckStates();
    Enter(all.front(), 0);
    return &all.front();
}

void Animator::Enter(const AnimatorController::State &aState, float aSeconds)
{
    mEntered = Controller;
    mState = aState.Name;
    // Shared, so that a play stays alive while `Advance` moves it on, even if an event it calls
    // clears the list.
    const auto last = std::make_shared<AnimationPlay>(mPlay);
    mPlay = {.Clip = aState.Clip, .Speed = aState.Speed};
    mPlay.Begin();
    // Without a fade it is a cut, which also drops states that were still fading out.
    if (aSeconds <= 0) return mLeaving.clear();
    mLeaving.push_back(last);
    // Each fades from the weight it has, so the sum stays 1. With 0.6 and 0.4 leaving over 0.2
    // seconds, they lose 3 and 2 a second and the new one gains 5: after 0.1 seconds that is 0.3 +
    // 0.2 + 0.5.
    for (const auto &play : mLeaving) play->FadeOut(aSeconds);
    // Has to come before `FadeIn`, which reckons its speed from the present weight; `Begin` has
    // set that to 1.
    mPlay.Weight = 0;
    mPlay.FadeIn(aSeconds);
}

bool Animator::Play(const std::string &aState, float aNormalizedTime)
{
    if (!Controller) return false;
    const auto state = std::ranges::find(Controller->States, aState, &AnimatorController::State::Name);
    if (state == Controller->States.end()) return false;
    Enter(*state, 0);
    // Only after `Enter`, since `Length` is that of the current clip and `Begin` sets the time.
    // Half of a clip of 2 seconds gives 1; events before that moment aren't called.
    mPlay.Time = aNormalizedTime * Length();
    return true;
}

bool Animator::IsDue(const Transition &aTransition) const
{
    if (!Leaves(aTransition, mState)) return false;
    if (!aTransition.Trigger.empty() && !mTriggers.contains(aTransition.Trigger)) return false;
    // A state without a clip counts as being at its end as soon as it is entered.
    if (aTransition.AtEnd && !mPlay.IsAtEnd()) return false;
    // A transition that asks for no parameter, trigger or end is never due.
    if (aTransition.Parameter.empty()) return aTransition.AtEnd || !aTransition.Trigger.empty();
    const Value value = Get(aTransition.Parameter);
    const bool *flag = value.If<bool>();
    const double number = flag ? double(*flag) : value.IsNone() ? 0 : value.ToDouble();
    // Both limits are exclusive: with `Above` at 0.1, a value of 0.1 isn't enough. A parameter
    // without a value counts as 0.
    return number > aTransition.Above && number < aTransition.Below;
}

void Animator::Follow()
{
    // The first one due in the controller's order wins. One whose target doesn't exist is passed
    // over and leaves its trigger set.
    for (const Transition &transition : Controller->Transitions)
    {
        if (!IsDue(transition)) continue;
        const auto to = std::ranges::find(Controller->States, transition.To, &AnimatorController::State::Name);
        if (to == Controller->States.end()) continue;
        mTriggers.erase(transition.Trigger);
        return Enter(*to, transition.Seconds);
    }
}

void Animator::Advance(float aSeconds)
{
    if (!Current()) return;
    // Comes before time goes on, so `AtEnd` is judged by where the last call left the clip.
    Follow();
    // `Advance` may also be called on an animator that is switched off, which still shows its
    // pose. Only being switched off during the events ends it early.
    const bool wasActive = IsActive();
    mPlay.Advance(aSeconds * Speed, Owner());
    for (const auto &play : std::vector(mLeaving)) play->Advance(aSeconds * Speed, Owner()); // events may change it
    std::erase_if(mLeaving, [](const auto &aPlay) { return aPlay->IsOver(); });
    if (wasActive && !IsActive()) return; // an event has switched it off
    // The current state is added first, so if the weights come to more than 1, the leaving ones
    // are cut short.
    mPlay.AddTo(Pose());
    for (const auto &play : mLeaving) play->AddTo(Pose());
    Pose().Write();
}

const std::string &Animator::State()
{
    // A reference is returned, so the empty name has to outlive the call.
    static const std::string NONE;
    return Current() ? mState : NONE;
}

AnimationClip *Animator::Clip() { return Current() ? mPlay.Clip.Get() : nullptr; }
float Animator::Length() { return Clip() ? Clip()->Length() : 0; }
float Animator::NormalizedTime() { return Length() > 0 ? float(mPlay.Time / Length()) : 0; }

bool Animator::IsUnderWay()
{
    const auto isDue = [this](const Transition &aOne) { return IsDue(aOne); };
    // `NormalizedTime` has to be asked first: it goes through `Current`, so that `IsDue` looks at
    // a state that has been entered.
    return NormalizedTime() < 1 || (Controller && std::ranges::any_of(Controller->Transitions, isDue));
}

std::vector<AnimationClip *> Animator::Clips() const
{
    std::vector<AnimationClip *> clips;
    if (!Controller) return clips;
    for (const AnimatorController::State &state : Controller->States)
        if (state.Clip && std::ranges::find(clips, state.Clip.Get()) == clips.end()) clips.push_back(state.Clip.Get());
    return clips;
}
}
