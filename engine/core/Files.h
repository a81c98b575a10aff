#pragma once

#include "engine/core/AsText.h"
#include "engine/core/Value.h"

#include <filesystem>
#include <functional>
#include <span>
#include <string_view>

namespace Engine
{
/// Files, whole at once or piece by piece. What fails throws `std::filesystem::filesystem_error` with the file's name
/// and the reason.
class Files
{
public:
    static Bytes Read(const std::filesystem::path &aPath);
    static std::string ReadText(const std::filesystem::path &aPath);

    /// The file is either the old one or the whole new one, whatever happens meanwhile. Makes missing folders.
    static void Write(const std::filesystem::path &aPath, std::string_view aContent);
    static void Write(const std::filesystem::path &aPath, const Bytes &aContent) { Write(aPath, AsText(aContent)); }

    /// For files of any size: what takes the pieces in their order.
    using Pieces = std::function<void(std::string_view aPiece)>;
    static void Read(const std::filesystem::path &aPath, const Pieces &aTake);
    /// Fills the whole target with the file's bytes from an offset on.
    static void Read(const std::filesystem::path &aPath, uint64_t aOffset, std::span<uint8_t> aTarget);
    /// `aFill` writes them. If it throws, the file stays the old one.
    static void Write(const std::filesystem::path &aPath, const std::function<void(const Pieces &aWrite)> &aFill);

    /// Removes what killed programs were writing in that folder, as each run's first `Write` there does.
    static void RemoveDrafts(const std::filesystem::path &aFolder);

    /// Returns when all that was written to the disk of that folder would outlast a loss of power.
    static void Keep(const std::filesystem::path &aFolder);
};
}
