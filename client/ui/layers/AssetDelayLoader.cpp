/*
 * Puts off loading an image's sprite until the component is enabled on a visible object.
 * Initialize has to come first; SetAssetPath then stores a path and switches the component on, and
 * OnEnable takes the path, switches it off again and starts the load.
 */
#include "client/ui/layers/AssetDelayLoader.h"

#include "client/ui/layers/DataSourceInfo.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<AssetDelayLoader, Component>("Quillmark.Framework.UI.AssetDelayLoader")
        .Members<&AssetDelayLoader::mAssetPath, &AssetDelayLoader::AssetType, &AssetDelayLoader::TargetComponent,
                 &AssetDelayLoader::NativeSize, &AssetDelayLoader::Init, &AssetDelayLoader::Initialize>()
        .Derived<&AssetDelayLoader::AssetPath, &AssetDelayLoader::SetAssetPath>()
        .Derived<&AssetDelayLoader::CancleLoader, &AssetDelayLoader::SetCancleLoader>();

void AssetDelayLoader::Initialize(ILayer * /*aLayer*/, EAssetType aType, Component *aTarget, bool aNativeSize)
{
    AssetType = aType;
    TargetComponent = aTarget;
    NativeSize = aNativeSize;
    Init = true;
}

void AssetDelayLoader::SetAssetPath(const std::string &aPath)
{
    mIsCancelled = false;
    // Stored before enabling, because OnEnable may run within SetEnabled and reads it.
    mAssetPath = aPath;
    SetEnabled(true);
}

void AssetDelayLoader::SetCancleLoader(bool aCancel)
{
    mIsCancelled = aCancel;
    if (aCancel) mSprite.Cancel();
}

void AssetDelayLoader::OnEnable()
{
    // Taken out and switched off before the checks, so that the next SetAssetPath can enable it
    // anew. Without Init the path is dropped, not kept for later.
    const std::string path = std::exchange(mAssetPath, {});
    SetEnabled(false);
    if (!Init || AssetType != EAssetType::IMAGE) return;
    if (auto *image = BoundPlace::FindAt<Image>(TargetComponent.Get())) mSprite.Show(*image, path, NativeSize);
}
}
