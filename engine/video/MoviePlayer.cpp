/*
 * Plays a movie by following a queue that a decoding thread fills. `Begin` makes the queue and
 * starts the thread, and `Settle` decides whether `Follow` runs in the frames. `Follow` then goes
 * from opening to ready to started, one stage a frame at most, and moves the clock and the texture
 * on once it has started. The mixer takes the sound from the same queue on its own, and the clock
 * is drawn towards what it has taken. `Close` ends the voice and the thread but keeps the source,
 * so that `Play` can begin again.
 */
#include "engine/video/MoviePlayer.h"

#include "engine/audio/Mixer.h"
#include "engine/audio/SoundEngine.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/render/Surface.h"
#include "engine/scene/Frame.h"
#include "engine/video/MovieTexture.h"
#include "engine/video/MovieThread.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine
{
static const auto kinds =
    Describe<EMovieNews>("Engine.EMovieNews")
        .Members<EMovieNews::Ready, EMovieNews::Started, EMovieNews::FinishedPlaying, EMovieNews::Failed>();
static const auto faults = Describe<EMovieFault>("Engine.EMovieFault")
                               .Members<EMovieFault::None, EMovieFault::LoadFailed, EMovieFault::DecodeFailed>();
static const auto news =
    Describe<MovieNews>("Engine.MovieNews").Members<&MovieNews::Kind, &MovieNews::Fault, &MovieNews::Reason>();
static const auto description =
    Describe<MoviePlayer, Component>("Engine.MoviePlayer")
        .Members<&MoviePlayer::Open, &MoviePlayer::OpenBytes, &MoviePlayer::Play, &MoviePlayer::Pause,
                 &MoviePlayer::Stop, &MoviePlayer::Loops, &MoviePlayer::PausesWithApp, &MoviePlayer::OnNews>()
        .Defaults<&MoviePlayer::Open>({true})
        .Defaults<&MoviePlayer::OpenBytes>({true})
        .Property<&MoviePlayer::Volume, &MoviePlayer::SetVolume>()
        .Property<&MoviePlayer::IsMuted, &MoviePlayer::SetMuted>()
        .Derived<&MoviePlayer::IsPlaying>()
        .Derived<&MoviePlayer::Seconds>()
        .Derived<&MoviePlayer::Path>()
        .Derived<&MoviePlayer::Texture>()
        .Derived<&MoviePlayer::Size>();

namespace
{

/// A movie's sound as the mixer reads it, until it is stopped.
class MovieSound : public SoundFile
{
public:
    // The largest length there is, because `Read` below fills whatever is asked for and tells of
    // no end: `Close` stops the voice instead.
    explicit MovieSound(std::shared_ptr<MovieQueue> aQueue)
        : SoundFile(Mixer::RATE, std::numeric_limits<int64_t>::max()), mQueue(std::move(aQueue))
    {
    }
    std::unique_ptr<Reader> Open() const override { return std::make_unique<Pass>(*mQueue); }

private:
    class Pass : public Reader
    {
    public:
        // It holds a mere reference: the queue is kept alive by the `MovieSound` that made this
        // reader.
        explicit Pass(MovieQueue &aQueue) : mQueue(aQueue) {}
        size_t Read(std::span<Sample> aTo) override
        {
            mQueue.Take(aTo);
            // The full count even if little was decoded, since the queue fills the rest with
            // silence. A delay is thus not taken for the end.
            return aTo.size();
        }
        void Seek(int64_t) override {}

    private:
        MovieQueue &mQueue;
    };

    const std::shared_ptr<MovieQueue> mQueue;
};
}

MoviePlayer::MoviePlayer() = default;
MoviePlayer::~MoviePlayer() = default;

void MoviePlayer::Open(const std::string &aPath, bool aPlays)
{
    mSource = {aPath, nullptr};
    Begin(aPlays);
}

void MoviePlayer::OpenBytes(const Bytes &aContent, bool aPlays)
{
    mSource = {"", std::make_shared<const Bytes>(aContent)};
    Begin(aPlays);
}

void MoviePlayer::Begin(bool aPlays)
{
    // This ends the old queue before the new thread starts, which waits for such endings. The
    // texture stays, so the last movie's picture is seen until the new one has its first.
    Close();
    const Surface *surface = Surface::Current();
    mQueue = std::make_shared<MovieQueue>();
    // Without a window, those that take from the queue wait for the decoder.
    mQueue->IsUnwatched = !surface || !surface->IsWindow();
    MovieThread::Play(mSource, mQueue);
    mStage = EStage::OPENING;
    mPlays = aPlays;
    mNow = 0;
    Settle();
}

void MoviePlayer::Close()
{
    if (mVoice) SoundEngine::Output().Stop(std::exchange(mVoice, 0));
    if (mQueue) MovieThread::End(*mQueue);
    mQueue = nullptr;
    mStage = EStage::CLOSED;
    mPlays = false;
    Settle();
}

void MoviePlayer::Play()
{
    if (mStage == EStage::CLOSED && (mSource.Content || !mSource.Path.empty())) return Begin(true);
    // Nothing to play has been given if it is still closed here, so it doesn't count as playing.
    mPlays = mStage != EStage::CLOSED;
    Settle();
}

void MoviePlayer::Pause()
{
    mPlays = false;
    Settle();
}

void MoviePlayer::Stop()
{
    Close();
    if (!mTexture || Size() == Vector2(0)) return;
    mTexture->Clear();
    OnSize();
}

void MoviePlayer::Settle()
{
    // It is followed while it opens even if it isn't to play, as the first picture is to be shown
    // anyway. After that, `mPlays` alone decides for an active object.
    const bool follows = mQueue && IsActive() && !mIsAppPaused && (mPlays || mStage == EStage::OPENING);
    // Goes on only if something changes, so `Follow` is bound once and unbound once, however often
    // this is called.
    if (std::exchange(mIsFollowing, follows) == follows) return;
    if (follows) Frame::On(EPhase::MOVIES, Bind(this, &MoviePlayer::Follow));
    else Frame::Off(EPhase::MOVIES, Bind(this, &MoviePlayer::Follow));
    if (mVoice) SoundEngine::Output().Pause(mVoice, !follows);
}

void MoviePlayer::Follow()
{
    if (!mIsFollowing) return; // another player's news has just ended it
    mQueue->Loops = Loops;
    // The clock moves before the state is looked at, so that the end is compared with this frame's
    // time.
    if (mStage == EStage::STARTED) Advance();
    const MovieQueue::State state = mQueue->Look();
    if (!state.Fault.empty()) return Fail(state.Fault);
    if (!state.HasBegun) return;
    switch (mStage)
    {
    case EStage::OPENING:
        // The stage is set before `Settle`, which stops following here if the movie isn't to play.
        // The news comes last, as who hears it may open or stop a movie.
        mStage = EStage::READY;
        Show();
        Settle();
        return Tell({EMovieNews::Ready});
    case EStage::READY:
        // The voice begins a frame after the first picture, and not before `Play` if the movie was
        // opened without playing.
        mStage = EStage::STARTED;
        if (state.HasSound)
            mVoice = SoundEngine::Output().Play(std::make_shared<MovieSound>(mQueue), false, Loudness(), 1);
        return Tell({EMovieNews::Started});
    default: break;
    }
    if (!state.End || mNow < *state.End) return;
    // With `Loops` set in time, the thread adds further rounds to the same queue and tells no end.
    // This is for when it was set after the thread had finished.
    if (Loops) return Begin(true);
    Close();
    Tell({EMovieNews::FinishedPlaying});
}

void MoviePlayer::Advance()
{
    constexpr double FAR = 0.05, PULL = 0.1;
    mNow += Time::UnscaledDelta();
    if (mVoice && SoundEngine::IsSuspended())
    {
        // With the clock at 2.0 and 1.5 seconds taken, half a second of samples is taken and
        // thrown away, which makes room for the decoder.
        const double due = mNow - mQueue->Heard(); // no sound is heard now, so it is dropped here
        std::vector<Sample> unheard(size_t(std::max(due, 0.0) * Mixer::RATE));
        mQueue->Take(unheard);
    }
    else if (mVoice)
    {
        // The time of the sound comes in blocks, that of frames evenly: so the latter leads, but not astray.
        const double off = mQueue->Heard() - SoundEngine::Delay() - mNow;
        // With 3.00 seconds taken and a delay of 0.04, a clock at 2.90 is off by 0.06 and jumps to
        // 2.96, while one at 2.94 is off by 0.02 and moves by 0.002 only.
        mNow += std::abs(off) > FAR ? off : off * PULL;
    }
    Show();
}

void MoviePlayer::Show()
{
    const Vector2 size = Size();
    static_cast<MovieTexture *>(Texture())->Take(*mQueue, mNow);
    if (Size() != size) OnSize();
}

void MoviePlayer::Fail(const std::string &aReason)
{
    // Read before `Stop` or `Close`, as both set the stage to closed.
    const EMovieFault fault = mStage == EStage::OPENING ? EMovieFault::LoadFailed : EMovieFault::DecodeFailed;
    if (fault == EMovieFault::LoadFailed) Stop(); // what it still shows is another movie's
    else Close();
    const std::string name = mSource.Content ? "these bytes" : "\"" + mSource.Path + "\"";
    Console::Warn(CallName("Open") + ": can't play " + name + ": " + aReason);
    Tell({EMovieNews::Failed, fault, aReason});
}

void MoviePlayer::SetVolume(float aVolume)
{
    mVolume = aVolume > 0 ? std::min(aVolume, 1.0f) : 0; // also if it is NaN
    if (mVoice) SoundEngine::Output().SetVolume(mVoice, Loudness());
}

void MoviePlayer::SetMuted(bool aMuted)
{
    mIsMuted = aMuted;
    if (mVoice) SoundEngine::Output().SetVolume(mVoice, Loudness());
}

Texture *MoviePlayer::Texture()
{
    // Not made any more while the object ends, or `OnEnd` would leave a new one behind.
    if (!mTexture && !IsEnding()) mTexture = New<MovieTexture>();
    return mTexture.Get();
}

Vector2 MoviePlayer::Size() const { return mTexture ? mTexture->Size() : Vector2(0); }

void MoviePlayer::OnDisable()
{
    mIsAppPaused = false; // while it is off, it doesn't hear that the pause ends
    Settle();
}

void MoviePlayer::OnPause(bool aPaused)
{
    // `PausesWithApp` counts at the moment of the event: a change during a pause has no effect
    // until the next one.
    mIsAppPaused = aPaused && PausesWithApp;
    Settle();
}

void MoviePlayer::OnEnd()
{
    Component::OnEnd();
    // Before the texture goes, this ends the voice and the thread and takes `Follow` out of the
    // frames.
    Stop();
    DestroyNow(mTexture);
}
}
