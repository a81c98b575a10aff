#pragma once

#include <cstdint>
#include <ctime>
#include <string>

/// What a zip archive tells of a file or folder in it.
struct ZipEntry
{
    /// The path in the archive, with slashes; a folder's ends with one.
    std::string Name;
    /// Local time, to two seconds.
    std::tm Time{};
    /// In bytes.
    int64_t Size = 0;

    bool IsFolder() const { return Name.ends_with('/'); }
};
