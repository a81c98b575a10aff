/*
 * Runs the base class's turns during a battle; afterwards an elapse above 0 leads to a Clear,
 * which sets it to 0 and so isn't repeated each frame.
 */
#include "client/world/battle/RandomEffect.h"

#include "engine/core/Describe.h"

static const auto description = Engine::Describe<RandomEffect, SeaEffect>("RandomEffect")
                                    .Members<&RandomEffect::elapse, &RandomEffect::Init, &RandomEffect::Tick>();

void RandomEffect::OnUpdate()
{
    if (play) Tick();
    else if (elapse > 0) Clear();
}

void RandomEffect::Tick()
{
    ShowSome();
    HideSome();
}

void RandomEffect::Clear()
{
    SeaEffect::Clear();
    elapse = 0;
}
