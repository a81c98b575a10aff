/*
 * Reads the files of a zip archive out of a stream. The constructor reads the list of entries and
 * builds an index by bare name; later reads look an entry up and let the archive fetch its bytes
 * through ReadAt, which all threads share. Damage that the archive finds is told to the stream
 * before it goes on to the caller.
 */
#include "engine/assets/BundleFiles.h"

namespace Engine
{
/// Whoever keeps the file may be able to mend it.
template <class F>
static auto TellingDamage(Stream &aStream, F &&aRead)
{
    try
    {
        return aRead();
    }
    catch (const ZipReader::Damage &)
    {
        aStream.OnDamage();
        throw;
    }
}

// The archive already calls ReadAt while it is being made, so mStream and mMutex must stay
// declared before mArchive.
BundleFiles::BundleFiles(std::shared_ptr<Stream> aStream, std::string_view aOwner)
    : Owner(aOwner), mStream(std::move(aStream)),
      mArchive(TellingDamage(*mStream,
                             [this]
                             {
                                 return ZipReader(uint64_t(mStream->Length()),
                                                  [this](uint64_t aOffset, std::span<uint8_t> aTarget)
                                                  { ReadAt(aOffset, aTarget); });
                             }))
{
    for (const ZipReader::Entry &entry : mArchive.Entries())
    {
        if (entry.Name.ends_with(SETTINGS)) continue;
        // Without a slash rfind gives npos, and npos + 1 is 0: the whole name. The keys are views
        // into the entries' names, and emplace leaves the first of equal names in place.
        mPaths.emplace(std::string_view(entry.Name).substr(entry.Name.rfind('/') + 1), &entry.Name);
    }
}

std::vector<std::string> BundleFiles::Paths() const
{
    std::vector<std::string> paths;
    for (const ZipReader::Entry &entry : mArchive.Entries())
        if (!entry.Name.ends_with(SETTINGS)) paths.push_back(entry.Name);
    return paths;
}

const std::string *BundleFiles::PathOf(std::string_view aName) const
{
    const auto found = mPaths.find(aName);
    return found == mPaths.end() ? nullptr : found->second;
}

AssetFile BundleFiles::Read(const std::string &aPath) const
{
    const ZipReader::Entry *entry = mArchive.Find(aPath), *settings = mArchive.Find(aPath + std::string(SETTINGS));
    if (!entry) throw std::runtime_error("there is no such file");
    return TellingDamage(
        *mStream,
        [&] {
            return AssetFile{aPath, mArchive.Read(*entry), settings ? mArchive.Read(*settings) : Bytes()};
        });
}

void BundleFiles::Read(const std::string &aPath, std::span<uint8_t> aTarget) const
{
    const ZipReader::Entry *entry = mArchive.Find(aPath);
    if (!entry || entry->Size != aTarget.size()) throw std::runtime_error("there is no such file of that size");
    TellingDamage(*mStream, [&] { mArchive.Read(*entry, aTarget); });
}

void BundleFiles::ReadAt(uint64_t aOffset, std::span<uint8_t> aTarget)
{
    // Seek and Read share the stream's one position, so both belong under the same lock.
    std::lock_guard lock(mMutex);
    mStream->Seek(int64_t(aOffset), Stream::EOrigin::BEGIN);
    if (mStream->Read(aTarget, 0, int32_t(aTarget.size())) != int32_t(aTarget.size()))
        throw std::runtime_error("it is cut off");
}
}
