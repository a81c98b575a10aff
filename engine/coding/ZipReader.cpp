/*
 * Reads a zip archive through a function that gives bytes from an offset. The constructor finds
 * the directory at the archive's end, checks its records and builds the list and the index by
 * name; after that nothing in the reader changes. Reading an entry finds its packed bytes with
 * BeginOf(), unpacks or copies them, and compares the checksum. What doesn't fit together ends in
 * a Damage exception.
 */
#include "engine/coding/ZipReader.h"

#include "engine/coding/ZipRecords.h"

#include <algorithm>
#include <cstring>
#include <libdeflate.h>
#include <memory>

namespace Engine
{
namespace
{
constexpr size_t PIECE = 64 << 10; // still in the processor's cache when its checksum is made

[[noreturn]] void Fail(const std::string &aReason) { throw ZipReader::Damage(aReason); }

template <class Record>
Record RecordAt(const uint8_t *aPlace)
{
    // Records begin at any offset, so they are copied out rather than read through a pointer that
    // may not be aligned.
    Record record;
    std::memcpy(&record, aPlace, sizeof record);
    return record;
}
}

ZipReader::ZipReader(uint64_t aSize, Source aSource) : mSize(aSize), mSource(std::move(aSource))
{
    const std::vector<uint8_t> directory = ReadDirectory();
    for (size_t place = 0; place < directory.size();)
    {
        const size_t left = directory.size() - place;
        // There must be a whole fixed part before its lengths can be read; the next check covers
        // the name, extra field and comment behind it.
        if (left < sizeof(Zip::Listed)) Fail("its list of entries is damaged");
        const auto record = RecordAt<Zip::Listed>(directory.data() + place);
        const size_t length = sizeof record + record.Entry.NameLength + record.Entry.ExtraLength + record.CommentLength;
        if (record.Mark != Zip::Listed::MARK || left < length) Fail("its list of entries is damaged");

        const auto *name = reinterpret_cast<const char *>(directory.data() + place + sizeof record);
        const auto &[version, flags, method, time, day, checksum, packedSize, size, nameLength, extra] = record.Entry;
        Entry entry{{name, nameLength}, method == Zip::DEFLATED, false, checksum, packedSize, size, record.Begin};
        // An extra field of just this size and mark brings an Adler-32, which then takes the place
        // of the CRC.
        if (extra == sizeof(Zip::Adler))
            if (const auto adler = RecordAt<Zip::Adler>(directory.data() + place + sizeof record + nameLength);
                adler.Mark == Zip::Adler::MARK)
            {
                entry.HasAdler = true;
                entry.Checksum = adler.Sum;
            }
        constexpr uint32_t BEST = 1032; // a byte never unfolds to more, so a larger size would only cost memory
        if (method != Zip::STORED && method != Zip::DEFLATED)
            Fail("\"" + entry.Name + "\" is packed in an unknown way");
        // Reading relies on this: the target is allocated by Size, and for stored entries Size
        // bytes are read although only PackedSize is checked against the archive. A deflated entry
        // of 1,000,000 bytes must have at least 968 packed ones.
        if (packedSize > mSize || (entry.IsDeflated ? size / BEST > packedSize : size != packedSize))
            Fail("the size of \"" + entry.Name + "\" can't be true");
        mEntries.push_back(std::move(entry));
        place += length;
    }
    // Only now, as the index holds views of the names, and a growing vector would move them.
    for (size_t i = 0; i < mEntries.size(); ++i)
        if (!mPlaces.emplace(mEntries[i].Name, i).second) Fail("it has two entries \"" + mEntries[i].Name + "\"");
}

std::vector<uint8_t> ZipReader::ReadDirectory() const
{
    constexpr uint64_t LONGEST_COMMENT = 0xFFFF;
    std::vector<uint8_t> tail(std::min(mSize, sizeof(Zip::End) + LONGEST_COMMENT));
    Read(mSize - tail.size(), tail);
    // The end record stands before a comment of unknown length, so the search goes backwards, with
    // place just behind the candidate. An archive shorter than the record never enters the loop.
    for (size_t place = tail.size(); place >= sizeof(Zip::End); --place)
    {
        const auto end = RecordAt<Zip::End>(tail.data() + place - sizeof(Zip::End));
        if (end.Mark != Zip::End::MARK) continue;
        // In 64 bits, since the sum of two 32-bit numbers could wrap round and pass.
        if (uint64_t(end.ListBegin) + end.ListLength > mSize) Fail("it is damaged or larger than 4 GB");
        std::vector<uint8_t> directory(end.ListLength);
        Read(end.ListBegin, directory);
        return directory;
    }
    Fail("it is no zip archive");
}

const ZipReader::Entry *ZipReader::Find(std::string_view aName) const
{
    const auto found = mPlaces.find(aName);
    return found == mPlaces.end() ? nullptr : &mEntries[found->second];
}

uint64_t ZipReader::BeginOf(const Entry &aEntry) const
{
    uint8_t bytes[sizeof(Zip::Local)];
    Read(aEntry.Record, bytes);
    const auto record = RecordAt<Zip::Local>(bytes);
    if (record.Mark != Zip::Local::MARK) Fail("\"" + aEntry.Name + "\" is not where it should be");
    // The lengths come from the local record, since its extra field may differ from the one in the
    // directory.
    const uint64_t begin = aEntry.Record + sizeof record + record.Entry.NameLength + record.Entry.ExtraLength;
    if (begin + aEntry.PackedSize > mSize) Fail("\"" + aEntry.Name + "\" is cut off");
    return begin;
}

std::vector<uint8_t> ZipReader::Read(const Entry &aEntry) const
{
    std::vector<uint8_t> content(aEntry.Size);
    Read(aEntry, content);
    return content;
}

void ZipReader::Read(const Entry &aEntry, std::span<uint8_t> aTarget) const
{
    const uint64_t begin = BeginOf(aEntry);
    const auto sum = aEntry.HasAdler ? &libdeflate_adler32 : &libdeflate_crc32;
    uint32_t checksum = sum(0, nullptr, 0); // what it is before the first byte
    if (aEntry.IsDeflated)
    {
        std::vector<uint8_t> packed(aEntry.PackedSize);
        Read(begin, packed);
        // One for each call, so that threads reading at once share none.
        const std::unique_ptr<libdeflate_decompressor, void (*)(libdeflate_decompressor *)> unpacker(
            libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
        if (!unpacker) throw std::bad_alloc();
        // Without a place to report the real size, the library succeeds only if the content fills
        // the target exactly, so a wrong size counts as damage too.
        if (libdeflate_deflate_decompress(unpacker.get(), packed.data(), packed.size(), aTarget.data(), aTarget.size(),
                                          nullptr) != LIBDEFLATE_SUCCESS)
            Fail("\"" + aEntry.Name + "\" is damaged");
        checksum = sum(checksum, aTarget.data(), aTarget.size());
    }
    else
        for (size_t place = 0; place < aTarget.size(); place += PIECE)
        {
            const auto piece = aTarget.subspan(place, std::min(PIECE, aTarget.size() - place));
            Read(begin + place, piece);
            checksum = sum(checksum, piece.data(), piece.size());
        }
    if (checksum != aEntry.Checksum) Fail("\"" + aEntry.Name + "\" is damaged");
}

void ZipReader::Read(uint64_t aOffset, std::span<uint8_t> aTarget) const
{
    // The source is called only here, so it is never asked for bytes beyond the archive's end.
    if (aOffset + aTarget.size() > mSize) Fail("it is cut off");
    mSource(aOffset, aTarget);
}
}
