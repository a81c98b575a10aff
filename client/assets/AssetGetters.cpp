#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Describe.h"
#include "engine/render/Texture.h"

using namespace Engine;

namespace Quillmark::Framework::AssetManager
{
Object *AssetMgr::GetAsset(const std::string &aPath, Object *aOwner, const Class &aType)
{
    const std::string path = FormatPath(aPath);
    const AssetReferencePtr reference = Instance->LoadAssetSync(path, AssetLoadPriority::Normal);
    Object *asset = reference->Asset();
    if (!asset || !asset->Is(aType))
    {
        Log::Fatal(asset ? "类型转换失败 " + path + " failed."
                         : "加载失败 " + path + " failed. err:" + NameOf(reference->Errno()));
        AssetReference::Pool->Restore(reference);
        return nullptr;
    }
    if (auto *holder = dynamic_cast<IAssetHolder *>(aOwner)) holder->baseAddAssetRef(reference);
    else if (addAssetRef) addAssetRef(reference);
    else Instance->mOwnerless.push_back(reference);
    return asset;
}

#define GETTER(name, type)                                                                                             \
    type *AssetMgr::name(const std::string &aPath, Object *aOwner)                                                     \
    {                                                                                                                  \
        return static_cast<type *>(GetAsset(aPath, aOwner, ClassOf<type>()));                                          \
    }
GETTER(GetAssetTextAsset, TextAsset)
GETTER(GetAssetTexture, Texture)
#undef GETTER
}
