#pragma once

#include "native/files/Content.h"

#include <string>
#include <unordered_map>

namespace Native
{
/// A zip archive whose entries are read in place, by any number of threads through one system handle. Stored entries
/// cost nothing to open; deflated ones are unpacked then. Damage throws `Failure`, a missing entry `std::system_error`.
class Archive
{
public:
    explicit Archive(const std::filesystem::path &aPath);

    Content Open(const std::string &aName) const;
    /// Gives the system's handle back until the next read.
    void Release() const { mFile->Release(); }

private:
    struct Entry
    {
        uint16_t Method = 0;
        uint32_t Checksum = 0, PackedSize = 0, Size = 0, Begin = 0;
    };
    std::vector<uint8_t> ReadDirectory() const;
    std::vector<uint8_t> Read(int64_t aOffset, size_t aCount) const;
    std::vector<uint8_t> Unpack(const std::string &aName, const Entry &aEntry, int64_t aBegin) const;
    [[noreturn]] void Fail(const std::string &aReason) const;

    std::shared_ptr<SystemFile> mFile;
    std::unordered_map<std::string, Entry> mEntries;
};
}
