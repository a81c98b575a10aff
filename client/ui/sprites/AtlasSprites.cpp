/*
 * Loads atlases, and sprites out of them, through the asset manager. LoadAtlasSprite first turns
 * the atlas's name into that of the current locale, then has LoadAtlas add the extension and fetch
 * it for the page. LoadAtlas by itself takes the name as it is given. Failures are logged with the
 * script's place and give null.
 */
#include "client/ui/sprites/AtlasSprites.h"

#include "client/assets/AssetMgr.h"
#include "client/core/EnvPath.h"
#include "client/ui/sprites/LocalizationAltas.h"
#include "engine/core/Console.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::LocalizationAltas;
using Quillmark::Framework::Enviornment::Replaced;

namespace Quillmark::UI
{
std::string AtlasSprites::baseLocal = "JP", AtlasSprites::currentLocal = "JP";

/// The current locale takes the place of what stands behind the mark. More may be named after it, if there is such an
/// atlas: "en/title_i18nen" is "zh/title_i18nzh", and "en/menu_i18nen" is "zh/menu_i18nzh".
static std::string Localized(const std::string &aAtlas)
{
    // The last mark counts, and everything behind it is taken for the locale's code. Without a
    // mark or a code the name stays as it is.
    const size_t mark = aAtlas.rfind(LocalizationAltas::MARK);
    if (mark == aAtlas.npos) return aAtlas;
    const size_t begin = mark + LocalizationAltas::MARK.size();
    const std::string locale = aAtlas.substr(begin);
    if (locale.empty()) return aAtlas;
    const std::string &now = AtlasSprites::currentLocal, name = aAtlas.substr(0, begin) + now;
    // Replacing the code everywhere would make "mzhu" of "menu", so the second candidate changes
    // just the mark's code and whole folders. The slash put in front lets a folder at the very
    // start match, and substr takes it off again.
    for (const std::string &other :
         {Replaced(aAtlas, locale, now), Replaced('/' + name, '/' + locale + '/', '/' + now + '/').substr(1)})
        if (AssetMgr::Instance->AssetExist(other + AtlasSprites::ExtAtlas)) return other;
    // Neither candidate exists: just the code behind the mark has changed, and loading shows
    // whether there is such an atlas.
    return name;
}

SpriteAtlas *AtlasSprites::LoadAtlas(const std::string &aAtlas, Object *aPage)
{
    if (!aAtlas.empty())
        return AssetMgr::GetAssetSpriteAltas(aAtlas.ends_with(ExtAtlas) ? aAtlas : aAtlas + ExtAtlas, aPage);
    Console::Error("LoadAtlas atlas=" + aAtlas + " IsNullOrEmpty" + Console::ScriptPlace());
    return nullptr;
}

Sprite *AtlasSprites::LoadAtlasSprite(const std::string &aAtlas, const std::string &aSprite, Object *aPage)
{
    const auto fail = [](const std::string &aReason)
    {
        Console::Error(aReason + Console::ScriptPlace());
        return nullptr;
    };
    if (aAtlas.empty() || aSprite.empty())
        return fail("LoadAtlasSprite atlas=" + aAtlas + " sprite=" + aSprite + " IsNullOrEmpty");

    const std::string name = Localized(aAtlas);
    const SpriteAtlas *atlas = LoadAtlas(name, aPage);
    if (!atlas) return fail("LoadAtlasSprite 图集" + name + " == null");
    Sprite *sprite = atlas->GetSprite(aSprite);
    return sprite ? sprite : fail("没有这个图片atlas=" + name + " name=" + aSprite);
}
}
