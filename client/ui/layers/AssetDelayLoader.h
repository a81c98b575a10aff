#pragma once

#include "client/ui/layers/BindingKinds.h"
#include "client/ui/layers/LoadedSprite.h"
#include "client/ui/pages/ILayerPlugin.h"

namespace Quillmark::Framework::UI
{
/// Loads the sprite of an image only when its object is shown, so that hidden parts of a page cost nothing. It is off
/// unless there is something to load.
class AssetDelayLoader : public Engine::Component
{
public:
    /// For that screen, which has no say in the loading. The target is the image, or the transform of its object.
    void Initialize(ILayer *aLayer, EAssetType aType, Component *aTarget, bool aNativeSize);
    /// Loads it now, or as soon as the object is shown.
    void SetAssetPath(const std::string &aPath);
    const std::string &AssetPath() const { return mAssetPath; }
    /// What is on its way won't be shown, unless it gets another path.
    void SetCancleLoader(bool aCancel);
    bool CancleLoader() const { return mIsCancelled; }

    EAssetType AssetType = EAssetType::IMAGE;
    Engine::Ref<Component> TargetComponent;
    bool NativeSize = false;
    bool Init = false;
    /// Until it is loaded.
    std::string mAssetPath;

    void OnEnable() override;

private:
    bool mIsCancelled = false;
    LoadedSprite mSprite;
};
}
