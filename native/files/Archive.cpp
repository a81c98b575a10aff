/*
 * Finds entries in a zip archive and gives them as `Content`. The constructor lets the zip reader
 * read through a shared `SystemFile`. `Open` then unpacks a deflated entry into memory, or points
 * a stored one at its stretch of that same file, which it keeps alive even after the archive is
 * gone.
 */
#include "native/files/Archive.h"

#include "native/Failure.h"

#include <cerrno>

namespace Native
{
namespace
{
/// Runs a step of reading. What is wrong with the archive gets its name.
template <class F>
auto Reading(const SystemFile &aFile, F &&aStep)
{
    try
    {
        return aStep();
    }
    catch (const std::system_error &)
    {
        // `std::system_error` is a `std::runtime_error` too, so it must be caught first to keep
        // its own number.
        throw;
    }
    catch (const std::runtime_error &error)
    {
        throw Failure(EBADMSG, "can't read the archive " + aFile.Path().string() + ": " + error.what());
    }
}
}

Archive::Archive(const std::filesystem::path &aPath) : mFile(std::make_shared<SystemFile>(aPath))
{
    const auto read = [file = mFile](uint64_t aOffset, std::span<uint8_t> aTarget)
    {
        if (file->ReadAt(int64_t(aOffset), aTarget.data(), aTarget.size()) != aTarget.size())
            throw std::runtime_error("it is cut off");
    };
    Reading(*mFile, [&] { mEntries.emplace(uint64_t(mFile->Size()), read); });
}

Content Archive::Open(const std::string &aName) const
{
    const Engine::ZipReader::Entry *entry = mEntries->Find(aName);
    if (!entry) throw std::system_error(ENOENT, std::generic_category(), aName);
    return Reading(*mFile,
                   [&]() -> Content
                   {
                       if (entry->IsDeflated) return Content(mEntries->Read(*entry));
                       return {mFile, int64_t(mEntries->BeginOf(*entry)), entry->Size};
                   });
}
}
