#pragma once

#include "engine/coding/ZipReader.h"
#include "native/files/Content.h"

#include <optional>
#include <string>

namespace Native
{
/// A zip archive whose entries are read in place, by any number of threads through one system handle. Stored entries
/// cost nothing to open; deflated ones are unpacked then. Damage throws `Failure`, a missing entry `std::system_error`.
class Archive
{
public:
    explicit Archive(const std::filesystem::path &aPath);

    Content Open(const std::string &aName) const;
    /// Gives the system's handle back until the next read.
    void Release() const { mFile->Release(); }

private:
    std::shared_ptr<SystemFile> mFile;
    std::optional<Engine::ZipReader> mEntries;
};
}
