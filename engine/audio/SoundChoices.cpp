/*
 * Walks from a sound through its choices down to the one that is heard, multiplying the volume and
 * pitch of each sound on the way. The caller keeps the path: links already in it are followed as
 * they stand, even if a state or switch has changed since. Volumes, parameters and muting are
 * worked out anew at every call.
 */
#include "engine/audio/SoundChoices.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine
{
// The points must be sorted by x. Outside them the nearest end's y holds, and no points give 1.
// With (0, 0) and (10, 1), a value of 2.5 gives 0 + 1 * 2.5 / 10 = 0.25.
static float At(const std::vector<Vector2> &aPoints, float aValue)
{
    if (aPoints.empty()) return 1;
    const auto next = std::ranges::find_if(aPoints, [&](const Vector2 &aPoint) { return aPoint.x >= aValue; });
    if (next == aPoints.end()) return aPoints.back().y;
    // Past this line before.x < aValue < next->x, so the division can't be by zero.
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
    // Switches set without an emitter have an empty reference, and stay.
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

const Sound *SoundChoices::Next(const SoundBank &aBank, const Sound &aSound, const Ref<SceneObject> &aEmitter) const
{
    const std::string &wanted =
        aSound.State.empty() ? Find(mSwitches, {aEmitter, aSound.Switch}) : Find(mStates, aSound.State);
    auto choice = aSound.Choices.find(wanted);
    // The empty key takes whatever has no choice of its own.
    if (choice == aSound.Choices.end()) choice = aSound.Choices.find("");
    return choice == aSound.Choices.end() ? nullptr : &aBank.Sounds.at(choice->second);
}

SoundChoices::Outcome SoundChoices::Choose(const SoundBank &aBank, const Sound &aSound,
                                           const Ref<SceneObject> &aEmitter, Chosen &aChosen) const
{
    Outcome outcome;
    const Sound *sound = &aSound;
    for (size_t i = 0; sound; ++i)
    {
        Follow(*sound, outcome);
        if (sound->Choices.empty())
        {
            outcome.Heard = sound;
            break;
        }
        // A null is kept too: a path that has found nothing stays silent.
        if (i == aChosen.size()) aChosen.push_back(Next(aBank, *sound, aEmitter));
        sound = aChosen[i];
    }
    return outcome;
}
}
