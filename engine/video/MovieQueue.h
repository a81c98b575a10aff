#pragma once

#include "engine/video/Movie.h"

#include <condition_variable>
#include <mutex>
#include <optional>
#include <span>

namespace Engine
{
/// What of a movie is decoded but not yet seen or heard: a thread fills it, a little ahead, while the frame loop takes
/// the pictures, and the mixer the sound. All times are in seconds from the first round's beginning.
class MovieQueue
{
public:
    /// Nobody watches: who takes something waits for it, so that every run is the same. Otherwise the game goes on.
    std::atomic<bool> IsUnwatched = false;
    /// At its end, the movie begins again.
    std::atomic<bool> Loops = false;
    /// Whoever fills it is to end.
    std::atomic<bool> IsToEnd = false;
    void End();

    enum class ELack
    {
        NOTHING, // the movie is to end
        SOUND,
        PICTURE,
    };
    /// Waits until there is room for more of what the movie still has: pictures, and sound from that sample on. Up to
    /// there, or without one, it is silent.
    ELack WaitForRoom(bool aHasPictures, std::optional<int64_t> aSound);
    void Put(MoviePicture aPicture);
    /// A picture to write to, with the memory of one that has been seen.
    MoviePicture Reuse();
    /// What is put in now comes too late.
    bool IsLate();
    /// From that sample on. There is silence in any gap before.
    void Put(std::span<const Sample> aSound, int64_t aPlace);
    /// Nothing more comes: the movie ends at that time.
    void Finish(double aTime);
    void Fail(std::string aReason);

    struct State
    {
        bool HasBegun = false, HasSound = false;
        std::optional<double> End; // once it is known
        std::string Fault;
    };
    State Look();
    /// Exchanges a picture for the one of that time. False if that is the same.
    bool Take(double aTime, MoviePicture &aShown);
    /// What isn't there yet is silence, and comes later.
    void Take(std::span<Sample> aSound);
    /// Up to where the sound has been taken.
    double Heard();

private:
    /// While the game stops short and the sound goes on, the pictures keep up with that.
    void LeaveOut();
    /// The first picture's time is over.
    void Leave();
    /// Samples.
    size_t Ready() const { return mSound.size() - mTaken; }
    bool IsOver() const { return IsToEnd || mState.End || !mState.Fault.empty(); }

    std::mutex mMutex;
    std::condition_variable mRoom, mNews;
    State mState;
    std::vector<MoviePicture> mPictures, mSeen;
    double mNow = 0, mLast = 0; // times: of the picture asked for last, and of the last one put in
    bool mHasPictures = true;   // still to come

    std::vector<Sample> mSound;
    size_t mTaken = 0;               // how many of these have been taken
    int64_t mPlace = 0, mSilent = 0; // of the next one, and where silence ends if there is none
};
}
