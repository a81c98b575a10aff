#include "engine/web/OwnFile.h"

#include "engine/coding/PackedFile.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/ZipFile.h"
#include "engine/web/Curl.h"

#include <algorithm>
#include <mutex>

namespace fs = std::filesystem;

namespace Engine
{
namespace
{
/// Where a path really leads. Throws unless it is a file of the app's own: others may have chosen the address, and what
/// is no plain file may never end.
fs::path PlaceOf(const fs::path &aPath)
{
    const fs::path file = fs::canonical(aPath);
    const auto hasIt = [&](const fs::path *aPlace) { return Folders::IsIn(file, *aPlace); };
    const fs::path *places[] = {&Folders::Pack, &Folders::Persistent, &Folders::Package, &Folders::App};
    if (std::ranges::none_of(places, hasIt) || !fs::is_regular_file(file))
        throw std::runtime_error(aPath.string() + " is no file of the app");
    return file;
}

void CheckSize(uintmax_t aSize, int64_t aMost)
{
    if (aSize > uintmax_t(aMost))
        throw std::runtime_error("the file has more than " + std::to_string(aMost) + " bytes");
}

Bytes ReadPlain(const fs::path &aPath, int64_t aMostBytes)
{
    const fs::path file = PlaceOf(aPath);
    CheckSize(fs::file_size(file), aMostBytes);
    return Files::Read(file);
}

/// The latest one stays known: its list of files may be long, and a game asks for one after the other.
std::shared_ptr<const ZipFile> ArchiveAt(const fs::path &aPath)
{
    struct Latest
    {
        std::mutex Mutex;
        std::tuple<fs::path, fs::file_time_type, uintmax_t> Version;
        std::shared_ptr<const ZipFile> Archive;
    };
    static auto &latest = *new Latest; // stays, for other threads may still read when the program ends
    const std::tuple version{aPath, last_write_time(aPath), file_size(aPath)};
    const std::lock_guard lock(latest.Mutex);
    if (version != latest.Version)
    {
        latest.Archive = std::make_shared<ZipFile>(aPath);
        latest.Version = version;
    }
    return latest.Archive;
}

Bytes ReadPacked(const PackedFile &aFile, int64_t aMostBytes)
{
    const std::shared_ptr<const ZipFile> archive = ArchiveAt(PlaceOf(aFile.Archive));
    const ZipReader::Entry *entry = archive->Find(aFile.Name);
    if (!entry) throw std::runtime_error("the archive has no such file");
    CheckSize(entry->Size, aMostBytes);
    return archive->Read(*entry);
}
}

std::optional<Bytes> OwnFile::Read(const std::string &aAddress, int64_t aMostBytes)
{
    constexpr std::string_view PLAIN = "file://";
    if (const auto packed = PackedFile::At(aAddress)) return ReadPacked(*packed, aMostBytes);
    if (aAddress.starts_with(PLAIN))
    {
        const std::unique_ptr<char, void (*)(void *)> path(
            curl_easy_unescape(nullptr, aAddress.c_str() + PLAIN.size(), 0, nullptr), curl_free);
        return ReadPlain(path.get(), aMostBytes);
    }
    if (aAddress.find("://") == aAddress.npos) return ReadPlain(aAddress, aMostBytes);
    return std::nullopt;
}
}
