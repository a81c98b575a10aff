#include "engine/audio/SoundChoices.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine
{
static float At(const std::vector<Vector2> &aPoints, float aValue)
{
    if (aPoints.empty()) return 1;
    const auto next = std::ranges::find_if(aPoints, [&](const Vector2 &aPoint) { return aPoint.x >= aValue; });
    if (next == aPoints.end()) return aPoints.back().y;
    if (next == aPoints.begin() || next->x == aValue) return next->y;
    const Vector2 before = next[-1];
    return before.y + (next->y - before.y) * (aValue - before.x) / (next->x - before.x);
}

template <class Key>
static const std::string &Find(const std::map<Key, std::string> &aMap, const Key &aKey)
{
    static const std::string none;
    const auto found = aMap.find(aKey);
    return found == aMap.end() ? none : found->second;
}

void SoundChoices::SetSwitch(const std::string &aGroup, const std::string &aSwitch, const Ref<SceneObject> &aEmitter)
{
    const auto hasEnded = [](const auto &aEntry)
    { return !aEntry.first.first && aEntry.first.first != Ref<SceneObject>(); };
    std::erase_if(mSwitches, hasEnded);
    mSwitches[{aEmitter, aGroup}] = aSwitch;
}

void SoundChoices::Follow(const Sound &aSound, Outcome &aOutcome) const
{
    aOutcome.Volume *= aSound.IsMusic && mIsMusicMuted ? 0 : aSound.Volume;
    aOutcome.Pitch *= aSound.Pitch;
    for (const SoundParameter &parameter : aSound.Parameters)
    {
        const auto set = mParameters.find(parameter.Name);
        if (set == mParameters.end()) continue;
        aOutcome.Volume *= At(parameter.Volume, set->second);
        aOutcome.Pitch *= At(parameter.Pitch, set->second);
    }
}

SoundChoices::Outcome SoundChoices::Choose(const SoundBank &aBank, const Sound &aSound,
                                           const Ref<SceneObject> &aEmitter) const
{
    Outcome outcome;
    for (const Sound *sound = &aSound;;)
    {
        Follow(*sound, outcome);
        if (sound->Choices.empty())
        {
            outcome.Heard = sound;
            return outcome;
        }
        const std::string &wanted =
            sound->State.empty() ? Find(mSwitches, {aEmitter, sound->Switch}) : Find(mStates, sound->State);
        auto choice = sound->Choices.find(wanted);
        if (choice == sound->Choices.end()) choice = sound->Choices.find("");
        if (choice == sound->Choices.end()) return outcome;
        sound = &aBank.Sounds.at(choice->second);
    }
}
}
