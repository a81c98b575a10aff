#include "engine/text/Font.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/Describe.h"

#include <algorithm>

namespace Engine
{
static const auto description = Describe<Font, Asset>("Engine.Font");

namespace
{
AssetDraft ReadFont(AssetFile aFile)
{
    // A file begins with one of these marks, a big-endian count of tables, and 16 bytes about each from the 12th on.
    constexpr std::string_view MARKS[] = {{"\0\1\0\0", 4}, "OTTO", "true", "ttcf"};
    const Bytes &file = aFile.Content;
    const std::string_view text(reinterpret_cast<const char *>(file.data()), file.size());
    const bool isFont =
        file.size() > 12 && std::ranges::any_of(MARKS, [&](std::string_view aMark) { return text.starts_with(aMark); });
    if (!isFont) throw std::runtime_error("this is no TrueType or OpenType font");
    if (!text.starts_with("ttcf") && file.size() < 12u + 16u * (file[4] << 8 | file[5]))
        throw std::runtime_error("the font is cut off");
    return {{},
            [name = std::string(aFile.Stem()), file = std::make_shared<Bytes>(std::move(aFile.Content))](
                const AssetFinder &) { return std::vector<Object *>{New<Font>(name, std::move(*file))}; }};
}

const AssetKind fonts({".ttf", ".otf"}, &ReadFont);
}
}
