#pragma once

#include "native/files/Content.h"

#include <optional>
#include <string>

namespace Native
{
/// The places that relative paths lead into. No path leaves the place that it is for. From any thread; a missing file
/// throws `std::system_error`.
class Places
{
public:
    /// The folder that is the app's package.
    static void SetPackage(const std::filesystem::path &aFolder);
    /// An archive. If it can't be read, the one before stays.
    static void SetAssetPack(const std::filesystem::path &aArchive, const std::string &aRoot);

    /// Gives the archive's system handle back until the next read.
    static void Release();

    static Content InFileSystem(const std::filesystem::path &aPath);
    static Content InPackage(const std::string &aPath);
    /// As a file of the system. None without a package.
    static std::optional<std::filesystem::path> PackageFile(const std::string &aPath);
    /// Without an asset pack, the package has all.
    static Content InAssetPack(const std::string &aPath);
    /// Below another root of the archive.
    static Content InAssetPack(const std::string &aRoot, const std::string &aPath);
};
}
