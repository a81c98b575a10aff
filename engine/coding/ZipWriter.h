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
    /// Deflated where that makes it clearly smaller.
    void Add(const std::string &aName, std::span<const uint8_t> aContent);
    /// Nothing can be added after it. Throws if the archive got larger than 4 GB.
    std::vector<uint8_t> Finish();

private:
    std::vector<uint8_t> mBytes, mDirectory;
    uint16_t mCount = 0;
};
}
