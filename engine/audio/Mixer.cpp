#include "engine/audio/Mixer.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Engine
{
class Mixer::Voice
{
public:
    Voice(std::shared_ptr<const SoundFile> aSound, bool aLoops)
        : mSound(std::move(aSound)), mReader(mSound->Open()), mLoops(aLoops)
    {
        Fill();
    }

    void SetPitch(float aPitch) { mStep = std::clamp(aPitch, 0.f, HIGHEST) * double(mSound->Rate()) / RATE; }
    void FadeTo(float aVolume, double aSeconds)
    {
        if (aVolume == mFadeTo) return; // there, or on its way
        mFadeTo = aVolume;
        mFadeLeft = int32_t(aSeconds * RATE);
        if (mFadeLeft > 0) mFadeStep = (aVolume - mVolume) / float(mFadeLeft);
        else mVolume = aVolume;
    }
    void Stop(double aSeconds)
    {
        mIsStopping = true;
        FadeTo(0, std::max(aSeconds, SMOOTH));
    }
    bool IsStopping() const { return mIsStopping; }

    void Seek(double aSeconds)
    {
        mPlace = std::max<int64_t>(0, int64_t(aSeconds * mSound->Rate()));
        mReader->Seek(mPlace);
        mNext = mCount = 0;
        mSilence = 0;
        Fill();
    }
    double Played() const { return double(mPlace) / mSound->Rate(); }

    /// False once it has ended.
    bool AddTo(std::span<Sample> aTo)
    {
        if (IsPaused) return !mIsStopping;
        for (Sample &sample : aTo)
        {
            for (; mBetween >= 1; mBetween -= 1)
                if (!Advance()) return false;
            sample = sample + Here() * mVolume;
            mBetween += mStep;
            if (mFadeLeft > 0) mVolume = --mFadeLeft ? mVolume + mFadeStep : mFadeTo;
        }
        return !mIsStopping || mFadeLeft > 0;
    }

    bool IsPaused = false;

private:
    static constexpr float HIGHEST = 16;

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

    std::array<Sample, 256> mBlock;
    size_t mNext = 0, mCount = 0;
    std::array<Sample, 4> mWindow;
    size_t mSilence = 0;
    double mBetween = 0, mStep = 1;
    int64_t mPlace = 0;

    float mVolume = 0, mFadeTo = 0, mFadeStep = 0;
    int32_t mFadeLeft = 0;
    bool mIsStopping = false;
};

Mixer::Mixer() = default;
Mixer::~Mixer() = default;

int32_t Mixer::Play(std::shared_ptr<const SoundFile> aSound, bool aLoops, float aVolume, float aPitch, double aFadeIn)
{
    auto voice = std::make_unique<Voice>(std::move(aSound), aLoops);
    voice->SetPitch(aPitch);
    voice->FadeTo(aVolume, aFadeIn);
    const std::lock_guard lock(mMutex);
    mVoices[++mLast] = std::move(voice);
    return mLast;
}

Mixer::Voice *Mixer::Find(int32_t aVoice) const
{
    const auto found = mVoices.find(aVoice);
    return found == mVoices.end() || found->second->IsStopping() ? nullptr : found->second.get();
}

void Mixer::SetVolume(int32_t aVoice, float aVolume)
{
    const std::lock_guard lock(mMutex);
    if (Voice *voice = Find(aVoice)) voice->FadeTo(aVolume, SMOOTH);
}

void Mixer::SetPitch(int32_t aVoice, float aPitch)
{
    const std::lock_guard lock(mMutex);
    if (Voice *voice = Find(aVoice)) voice->SetPitch(aPitch);
}

void Mixer::Pause(int32_t aVoice, bool aPaused)
{
    const std::lock_guard lock(mMutex);
    if (Voice *voice = Find(aVoice)) voice->IsPaused = aPaused;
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
    {
        const std::lock_guard lock(mMutex);
        std::erase_if(mVoices, [&](auto &aVoice) { return !aVoice.second->AddTo(aTo); });
    }
    for (Sample &sample : aTo) sample = {std::clamp(sample.Left, -1.f, 1.f), std::clamp(sample.Right, -1.f, 1.f)};
}
}
