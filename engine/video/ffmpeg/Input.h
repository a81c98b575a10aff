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

    AVIOContext *Context() const { return mContext; }

private:
    static int Read(void *aSelf, uint8_t *aTo, int aCount);
    static int64_t Seek(void *aSelf, int64_t aOffset, int aFrom);

    const std::shared_ptr<const std::vector<uint8_t>> mContent;
    const std::atomic<bool> &mIsToEnd;
    int mFile = -1;
    int64_t mBegin = 0, mSize = 0, mPlace = 0;
    AVIOContext *mContext = nullptr;
};
}
