#include "client/ui/sprites/AtlasSprites.h"

#include "client/assets/AssetMgr.h"
#include "client/core/EnvPath.h"
#include "client/core/ScriptPlace.h"
#include "client/ui/sprites/LocalizationAltas.h"
#include "engine/core/Console.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::LocalizationAltas;

namespace Quillmark::UI
{
std::string AtlasSprites::baseLocal = "JP", AtlasSprites::currentLocal = "JP";

SpriteAtlas *AtlasSprites::LoadAtlas(const std::string &aAtlas, Object *aPage)
{
    if (!aAtlas.empty())
        return AssetMgr::GetAssetSpriteAltas(aAtlas.ends_with(ExtAtlas) ? aAtlas : aAtlas + ExtAtlas, aPage);
    Console::Error("LoadAtlas atlas=" + aAtlas + " IsNullOrEmpty" + Framework::ScriptPlace());
    return nullptr;
}

Sprite *AtlasSprites::LoadAtlasSprite(const std::string &aAtlas, const std::string &aSprite, Object *aPage)
{
    const auto fail = [](const std::string &aReason)
    {
        Console::Error(aReason + Framework::ScriptPlace());
        return nullptr;
    };
    if (aAtlas.empty() || aSprite.empty())
        return fail("LoadAtlasSprite atlas=" + aAtlas + " sprite=" + aSprite + " IsNullOrEmpty");

    std::string name = aAtlas;
    if (const size_t mark = name.find(LocalizationAltas::MARK); mark != name.npos)
    {
        const size_t begin = mark + LocalizationAltas::MARK.size();
        const std::string locale = name.substr(begin, name.find(LocalizationAltas::MARK, begin) - begin);
        if (!locale.empty()) name = Framework::Enviornment::Replaced(name, locale, currentLocal);
    }
    const SpriteAtlas *atlas = LoadAtlas(name, aPage);
    if (!atlas) return fail("LoadAtlasSprite 图集" + name + " == null");
    Sprite *sprite = atlas->GetSprite(aSprite);
    return sprite ? sprite : fail("没有这个图片atlas=" + name + " name=" + aSprite);
}
}
