/*
 * Hands decoded pictures and sound from the thread that decodes to the frame loop and the mixer,
 * with one mutex over its lists and places. The decoder asks `WaitForRoom` what is lacking, puts
 * that in and asks again. `mRoom` wakes it when something has been taken, and `mNews` wakes those
 * that wait for it in an unwatched run. An end or a fault releases these too.
 */
#include "engine/video/MovieQueue.h"

#include "engine/audio/Mixer.h"

#include <limits>

namespace Engine
{
namespace
{
// How much is decoded beforehand.
constexpr size_t PICTURES = 3;
constexpr int64_t SAMPLES = Mixer::RATE / 2;
constexpr int64_t FOREVER = std::numeric_limits<int64_t>::max();
}

void MovieQueue::End()
{
    const std::lock_guard lock(mMutex);
    // Set under the lock, so that it can't slip in between a waiter's check and its sleep and be
    // missed.
    IsToEnd = true;
    mRoom.notify_all();
    mNews.notify_all();
}

MovieQueue::ELack MovieQueue::WaitForRoom(bool aHasPictures, std::optional<int64_t> aSound)
{
    std::unique_lock lock(mMutex);
    // Told before waiting, since a `Take` may be waiting for something that no longer comes.
    mHasPictures = aHasPictures;
    mSilent = aSound.value_or(FOREVER);
    mNews.notify_all();
    for (;; mRoom.wait(lock))
    {
        if (IsToEnd) return ELack::NOTHING;
        if (!IsUnwatched) LeaveOut();
        // Sound goes first, as a gap in it is heard. With the next sample to decode at 60000 and
        // the mixer at 40000, 20000 are ahead, less than half a second at 48000 a second.
        if (aSound && *aSound - mPlace < SAMPLES) return ELack::SOUND;
        if (aHasPictures && mPictures.size() < PICTURES) return ELack::PICTURE;
    }
}

void MovieQueue::LeaveOut()
{
    constexpr double LATE = 0.1;
    // With 2.0 seconds heard and pictures at 1.80, 1.85 and 1.95, the first one goes, since the
    // second is before 1.9 as well.
    const double heard = double(mPlace) / Mixer::RATE;
    while (mPictures.size() > 1 && mPictures[1].Time < heard - LATE) Leave();
}

void MovieQueue::Leave()
{
    mSeen.push_back(std::move(mPictures.front()));
    mPictures.erase(mPictures.begin());
}

void MovieQueue::Put(MoviePicture aPicture)
{
    const std::lock_guard lock(mMutex);
    mState.HasBegun = true;
    mLast = aPicture.Time;
    mPictures.push_back(std::move(aPicture));
    mNews.notify_all();
}

MoviePicture MovieQueue::Reuse()
{
    const std::lock_guard lock(mMutex);
    if (mSeen.empty()) return {};
    MoviePicture picture = std::move(mSeen.back());
    mSeen.pop_back();
    return picture;
}

bool MovieQueue::IsLate()
{
    const std::lock_guard lock(mMutex);
    return !IsUnwatched && mLast < mNow;
}

void MovieQueue::Put(std::span<const Sample> aSound, int64_t aPlace)
{
    const std::lock_guard lock(mMutex);
    mState.HasSound = true;
    // Taking merely moves `mTaken` on. Once the taken samples are erased here, the first one left
    // is that at `mPlace`.
    mSound.erase(mSound.begin(), mSound.begin() + ptrdiff_t(std::exchange(mTaken, 0)));
    // With `mPlace` at 1000 and 200 samples held, `end` is 1200. A piece for 1300 gets 100 silent
    // samples before it, and one of 100 samples for 1150 loses its first 50.
    const int64_t end = mPlace + std::ssize(mSound);
    if (aPlace > end) mSound.resize(size_t(aPlace - mPlace));
    else aSound = aSound.subspan(size_t(std::min(end - aPlace, std::ssize(aSound)))); // what comes too late is left out
    mSound.insert(mSound.end(), aSound.begin(), aSound.end());
    mNews.notify_all();
}

void MovieQueue::Finish(double aTime)
{
    const std::lock_guard lock(mMutex);
    mState.End = aTime;
    mSilent = FOREVER;
    mNews.notify_all();
}

void MovieQueue::Fail(std::string aReason)
{
    const std::lock_guard lock(mMutex);
    mState.Fault = std::move(aReason);
    mNews.notify_all();
}

MovieQueue::State MovieQueue::Look()
{
    std::unique_lock lock(mMutex);
    while (IsUnwatched && !mState.HasBegun && !IsOver()) mNews.wait(lock);
    return mState;
}

bool MovieQueue::Take(double aTime, MoviePicture &aShown)
{
    std::unique_lock lock(mMutex);
    mNow = aTime;
    bool isNew = false;
    for (;; mNews.wait(lock))
    {
        for (; !mPictures.empty() && mPictures.front().Time <= aTime; Leave())
        {
            // The picture shown before goes into the list in exchange and from there to `mSeen`,
            // where `Reuse` finds its memory. If several are due, the last one stays.
            std::swap(aShown, mPictures.front());
            isNew = true;
        }
        mRoom.notify_all();
        // In an unwatched run, a later picture must be there before it is certain that none is
        // missing for this time.
        if (!IsUnwatched || !mPictures.empty() || !mHasPictures || IsOver()) return isNew;
    }
}

void MovieQueue::Take(std::span<Sample> aSound)
{
    std::unique_lock lock(mMutex);
    const auto pass = [&](size_t aCount)
    {
        aSound = aSound.subspan(aCount);
        mPlace += int64_t(aCount);
    };
    for (;; mNews.wait(lock))
    {
        const size_t count = std::min(aSound.size(), Ready());
        std::copy_n(mSound.begin() + ptrdiff_t(mTaken), count, aSound.begin());
        mTaken += count;
        pass(count);
        std::ranges::fill(aSound, Sample{});
        // Silence counts as played only up to where the next sound begins. From 100 with `mSilent`
        // at 160, a request for 100 samples moves the place by 60; the other 40 are silent but
        // don't count, so no sound is skipped.
        if (Ready() == 0) pass(size_t(std::clamp<int64_t>(mSilent - mPlace, 0, std::ssize(aSound))));
        mRoom.notify_all();
        if (!IsUnwatched || aSound.empty() || IsOver()) return;
    }
}

double MovieQueue::Heard()
{
    const std::lock_guard lock(mMutex);
    return double(mPlace) / Mixer::RATE;
}
}
