#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine
{
/// A file in a zip archive, as an address names it: "jar:file:///packs/sounds.zip!/audio/bell.ogg", letter by letter,
/// since such addresses are put together from paths.
struct PackedFile
{
    std::string Archive, Name;

    /// None if the address is of another kind. Throws `std::runtime_error` if it names no file of the archive.
    static std::optional<PackedFile> At(std::string_view aAddress);
};
}
