#include "Draft.h"

#include "engine/coding/Digest.h"
#include "engine/core/LowerCase.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <memory>
#include <sys/file.h>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>

namespace fs = std::filesystem;

namespace
{
/// What follows the content as long as some of it is missing.
struct Notes
{
    static constexpr char MARK[8] = "draft 1";

    char Mark[8] = {};
    int64_t Size = 0;
    char Version[192] = {};
    Draft::Part Parts[Draft::MOST_PARTS];
};

void Check(bool aIsGood, const std::string &aPath)
{
    if (!aIsGood) throw std::system_error(errno, std::generic_category(), aPath);
}

bool IsAt(const struct stat &aFile, const std::string &aPath)
{
    struct stat there;
    return stat(aPath.c_str(), &there) == 0 && there.st_dev == aFile.st_dev && there.st_ino == aFile.st_ino;
}
}

Draft::EState Draft::Open(const std::string &aTarget)
{
    if (mFile < 0)
    {
        mFile = open(mPath.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
        Check(mFile >= 0, mPath);
    }
    if (flock(mFile, LOCK_EX | LOCK_NB) != 0) return EState::BUSY;
    struct stat file;
    Check(fstat(mFile, &file) == 0, mPath);
    if (IsAt(file, mPath))
    {
        mIsOurs = true;
        Read();
        return EState::OPEN;
    }
    const bool isDone = IsAt(file, aTarget);
    Close();
    return isDone ? EState::DONE : EState::BUSY;
}

void Draft::Read()
{
    Notes notes;
    const int64_t size = lseek(mFile, 0, SEEK_END) - int64_t(sizeof notes);
    if (size <= 0 || pread(mFile, &notes, sizeof notes, size) != sizeof notes) return;
    if (std::memcmp(notes.Mark, Notes::MARK, sizeof notes.Mark) != 0 || notes.Size != size) return;
    const auto isSound = [&](const Part &aPart) { return 0 <= aPart.At && aPart.At <= aPart.End && aPart.End <= size; };
    if (!std::ranges::all_of(notes.Parts, isSound)) return;

    mSize = size;
    mVersion.assign(notes.Version, strnlen(notes.Version, sizeof notes.Version));
    mParts.clear();
    std::ranges::copy_if(notes.Parts, std::back_inserter(mParts), &Part::IsMissing);
    if (mParts.empty()) mParts = {{size - 1, size}}; // so that the server is asked whether it is still the same
    mIsNoted = true;
}

int64_t Draft::Received() const
{
    if (mSize == UNKNOWN) return mParts[0].At;
    int64_t received = mSize;
    for (const Part &part : mParts) received -= part.End - part.At;
    return received;
}

void Draft::Begin(int64_t aSize, std::string aVersion)
{
    // Only where there is something: some systems write files at once that were emptied.
    if (lseek(mFile, 0, SEEK_END) != 0) Check(ftruncate(mFile, 0) == 0, mPath);
    ++mEdition;
    mSize = aSize;
    mVersion = aSize == UNKNOWN || aVersion.size() > sizeof Notes::Version ? "" : std::move(aVersion);
    mParts = {{0, aSize}};
    mIsNoted = false;
    // A full disk shows now, and not after an hour. Where there is no such call, it does so later.
    constexpr int64_t LARGE = 1 << 20;
    if (aSize == UNKNOWN || aSize < LARGE) return;
    const bool isReserved = fallocate(mFile, FALLOC_FL_KEEP_SIZE, 0, aSize) == 0;
    Check(isReserved || (errno != ENOSPC && errno != EFBIG && errno != EDQUOT), mPath);
}

size_t Draft::Write(size_t aPart, std::string_view aBytes)
{
    Part &part = mParts[aPart];
    aBytes = aBytes.substr(0, size_t(std::min<int64_t>(part.End - part.At, std::ssize(aBytes))));
    const size_t count = aBytes.size();
    while (!aBytes.empty())
    {
        const ssize_t written = pwrite(mFile, aBytes.data(), aBytes.size(), part.At);
        Check(written > 0, mPath);
        part.At += written;
        aBytes.remove_prefix(size_t(written));
    }
    constexpr int64_t SMALL = 100'000; // bytes, which are as soon here again
    if (mIsNoted || (part.IsMissing() && mSize > SMALL)) Note();
    return count;
}

void Draft::Note()
{
    if (mVersion.empty()) return;
    Notes notes;
    std::memcpy(notes.Mark, Notes::MARK, sizeof notes.Mark);
    notes.Size = mSize;
    mVersion.copy(notes.Version, sizeof notes.Version);
    std::ranges::copy(mParts, notes.Parts);
    Check(pwrite(mFile, &notes, sizeof notes, mSize) == sizeof notes, mPath);
    mIsNoted = true;
}

bool Draft::Divide(size_t aPart)
{
    auto second = std::ranges::find_if_not(mParts, &Part::IsMissing);
    if (second == mParts.end())
    {
        if (mParts.size() == MOST_PARTS) return false;
        second = mParts.emplace(second);
    }
    Part &first = mParts[aPart];
    const int64_t middle = first.At + (first.End - first.At) / 2;
    *second = {middle, first.End};
    first.End = middle;
    Note();
    return true;
}

void Draft::End()
{
    if (mSize == UNKNOWN) mSize = mParts[0].End = mParts[0].At;
}

bool Draft::IsRight(const std::string &aChecksum, std::stop_token aStop) const
{
    if (aChecksum.empty()) return true;
    constexpr size_t PIECE = 1 << 18;
    const auto piece = std::make_unique_for_overwrite<char[]>(PIECE);
    Engine::Digest digest("MD5");
    for (int64_t at = 0; at < mSize;)
    {
        const ssize_t count = pread(mFile, piece.get(), size_t(std::min<int64_t>(PIECE, mSize - at)), at);
        Check(count > 0, mPath);
        if (aStop.stop_requested()) return false;
        digest.Add({piece.get(), size_t(count)});
        at += count;
    }
    return digest.ToText() == Engine::ToLower(aChecksum);
}

void Draft::MoveTo(const std::string &aTarget)
{
    if (mIsNoted) Check(ftruncate(mFile, mSize) == 0, mPath);
    std::error_code error;
    fs::rename(mPath, aTarget, error);
    if (error == std::errc::cross_device_link)
    {
        const std::string copy = aTarget + ".new"; // the place never has half a file
        fs::copy_file(mPath, copy, fs::copy_options::overwrite_existing);
        fs::rename(copy, aTarget);
        fs::remove(mPath);
    }
    else if (error) throw std::system_error(error, aTarget);
    Close();
}

void Draft::Leave()
{
    if (mFile >= 0 && !mIsNoted && mIsOurs) unlink(mPath.c_str());
    Close();
}

void Draft::Close()
{
    if (mFile >= 0) close(mFile);
    mFile = -1;
}
