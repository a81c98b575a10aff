/*
 * Loads an asset by path and class and sees to it that somebody keeps the reference. The typed
 * getters come from one macro and go through `GetAsset`, which has `LoadAs` load the asset and
 * check its class, then picks the keeper. If either step fails the getters return null, after a
 * message by `WhyNot` and `PartsOf` has been logged that says what could be loaded instead.
 */
#include "client/assets/AnimationCurveData.h"
#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "engine/animation/AnimatorController.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Describe.h"
#include "engine/render/Material.h"
#include "engine/render/SpriteAtlas.h"
#include "engine/skeleton/SkeletonData.h"
#include "engine/text/Font.h"

using namespace Engine;
using Quillmark::UIAnimationCurve::AnimationCurveData;

namespace Quillmark::Framework::AssetManager
{
/// What the file has of that class, as a script would load it.
static std::string PartsOf(const std::string &aPath, const Class &aType)
{
    // Takes the part's name off, so "a/b.png[c]" asks about "a/b.png". The last bracket counts, in
    // case the file's own name has one.
    const std::string file = aPath.ends_with(']') ? aPath.substr(0, aPath.rfind('[')) : aPath;
    const AssetReferencePtr reference = AssetMgr::Instance->LoadAssetSync(file, AssetLoadPriority::Normal);
    const auto &info = AssetMgr::Instance->RuntimeResStore()->TryGetRuntimeAsset(reference->AssetKey());
    std::string parts;
    // Without a store entry for the file the loop runs over an empty list, and the answer is that
    // it has no such part.
    for (const auto &part : info ? info->SubAssets : std::vector<Ref<Object>>())
        if (part && part->Is(aType)) parts += (parts.empty() ? "" : ", ") + file + "[" + part->Name() + "]";
    // Continues the caller's sentence, hence the punctuation in front: ". Load a.png[x], a.png[y]"
    // or ", and has no" with the class's label.
    return parts.empty() ? ", and has no " + std::string(aType.Label()) : ". Load " + parts;
}

/// Why an asset can't be had, for the script's author.
static std::string WhyNot(const std::string &aPath, const AssetReference &aFound, const Class &aType)
{
    // If there is an asset, the loading went well and only its class is wrong; the error number
    // would explain nothing.
    if (const Object *asset = aFound.Asset())
        return "类型转换失败 " + aPath + " failed. It is an " + std::string(asset->Type().Label()) +
               PartsOf(aPath, aType);
    const std::string text = "加载失败 " + aPath + " failed. err:" + NameOf(aFound.Errno());
    if (aFound.Errno() == LoadErrno::AssetNotFound) return text + ": the game has no such file";
    // The file itself is there, so its fitting parts can be listed. A missing file has none to
    // offer, and the case above stops short of that.
    if (aFound.Errno() == LoadErrno::SubAssetNotFound)
        return text + ": the file has no such part" + PartsOf(aPath, aType);
    return text;
}

AssetReferencePtr AssetMgr::LoadAs(const std::string &aPath, const Class &aType)
{
    const std::string path = FormatPath(aPath);
    AssetReferencePtr reference = Instance->LoadAssetSync(path, AssetLoadPriority::Normal);
    const Object *asset = reference->Asset();
    // The reference goes to the caller still held; it is the caller who must find it a keeper.
    if (asset && asset->Is(aType)) return reference;
    Log::Fatal(WhyNot(path, *reference, aType) + Console::ScriptPlace());
    // Only after the message, which reads the asset and the error number from this reference.
    AssetReference::Pool->Restore(reference);
    return nullptr;
}

Object *AssetMgr::GetAsset(const std::string &aPath, Object *aOwner, const Class &aType)
{
    const AssetReferencePtr reference = LoadAs(aPath, aType);
    if (!reference) return nullptr;
    Object *asset = reference->Asset(); // before it is handed on: a holder may give back at once what it has already
    // Exactly one keeper gets the reference: the owner if it can hold assets, else whoever serves
    // `addAssetRef`, else the manager's own list, which `releaseAssetReference` empties. A null
    // owner fails the cast and falls through to the other two.
    if (auto *holder = dynamic_cast<IAssetHolder *>(aOwner)) holder->baseAddAssetRef(reference);
    else if (addAssetRef) addAssetRef(reference);
    else Instance->mOwnerless.push_back(reference);
    return asset;
}

// The unchecked cast holds because `LoadAs` has tested the asset against the same class; null
// passes through unchanged.
#define GETTER(name, type)                                                                                             \
    type *AssetMgr::name(const std::string &aPath, Object *aOwner)                                                     \
    {                                                                                                                  \
        return static_cast<type *>(GetAsset(aPath, aOwner, ClassOf<type>()));                                          \
    }
GETTER(GetAssetTextAsset, TextAsset)
GETTER(GetAssetTexture, Texture)
GETTER(GetAssetShader, Shader)
GETTER(GetAssetMaterial, Material)
GETTER(GetAssetSprite, Sprite)
GETTER(GetAssetSpriteAltas, SpriteAtlas)
GETTER(GetAssetFont, Font)
GETTER(GetAssetAnimationCurveData, AnimationCurveData)
GETTER(GetAssetSkeletonDataAsset, SkeletonData)
GETTER(GetAssetRuntimeAnimatorController, AnimatorController)
#undef GETTER
}
