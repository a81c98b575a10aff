#pragma once

#include "engine/audio/SoundBank.h"

namespace Engine
{
class SceneObject;

/// What the game has set, by which sounds choose and change.
class SoundChoices
{
public:
    void SetState(const std::string &aGroup, const std::string &aState) { mStates[aGroup] = aState; }
    void SetSwitch(const std::string &aGroup, const std::string &aSwitch, const Ref<SceneObject> &aEmitter);
    void SetParameter(const std::string &aName, float aValue) { mParameters[aName] = aValue; }
    void MuteMusic(bool aMuted) { mIsMusicMuted = aMuted; }

    /// What each sound chooses, from the first one down to what is heard; none where nothing fits.
    using Chosen = std::vector<const Sound *>;
    /// What a sound comes down to now; none where nothing is to be heard.
    struct Outcome
    {
        const Sound *Heard = nullptr;
        float Volume = 1, Pitch = 1;
    };
    /// What is chosen already stays so, and the rest is added.
    Outcome Choose(const SoundBank &aBank, const Sound &aSound, const Ref<SceneObject> &aEmitter,
                   Chosen &aChosen) const;

private:
    const Sound *Next(const SoundBank &aBank, const Sound &aSound, const Ref<SceneObject> &aEmitter) const;
    void Follow(const Sound &aSound, Outcome &aOutcome) const;

    std::map<std::string, std::string> mStates;
    std::map<std::pair<Ref<SceneObject>, std::string>, std::string> mSwitches;
    std::map<std::string, float> mParameters;
    bool mIsMusicMuted = false;
};
}
