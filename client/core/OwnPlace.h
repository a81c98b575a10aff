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
    enum class EKind
    {
        FOLDER,
        FILE,
    };
    explicit OwnPlace(std::string_view aName, EKind aKind = EKind::FOLDER);
    OwnPlace(const OwnPlace &) = delete;

    /// The file by which a client has its folder for itself. Whoever empties the folder leaves it.
    static constexpr const char *LOCK = ".lock";

    std::filesystem::path Path() const;

    /// The one to which a path leads, or into which; or none.
    static const OwnPlace *At(const std::filesystem::path &aPath);

private:
    const std::string_view mName;
    const EKind mKind;
};
}
