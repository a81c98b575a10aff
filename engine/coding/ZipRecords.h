#pragma once

#include <bit>
#include <cstdint>

/// The records of a zip archive as they lie in it, without the names and comments that follow them.
namespace Engine::Zip
{
static_assert(std::endian::native == std::endian::little, "as archives have their numbers");

constexpr uint16_t STORED = 0, DEFLATED = 8;

#pragma pack(push, 1)

/// What is told of an entry in both its places.
struct About
{
    uint16_t Version = 20, Flags = 1 << 11; // names are UTF-8
    uint16_t Method = STORED;
    uint16_t Time = 0, Day = 1 << 5 | 1; // the first of 1980: when a file was packed must not show
    uint32_t Checksum = 0, PackedSize = 0, Size = 0;
    uint16_t NameLength = 0, ExtraLength = 0;
};

/// Stands before an entry's bytes.
struct Local
{
    static constexpr uint32_t MARK = 0x04034b50;
    uint32_t Mark = MARK;
    About Entry;
};

/// An entry in the list behind them all.
struct Listed
{
    static constexpr uint32_t MARK = 0x02014b50;
    uint32_t Mark = MARK;
    uint16_t MadeBy = 20;
    About Entry;
    uint16_t CommentLength = 0, Disk = 0, Kind = 0;
    uint32_t Permissions = 0;
    uint32_t Begin = 0; // of the local record
};

/// What our own archives say of an entry besides: a checksum that takes a fifth of the usual one's time.
struct Adler
{
    static constexpr uint16_t MARK = 0x4156;
    uint16_t Mark = MARK, Length = sizeof(uint32_t);
    uint32_t Sum = 0;
};

/// Stands at the archive's end, before a comment of up to 64 KB.
struct End
{
    static constexpr uint32_t MARK = 0x06054b50;
    uint32_t Mark = MARK;
    uint16_t Disk = 0, ListDisk = 0;
    uint16_t CountOnDisk = 0, Count = 0;
    uint32_t ListLength = 0, ListBegin = 0;
    uint16_t CommentLength = 0;
};

#pragma pack(pop)

static_assert(sizeof(Local) == 30 && sizeof(Listed) == 46 && sizeof(End) == 22);
}
