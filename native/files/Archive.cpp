#include "native/files/Archive.h"

#include "native/Failure.h"

#include <algorithm>
#include <bit>
#include <cerrno>
#include <cstring>
#include <zlib.h>

namespace Native
{
namespace
{
static_assert(std::endian::native == std::endian::little, "as archives have their numbers");

template <class T>
T NumberAt(const uint8_t *aPlace)
{
    T number;
    std::memcpy(&number, aPlace, sizeof number);
    return number;
}

// Sizes of the records without their names and comments, and the marks that they begin with.
constexpr size_t END = 22, RECORD = 46, LOCAL = 30;
constexpr uint32_t END_MARK = 0x06054b50, RECORD_MARK = 0x02014b50, LOCAL_MARK = 0x04034b50;
constexpr uint16_t STORED = 0, DEFLATED = 8;
}

Archive::Archive(const std::filesystem::path &aPath) : mFile(std::make_shared<SystemFile>(aPath))
{
    const std::vector<uint8_t> directory = ReadDirectory();
    for (size_t place = 0; place < directory.size();)
    {
        const uint8_t *record = directory.data() + place;
        const size_t left = directory.size() - place;
        if (left < RECORD || NumberAt<uint32_t>(record) != RECORD_MARK) Fail("its list of entries is damaged");
        const size_t name = NumberAt<uint16_t>(record + 28);
        const size_t length = RECORD + name + NumberAt<uint16_t>(record + 30) + NumberAt<uint16_t>(record + 32);
        if (left < length) Fail("its list of entries is damaged");
        mEntries[{reinterpret_cast<const char *>(record + RECORD), name}] = {
            NumberAt<uint16_t>(record + 10), NumberAt<uint32_t>(record + 16), NumberAt<uint32_t>(record + 20),
            NumberAt<uint32_t>(record + 24), NumberAt<uint32_t>(record + 42)};
        place += length;
    }
}

std::vector<uint8_t> Archive::ReadDirectory() const
{
    constexpr int64_t LONGEST_COMMENT = 0xFFFF;
    const int64_t size = mFile->Size(), begin = std::max<int64_t>(size - int64_t(END) - LONGEST_COMMENT, 0);
    const std::vector<uint8_t> tail = Read(begin, size_t(size - begin));
    for (size_t place = tail.size(); place >= END; --place)
    {
        const uint8_t *end = tail.data() + place - END;
        if (NumberAt<uint32_t>(end) != END_MARK) continue;
        const auto length = NumberAt<uint32_t>(end + 12), offset = NumberAt<uint32_t>(end + 16);
        if (int64_t(offset) + length > size) Fail("it is damaged or larger than 4 GB");
        return Read(offset, length);
    }
    Fail("it is no zip archive");
}

Content Archive::Open(const std::string &aName) const
{
    const auto found = mEntries.find(aName);
    if (found == mEntries.end()) throw std::system_error(ENOENT, std::generic_category(), aName);
    const Entry &entry = found->second;

    const std::vector<uint8_t> local = Read(entry.Begin, LOCAL);
    if (NumberAt<uint32_t>(local.data()) != LOCAL_MARK) Fail("\"" + aName + "\" is not where it should be");
    const int64_t begin = int64_t(entry.Begin) + int64_t(LOCAL) + NumberAt<uint16_t>(local.data() + 26) +
                          NumberAt<uint16_t>(local.data() + 28);
    if (begin + entry.PackedSize > mFile->Size()) Fail("\"" + aName + "\" is cut off");
    if (entry.Method == STORED) return {mFile, begin, entry.PackedSize};
    if (entry.Method != DEFLATED) Fail("\"" + aName + "\" is packed in an unknown way");
    return Content(Unpack(aName, entry, begin));
}

std::vector<uint8_t> Archive::Read(int64_t aOffset, size_t aCount) const
{
    std::vector<uint8_t> bytes(aCount);
    if (mFile->ReadAt(aOffset, bytes.data(), aCount) != aCount) Fail("it is cut off");
    return bytes;
}

std::vector<uint8_t> Archive::Unpack(const std::string &aName, const Entry &aEntry, int64_t aBegin) const
{
    constexpr uint32_t BEST = 1032; // a byte never unfolds to more
    if (aEntry.Size / BEST > aEntry.PackedSize) Fail("the size of \"" + aName + "\" can't be true");
    std::vector<uint8_t> packed = Read(aBegin, aEntry.PackedSize), bytes(aEntry.Size);

    z_stream stream{};
    stream.next_in = packed.data();
    stream.avail_in = aEntry.PackedSize;
    stream.next_out = bytes.data();
    stream.avail_out = aEntry.Size;
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) throw std::bad_alloc();
    const int result = inflate(&stream, Z_FINISH);
    inflateEnd(&stream);
    if (result != Z_STREAM_END || stream.avail_out || crc32_z(0, bytes.data(), bytes.size()) != aEntry.Checksum)
        Fail("\"" + aName + "\" is damaged");
    return bytes;
}

void Archive::Fail(const std::string &aReason) const
{
    throw Failure(EBADMSG, "can't read the archive " + mFile->Path().string() + ": " + aReason);
}
}
