/*
 * Keeps the parts that one event has begun in step with the game. Play chooses what is heard and
 * begins a voice for it; Follow then compares each part with the mixer and with a fresh choice,
 * and adjusts its voice, replaces it or drops the part. Parts refer to voices by number, and those
 * without one hold 0, which the mixer ignores. News is gathered on the way and waits for TakeNews,
 * so no listener runs while the parts are gone through.
 */
#include "engine/audio/PlayingEvent.h"

#include "engine/audio/AudioListener.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace Engine
{
namespace
{
const std::string &ChooseFile(const Sound &aSound)
{
    static std::minstd_rand chance; // every run is the same
    return aSound.Files[chance() % aSound.Files.size()];
}

/// Whether a moment, or one of those that follow it at that distance, lies between the two.
bool HasPassed(double aFrom, double aTo, double aMoment, double aEvery)
{
    if (aTo < aMoment) return false;
    // The start is left out and the end counts, so a moment on the border of two frames is told
    // once. With 0.5 between beats, going from 0.9 to 1.1 takes the floor from 1 to 2. With
    // HUGE_VAL both floors are 0, and what has passed doesn't come again.
    return aFrom < aMoment || std::floor((aTo - aMoment) / aEvery) > std::floor((aFrom - aMoment) / aEvery);
}
}

PlayingEvent::PlayingEvent(std::string aEvent, uint32_t aNumber, std::shared_ptr<const SoundBank> aBank,
                           SceneObject *aEmitter, uint32_t aWanted, SoundEngine::Listener aListener)
    : Event(std::move(aEvent)), Number(aNumber), Bank(std::move(aBank)), Emitter(aEmitter),
      OnNews(std::move(aListener)), mWanted(aWanted), mHasEmitter(aEmitter)
{
    // Without a place, VolumeOf leaves the volume as it was chosen.
    if (aEmitter && !aEmitter->Get<AudioListener>()) mPlace = aEmitter->Transform().Position();
}

void PlayingEvent::Play(const Sound &aSound, Mixer &aMixer, const SoundChoices &aChoices, bool aOnlyLoops)
{
    Part part{&aSound};
    const SoundChoices::Outcome outcome = aChoices.Choose(*Bank, aSound, Emitter, part.Chosen);
    part.Heard = outcome.Heard;
    // Asked only after the choice, since a sound that doesn't loop itself can lead to one that
    // does.
    if (aOnlyLoops && !part.Loops()) return;
    Begin(part, outcome, aMixer);
    mParts.push_back(std::move(part));
}

void PlayingEvent::Begin(Part &aPart, const SoundChoices::Outcome &aOutcome, Mixer &aMixer)
{
    // Puts Voice, Played and Length back to their defaults. Played at -1 lets a marker or beat at
    // 0 be told too.
    aPart = {aPart.Whole, std::move(aPart.Chosen), aOutcome.Heard};
    if (!aPart.Heard) return;
    const Sound &sound = *aPart.Heard;
    const auto file = Bank->File(ChooseFile(sound));
    if (!file) return;
    aPart.Voice = aMixer.Play(file, sound.Loops, VolumeOf(aOutcome), aOutcome.Pitch, sound.FadeIn);
    aPart.Length = file->Seconds();
    if (mIsPaused) aMixer.Pause(aPart.Voice, true);
    // 3 seconds at pitch 2 last 1.5; the lower bound keeps a pitch of 0 from dividing by zero.
    if (!sound.Loops) Tell(ESoundNews::DURATION, float(aPart.Length / std::max(aOutcome.Pitch, 1e-3f)));
    if (!sound.IsMusic) return;
    Tell(ESoundNews::STARTED);
    Tell(ESoundNews::ENTRY);
}

Sample PlayingEvent::VolumeOf(const SoundChoices::Outcome &aOutcome) const
{
    const Sound *sound = aOutcome.Heard;
    if (!sound || !mPlace || sound->Far <= 0) return aOutcome.Volume;
    return AudioListener::Hear(*mPlace, sound->Near, sound->Far) * aOutcome.Volume;
}

void PlayingEvent::Leave(Part &aPart, Mixer &aMixer)
{
    if (!aPart.Heard) return;
    aMixer.Stop(aPart.Voice, aPart.Heard->FadeOut);
    if (aPart.Heard->IsMusic) Tell(ESoundNews::EXIT);
}

void PlayingEvent::Stop(Mixer &aMixer, const Sound *aSound)
{
    std::erase_if(mParts,
                  [&](Part &aPart)
                  {
                      if (aSound && aPart.Whole != aSound) return false;
                      Leave(aPart, aMixer);
                      return true;
                  });
}

void PlayingEvent::EndLoops(Mixer &aMixer)
{
    std::erase_if(mParts, [&](Part &aPart) { return aPart.Loops() && (Leave(aPart, aMixer), true); });
}

void PlayingEvent::Pause(Mixer &aMixer, bool aPaused)
{
    mIsPaused = aPaused;
    for (const Part &part : mParts) aMixer.Pause(part.Voice, aPaused);
}

void PlayingEvent::Seek(Mixer &aMixer, double aSeconds)
{
    for (Part &part : mParts)
    {
        aMixer.Seek(part.Voice, aSeconds);
        // Otherwise the next Follow would tell the markers between the old place and a later one.
        part.Played = aSeconds;
    }
}

void PlayingEvent::SeekPart(Mixer &aMixer, double aFraction)
{
    for (Part &part : mParts) aMixer.Seek(part.Voice, part.Played = part.Length * aFraction);
}

int32_t PlayingEvent::Count(const Sound &aSound) const
{
    return int32_t(std::ranges::count(mParts, &aSound, &Part::Whole));
}

bool PlayingEvent::Follow(Mixer &aMixer, const SoundChoices &aChoices)
{
    if (mHasEmitter && !Emitter) EndLoops(aMixer); // what ends by itself rings out
    if (mPlace && Emitter) mPlace = Emitter->Transform().Position();
    std::erase_if(mParts, [&](Part &aPart) { return !Follow(aPart, aMixer, aChoices); });
    if (mParts.empty()) Tell(ESoundNews::ENDED);
    return !mParts.empty();
}

bool PlayingEvent::Follow(Part &aPart, Mixer &aMixer, const SoundChoices &aChoices)
{
    const std::optional<double> played = aMixer.Played(aPart.Voice);
    const double now = played.value_or(aPart.Length);
    // Has to come before Played moves on, for it tells what lies between the two. A part that has
    // ended counts to its full length, so its last markers are told.
    if (aPart.Heard && mWanted) TellOf(aPart, now);
    aPart.Played = now;
    if (aPart.Heard && !played && aPart.Heard->IsMusic) Tell(ESoundNews::EXIT);
    if (!aPart.Whole->Loops && !played) return false;

    if (aPart.Whole->Loops) aPart.Chosen.clear(); // others stay what they were as they began
    const SoundChoices::Outcome outcome = aChoices.Choose(*Bank, *aPart.Whole, Emitter, aPart.Chosen);
    // A looping choice begins anew when the sound it led to has ended, with a file chosen afresh.
    // Leave is only for a voice that still plays: one that ended by itself has had its EXIT above.
    if (outcome.Heard != aPart.Heard || (aPart.Heard && !played))
    {
        if (played) Leave(aPart, aMixer);
        Begin(aPart, outcome, aMixer);
    }
    else
    {
        aMixer.SetVolume(aPart.Voice, VolumeOf(outcome), aPart.Heard ? aPart.Heard->Glide : 0);
        aMixer.SetPitch(aPart.Voice, outcome.Pitch);
    }
    return true;
}

void PlayingEvent::TellOf(const Part &aPart, double aPlayed)
{
    const Sound &sound = *aPart.Heard;
    for (const auto &[name, moment] : sound.Markers)
        if (HasPassed(aPart.Played, aPlayed, moment, sound.Loops ? aPart.Length : HUGE_VAL))
            Tell(ESoundNews::MARKER, 0, name);
    if (sound.Tempo <= 0) return;
    constexpr double LAST = 0.001; // seconds, in which no beat begins
    // At 120 beats a minute, a sound of 2 seconds would have a beat right at its end; held at
    // 1.999, the last one is that at 1.5.
    const double beat = 60 / sound.Tempo, now = sound.Loops ? aPlayed : std::min(aPlayed, aPart.Length - LAST);
    if (HasPassed(aPart.Played, now, 0, beat)) Tell(ESoundNews::BEAT);
    if (HasPassed(aPart.Played, now, 0, beat * std::max(sound.Bar, 1))) Tell(ESoundNews::BAR);
}

void PlayingEvent::Tell(ESoundNews aKind, float aDuration, const std::string &aMarker)
{
    if (!(mWanted & uint32_t(aKind))) return;
    mNews.push_back({aKind, Number, Event, aMarker, aDuration});
}
}
