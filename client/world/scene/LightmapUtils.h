#pragma once

#include "client/assets/TextureCache.h"
#include "engine/render/SceneLight.h"

#include <unordered_map>

namespace Quillmark::Lightmap
{
/// Changes the baked light of a scene while it is played, and keeps each picture loaded as long as a lightmap that was
/// made here shows it. Paths may leave out "Assets/GameResources/".
class LightmapUtils
{
public:
    using Entry = std::shared_ptr<Engine::Lightmap>;
    using Entries = std::vector<Entry>;

    /// Gives the scene a lightmap of each picture, whose path is the prefix with the key behind it: in place of those
    /// that it has, or after them. The mode means nothing. Those that were replaced stay loaded until a restart, for
    /// scripts may put them back.
    static void SetLightmap(int32_t lightmapMode, const std::string &prefix, const std::vector<std::string> &keys,
                            bool aIsClear);
    static Entries MergeLightMap(Entries a, const Entries &b);
    /// Leaves the scene without any.
    static void ClearLightmap();

    /// A picture by its path. None if there is no such one, which is logged.
    static Engine::Texture *GetTexture2DFromCache(const std::string &path);

    /// Before a restart: gives back all that is held.
    static void releaseAssetReference();

private:
    static Framework::AssetManager::TextureCache mTextureDict;
    static std::unordered_map<std::string, int32_t> mTextureCountDict; // how many lightmaps show it, by its path
    static std::unordered_map<Entry, std::string> mLightTextureDict;   // made here
};
}
