#include "engine/assets/AssetKind.h"
#include "engine/assets/TextAsset.h"

#include <sstream>

using namespace Engine;

/// A kind with sub-assets: one for each line of its text, which is its name.
static AssetDraft ReadAtlas(AssetFile aFile)
{
    return {{},
            [file = std::move(aFile)](const AssetFinder &)
            {
                std::vector<Object *> objects{New<TextAsset>(std::string(file.Stem()), file.Content)};
                std::istringstream lines(std::string(file.Content.begin(), file.Content.end()));
                for (std::string line; std::getline(lines, line);)
                    objects.push_back(New<TextAsset>(line, Bytes(line.begin(), line.end())));
                return objects;
            }};
}
static const AssetKind atlases({".atlas"}, &ReadAtlas);
