/*
 * Takes a component through its life: created once, switched on and off as its own switch and its
 * object demand, and destroyed at the end, with its hooks run behind a guard. `mStage` tells how
 * far it has come, `mActive` whether it is switched on, and `Settle` brings the latter up to date
 * whatever caused the change. Delayed calls are routines of the component and so end with it.
 */
#include "engine/core/Call.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/FrameHooks.h"
#include "engine/scene/Routines.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
// The casts choose one overload each, as `auto` template parameters can't take an overloaded name.
static constexpr auto CALL_FUNCTION =
    static_cast<int64_t (Component::*)(Delegate<void()>, double, double)>(&Component::CallLater);
static constexpr auto CALL_METHOD =
    static_cast<int64_t (Component::*)(const std::string &, double, double)>(&Component::CallLater);

static const auto description = Describe<Component, Object>("Engine.Component")
                                    .Derived<&Component::Owner>()
                                    .Derived<&Component::Transform>()
                                    .Property<&Component::Enabled, &Component::SetEnabled>()
                                    .Derived<&Component::IsActive>()
                                    .Members<CALL_FUNCTION, CALL_METHOD, &Component::Stop, &Component::StopRoutines>()
                                    .Defaults<CALL_FUNCTION>({0.0})
                                    .Defaults<CALL_METHOD>({0.0});

namespace
{
Routine CallAgain(Ref<Component> aOwner, Delegate<void()> aFunction, double aDelay, double aEvery)
{
    for (double due = Time::Now() + aDelay;;)
    {
        co_await Seconds(due - Time::Now());
        if (aFunction.IsGone()) co_return;
        const Component &owner = *aOwner; // if the call ends it, its memory stays until the frame's end
        Guard([&] { return "a delayed call of " + owner.ToText(); }, aFunction);
        if (aEvery <= 0) co_return;
        // Keeps to the beat of the first call: due at 10, every 2, and now at 15, it skips to 16,
        // as floor(5 / 2) + 1 is 3 beats.
        due += aEvery * (std::floor(std::max(0.0, Time::Now() - due) / aEvery) + 1); // beats that were missed are lost
    }
}
}

const std::string &Component::Name() const { return mOwner->Name(); }
void Component::SetName(std::string aName) { mOwner->SetName(std::move(aName)); }

std::string Component::CallName(std::string_view aMethod) const
{
    return std::string(Type().Name).append(".").append(aMethod).append(" on \"").append(Name()).append("\"");
}

void Component::SetEnabled(bool aEnabled)
{
    mEnabled = aEnabled;
    Settle();
}

int64_t Component::Start(Routine aRoutine) { return Routines::Start(*this, std::move(aRoutine)); }
void Component::Stop(int64_t aNumber) { Routines::Stop(aNumber); }
void Component::StopRoutines() { Routines::StopAllOf(*this); }

int64_t Component::CallLater(Delegate<void()> aFunction, double aDelay, double aEvery)
{
    if (!aFunction) Console::MissFunction(CallName("CallLater"));
    return Routines::Start(*this, CallAgain(this, std::move(aFunction), aDelay, aEvery), true);
}

int64_t Component::CallLater(const std::string &aMethod, double aDelay, double aEvery)
{
    // A wrong name fails here, where the caller can see it, and not when the delay is over.
    if (!Type().Find(aMethod))
        throw std::invalid_argument(std::string(Type().Name) + " has no method \"" + aMethod + "\" to call later");
    return CallLater([self = Ref<Component>(this), aMethod] { CallByName(*self, aMethod); }, aDelay, aEvery);
}

// Each hook has its own `depth`, shared by all components, which counts how deeply calls of that
// hook are nested. The 301st throws into its own guard, so the outer ones go on.
template <auto Hook>
void Component::Run()
{
    static constinit int depth = 0;
    struct Level
    {
        Level() { ++depth; }
        ~Level() { --depth; }
    };
    auto run = [this]
    {
        const Level level;
        if (depth > 300) throw std::runtime_error("such hooks bring about each other without end");
        (this->*Hook)();
    };
    Guard([this] { return CallName(NameOf<Hook>()); }, run);
}

void Component::Create()
{
    if (mStage != EStage::NEW || IsEnding()) return;
    mStage = EStage::CREATING;
    Run<&Component::OnCreate>();
    // The hook may have ended the component, and DESTROYED must not be overwritten.
    if (mStage == EStage::CREATING) mStage = EStage::CREATED;
}

void Component::Settle()
{
    const bool isCreated = mStage == EStage::CREATED || mStage == EStage::STARTED;
    const bool active = isCreated && mEnabled && mOwner->IsActiveInScene() && !IsEnding();
    if (active == mActive) return;
    // Set before the hooks, so one that switches the component again compares with the new state.
    mActive = active;
    // The shift drops the four frame hooks: a class with `OnUpdate` alone has 4 and gives 0, one
    // with `OnDraw` alone has 32 and gives 2.
    const auto hearsCameras = [](const Component *aComponent)
    { return aComponent->mActive && aComponent->Type().Marks >> int(EFrameHook::COUNT); };
    // Switching on can only set the flag and switching off only clear it, so the search runs just
    // where it may change.
    if (active ? hearsCameras(this) : mTransform->mHearsCameras)
        mTransform->mHearsCameras = std::ranges::any_of(mOwner->mComponents, hearsCameras);
    if (active)
    {
        FrameHooks::Enter(*this);
        Run<&Component::OnEnable>();
    }
    else
    {
        FrameHooks::Leave(*this);
        Run<&Component::OnDisable>();
    }
}

void Component::SayGoodbye()
{
    Settle(); // if a hook ends it in the middle of a round that was to disable it
    if (mStage == EStage::NEW || mStage == EStage::DESTROYED) return;
    // Set before the hook, so that `OnDestroy` can't run twice if it leads back here.
    mStage = EStage::DESTROYED;
    Run<&Component::OnDestroy>();
}

void Component::OnEnd()
{
    StopRoutines();
    SayGoodbye();
    if (!mOwner->IsEnding()) std::erase(mOwner->mComponents, this);
}
}
