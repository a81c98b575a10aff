#include "client/world/battle/Props.h"

using namespace Engine;

void Props::Check(const Component &aFor, Animation *aAnimation, std::initializer_list<std::string> aClips)
{
    for (const std::string &clip : aClips)
        if (!aAnimation || !aAnimation->Find(clip))
            return Console::Warn(aFor.ToText() + " has no clip \"" + clip + "\"");
}

float Props::LengthOf(Animation *aAnimation, const std::string &aClip)
{
    const auto state = aAnimation ? aAnimation->Find(aClip) : nullptr;
    return state ? state->Length() : 0;
}

void Props::Play(ParticleSystem *aEffect)
{
    if (!aEffect) return;
    if (!aEffect->Owner().IsActiveInScene()) aEffect->Owner().SetActive(true);
    aEffect->Play(true);
}
