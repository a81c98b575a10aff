#pragma once

#include <cstdint>

namespace Quillmark::Framework::Config
{
/// How the client treats assets that it no longer needs.
struct AssetConfig
{
    bool DisposeAssetLayer = false, DisposeAssetAssetComponent = false, DisposeAssetTimeline = false,
         DisposeAssetShader = false, DisposeAssetSpriteAnim = false, ReleaseAssetOnLayerChange = false;
    int32_t LayerPoolThresholdLow = 0, LayerPoolThresholdHigh = 0, LayerPoolMinSize = 0;
    float AssetBundleUnloadDelay = 0;
    int32_t MemoryWarningSize = 0, MemoryWarningThreshold = 0;
    bool AssetMgrRuntimeInfoPoolDisable = false, AssetMgrRequestInfoPoolDisable = false,
         AssetReferencePoolDisable = false;
};
}
