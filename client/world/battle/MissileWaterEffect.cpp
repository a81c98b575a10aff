/*
 * Lets a set of animators appear as splashes on the sea's cells. The base class decides in
 * ShowSome and HideSome whose turn it is, and calls Find, Show and Hide here; Move shifts the
 * splashes that animPos lists. Once play is off, they drift on for animDuration, and then Clear
 * hides them.
 */
#include "client/world/battle/MissileWaterEffect.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"

using namespace Engine;

static const auto description =
    Describe<MissileWaterEffect, SeaEffect>("MissileWaterEffect")
        .Members<&MissileWaterEffect::moveSpeed, &MissileWaterEffect::animators, &MissileWaterEffect::Move>();

void MissileWaterEffect::OnCreate()
{
    if (animators.empty()) // a copy has the list already
        for (Animator *animator : Owner().GetAllBelow<Animator>()) animators.emplace_back(animator);
    Clear();
}

void MissileWaterEffect::OnUpdate()
{
    if (play)
    {
        ShowSome();
        Move();
        HideSome();
        // Held at 0 during the battle, so that the wait before the clearing counts from its end.
        delayClearTime = 0;
        return;
    }
    if (delayClearTime >= animDuration) return Clear();
    delayClearTime += Time::Delta();
    Move();
}

void MissileWaterEffect::Move()
{
    for (const auto &[splash, cell] : animPos)
        if (Engine::Transform *place = Find(splash)) place->Move({0, 0, -moveSpeed * Time::Delta()});
}

void MissileWaterEffect::Clear()
{
    SeaEffect::Clear();
    delayClearTime = 0;
    for (int32_t i = 0; i < Count(); ++i) Hide(i);
}

// Null for a number outside the list, which animPos may still hold if the list has become shorter,
// and for an animator that is gone.
Engine::Transform *MissileWaterEffect::Find(int32_t aEffect) const
{
    const Animator *splash = aEffect >= 0 && aEffect < Count() ? animators[size_t(aEffect)].Get() : nullptr;
    return splash ? &splash->Transform() : nullptr;
}

void MissileWaterEffect::Show(int32_t aEffect)
{
    // Isn't checked here: the base class calls Show after Find has returned a place for the same
    // number.
    Animator &splash = *animators[size_t(aEffect)];
    splash.Owner().SetActive(true);
    if (splash.Controller && !splash.Controller->States.empty())
        splash.Play(splash.Controller->States.front().Name, 0); // from its beginning, also if it was shown before
}

void MissileWaterEffect::Hide(int32_t aEffect)
{
    if (const Engine::Transform *splash = Find(aEffect)) splash->Owner().SetActive(false);
}
