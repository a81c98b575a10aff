#include "engine/coding/PackedFile.h"

#include <stdexcept>

namespace Engine
{
std::optional<PackedFile> PackedFile::At(std::string_view aAddress)
{
    constexpr std::string_view KIND = "jar:file://", BORDER = "!/";
    if (!aAddress.starts_with(KIND)) return std::nullopt;
    const std::string_view place = aAddress.substr(KIND.size());
    // A later "!/" stays in the name.
    const size_t border = place.find(BORDER);
    if (border == place.npos) throw std::runtime_error("the address names no file of the archive");
    return PackedFile{std::string(place.substr(0, border)), std::string(place.substr(border + BORDER.size()))};
}
}
