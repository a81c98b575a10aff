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
        if (aValue == mTo) return; // there, or on its way
        mTo = aValue;
        mLeft = int32_t(aSeconds * Mixer::RATE);
        if (mLeft > 0) mStep = (aValue + mNow * -1) * (1 / float(mLeft));
        else mNow = aValue;
    }
    /// The value of the next sample.
    Sample Next()
    {
        const Sample now = mNow;
        if (mLeft > 0) mNow = --mLeft ? mNow + mStep : mTo;
        return now;
    }
    bool IsSilent() const { return mNow == Sample() && mTo == Sample(); }

private:
    Sample mNow, mTo, mStep;
    int32_t mLeft = 0; // samples
};
}

class Mixer::Voice
{
public:
    Voice(std::shared_ptr<const SoundFile> aSound, bool aLoops, Sample aVolume, double aFadeIn)
        : mSound(std::move(aSound)), mReader(mSound->Open()), mLoops(aLoops), mFadeIn(aFadeIn), mVolume(aVolume),
          mFade(0)
    {
        mFade.GoTo(1, mFadeIn);
        Fill();
    }

    void SetVolume(Sample aVolume) { mVolume.GoTo(aVolume, SMOOTH); }
    void SetPitch(float aPitch) { mStep = std::clamp(aPitch, 0.f, HIGHEST) * double(mSound->Rate()) / RATE; }
    void Pause(bool aPaused)
    {
        mIsPaused = aPaused;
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

    double Played() const { return mSeekTo.value_or(double(mPlace) / mSound->Rate()); }

    /// False once it has ended.
    bool AddTo(std::span<Sample> aTo)
    {
        for (Sample &sample : aTo)
        {
            if (mFade.IsSilent() && !GoOn()) return !mIsStopping;
            mIsHeard = true;
            for (; mBetween >= 1; mBetween -= 1)
                if (!Advance()) return false;
            sample = sample + Here() * (mVolume.Next() * mFade.Next());
            mBetween += mStep;
        }
        return true;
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
        mPlace = int64_t(*std::exchange(mSeekTo, std::nullopt) * mSound->Rate());
        mReader->Seek(mPlace);
        mNext = mCount = 0;
        mSilence = 0;
        Fill();
    }

    /// The first sample stands at 1 in the window: 0 is the one before.
    void Fill()
    {
        mWindow = {};
        mBetween = 0;
        for (size_t i = 1; i < mWindow.size(); ++i) mWindow[i] = Next();
    }
    bool Advance()
    {
        std::shift_left(mWindow.begin(), mWindow.end(), 1);
        mWindow.back() = Next();
        ++mPlace;
        return mSilence < mWindow.size();
    }
    Sample Next()
    {
        if (mNext == mCount)
        {
            mNext = 0;
            mCount = mReader->Read(mBlock);
            if (mCount == 0 && mLoops)
            {
                mReader->Seek(0);
                mCount = mReader->Read(mBlock);
            }
        }
        if (mNext < mCount) return mBlock[mNext++];
        ++mSilence; // behind the end
        return {};
    }

    /// Between two samples, on a smooth curve through them and their neighbours.
    Sample Here() const
    {
        const float t = float(mBetween);
        const auto &[a, b, c, d] = mWindow;
        if (t == 0) return b;
        const Sample slope = (c + a * -1) * 0.5f, next = (d + b * -1) * 0.5f, rise = b + c * -1;
        const Sample cubic = rise * 2 + slope + next, square = rise * -3 + slope * -2 + next * -1;
        return ((cubic * t + square) * t + slope) * t + b;
    }

    const std::shared_ptr<const SoundFile> mSound;
    const std::unique_ptr<SoundFile::Reader> mReader;
    const bool mLoops;
    const double mFadeIn;

    std::array<Sample, 256> mBlock;
    size_t mNext = 0, mCount = 0;
    std::array<Sample, 4> mWindow;
    size_t mSilence = 0;
    double mBetween = 0, mStep = 1;
    int64_t mPlace = 0;

    Ramp mVolume, mFade;
    std::optional<double> mSeekTo;
    bool mIsHeard = false, mIsPaused = false, mIsStopping = false;
};

Mixer::Mixer() = default;
Mixer::~Mixer() = default;

int32_t Mixer::Play(std::shared_ptr<const SoundFile> aSound, bool aLoops, Sample aVolume, float aPitch, double aFadeIn)
{
    auto voice = std::make_unique<Voice>(std::move(aSound), aLoops, aVolume, aFadeIn);
    voice->SetPitch(aPitch);
    const std::lock_guard lock(mMutex);
    mVoices[++mLast] = std::move(voice);
    return mLast;
}

Mixer::Voice *Mixer::Find(int32_t aVoice) const
{
    const auto found = mVoices.find(aVoice);
    return found == mVoices.end() || found->second->IsStopping() ? nullptr : found->second.get();
}

void Mixer::SetVolume(int32_t aVoice, Sample aVolume)
{
    const std::lock_guard lock(mMutex);
    if (Voice *voice = Find(aVoice)) voice->SetVolume(aVolume);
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
        if (peak * mLoudness > 1) mLoudness = 1 / peak;
        sample = sample * mLoudness;
    }
}
}
