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

    /// The one to which a path without `..` leads, or into which, whatever disk it is on; or none.
    static const OwnPlace *At(const std::filesystem::path &aPath);
    /// A file's name as that disk takes it which tells the fewest apart: to some, `RES` is `res`, and so is what has
    /// invisible letters, a long s or a dot at its end.
    static std::string PlainName(std::string_view aName);

private:
    const std::string_view mName;
};
}
