/*
 * Reads files by offset and opens them again when their handle was taken away. `ReadAt` gets the
 * descriptor from `Open`, which opens the path if need be, checks that it is still the same file
 * and has `TakePlace` look for one of 64 places. Whoever held that place before loses its handle.
 * `Open` locks the file's own mutex first and that of the places second.
 */
#include "native/files/SystemFile.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>

namespace Native
{
namespace
{
std::atomic<int32_t> held = 0;

constexpr size_t MOST = 64;
std::mutex placesMutex;
std::array<SystemFile *, MOST> places{}; // of files that may hold a handle
size_t nextPlace = 0;

[[noreturn]] void Fail(const std::filesystem::path &aPath, int aError = errno)
{
    throw std::system_error(aError, std::generic_category(), "can't read " + aPath.string());
}
}

class SystemFile::Descriptor
{
public:
    explicit Descriptor(const std::filesystem::path &aPath) : mNumber(open(aPath.c_str(), O_RDONLY | O_CLOEXEC))
    {
        if (mNumber < 0) Fail(aPath);
        ++held;
    }
    ~Descriptor()
    {
        close(mNumber);
        --held;
    }
    Descriptor(const Descriptor &) = delete;

    operator int() const { return mNumber; }

private:
    int mNumber;
};

SystemFile::SystemFile(std::filesystem::path aPath) : mPath(std::move(aPath)) { Open(); }

SystemFile::~SystemFile()
{
    std::lock_guard lock(placesMutex);
    std::ranges::replace(places, this, nullptr);
}

void SystemFile::TakePlace()
{
    std::lock_guard lock(placesMutex);
    if (std::ranges::find(places, this) != places.end()) return;
    for (size_t tries = 0; tries < 2 * MOST; ++tries)
    {
        SystemFile *&place = places[nextPlace++ % MOST];
        if (place)
        {
            // A file read since the last look loses its mark and is passed over this time. That is
            // why there are two rounds: the first may do no more than clear marks.
            if (place->mIsRead.exchange(false)) continue;
            // Waiting here could deadlock, for the thread that holds this mutex may itself be
            // waiting for `placesMutex`.
            std::unique_lock other(place->mMutex, std::try_to_lock);
            if (!other) continue; // somebody is opening that file
            // A read still running has its own share of the descriptor, which closes when that
            // read ends.
            place->mDescriptor.reset();
        }
        place = this;
        return;
    }
}

std::shared_ptr<const SystemFile::Descriptor> SystemFile::Open()
{
    std::lock_guard lock(mMutex);
    if (mDescriptor) return mDescriptor;

    auto descriptor = std::make_shared<const Descriptor>(mPath);
    struct stat status;
    if (fstat(*descriptor, &status) != 0) Fail(mPath);
    if (S_ISDIR(status.st_mode)) Fail(mPath, EISDIR);
    const int64_t changed = int64_t(status.st_mtim.tv_sec) * 1'000'000'000 + status.st_mtim.tv_nsec;
    const Identity found{status.st_dev, status.st_ino, status.st_size, changed};
    // The first opening sets the identity. Later ones must match it in device, number, size and
    // time of change, or one reader could get bytes of two files.
    if (mIdentity == Identity()) mIdentity = found;
    else if (mIdentity != found) Fail(mPath, ESTALE);
    // Comes after the checks: if they throw in the constructor, no destructor runs that would take
    // the pointer out of `places` again.
    TakePlace();
    return mDescriptor = std::move(descriptor);
}

size_t SystemFile::ReadAt(int64_t aOffset, uint8_t *aTarget, size_t aCount)
{
    const auto descriptor = Open();
    mIsRead = true;
    size_t filled = 0;
    while (filled < aCount)
    {
        // `pread` leaves the descriptor's own position alone, so threads can share it.
        const ssize_t count = pread(*descriptor, aTarget + filled, aCount - filled, aOffset + int64_t(filled));
        if (count == 0) break;
        if (count > 0) filled += size_t(count);
        else if (errno != EINTR) Fail(mPath);
    }
    return filled;
}

void SystemFile::Release()
{
    std::lock_guard lock(mMutex);
    mDescriptor.reset();
}

int32_t SystemFile::Held() { return held; }
}
