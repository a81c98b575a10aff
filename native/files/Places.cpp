/*
 * Turns paths into `Content` from the file system, the package's folder or the asset pack. For the
 * latter two, `Below` first completes the path and checks it against the root. The mutex guards
 * the package, the archive and the archive's root; lookups copy what they need under it and open
 * files after letting it go.
 */
#include "native/files/Places.h"

#include "native/Failure.h"
#include "native/files/Archive.h"

#include <algorithm>
#include <cerrno>

namespace Native
{
namespace
{
std::mutex mutex;
std::filesystem::path package;
std::shared_ptr<const Archive> pack;
std::string packRoot;

/// A path below the root, be it relative to it or complete.
std::filesystem::path Below(const std::filesystem::path &aRoot, const std::string &aPath)
{
    const auto root = (aRoot / "").lexically_normal(), path = (root / aPath).lexically_normal();
    // The root ends in a slash, so "/data/app2" doesn't count as below "/data/app". With that
    // root, "x/../y" gives "/data/app/y", while "../y" gives "/data/y" and throws.
    if (std::ranges::mismatch(root.native(), path.native()).in1 != root.native().end())
        throw Failure(EACCES, "the path \"" + aPath + "\" leads out of " + root.string());
    return path;
}
}

void Places::SetPackage(const std::filesystem::path &aFolder)
{
    auto folder = std::filesystem::absolute(aFolder);
    std::lock_guard lock(mutex);
    package = std::move(folder);
}

void Places::SetAssetPack(const std::filesystem::path &aArchive, const std::string &aRoot)
{
    // Reading comes before the lock, so a failure leaves both variables alone and other threads
    // needn't wait for it.
    auto archive = std::make_shared<const Archive>(aArchive);
    std::lock_guard lock(mutex);
    pack = std::move(archive);
    packRoot = aRoot;
}

void Places::Release()
{
    std::lock_guard lock(mutex);
    if (pack) pack->Release();
}

Content Places::InFileSystem(const std::filesystem::path &aPath)
{
    auto file = std::make_shared<SystemFile>(aPath);
    // Must come before the move below, which leaves `file` empty.
    const int64_t size = file->Size();
    return {std::move(file), 0, size};
}

Content Places::InPackage(const std::string &aPath)
{
    if (const auto file = PackageFile(aPath)) return InFileSystem(*file);
    throw Failure(ENOENT, "there is no package to find \"" + aPath + "\" in");
}

std::optional<std::filesystem::path> Places::PackageFile(const std::string &aPath)
{
    std::unique_lock lock(mutex);
    const std::filesystem::path folder = package;
    lock.unlock();
    if (folder.empty()) return std::nullopt;
    return Below(folder, aPath);
}

Content Places::InAssetPack(const std::string &aPath)
{
    std::unique_lock lock(mutex);
    const std::string root = packRoot;
    const bool isThere = pack != nullptr;
    // `InPackage` locks the same mutex, which a thread can't take twice.
    lock.unlock();
    return isThere ? InAssetPack(root, aPath) : InPackage(aPath);
}

Content Places::InAssetPack(const std::string &aRoot, const std::string &aPath)
{
    std::unique_lock lock(mutex);
    const auto archive = pack;
    lock.unlock();
    if (!archive) throw Failure(ENOENT, "there is no asset pack to find \"" + aPath + "\" in");
    // `Below` needs a slash in front, names in a zip have none: root "assets" and path "a/b.db"
    // give "/assets/a/b.db", then "assets/a/b.db".
    return archive->Open(Below("/" + aRoot, aPath).string().substr(1));
}
}
