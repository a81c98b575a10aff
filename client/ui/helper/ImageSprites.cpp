/*
 * Loads pictures by name and shows them on images. SetImage decides by the atlas name: with the
 * locale mark in it, ShowLocalized hands both names to a LocalizationAltas on the image's object,
 * otherwise Show sets the sprite of the atlas. SetImageByPath splits its path and goes on to
 * SetImage, while SetSprite and SetRawImage load single assets.
 */
#include "client/ui/helper/ImageSprites.h"

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "client/ui/sprites/AtlasSprites.h"
#include "client/ui/sprites/LocalizationAltas.h"
#include "client/world/sprites/SpriteOf.h"
#include "engine/core/Console.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::LocalizationAltas;

namespace Quillmark::UI
{
namespace
{
void Complain(const std::string &aReason) { Console::Error(aReason + Console::ScriptPlace()); }

/// In place of one that follows the locale, too.
void Show(Image &aImage, Sprite *aSprite)
{
    auto *localized = aImage.Owner().Get<LocalizationAltas>();
    // Only a component that ShowLocalized has added, and so marked, is told to forget; one that
    // came with the object is left alone.
    if (localized && localized->isCreateBySetImage) localized->Forget();
    aImage.SetSprite(aSprite);
}

void ShowLocalized(const Image &aImage, const std::string &aSprite, const std::string &aAtlas)
{
    auto *localized = aImage.Owner().Get<LocalizationAltas>();
    if (!localized)
    {
        localized = aImage.Owner().Add<LocalizationAltas>();
        localized->isCreateBySetImage = true;
    }
    localized->altasName = aAtlas;
    localized->picName = aSprite;
    // Called last, when both names are in place.
    localized->OnLocalChange();
}
}

void ImageSprites::SetImage(Image *aImage, const std::string &aSprite, const std::string &aAtlas, bool aIsNative,
                            Object *aPage)
{
    if (!aImage) return Complain("SetImage Image= ERROR!!!");
    if (aAtlas.find(LocalizationAltas::MARK) != aAtlas.npos) ShowLocalized(*aImage, aSprite, aAtlas);
    else Show(*aImage, AtlasSprites::LoadAtlasSprite(aAtlas, aSprite, aPage));
    if (aIsNative) aImage->SetNativeSize();
}

void ImageSprites::SetImageByPath(Image *aImage, const std::string &aPath, bool aIsNative, Object *aPage)
{
    if (!aImage || aPath.empty()) return;
    const size_t at = aPath.find('@');
    if (at == aPath.npos) return Framework::Log::Fatal("SetImageByPath的path，不是atlas@name格式的");
    const size_t begin = at + 1;
    // A second @ ends the sprite's name: "ui/icons@coin@x" gives atlas "ui/icons" and sprite
    // "coin". Without one the name runs to the end of the path.
    SetImage(aImage, aPath.substr(begin, aPath.find('@', begin) - begin), aPath.substr(0, at), aIsNative, aPage);
}

void ImageSprites::SetSprite(Image *aImage, const std::string &aPath, bool aIsNative, Object *aPage)
{
    if (!aImage) return Complain("SetSprite Image= ERROR!!!");
    if (aPath.empty()) return Complain("SetSprite sprite= IsNullOrEmpty");
    const std::string file = aPath.substr(aPath.rfind('/') + 1);
    // "ui/bg/sky.png" asks for "ui/bg/sky.png[sky]". A path without a slash or a dot works too, as
    // the whole of it is then the file or its name.
    Sprite *sprite = AssetMgr::GetAssetSprite(aPath + "[" + file.substr(0, file.rfind('.')) + "]", aPage);
    // The image keeps its former sprite and size if loading fails.
    if (!sprite) return;
    Show(*aImage, sprite);
    if (aIsNative) aImage->SetNativeSize();
}

void ImageSprites::SetRawImage(RawImage *aImage, const std::string &aPath, bool aIsNative, Object *aPage)
{
    if (!aImage || aPath.empty()) return;
    // If loading fails the former texture stays, and a native size is then still applied.
    if (Texture *texture = AssetMgr::GetAssetTexture(aPath, aPage)) aImage->SetTexture(texture);
    if (aIsNative) aImage->SetNativeSize();
}

Sprite *ImageSprites::GetSprite(Object *aAsset, const Vector2 &aPivot)
{
    const bool isPicture = aAsset && (aAsset->Is(ClassOf<Sprite>()) || aAsset->Is(ClassOf<Texture>()));
    return isPicture ? Framework::SpriteAsset::SpriteOf(aAsset, aPivot) : nullptr;
}
}
