#include "client/assets/legacy/QMAsset.h"

#include "engine/assets/TextAsset.h"
#include "engine/render/SpriteAtlas.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::Asset
{
Ref<AssetMono> QMAsset::mono;

void QMAsset::Init()
{
    if (Inited()) return Console::Error("Already Inited!");
    SceneObject *object = SceneObject::Make("[Assets]");
    object->Persist();
    mono = object->Add<AssetMono>();
}

IApproach *QMAsset::Approach(const std::string &aRest)
{
    if (mono) return mono->Approach();
    Console::Error("Not Inited Yet!" + aRest);
    return nullptr;
}

bool QMAsset::IsAssetExist(const std::string &aKey)
{
    IApproach *approach = Approach();
    return approach && approach->IsAssetExist(aKey);
}

SpriteAtlas *QMAsset::RequestAtlas(const std::string &aKey)
{
    const std::string path = std::string(AssetPrefixDefault) + aKey;
    return Request<SpriteAtlas>(path.ends_with(ExtAtlas) ? path : path + std::string(ExtAtlas));
}

std::optional<std::string> QMAsset::GetText(const std::string &aKey)
{
    const auto *asset = Request<TextAsset>(aKey);
    if (!asset) return std::nullopt;
    std::string text = asset->text();
    Return(aKey, 1);
    return text;
}

void QMAsset::Return(const std::string &aKey, int32_t aTimes)
{
    if (IApproach *approach = Approach()) approach->Return(aKey, aTimes);
}

void QMAsset::UnloadUnused()
{
    if (IApproach *approach = Approach()) approach->UnloadUnused();
}

void QMAsset::Cleanup()
{
    if (mono) Destroy(&mono->Owner());
    mono = nullptr;
}
}
