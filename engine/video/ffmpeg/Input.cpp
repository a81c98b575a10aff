#include "engine/video/ffmpeg/Input.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <stdexcept>
#include <sys/stat.h>
#include <unistd.h>

namespace Engine
{
Input::Input(const Movie::Source &aSource, const std::atomic<bool> &aIsToEnd)
    : mContent(aSource.Content), mIsToEnd(aIsToEnd)
{
    constexpr int BLOCK = 64 << 10;
    if (mContent) mSize = int64_t(mContent->size());
    else
    {
        // Without waiting: it could be a pipe that nobody writes to.
        mFile = open(aSource.Path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
        if (mFile < 0) throw std::runtime_error(std::strerror(errno));
        struct stat about = {};
        if (fstat(mFile, &about) != 0 || !S_ISREG(about.st_mode))
        {
            close(mFile);
            throw std::runtime_error("it is no file");
        }
        mBegin = int64_t(aSource.Begin);
        mSize = aSource.Size ? int64_t(*aSource.Size) : about.st_size - mBegin;
    }
    auto *block = static_cast<unsigned char *>(av_malloc(BLOCK));
    mContext = avio_alloc_context(block, BLOCK, 0, this, &Input::Read, nullptr, &Input::Seek);
}

Input::~Input()
{
    av_freep(&mContext->buffer);
    avio_context_free(&mContext);
    if (mFile >= 0) close(mFile);
}

int Input::Read(void *aSelf, uint8_t *aTo, int aCount)
{
    auto &self = *static_cast<Input *>(aSelf);
    if (self.mIsToEnd) return AVERROR_EXIT;
    auto count = ssize_t(std::clamp<int64_t>(self.mSize - self.mPlace, 0, aCount));
    if (self.mContent) std::copy_n(self.mContent->data() + std::min(self.mPlace, self.mSize), count, aTo);
    else count = pread(self.mFile, aTo, size_t(count), self.mBegin + self.mPlace);
    if (count < 0) return AVERROR(errno);
    self.mPlace += count;
    return count ? int(count) : AVERROR_EOF;
}

int64_t Input::Seek(void *aSelf, int64_t aOffset, int aFrom)
{
    auto &self = *static_cast<Input *>(aSelf);
    const int whence = aFrom & ~AVSEEK_FORCE;
    if (whence == AVSEEK_SIZE) return self.mSize;
    const int64_t start = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? self.mPlace : self.mSize;
    if (start + aOffset < 0) return AVERROR(EINVAL);
    return self.mPlace = start + aOffset;
}
}
