#pragma once

#include "engine/video/ffmpeg/Input.h"

#include <algorithm>
#include <cmath>
#include <deque>

namespace Engine
{
/// A movie whose pictures and sound are read from one file, each as fast as it is asked for.
class FileMovie : public Movie
{
public:
    FileMovie(const Source &aSource, const std::atomic<bool> &aIsToEnd);

    bool HasSound() const override { return mSound.Stream; }
    bool Read(MoviePicture &aPicture, bool aIsLate) override;
    bool Read(std::vector<Sample> &aSound) override;
    double End() const override { return std::max(mPictures.Next, mSound.Next); }

private:
    struct Track
    {
        AVStream *Stream = nullptr;
        CodecHandle Codec;
        /// Read on the way to the other track's.
        std::deque<PacketHandle> Waiting;
        int32_t Faults = 0; // since the last good piece
        bool HasEnded = false;
        double Last = -HUGE_VAL, Next = 0; // when the last piece began, and the next should
    };

    /// Has FFmpeg look into what is to be played, and at nothing else.
    void Examine();
    /// By what the file tells beforehand. None if it doesn't.
    const AVStream *MainStream(AVMediaType aKind) const;
    void Open(Track &aTrack, AVMediaType aKind);
    /// The next piece goes into the frame. False if there was none left.
    bool Decode(Track &aTrack);
    PacketHandle NextPacket(Track &aTrack);
    /// Where the piece in the frame belongs, in seconds.
    double Place(Track &aTrack, double aLength);
    /// Throws if there should have been more.
    void CheckEnd() const;

    void Convert(MoviePicture &aTo);
    void UseResampler();
    /// The next piece of sound, with the silence before it. False if there was none left.
    bool ReadPiece();

    Input mInput;
    FormatHandle mFormat;
    Track mPictures, mSound;
    size_t mWaiting = 0; // bytes
    double mLength = 0;  // seconds, as the file tells it; 0 if it doesn't
    FrameHandle mFrame{av_frame_alloc()};

    ScalerHandle mScaler;
    ResamplerHandle mResampler;
    int mRate = 0, mChannels = 0, mSampleKind = AV_SAMPLE_FMT_NONE; // what the resampler was made for
    int64_t mSamples = 0;                                           // up to the end of the piece
    int64_t mSilence = 0;
    std::vector<Sample> mPiece;
};
}
