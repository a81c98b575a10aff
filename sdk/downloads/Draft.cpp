#include "Draft.h"

#include "engine/coding/Digest.h"
#include "engine/core/LowerCase.h"

#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <memory>
#include <sys/file.h>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace
{
constexpr const char *ENDING = ".download"; // of all drafts' names, and so of no file that is whole

/// What follows the content as long as some of it is missing.
struct Notes
{
    static constexpr char MARK[8] = "draft 1";

    char Mark[8] = {};
    int64_t Size = 0;
    char Version[192] = {};
    struct Span
    {
        int64_t At, End;
    } Parts[Draft::MOST_PARTS] = {};
};

/// Bytes that all drafts together wait for, by the number of their disk.
std::atomic<int64_t> awaited[64];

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

Draft::Draft(const std::string &aPath) : mPath(aPath + ENDING) {}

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
        mDisk = file.st_dev % std::size(awaited);
        futimens(mFile, nullptr); // somebody still wants it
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
    const auto isSound = [&](const auto &aPart) { return 0 <= aPart.At && aPart.At <= aPart.End && aPart.End <= size; };
    if (!std::ranges::all_of(notes.Parts, isSound)) return;

    mSize = size;
    mVersion.assign(notes.Version, strnlen(notes.Version, sizeof notes.Version));
    mParts.clear();
    for (const auto &[at, end] : notes.Parts)
        if (at < end) mParts.push_back({at, end});
    if (mParts.empty()) mParts = {{size - 1, size}}; // so that the server is asked whether it is still the same
    mIsNoted = true;
    AwaitRest();
}

void Draft::Await(int64_t aBytes) { awaited[mDisk] += aBytes - std::exchange(mAwaited, aBytes); }

/// A full disk shows now, and not after an hour. Nothing is reserved: after a kill, nobody would give it back.
void Draft::AwaitRest()
{
    constexpr int64_t LARGE = 1 << 20; // a smaller file may fit although a larger one won't
    Await(mSize == UNKNOWN ? 0 : mSize - Received());
    if (mAwaited >= LARGE) CheckRoom(awaited[mDisk]);
}

/// Beside what the game needs to save, for it goes on.
void Draft::CheckRoom(int64_t aBytes) const
{
    constexpr int64_t SPARE = 4 << 20;
    std::error_code error;
    const fs::space_info disk = fs::space(mPath, error);
    const bool isFull = !error && disk.capacity > 0 && std::cmp_greater(aBytes + SPARE, disk.available);
    if (isFull) throw std::system_error(ENOSPC, std::generic_category(), mPath);
}

int64_t Draft::Received() const
{
    if (mSize == UNKNOWN) return mParts[0].At;
    int64_t received = mSize;
    for (const Part &part : mParts) received -= part.End - part.At;
    return received;
}

std::optional<size_t> Draft::NextPart() const
{
    if (mIsWhole && Connections() > 0) return std::nullopt;
    const auto isFree = [](const Part &aOne) { return aOne.IsMissing() && !aOne.IsLoading; };
    const auto next = std::ranges::find_if(mParts, isFree);
    return next == mParts.end() ? std::nullopt : std::optional(size_t(next - mParts.begin()));
}

void Draft::Begin(int64_t aSize, std::string aVersion)
{
    // Only where there is something: some systems write files at once that were emptied.
    if (lseek(mFile, 0, SEEK_END) != 0) Check(ftruncate(mFile, 0) == 0, mPath);
    if (Received() > 0 && std::exchange(mHasBegunAnew, true)) KeepWhole(); // its host gives no parts, whatever it says
    mSize = aSize;
    mVersion = aSize == UNKNOWN || aVersion.size() > sizeof Notes::Version ? "" : std::move(aVersion);
    mParts = {{0, aSize}};
    mIsNoted = false;
    AwaitRest();
}

size_t Draft::Write(size_t aPart, std::string_view aBytes)
{
    Part &part = mParts[aPart];
    aBytes = aBytes.substr(0, size_t(std::min<int64_t>(part.End - part.At, std::ssize(aBytes))));
    const size_t count = aBytes.size();
    CheckRoom(std::ssize(aBytes));
    while (!aBytes.empty())
    {
        const ssize_t written = pwrite(mFile, aBytes.data(), aBytes.size(), part.At);
        Check(written > 0, mPath);
        part.At += written;
        if (mSize != UNKNOWN) Await(mAwaited - written);
        aBytes.remove_prefix(size_t(written));
    }
    constexpr int64_t SMALL = 100'000; // bytes, which are as soon here again
    if (mIsNoted || (part.IsMissing() && mSize > SMALL)) Note();
    return count;
}

void Draft::Note()
{
    if (mVersion.empty()) return; // it can't go on
    Notes notes;
    std::memcpy(notes.Mark, Notes::MARK, sizeof notes.Mark);
    notes.Size = mSize;
    mVersion.copy(notes.Version, sizeof notes.Version);
    std::ranges::transform(mParts, notes.Parts, [](const Part &aOne) { return Notes::Span{aOne.At, aOne.End}; });
    Check(pwrite(mFile, &notes, sizeof notes, mSize) == sizeof notes, mPath);
    mIsNoted = true;
}

/// It has its place in the notes.
static bool IsOver(const Draft::Part &aPart) { return !aPart.IsMissing() && !aPart.IsLoading; }

bool Draft::IsDivisible() const
{
    return !mIsWhole && !mVersion.empty() && (mParts.size() < MOST_PARTS || std::ranges::any_of(mParts, IsOver));
}

std::optional<size_t> Draft::Divide(int64_t aAt)
{
    const auto hasIt = [=](const Part &aOne) { return aOne.At <= aAt && aAt < aOne.End; };
    if (!IsDivisible() || std::ranges::none_of(mParts, hasIt)) return std::nullopt;
    auto second = std::ranges::find_if(mParts, IsOver);
    if (second == mParts.end()) second = mParts.emplace(second);
    Part &first = *std::ranges::find_if(mParts, hasIt);
    *second = {aAt, std::exchange(first.End, aAt)};
    Note();
    return second - mParts.begin();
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

void Draft::RemoveOld(const std::string &aFolder, uint32_t aDays)
{
    const auto last = fs::file_time_type::clock::now() - std::chrono::days(aDays);
    std::error_code ignored;
    std::vector<fs::path> old;
    for (fs::recursive_directory_iterator at(aFolder, ignored), end; at != end; at.increment(ignored))
        if (at->path().extension() == ENDING && at->last_write_time(ignored) < last) old.push_back(at->path());
    for (fs::path path : old)
    {
        const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
        const bool isLeft = flock(file, LOCK_EX | LOCK_NB) == 0;
        while (isLeft && path != aFolder && fs::remove(path, ignored)) path = path.parent_path(); // and empty folders
        close(file);
    }
}

void Draft::Close()
{
    if (mFile >= 0) close(mFile);
    mFile = -1;
    Await(0);
}
