/*
 * Switches an effect's parts off, waits, and starts them together from their beginning. OnCreate
 * and OnEnable call Hold, which stops the object's own particles, disables its animation
 * components and hides the children. OnEnable then lets InvokePlay wait for delayTime, after which
 * Begin turns on what Hold turned off and restarts it. mCall remembers the waiting call, so that a
 * new one can replace it.
 */
#include "client/world/effects/Delay.h"

#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/particles/ParticleSystem.h"

#include <ranges>

using namespace Engine;

namespace Quillmark::Art
{
static const auto description =
    Describe<Delay, Component>("Quillmark.Art.Delay")
        .Members<&Delay::delayTime, &Delay::InvokePlay, &Delay::DelayPlayAllLoop, &Delay::DelayPlaySelfLoop,
                 &Delay::DelayPlayAllOnce, &Delay::DelayPlaySelfOnce>();

void Delay::OnEnable()
{
    Hold();
    InvokePlay(false, true);
}

void Delay::Hold()
{
    if (auto *system = Owner().Get<ParticleSystem>())
    {
        system->PlaysAtStart = false; // the system may be enabled only after this
        system->Stop(true);
    }
    if (auto *animator = Owner().Get<Animator>()) animator->SetEnabled(false);
    if (auto *animation = Owner().Get<Animation>()) animation->SetEnabled(false);
    HideChildren();
}

void Delay::HideChildren()
{
    // The loop walks a copy, so it doesn't depend on the children staying the same while they are
    // hidden.
    const std::vector<Engine::Transform *> children = Transform().Children();
    for (const Engine::Transform *child : std::views::reverse(children)) child->Owner().SetActive(false);
}

void Delay::InvokePlay(bool aLoop, bool aIncludeChildren)
{
    HideChildren();
    // Without this, two calls within delayTime would both reach Begin.
    Stop(mCall);
    mCall = CallLater([this, aLoop, aIncludeChildren] { Begin(aLoop, aIncludeChildren); }, double(delayTime));
}

void Delay::Begin(bool aLoop, bool aIncludeChildren)
{
    for (const Ref<Component> component :
         std::vector<Ref<Component>>{Owner().Get<Animator>(), Owner().Get<Animation>()})
        if (component) component->SetEnabled(true);
    // Children are shown whatever aIncludeChildren says; it only decides whose parts are restarted
    // below.
    const std::vector<Engine::Transform *> children = Transform().Children();
    for (const Engine::Transform *child : children) child->Owner().SetActive(true);

    const auto parts = [&](const Class &aType)
    {
        if (aIncludeChildren) return Owner().GetAllBelow(aType, true);
        Component *own = Owner().Get(aType);
        return own ? std::vector{own} : std::vector<Component *>();
    };
    for (Component *part : parts(ClassOf<ParticleSystem>()))
    {
        auto &system = static_cast<ParticleSystem &>(*part);
        system.Loops = aLoop;
        // Old particles and the old time go first, so that Play starts from nothing.
        system.Clear(true);
        system.SetTime(0);
        system.Play(true);
    }
    for (Component *part : parts(ClassOf<Animation>()))
    {
        auto &animation = static_cast<Animation &>(*part);
        animation.SetWrap(aLoop ? EAnimationWrap::LOOP : EAnimationWrap::ONCE);
        animation.Play("");
    }
    for (Component *part : parts(ClassOf<Animator>()))
    {
        auto &animator = static_cast<Animator &>(*part);
        // An inactive animator is left out. Otherwise a state with the clip's name is tried first,
        // and if Play refuses it, the current state starts over.
        const AnimationClip *clip = animator.IsActive() ? animator.Clip() : nullptr;
        // Its clips are others' too: they go round as they were made to.
        if (clip && !animator.Play(clip->Name(), 0)) animator.Play(animator.State(), 0);
    }
}
}
