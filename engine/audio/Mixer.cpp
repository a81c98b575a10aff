/*
 * Sums up voices on demand: Mix has each Voice add itself to an emptied span, removes those that
 * have ended, and turns the sum down where it would exceed 1. The other methods reach a voice
 * under the same mutex and mostly set targets, which its two ramps, volume and fade, approach
 * while it is mixed. A pause, seek or stop of a voice in play fades to silence first, and AddTo
 * then does what had to wait. Samples go from the reader through a small block, out of which they
 * are taken at the voice's pitch.
 */
#include "engine/audio/Mixer.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Engine
{
namespace
{
constexpr float RECOVERY = 0.5f; // seconds from silence to full loudness

/// Goes from one value to another in its time.
class Ramp
{
public:
    explicit Ramp(Sample aValue) : mNow(aValue), mTo(aValue) {}

    void GoTo(Sample aValue, double aSeconds)
    {
        // Setting the same target every frame thus doesn't stretch a ramp that is under way.
        if (aValue == mTo) return; // there, or on its way
        mTo = aValue;
        mLeft = size_t(std::max(aSeconds, 0.) * Mixer::RATE);
        if (mLeft > 0) mStep = (aValue + mNow * -1) * (1 / float(mLeft));
        else mNow = aValue;
    }
    Sample Now() const { return mNow; }
    /// For how many samples it goes straight on; no more than the given ones.
    size_t Straight(size_t aMost) const { return mLeft > 0 ? std::min(mLeft, aMost) : aMost; }
    void Advance(size_t aSamples)
    {
        // The last step takes the target itself, since a rest from rounding would keep IsSilent
        // false. While a ramp runs, no more than Straight allows may be passed, or mLeft wraps
        // round.
        if (mLeft > 0) mNow = (mLeft -= aSamples) ? mNow + mStep * float(aSamples) : mTo;
    }
    bool IsSilent() const { return mNow == Sample() && mTo == Sample(); }

private:
    Sample mNow, mTo, mStep;
    size_t mLeft = 0; // samples
};

constexpr uint64_t ONE = 1ull << 32; // places between samples are told in parts of that

void AddRow(std::span<Sample> aTo, const Sample *aFrom, Sample aVolume, Sample aStep)
{
    for (int32_t i = 0; i < int32_t(aTo.size()); ++i)
        aTo[size_t(i)] = aTo[size_t(i)] + aFrom[i] * (aVolume + aStep * float(i));
}

void AddCurve(std::span<Sample> aTo, const Sample *aFrom, uint64_t aPart, uint64_t aBy, Sample aVolume, Sample aStep)
{
    for (int32_t i = 0; i < int32_t(aTo.size()); ++i)
    {
        // The curve lies between the second and third sample that it is given, hence the one
        // before the place. A remainder of 2^31 halves to 2^30, which becomes 0.5: midway.
        const uint64_t at = aPart + uint64_t(i) * aBy;
        const auto half = int32_t(at % ONE / 2); // for processors turn only signed numbers into floats fast
        aTo[size_t(i)] = aTo[size_t(i)] +
                         Between(aFrom + at / ONE - 1, float(half) * (2.f / float(ONE))) * (aVolume + aStep * float(i));
    }
}
}

class Mixer::Voice
{
public:
    Voice(std::shared_ptr<const SoundFile> aSound, bool aLoops, Sample aVolume, double aFadeIn)
        : mSound(std::move(aSound)), mReader(mSound->Open()), mLoops(aLoops), mFadeIn(aFadeIn), mVolume(aVolume),
          mFade(0)
    {
        mFade.GoTo(1, mFadeIn);
        Provide();
    }

    void SetVolume(Sample aVolume, double aSeconds) { mVolume.GoTo(aVolume, std::max(aSeconds, SMOOTH)); }
    void SetPitch(float aPitch)
    {
        const double pitch = aPitch > 0 ? std::min(aPitch, HIGHEST) : 0; // also if it is NaN
        // At pitch 2, a sound with 24'000 samples a second steps by 2 * 24'000 / 48'000 = 1
        // sample, which is ONE.
        mStep = uint64_t(pitch * mSound->Rate() / RATE * double(ONE));
    }
    void Pause(bool aPaused)
    {
        mIsPaused = aPaused;
        // While a seek waits, going on must not raise the fade: GoOn does so after the jump, once
        // silence is reached.
        if (aPaused) Fade(SMOOTH);
        else if (!mSeekTo) mFade.GoTo(1, mIsHeard ? SMOOTH : mFadeIn);
    }
    void Seek(double aSeconds)
    {
        mSeekTo = aSeconds > 0 ? std::min(aSeconds, mSound->Seconds()) : 0;
        if (mIsHeard) Fade(SMOOTH);
        else Jump();
    }
    void Stop(double aSeconds)
    {
        mIsStopping = true;
        Fade(std::max(aSeconds, SMOOTH));
    }
    bool IsStopping() const { return mIsStopping; }

    double Played() const { return mSeekTo.value_or(double(Place()) / mSound->Rate()); }

    /// False once it has ended.
    bool AddTo(std::span<Sample> aTo)
    {
        while (!aTo.empty())
        {
            // A stopped voice ends here, while a paused one stays among the voices and adds
            // nothing.
            if (mFade.IsSilent() && !GoOn()) return !mIsStopping;
            mIsHeard = true;
            if (HasEnded()) return false;
            Provide();
            // In such a run both ramps are straight and the block has all neighbours. With 512
            // samples in the block, and mAt and mStep both at ONE, it suffices for 509. Provide
            // has left room for at least one, so the loop moves on.
            const size_t count = mVolume.Straight(mFade.Straight(std::min(aTo.size(), CountProvided())));
            Add(aTo.first(count));
            aTo = aTo.subspan(count);
        }
        return !HasEnded();
    }

private:
    static constexpr float HIGHEST = 16;

    void Fade(double aSeconds) { mFade.GoTo(0, mIsHeard ? aSeconds : 0); }
    /// Does what had to wait for silence. False if that is to stay.
    bool GoOn()
    {
        if (mIsStopping) return false;
        if (mSeekTo) Jump();
        if (!mIsPaused) mFade.GoTo(1, SMOOTH);
        return !mIsPaused;
    }
    void Jump()
    {
        const auto place = int64_t(*std::exchange(mSeekTo, std::nullopt) * mSound->Rate());
        mReader->Seek(place);
        mBefore = place - 1;
        mBlock[0] = {};
        mCount = 1;
        mAt = ONE;
        Provide();
    }

    int64_t Place() const { return mBefore + int64_t(mAt / ONE); }
    bool HasEnded() const { return !mLoops && Place() >= mSound->Length(); }

    /// Has the block hold the next sample with its neighbours: the one before, and two behind it.
    void Provide()
    {
        // Once mAt reaches index 510 of a full block, the 509 samples before its neighbour are
        // dropped, the last three move to the front, and mAt goes on at index 1. A high pitch can
        // step beyond the block: then all of it is dropped, and reading goes on until mAt lies
        // within.
        while (mAt / ONE + 2 >= mCount)
        {
            const size_t passed = std::min(size_t(mAt / ONE) - 1, mCount);
            std::copy(mBlock.begin() + long(passed), mBlock.begin() + long(mCount), mBlock.begin());
            mCount -= passed;
            mAt -= passed * ONE;
            mBefore += int64_t(passed);
            mCount += Read(std::span(mBlock).subspan(mCount));
        }
    }
    size_t Read(std::span<Sample> aTo)
    {
        size_t count = mReader->Read(aTo);
        // A loop goes on from its start without a gap. The silence below serves as neighbours for
        // the last samples, and keeps Provide from turning forever on a loop without samples.
        if (count == 0 && mLoops)
        {
            mReader->Seek(0);
            count = mReader->Read(aTo);
        }
        if (count > 0) return count;
        std::ranges::fill(aTo, Sample()); // behind the end
        return aTo.size();
    }
    /// Samples of the sum for which the block suffices.
    size_t CountProvided() const { return mStep > 0 ? ((mCount - 2) * ONE - mAt + mStep - 1) / mStep : RATE; }

    void Add(std::span<Sample> aTo)
    {
        const Sample volume = mVolume.Now() * mFade.Now();
        mVolume.Advance(aTo.size());
        mFade.Advance(aTo.size());
        // The product of two ramps is a curve; the straight line between its ends meets the next
        // run without a jump.
        const Sample step = (mVolume.Now() * mFade.Now() + volume * -1) * (1 / float(aTo.size()));
        const Sample *from = &mBlock[mAt / ONE];
        if (mStep == ONE && mAt % ONE == 0) AddRow(aTo, from, volume, step);
        else AddCurve(aTo, from, mAt % ONE, mStep, volume, step);
        mAt += aTo.size() * mStep;
    }

    const std::shared_ptr<const SoundFile> mSound;
    const std::unique_ptr<SoundFile::Reader> mReader;
    const bool mLoops;
    const double mFadeIn;

    /// Of the sound, from the sample with that number on; before the first one there is silence.
    std::array<Sample, 512> mBlock;
    int64_t mBefore = -1;
    size_t mCount = 1;
    /// Where in the block the next sample of the sum lies, and how far it is from there to the one behind it.
    uint64_t mAt = ONE, mStep = ONE;

    Ramp mVolume, mFade;
    std::optional<double> mSeekTo;
    bool mIsHeard = false, mIsPaused = false, mIsStopping = false;
};

Mixer::Mixer() = default;
Mixer::~Mixer() = default;

int32_t Mixer::Play(std::shared_ptr<const SoundFile> aSound, bool aLoops, Sample aVolume, float aPitch, double aFadeIn)
{
    // Made before the lock is taken, because it opens the sound and reads the first block, for
    // which Mix would have to wait.
    auto voice = std::make_unique<Voice>(std::move(aSound), aLoops, aVolume, aFadeIn);
    voice->SetPitch(aPitch);
    const std::lock_guard lock(mMutex);
    mVoices[++mLast] = std::move(voice);
    return mLast;
}

Mixer::Voice *Mixer::Find(int32_t aVoice) const
{
    const auto found = mVoices.find(aVoice);
    // A voice that fades out counts as gone, so nothing can raise it again.
    return found == mVoices.end() || found->second->IsStopping() ? nullptr : found->second.get();
}

void Mixer::SetVolume(int32_t aVoice, Sample aVolume, double aSeconds)
{
    const std::lock_guard lock(mMutex);
    if (Voice *voice = Find(aVoice)) voice->SetVolume(aVolume, aSeconds);
}

void Mixer::SetPitch(int32_t aVoice, float aPitch)
{
    const std::lock_guard lock(mMutex);
    if (Voice *voice = Find(aVoice)) voice->SetPitch(aPitch);
}

void Mixer::Pause(int32_t aVoice, bool aPaused)
{
    const std::lock_guard lock(mMutex);
    if (Voice *voice = Find(aVoice)) voice->Pause(aPaused);
}

void Mixer::Seek(int32_t aVoice, double aSeconds)
{
    const std::lock_guard lock(mMutex);
    if (Voice *voice = Find(aVoice)) voice->Seek(aSeconds);
}

void Mixer::Stop(int32_t aVoice, double aFadeOut)
{
    const std::lock_guard lock(mMutex);
    if (Voice *voice = Find(aVoice)) voice->Stop(aFadeOut);
}

std::optional<double> Mixer::Played(int32_t aVoice) const
{
    const std::lock_guard lock(mMutex);
    const Voice *voice = Find(aVoice);
    return voice ? std::optional(voice->Played()) : std::nullopt;
}

void Mixer::Mix(std::span<Sample> aTo)
{
    std::ranges::fill(aTo, Sample{});
    const std::lock_guard lock(mMutex);
    std::erase_if(mVoices, [&](auto &aVoice) { return !aVoice.second->AddTo(aTo); });
    for (Sample &sample : aTo)
    {
        const float peak = std::max(std::abs(sample.Left), std::abs(sample.Right));
        mLoudness = std::min(mLoudness + 1 / (RECOVERY * RATE), 1.f);
        // A peak of 2 halves the loudness at once. It regains 1 / 24'000 a sample, so without
        // further peaks it is back at 1 after 12'000 samples, a quarter of a second.
        if (peak * mLoudness > 1) mLoudness = 1 / peak;
        sample = sample * mLoudness;
    }
}
}
