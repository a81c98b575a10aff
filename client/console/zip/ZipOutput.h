#pragma once

#include "client/console/zip/ZipEntry.h"

#include <fstream>
#include <span>
#include <vector>

/// A zip archive that is being written to a file, entry by entry. What fails throws.
class ZipOutput
{
public:
    /// The level is 0 to 9, from the quickest to the smallest. Without a password anybody can read it.
    ZipOutput(const std::string &aFile, const std::string &aPassword, int32_t aLevel);

    void Add(const ZipEntry &aEntry, std::span<const uint8_t> aContent = {});
    /// Before it, the file is no archive yet.
    void Finish();

    const std::string &Path() const { return mPath; }
    /// For who fills it: all that belongs in it is there.
    bool IsComplete = true;

private:
    void Write(const void *aBytes, size_t aCount);

    std::string mPath, mPassword;
    int32_t mLevel;
    std::ofstream mFile;
    uint64_t mWritten = 0;
    std::vector<uint8_t> mDirectory;
    uint16_t mCount = 0;
};
