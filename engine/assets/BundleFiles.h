#pragma once

#include "engine/assets/AssetKind.h"
#include "engine/assets/Stream.h"
#include "engine/coding/ZipReader.h"

#include <mutex>

namespace Engine
{
/// What a bundle holds, for any thread to read. Throws if the bundle is damaged, or is none.
class BundleFiles
{
public:
    explicit BundleFiles(std::shared_ptr<Stream> aStream, std::string_view aOwner = {});

    std::vector<std::string> Paths() const;
    /// The path that belongs to a file's name, or none. Of several, the first.
    const std::string *PathOf(std::string_view aName) const;
    bool Has(std::string_view aPath) const { return mArchive.Find(aPath); }
    AssetFile Read(const std::string &aPath) const;
    /// Into a place of just the file's size.
    void Read(const std::string &aPath, std::span<uint8_t> aTarget) const;

    /// As `AssetBundle` has it.
    const std::string_view Owner;
    static constexpr std::string_view SETTINGS = ".settings";

private:
    void ReadAt(uint64_t aOffset, std::span<uint8_t> aTarget);

    const std::shared_ptr<Stream> mStream;
    std::mutex mMutex; // one reads at a time; they decode side by side
    const ZipReader mArchive;
    std::unordered_map<std::string_view, const std::string *> mPaths; // by name
};
}
