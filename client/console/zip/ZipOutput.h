#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <zip.h>

/// A zip archive to be written to a file. What fails throws.
class ZipOutput
{
public:
    /// The level is 0 to 9, from the quickest to the smallest. Without a password anybody can read it.
    ZipOutput(const std::string &aFile, const std::string &aPassword, int32_t aLevel);

    // By their names in the archive; one that is there already is replaced.
    void AddFolder(const std::string &aName);
    void AddFile(const std::string &aName, const std::string &aFile);
    /// Packs what was added. Until all of that is there, the file is the old one.
    void Finish();

    const std::string &Path() const { return mPath; }
    /// For whoever fills the archive: whether all that belongs in it is there.
    bool IsComplete = true;

private:
    [[noreturn]] void Fail(int aReason) const;
    /// Throws if there is no such entry, for it couldn't be added.
    uint64_t Added(int64_t aEntry) const;

    std::string mPath, mPassword;
    int32_t mLevel;
    std::unique_ptr<zip_t, decltype(&zip_discard)> mArchive{nullptr, zip_discard};
};
