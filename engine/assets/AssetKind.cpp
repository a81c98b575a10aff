/*
 * Chooses by file extension how a bundle's file is turned into an asset, and treats unknown
 * extensions as text. Kinds register their readers during static initialisation, and `Read` only
 * looks them up afterwards.
 */
#include "engine/assets/AssetKind.h"

#include "engine/assets/TextAsset.h"
#include "engine/core/Describe.h"
#include "engine/core/LowerCase.h"

namespace Engine
{
static const auto description =
    Describe<TextAsset, Asset>("Engine.TextAsset").Property<&TextAsset::bytes>().Property<&TextAsset::text>();

namespace
{
AssetDraft ReadText(AssetFile aFile)
{
    // Text refers to no other assets. The file moves into the function, so its content lasts until
    // the asset is made.
    return {{}, [file = std::move(aFile)](const AssetFinder &) -> std::vector<Object *> {
                return {New<TextAsset>(std::string(file.Stem()), file.Content)};
            }};
}

/// By extension. Kinds add themselves before `main` begins, in any order.
auto &Readers()
{
    // Made at first use, so it exists whichever kind registers first. The keys are views, so the
    // extensions must be texts that last, such as literals.
    static std::unordered_map<std::string_view, AssetKind::Reader> readers;
    return readers;
}
}

AssetKind::AssetKind(std::initializer_list<std::string_view> aExtensions, Reader aReader)
{
    // If two kinds name the same extension, the one registered later replaces the other.
    for (const std::string_view extension : aExtensions) Readers()[extension] = aReader;
}

AssetDraft AssetKind::Read(AssetFile aFile)
{
    // "hull.PNG" gives ".png". A name without a dot is all stem and gives an empty extension. This
    // has to be worked out before the file is moved on.
    const std::string extension = ToLower(std::string(aFile.Name().substr(aFile.Stem().size())));
    const auto found = Readers().find(extension);
    return found == Readers().end() ? ReadText(std::move(aFile)) : found->second(std::move(aFile));
}
}
