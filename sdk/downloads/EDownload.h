#pragma once

#include <cstdint>
#include <system_error>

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

inline EDownload FaultOf(const std::system_error &aError)
{
    const std::error_code code = aError.code();
    const bool isFull = code == std::errc::no_space_on_device || code == std::errc::file_too_large ||
                        code == std::error_code(EDQUOT, std::generic_category());
    return isFull ? EDownload::DISK_FULL : EDownload::NOT_WRITABLE;
}
