#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace Engine
{
/// Makes a zip archive in memory: the same bytes for the same entries in the same order.
class ZipWriter
{
public:
    /// Deflated where that makes it clearly smaller. Throws if the archive would get larger than 2 GB.
    void Add(const std::string &aName, std::span<const uint8_t> aContent);
    /// Of several forms of the same content, the one that gets smallest.
    void AddSmallest(const std::string &aName, std::span<const std::vector<uint8_t>> aForms);
    /// As it is, to be read in place.
    void AddStored(const std::string &aName, std::span<const uint8_t> aContent) { Add(aName, aContent, {}); }
    /// Nothing can be added after it.
    std::vector<uint8_t> Finish();

private:
    /// Stored if it isn't packed.
    void Add(const std::string &aName, std::span<const uint8_t> aContent, const std::vector<uint8_t> &aPacked);

    std::vector<uint8_t> mBytes, mDirectory;
    uint16_t mCount = 0;
};
}
