/*
 * Reads and writes files through POSIX descriptors and turns failures into exceptions that carry
 * the path and `errno`. A write fills a draft beside the target, flushes it and renames it over
 * the target. The draft's name holds the process number and a running count, by which later runs
 * recognize what a killed program left. `Write` has such leftovers removed before it begins its
 * own draft, once per folder and run.
 */
#include "engine/core/Files.h"

#include <atomic>
#include <cerrno>
#include <charconv>
#include <csignal>
#include <fcntl.h>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>
#include <unordered_set>

namespace Engine
{
namespace
{
// Owns an open file and closes it when the scope ends, by an exception too. Not copyable, or the
// same number would be closed twice.
class Descriptor
{
public:
    Descriptor(const std::filesystem::path &aPath, int aFlags, const char *aAttempt)
        : mPath(aPath), mNumber(open(aPath.c_str(), aFlags | O_CLOEXEC, 0666))
    {
        // Throwing here skips the destructor, so -1 is never closed.
        if (mNumber < 0) Fail(aAttempt);
    }
    ~Descriptor() { close(mNumber); }
    Descriptor(const Descriptor &) = delete;

    operator int() const { return mNumber; }
    [[noreturn]] void Fail(const char *aAttempt) const
    {
        // Takes `errno` as it stands, so call it right after what failed.
        throw std::filesystem::filesystem_error(aAttempt, mPath, {errno, std::generic_category()});
    }

private:
    std::filesystem::path mPath;
    int mNumber;
};

constexpr std::string_view DRAFT = ".new";
std::atomic<int> drafts = 0; // how many this run of the program has begun

/// "ship.ogg.4711-3.new" is what program 4711 writes for "ship.ogg". If it was killed, nobody else removes it.
bool IsLeftBehind(std::string_view aName)
{
    if (!aName.ends_with(DRAFT)) return false;
    aName.remove_suffix(DRAFT.size());
    // "ship.ogg.4711-3" becomes "4711-3". Without a dot, `npos` + 1 is 0 and nothing is cut.
    aName.remove_prefix(aName.rfind('.') + 1);
    int program = 0, number = 0;
    const char *end = aName.data() + aName.size(), *rest = std::from_chars(aName.data(), end, program).ptr;
    const bool isDraft =
        program > 0 && rest != end && *rest == '-' && std::from_chars(rest + 1, end, number).ptr == end && number > 0;
    // With two drafts begun, our number 5 must come from an earlier run, while 2 may still be in
    // use.
    if (isDraft && program == getpid()) return number > drafts; // in a container, each run may be the same program
    // Signal 0 only asks whether the process exists. Other errors, such as a lack of permission,
    // mean that it does, and its draft stays.
    return isDraft && kill(program, 0) != 0 && errno == ESRCH;
}

template <class Content>
Content ReadAll(const std::filesystem::path &aPath)
{
    Descriptor file(aPath, O_RDONLY, "can't open");
    struct stat status;
    if (fstat(file, &status) != 0) file.Fail("can't read");
    // For 10 bytes there is room for 11: the first read gives 10, the second finds the end without
    // growing the buffer.
    Content content(size_t(status.st_size) + 1, 0); // one more than there should be, to meet the end
    size_t filled = 0;
    for (;;)
    {
        if (filled == content.size()) content.resize(filled + 4096); // the file has grown, or is one without a size
        const ssize_t count = read(file, content.data() + filled, content.size() - filled);
        if (count < 0) file.Fail("can't read");
        if (count == 0) break;
        filled += size_t(count);
    }
    content.resize(filled);
    return content;
}
}

Bytes Files::Read(const std::filesystem::path &aPath) { return ReadAll<Bytes>(aPath); }

std::string Files::ReadText(const std::filesystem::path &aPath) { return ReadAll<std::string>(aPath); }

void Files::Read(const std::filesystem::path &aPath, const Pieces &aTake)
{
    const Descriptor file(aPath, O_RDONLY, "can't open");
    std::vector<char> piece(1 << 18);
    // -1 counts as true here, so errors get into the loop and are thrown there; only 0, the end,
    // leaves it.
    while (const ssize_t count = read(file, piece.data(), piece.size()))
    {
        if (count < 0) file.Fail("can't read");
        // The next read overwrites the buffer, so the taker must copy what it wants to keep.
        aTake({piece.data(), size_t(count)});
    }
}

void Files::Read(const std::filesystem::path &aPath, uint64_t aOffset, std::span<uint8_t> aTarget)
{
    const Descriptor file(aPath, O_RDONLY, "can't open");
    while (!aTarget.empty())
    {
        const ssize_t count = pread(file, aTarget.data(), aTarget.size(), off_t(aOffset));
        // The file ended before the target was full. `pread` sets no error for that, so one is
        // given for `Fail` to report.
        if (count == 0) errno = ENODATA;
        if (count <= 0) file.Fail("can't read");
        aOffset += uint64_t(count);
        aTarget = aTarget.subspan(size_t(count));
    }
}

void Files::Write(const std::filesystem::path &aPath, std::string_view aContent)
{
    Write(aPath, [aContent](const Pieces &aWrite) { aWrite(aContent); });
}

void Files::Write(const std::filesystem::path &aPath, const std::function<void(const Pieces &)> &aFill)
{
    const std::filesystem::path folder = aPath.has_parent_path() ? aPath.parent_path() : ".";
    std::filesystem::create_directories(folder);
    RemoveDrafts(folder);
    // Each its own: others may be writing the same file.
    const std::string number = std::to_string(getpid()) + "-" + std::to_string(++drafts);
    // In the target's own folder, as a rename can't cross file systems.
    const std::filesystem::path draft = aPath.string() + "." + number + std::string(DRAFT);
    try
    {
        const Descriptor file(draft, O_WRONLY | O_CREAT | O_TRUNC, "can't write");
        aFill(
            [&file](std::string_view aPiece)
            {
                while (!aPiece.empty())
                {
                    // May take less than it was given; the rest goes in the next round.
                    const ssize_t count = write(file, aPiece.data(), aPiece.size());
                    if (count < 0) file.Fail("can't write");
                    aPiece.remove_prefix(size_t(count));
                }
            });
        // Before the rename, or a loss of power could leave the new name with content that never
        // reached the disk.
        if (fsync(file) != 0) file.Fail("can't write");
        std::filesystem::rename(draft, aPath);
    }
    catch (...)
    {
        std::error_code ignored;
        // A failure to remove must not replace the exception that is on its way.
        std::filesystem::remove(draft, ignored);
        throw;
    }
}

void Files::RemoveDrafts(const std::filesystem::path &aFolder)
{
    static std::mutex mutex;
    static auto &done = *new std::unordered_set<std::string>; // never ends: some write until the program has
    const std::lock_guard lock(mutex);
    // Goes by the path as written: "a" and "./a" are cleaned separately, which costs only a second
    // look.
    if (!done.insert(aFolder).second) return;
    std::error_code ignored; // the next run tries again
    // After an error the iterator equals `end`, so the loop stops quietly.
    for (std::filesystem::directory_iterator file(aFolder, ignored), end; file != end; file.increment(ignored))
        if (IsLeftBehind(file->path().filename().native())) std::filesystem::remove(file->path(), ignored);
}

void Files::Keep(const std::filesystem::path &aFolder)
{
    const Descriptor folder(aFolder, O_RDONLY | O_DIRECTORY, "can't open");
    // Covers the whole file system of the folder, renames included, not just the files in it.
    if (syncfs(folder) != 0) folder.Fail("can't write");
}
}
