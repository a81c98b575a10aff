#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <stdexcept>
#include <string>
#include <unordered_map>
#include <vector>

namespace Engine
{
/// A zip archive read in place, through whatever gives its bytes: its entries one by one, in any order, by as many
/// threads as that allows.
class ZipReader
{
public:
    /// Thrown where the bytes can't be those of an archive that was whole: what is wrong, and where.
    class Damage : public std::runtime_error
    {
        using std::runtime_error::runtime_error;
    };

    /// Fills the whole target with the bytes from an offset on, or throws.
    using Source = std::function<void(uint64_t aOffset, std::span<uint8_t> aTarget)>;
    ZipReader(uint64_t aSize, Source aSource);
    ZipReader(const ZipReader &) = delete;

    struct Entry
    {
        std::string Name;
        bool IsDeflated = false;
        bool HasAdler = false; // its checksum is an Adler-32, not a CRC
        uint32_t Checksum = 0, PackedSize = 0, Size = 0;
        uint64_t Record = 0; // what stands before the packed bytes
    };
    /// In the archive's order.
    const std::vector<Entry> &Entries() const { return mEntries; }
    /// None if there is no such entry.
    const Entry *Find(std::string_view aName) const;

    std::vector<uint8_t> Read(const Entry &aEntry) const;
    /// Into a place of just the entry's size.
    void Read(const Entry &aEntry, std::span<uint8_t> aTarget) const;

    /// Where the entry's packed bytes begin.
    uint64_t BeginOf(const Entry &aEntry) const;

private:
    void Read(uint64_t aOffset, std::span<uint8_t> aTarget) const;
    std::vector<uint8_t> ReadDirectory() const;

    uint64_t mSize;
    Source mSource;
    std::vector<Entry> mEntries;
    std::unordered_map<std::string_view, size_t> mPlaces;
};
}
