#include "Draft.h"

#include "engine/coding/Digest.h"
#include "engine/core/LowerCase.h"

#include <cerrno>
#include <chrono>
#include <mutex>
#include <set>
#include <system_error>
#include <utility>
#include <vector>

namespace fs = std::filesystem;
using Clock = fs::file_time_type::clock;

namespace
{
constexpr const char *ENDING = ".download"; // of all drafts' names, and so of no file that is whole
constexpr const char *VERSION = ".version"; // of what lies beside a draft, and goes before it

std::mutex mutex;
std::set<fs::path> busy; // drafts that somebody is loading
}

Draft::Draft(const std::string &aPath)
    : mPath(fs::absolute(aPath + ENDING).lexically_normal()), mVersionPath(mPath.string() + VERSION)
{
}

Draft::~Draft()
{
    if (!mFile.is_open()) return;
    const std::lock_guard lock(mutex);
    std::error_code ignored;
    if (mVersion.empty()) fs::remove(mPath, ignored);
    busy.erase(mPath);
}

bool Draft::Open()
{
    const std::lock_guard lock(mutex);
    if (busy.contains(mPath)) return false;
    mFile.open(mPath, std::ios::binary | std::ios::app);
    if (!mFile) throw std::system_error(errno, std::generic_category(), mPath);
    busy.insert(mPath);
    fs::last_write_time(mPath, Clock::now()); // somebody still wants it
    std::getline(std::ifstream(mVersionPath), mVersion);
    // The last byte comes again: of a file that is whole, a server has no further ones to give.
    if (!mVersion.empty()) Cut(std::max<int64_t>(int64_t(fs::file_size(mPath)) - 1, 0));
    return true;
}

void Draft::Cut(int64_t aSize)
{
    // Only where there is more: some systems write files at once that were emptied.
    if (std::cmp_greater(fs::file_size(mPath), aSize)) fs::resize_file(mPath, uintmax_t(aSize));
    mSize = aSize;
}

void Draft::Begin(const std::string &aVersion)
{
    Forget(); // first, or a kill could leave the old file with the new version
    Cut(0);
    mVersion = aVersion;
    if (!mVersion.empty()) std::ofstream(mVersionPath) << mVersion;
}

void Draft::CheckRoom(int64_t aBytes)
{
    constexpr int64_t SPARE = 4 << 20; // which the game needs to save, for it goes on
    const std::lock_guard lock(mutex); // or all drafts would go where the end of one is enough
    const fs::space_info disk = fs::space(mPath);
    if (disk.capacity == 0 || std::cmp_less_equal(aBytes + SPARE, disk.available)) return;
    Begin({});
    throw std::system_error(ENOSPC, std::generic_category(), mPath);
}

void Draft::Add(std::string_view aBytes)
{
    CheckRoom(std::ssize(aBytes));
    mFile.write(aBytes.data(), std::ssize(aBytes)).flush();
    if (!mFile) throw std::system_error(errno, std::generic_category(), mPath);
    mSize += std::ssize(aBytes);
}

void Draft::Forget()
{
    if (!mVersion.empty()) fs::remove(mVersionPath);
    mVersion.clear();
}

bool Draft::IsRight(const std::string &aChecksum) const
{
    if (aChecksum.empty()) return true;
    Engine::Digest digest("MD5");
    std::ifstream file(mPath, std::ios::binary);
    std::string piece(1 << 18, 0);
    while (file)
    {
        file.read(piece.data(), std::ssize(piece));
        digest.Add({piece.data(), size_t(file.gcount())});
    }
    return digest.ToText() == Engine::ToLower(aChecksum);
}

void Draft::MoveTo(const fs::path &aTarget)
{
    Forget();
    std::error_code error;
    if (fs::is_directory(aTarget, error)) fs::remove(aTarget, error); // an empty one, for a file that never came
    fs::rename(mPath, aTarget, error);
    if (!error) return;
    if (error != std::errc::cross_device_link) throw std::system_error(error, aTarget);
    const fs::path copy = aTarget.string() + ".new"; // the place never has half a file
    fs::copy_file(mPath, copy, fs::copy_options::overwrite_existing);
    fs::rename(copy, aTarget);
}

void Draft::RemoveOld(const std::string &aFolder, uint32_t aDays)
{
    const auto last = Clock::now() - std::chrono::days(aDays);
    const fs::path folder = fs::absolute(aFolder).lexically_normal();
    const std::lock_guard lock(mutex);
    std::error_code ignored;
    std::vector<fs::path> old;
    for (fs::recursive_directory_iterator at(folder, ignored), end; at != end; at.increment(ignored))
        if (at->path().extension() == ENDING && at->last_write_time(ignored) < last && !busy.contains(at->path()))
            old.push_back(at->path());
    for (fs::path path : old)
    {
        fs::remove(path.string() + VERSION, ignored);
        while (path != folder && fs::remove(path, ignored)) path = path.parent_path(); // and empty folders
    }
}
