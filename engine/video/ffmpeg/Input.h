#pragma once

#include "engine/video/Movie.h"
#include "engine/video/ffmpeg/Handles.h"

namespace Engine
{
/// The bytes that a movie is read from. FFmpeg gets at nothing else.
class Input
{
public:
    /// Throws `std::runtime_error` if there is no such file. Reading fails once the flag is set.
    Input(const Movie::Source &aSource, const std::atomic<bool> &aIsToEnd);
    ~Input();
    Input(const Input &) = delete;

    /// Has a format read it from its beginning. That gets no more once its index has more entries than there can be.
    /// Gives FFmpeg's code.
    int Open(AVFormatContext *&aFormat);

private:
    struct Closed
    {
        void operator()(AVIOContext *aContext) const;
    };
    using ContextHandle = std::unique_ptr<AVIOContext, Closed>;

    ContextHandle MakeContext();
    bool IsIndexTooLong() const;
    static int Read(void *aSelf, uint8_t *aTo, int aCount);
    /// From the file, which is asked for many at once. Gives how many there are.
    ssize_t ReadPiece(uint8_t *aTo, ssize_t aCount);
    static int64_t Seek(void *aSelf, int64_t aOffset, int aFrom);

    const std::shared_ptr<const std::vector<uint8_t>> mContent;
    const std::atomic<bool> &mIsToEnd;
    int mFile = -1;
    int64_t mBegin = 0, mSize = 0, mPlace = 0;
    std::vector<uint8_t> mAhead;
    int64_t mAheadFrom = 0;
    ContextHandle mContext;
    const AVFormatContext *mFormat = nullptr;
};
}
