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
/// FFmpeg asks for more than a block only to fill the pictures and sounds themselves.
constexpr int BLOCK = 4 << 10;

Input::Input(const Movie::Source &aSource, const std::atomic<bool> &aIsToEnd)
    : mContent(aSource.Content), mIsToEnd(aIsToEnd)
{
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
}

Input::~Input()
{
    if (mFile >= 0) close(mFile);
}

void Input::Closed::operator()(AVIOContext *aContext) const
{
    av_freep(&aContext->buffer);
    avio_context_free(&aContext);
}

Input::ContextHandle Input::MakeContext()
{
    mPlace = 0;
    auto *block = static_cast<unsigned char *>(av_malloc(BLOCK));
    return ContextHandle(avio_alloc_context(block, BLOCK, 0, this, &Input::Read, nullptr, &Input::Seek));
}

int Input::Open(AVFormatContext *&aFormat)
{
    // What is read to find out the kind stays in the context, and would be parsed at one go.
    const AVInputFormat *kind = nullptr;
    av_probe_input_buffer2(MakeContext().get(), &kind, nullptr, nullptr, 0, 0);

    mContext = MakeContext();
    mFormat = aFormat;
    aFormat->pb = mContext.get();
    aFormat->interrupt_callback = {[](void *aSelf) -> int { return static_cast<Input *>(aSelf)->mIsToEnd; }, this};
    return avformat_open_input(&aFormat, nullptr, kind, nullptr);
}

bool Input::IsIndexTooLong() const
{
    constexpr int64_t MOST = 4'000'000; // a film of ten hours has no more
    int64_t entries = 0;
    for (unsigned i = 0; mFormat && i < mFormat->nb_streams; ++i)
        entries += avformat_index_get_entries_count(mFormat->streams[i]);
    return entries > std::min(mSize, MOST); // each stands for a byte of the file at least
}

int Input::Read(void *aSelf, uint8_t *aTo, int aCount)
{
    constexpr int PIECE = 64; // bytes at a time, so that the index is looked at before it can grow much
    auto &self = *static_cast<Input *>(aSelf);
    if (self.mIsToEnd) return AVERROR_EXIT;
    if (self.IsIndexTooLong()) return AVERROR(ENOMEM);
    if (aCount <= BLOCK) aCount = std::min(aCount, PIECE);
    auto count = ssize_t(std::clamp<int64_t>(self.mSize - self.mPlace, 0, aCount));
    if (self.mContent) std::copy_n(self.mContent->data() + std::min(self.mPlace, self.mSize), count, aTo);
    else if (count <= PIECE) count = self.ReadPiece(aTo, count);
    else count = pread(self.mFile, aTo, size_t(count), self.mBegin + self.mPlace);
    if (count < 0) return AVERROR(errno);
    self.mPlace += count;
    return count ? int(count) : AVERROR_EOF;
}

ssize_t Input::ReadPiece(uint8_t *aTo, ssize_t aCount)
{
    constexpr int64_t AHEAD = 64 << 10;
    if (mPlace < mAheadFrom || mPlace >= mAheadFrom + std::ssize(mAhead))
    {
        mAhead.resize(size_t(std::clamp<int64_t>(mSize - mPlace, 0, AHEAD)));
        const ssize_t count = pread(mFile, mAhead.data(), mAhead.size(), mBegin + mPlace);
        mAhead.resize(size_t(std::max<ssize_t>(count, 0)));
        mAheadFrom = mPlace;
        if (count <= 0) return count;
    }
    const int64_t from = mPlace - mAheadFrom;
    aCount = std::min(aCount, std::ssize(mAhead) - from);
    std::copy_n(mAhead.begin() + from, aCount, aTo);
    return aCount;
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
