/*
 * Builds a zip archive in two growing buffers: one takes each entry's local record, name and
 * bytes, the other its record in the list for the end. Add and AddSmallest pack first and hand the
 * outcome to the private Add, where an empty one means that the content is stored. Finish puts the
 * list behind the entries and closes with the end record.
 */
#include "engine/coding/ZipWriter.h"

#include "engine/coding/ZipRecords.h"

#include <libdeflate.h>
#include <limits>
#include <memory>
#include <stdexcept>

namespace Engine
{
namespace
{
void Append(std::vector<uint8_t> &aTo, const void *aBytes, size_t aCount)
{
    const auto *bytes = static_cast<const uint8_t *>(aBytes);
    aTo.insert(aTo.end(), bytes, bytes + aCount);
}

/// Empty if that would hardly make it smaller.
std::vector<uint8_t> Deflated(std::span<const uint8_t> aContent)
{
    constexpr int32_t LEVEL = 9; // the best takes three times as long, for hardly less
    if (aContent.empty()) return {};
    // A compressor can't serve two threads at once, so each thread keeps its own.
    thread_local const std::unique_ptr<libdeflate_compressor, void (*)(libdeflate_compressor *)> packer(
        libdeflate_alloc_compressor(LEVEL), libdeflate_free_compressor);
    if (!packer) throw std::bad_alloc();
    // The room is the limit: libdeflate gives 0 if its output doesn't fit, and the result is then
    // empty. Of 1600 bytes, 1600 - 100 - 1 = 1499 may be used.
    std::vector<uint8_t> packed(aContent.size() - aContent.size() / 16 - 1);
    packed.resize(
        libdeflate_deflate_compress(packer.get(), aContent.data(), aContent.size(), packed.data(), packed.size()));
    return packed;
}
}

void ZipWriter::Add(const std::string &aName, std::span<const uint8_t> aContent)
{
    Add(aName, aContent, Deflated(aContent));
}

void ZipWriter::AddSmallest(const std::string &aName, std::span<const std::vector<uint8_t>> aForms)
{
    std::vector<std::vector<uint8_t>> packed;
    for (const std::vector<uint8_t> &form : aForms) packed.push_back(Deflated(form));
    // Forms that aren't worth packing count at full size. On a tie the earlier one stays; there
    // must be at least one.
    const auto size = [&](size_t aForm) { return packed[aForm].empty() ? aForms[aForm].size() : packed[aForm].size(); };
    size_t smallest = 0;
    for (size_t i = 1; i < packed.size(); ++i)
        if (size(i) < size(smallest)) smallest = i;
    Add(aName, aForms[smallest], packed[smallest]);
}

void ZipWriter::Add(const std::string &aName, std::span<const uint8_t> aContent, const std::vector<uint8_t> &aPacked)
{
    const auto content = aPacked.empty() ? aContent : aPacked;
    constexpr size_t MOST = 2'000'000'000; // what comes on top stays below the 2 GB that can be read
    if (aContent.size() > MOST || mBytes.size() + content.size() > MOST ||
        aName.size() > std::numeric_limits<uint16_t>::max() || mCount == std::numeric_limits<uint16_t>::max())
        throw std::runtime_error("an archive can't take \"" + aName + "\" too: it can have 2 GB and 65535 files");

    const Zip::About about{.Method = aPacked.empty() ? Zip::STORED : Zip::DEFLATED,
                           .Checksum = libdeflate_crc32(0, aContent.data(), aContent.size()),
                           .PackedSize = uint32_t(content.size()),
                           .Size = uint32_t(aContent.size()),
                           .NameLength = uint16_t(aName.size())};
    const Zip::Adler adler{.Sum =
                               libdeflate_adler32(libdeflate_adler32(0, nullptr, 0), aContent.data(), aContent.size())};
    // Begin is taken before the entry is appended. After a first entry "a.txt" of 100 stored
    // bytes, the next begins at 30 + 5 + 100 = 135.
    Zip::Listed listed{.Entry = about, .Begin = uint32_t(mBytes.size())};
    // Only the list has the extra record of 8 bytes; in the local one the length stays 0, as the
    // content follows the name directly.
    listed.Entry.ExtraLength = sizeof adler;
    const Zip::Local local{.Entry = about};
    Append(mDirectory, &listed, sizeof listed);
    Append(mDirectory, aName.data(), aName.size());
    Append(mDirectory, &adler, sizeof adler);
    Append(mBytes, &local, sizeof local);
    Append(mBytes, aName.data(), aName.size());
    Append(mBytes, content.data(), content.size());
    ++mCount;
}

std::vector<uint8_t> ZipWriter::Finish()
{
    // The list begins where the entries end, so the size must be read before the list is appended.
    const Zip::End end{.CountOnDisk = mCount,
                       .Count = mCount,
                       .ListLength = uint32_t(mDirectory.size()),
                       .ListBegin = uint32_t(mBytes.size())};
    Append(mBytes, mDirectory.data(), mDirectory.size());
    Append(mBytes, &end, sizeof end);
    return std::move(mBytes);
}
}
