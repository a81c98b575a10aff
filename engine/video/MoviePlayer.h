#pragma once

#include "engine/scene/Event.h"
#include "engine/scene/SceneObject.h"
#include "engine/video/Movie.h"

namespace Engine
{
class MovieQueue;
class MovieTexture;
class Texture;

enum class EMovieNews : int32_t
{
    Ready,   // the first picture is there
    Started, // it goes on from there
    FinishedPlaying = 4,
    Failed,
};

enum class EMovieFault : int32_t
{
    None,
    LoadFailed = 100,   // there is no movie, or none of a kind that can be played
    DecodeFailed = 200, // it breaks off
};

struct MovieNews
{
    EMovieNews Kind = EMovieNews::Ready;
    EMovieFault Fault = EMovieFault::None;
    /// The fault in words.
    std::string Reason{};
};

/// Plays movies, in time with their sound. A `MovieImage` shows them on a canvas, and its texture wherever there can be
/// one. It stands still while its object is inactive.
class MoviePlayer : public Component
{
public:
    MoviePlayer();
    ~MoviePlayer() override;

    /// A file in place of the last one. It plays as soon as it can, or otherwise shows its first picture.
    void Open(const std::string &aPath, bool aPlays);
    /// The same with what is in such a file.
    void OpenBytes(const Bytes &aContent, bool aPlays);

    /// Goes on, or begins again if it was over.
    void Play();
    void Pause();
    /// Shows nothing any more, and needs no memory.
    void Stop();
    /// Also as long as it gets ready for that.
    bool IsPlaying() const { return mPlays; }
    /// Plays, or can go on: it is neither over nor stopped.
    bool IsOpen() const { return mStage != EStage::CLOSED; }
    /// From the movie's beginning to what is seen.
    double Seconds() const { return mNow; }
    /// Empty if it plays bytes.
    const std::string &Path() const { return mSource.Path; }

    /// From 0 to 1.
    float Volume() const { return mVolume; }
    void SetVolume(float aVolume);
    bool IsMuted() const { return mIsMuted; }
    void SetMuted(bool aMuted);

    /// It begins again at its end, and never finishes.
    bool Loops = false;
    /// It stands still while the player of the game is elsewhere.
    bool PausesWithApp = true;

    /// In the engine's part of a frame, one at a time.
    Event<MovieNews> OnNews;

    /// The same one for all that it plays.
    Engine::Texture *Texture();
    /// Of the pictures as they are to be seen, in pixels; 0 while there is none.
    Vector2 Size() const;
    /// Told when that changes.
    Delegate<void()> OnSize;

    void OnEnable() override { Settle(); }
    void OnDisable() override;
    void OnPause(bool aPaused) override;

protected:
    void OnEnd() override;

private:
    enum class EStage : uint8_t
    {
        CLOSED,
        OPENING,
        READY,
        STARTED,
    };

    void Begin(bool aPlays);
    /// Ends the movie, but keeps what it shows.
    void Close();
    /// Begins to follow the movie, or ends that.
    void Settle();
    /// In each frame as long as it plays or opens.
    void Follow();
    void Advance();
    void Show();
    void Tell(const MovieNews &aNews) { OnNews.Raise(aNews); }
    void Fail(const std::string &aReason);
    float Loudness() const { return mIsMuted ? 0 : mVolume; }

    Movie::Source mSource;
    EStage mStage = EStage::CLOSED;
    bool mPlays = false, mIsAppPaused = false, mIsFollowing = false;
    std::shared_ptr<MovieQueue> mQueue;
    Ref<MovieTexture> mTexture;
    double mNow = 0;

    float mVolume = 1;
    bool mIsMuted = false;
    int32_t mVoice = 0; // of the mixer's
};
}
