#pragma once

#include "engine/audio/Mixer.h"
#include "engine/audio/SoundChoices.h"
#include "engine/audio/SoundEngine.h"

namespace Engine
{
/// What an event has begun, until all of it has ended.
class PlayingEvent
{
public:
    PlayingEvent(std::string aEvent, uint32_t aNumber, std::shared_ptr<const SoundBank> aBank, SceneObject *aEmitter,
                 uint32_t aWanted, SoundEngine::Listener aListener);

    /// What would end by itself is left out if only loops are wanted.
    void Play(const Sound &aSound, Mixer &aMixer, const SoundChoices &aChoices, bool aOnlyLoops);
    /// Only that sound, if one is given.
    void Stop(Mixer &aMixer, const Sound *aSound = nullptr);
    void EndLoops(Mixer &aMixer);
    void Pause(Mixer &aMixer, bool aPaused);
    void Seek(Mixer &aMixer, double aSeconds);
    /// Each sound to that fraction of its length.
    void SeekPart(Mixer &aMixer, double aFraction);

    /// A frame's step. False once all has ended.
    bool Follow(Mixer &aMixer, const SoundChoices &aChoices);
    /// Whom to tell what, since the last call.
    std::vector<SoundNews> TakeNews() { return std::exchange(mNews, {}); }

    const std::string Event;
    const uint32_t Number;
    const std::shared_ptr<const SoundBank> Bank;
    const Ref<SceneObject> Emitter;
    const SoundEngine::Listener OnNews;

    /// How many of that sound.
    int32_t Count(const Sound &aSound) const;

private:
    struct Part
    {
        const Sound *Whole;
        SoundChoices::Chosen Chosen{};
        /// The part of the sound that is heard; none in silence.
        const Sound *Heard = nullptr;
        int32_t Voice = 0;
        double Played = -1, Length = 0;

        bool Loops() const { return Whole->Loops || (Heard && Heard->Loops); }
    };

    void Begin(Part &aPart, const SoundChoices::Outcome &aOutcome, Mixer &aMixer);
    Sample VolumeOf(const SoundChoices::Outcome &aOutcome) const;
    void Leave(Part &aPart, Mixer &aMixer);
    /// False once it has ended.
    bool Follow(Part &aPart, Mixer &aMixer, const SoundChoices &aChoices);
    void TellOf(const Part &aPart, double aPlayed);
    void Tell(ESoundNews aKind, float aDuration = 0, const std::string &aMarker = {});

    const uint32_t mWanted;
    const bool mHasEmitter;
    std::optional<Vector3> mPlace; // of the emitter, also once it has ended
    bool mIsPaused = false;
    std::vector<Part> mParts;
    std::vector<SoundNews> mNews;
};
}
