#include "engine/assets/Resources.h"

#include "engine/assets/BundledAsset.h"

namespace Engine
{
static Ref<AssetBundle> bundle;

void Resources::Open(std::shared_ptr<Stream> aStream)
{
    Close();
    bundle = AssetBundle::Load(std::move(aStream), "of the app's own resources");
    if (!bundle) throw std::runtime_error("the app's own resources can't be read");
}

void Resources::Close() { DestroyNow(bundle); }

Object *Resources::Load(const std::string &aPath, const Class &aType)
{
    const std::string begin = "Resources/" + aPath + ".";
    for (const std::string &path : bundle ? bundle->Paths() : std::vector<std::string>())
    {
        if (!path.starts_with(begin) || path.find('.', begin.size()) != path.npos) continue;
        for (Object *object : AssetBundle::LoadPathAsync(path, 0)->AllAssets())
            if (object->Is(aType)) return object;
    }
    return nullptr;
}
}
