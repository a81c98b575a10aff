#pragma once

#include <filesystem>

namespace Quillmark::Framework
{
/// A file or folder in which the client itself keeps something between runs:
///
///   static const OwnPlace folder("Log"); // outside of functions, so that it counts from the program's start on
///
/// Whoever takes names from the network writes nothing there that is unchecked: the next start may begin with it.
class OwnPlace
{
public:
    explicit OwnPlace(std::string_view aName);
    OwnPlace(const OwnPlace &) = delete;

    std::filesystem::path Path() const;

    /// The one to which a path leads, or into which, however it is spelt; or none. Some disks take `RES` for `res`,
    /// others also what has invisible letters, or similar ones: what any of them could take for one counts as that.
    static const OwnPlace *At(const std::filesystem::path &aPath);
    /// Whether a disk could take a path for one that ends so.
    static bool CouldEnd(std::string aPath, const std::string &aEnd);

private:
    const std::string_view mName;
};
}
