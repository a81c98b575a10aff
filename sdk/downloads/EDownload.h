#pragma once

#include <cstdint>

/// What became of a file, as its callback is told.
enum class EDownload : int32_t
{
    DONE = 0,
    ADDRESS_UNKNOWN = 1, // no host of that name, or none at all
    NO_CONNECTION = 2,   // or one that broke off
    TIMED_OUT = 3,       // or was slower than allowed
    NOT_FOUND = 4,
    REFUSED = 5, // the server answered with another error, or with what isn't the file
    DISK_FULL = 6,
    NOT_WRITABLE = 7, // the disk refused it for another reason
    WRONG_CHECKSUM = 8,
};
