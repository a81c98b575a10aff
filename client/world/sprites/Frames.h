#pragma once

#include "client/assets/AssetMgr.h"
#include "client/lua/Callbacks.h"
#include "engine/render/Sprite.h"

namespace Quillmark::Framework::SpriteAsset
{
/// The pictures of a clip for one of the ways that a figure faces, as its template has them.
struct Frames
{
    /// Shows them mirrored: so the pictures for the left serve for the right too.
    bool Mirror = false;
    /// A picture that is cut into sprites, or a list of them; nothing shows without. It is loaded when it is needed.
    std::string AtlasFilePath;
    /// How many it has, for those who ask before it is loaded.
    int32_t SpriteCount = -1;
};

/// The same once it is loaded.
class RuntimeFrames : public std::enable_shared_from_this<RuntimeFrames>
{
public:
    explicit RuntimeFrames(const Frames &aFrames) : Mirror(aFrames.Mirror), mPath(aFrames.AtlasFilePath) {}

    /// The sprites in the order in which they play.
    std::vector<Engine::Ref<Engine::Sprite>> SpriteArr;
    const bool Mirror;
    bool IsLoaded = false;

    /// Calls back once it is loaded, maybe at once; never if that fails, which is logged.
    void Load(const LuaIntegration::ActionVoid &aCallback);

private:
    void Take(const AssetManager::AssetReferencePtr &aReference,
              const std::shared_ptr<AssetManager::AssetMgr::SubAssets> &aParts);

    const std::string mPath;
    AssetManager::AssetReferencePtr mAtlasAssetRef; // keeps the pictures loaded as long as this lives
    bool mIsLoading = false;
    std::vector<LuaIntegration::ActionVoid> mWaiting;
};
}
