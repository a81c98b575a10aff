#include "client/console/zip/ZipOutput.h"

#include "client/console/zip/ZipCipher.h"
#include "engine/coding/ZipRecords.h"
#include "engine/coding/ZipWriter.h"

#include <filesystem>
#include <limits>
#include <random>
#include <zlib.h>

using namespace Engine;

namespace
{
/// Which of the file's bytes the last one of these tells.
std::vector<uint8_t> Locked(std::span<const uint8_t> aContent, const std::string &aPassword, uint32_t aChecksum)
{
    std::vector<uint8_t> bytes(ZipCipher::HEAD);
    std::random_device chance;
    for (uint8_t &byte : bytes) byte = uint8_t(chance());
    bytes.back() = uint8_t(aChecksum >> 24);
    bytes.insert(bytes.end(), aContent.begin(), aContent.end());
    ZipCipher(aPassword).Encrypt(bytes);
    return bytes;
}
}

ZipOutput::ZipOutput(const std::string &aFile, const std::string &aPassword, int32_t aLevel)
    : mPath(aFile), mPassword(aPassword), mLevel(aLevel)
{
    if (aLevel < 0 || aLevel > 9)
        throw std::invalid_argument("the level must be 0 to 9, not " + std::to_string(aLevel));
    mFile.open(aFile, std::ios::binary);
    Write(nullptr, 0);
}

void ZipOutput::Add(const ZipEntry &aEntry, std::span<const uint8_t> aContent)
{
    constexpr uint64_t MOST = std::numeric_limits<uint32_t>::max() - (1 << 20); // with room for the list of entries
    if (mWritten + mDirectory.size() + aContent.size() > MOST || mCount == std::numeric_limits<uint16_t>::max())
        throw std::runtime_error(mPath + " can't take " + aEntry.Name + " too: it can have 4 GB and 65535 files");

    const std::tm &time = aEntry.Time;
    constexpr uint16_t UNIX = 3 << 8; // whose programs take names as they are, and these permissions
    constexpr uint32_t PLAIN = 0100644u << 16, FOLDER = 040755u << 16 | 0x10;
    Zip::Listed listed{.MadeBy = UNIX | 20,
                       .Entry = {.Time = uint16_t(time.tm_hour << 11 | time.tm_min << 5 | time.tm_sec / 2),
                                 .Day = uint16_t((time.tm_year - 80) << 9 | (time.tm_mon + 1) << 5 | time.tm_mday),
                                 .Checksum = uint32_t(crc32_z(0, aContent.data(), aContent.size())),
                                 .Size = uint32_t(aContent.size()),
                                 .NameLength = uint16_t(aEntry.Name.size())},
                       .Permissions = aEntry.IsFolder() ? FOLDER : PLAIN,
                       .Begin = uint32_t(mWritten)};
    std::vector<uint8_t> packed = ZipWriter::Deflated(aContent, mLevel);
    if (!packed.empty())
    {
        listed.Entry.Method = Zip::DEFLATED;
        aContent = packed;
    }
    if (!mPassword.empty() && !aEntry.IsFolder())
    {
        listed.Entry.Flags |= Zip::LOCKED;
        aContent = packed = Locked(aContent, mPassword, listed.Entry.Checksum);
    }
    listed.Entry.PackedSize = uint32_t(aContent.size());

    const Zip::Local local{.Entry = listed.Entry};
    Write(&local, sizeof local);
    Write(aEntry.Name.data(), aEntry.Name.size());
    Write(aContent.data(), aContent.size());
    const auto *record = reinterpret_cast<const uint8_t *>(&listed);
    mDirectory.insert(mDirectory.end(), record, record + sizeof listed);
    mDirectory.insert(mDirectory.end(), aEntry.Name.begin(), aEntry.Name.end());
    ++mCount;
}

void ZipOutput::Finish()
{
    const Zip::End end{.CountOnDisk = mCount,
                       .Count = mCount,
                       .ListLength = uint32_t(mDirectory.size()),
                       .ListBegin = uint32_t(mWritten)};
    Write(mDirectory.data(), mDirectory.size());
    Write(&end, sizeof end);
    mFile.close();
    Write(nullptr, 0);
}

void ZipOutput::Write(const void *aBytes, size_t aCount)
{
    mFile.write(static_cast<const char *>(aBytes), std::streamsize(aCount));
    if (!mFile) throw std::filesystem::filesystem_error("can't write", mPath, {errno, std::generic_category()});
    mWritten += aCount;
}
