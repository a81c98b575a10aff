/*
 * Swaps the scene's lightmaps and counts, by path, how many of those made here use each picture.
 * SetLightmap loads and counts; ClearLightmap counts down and releases a picture at zero. The
 * entry itself, compared by pointer, leads back to its path.
 */
#include "client/world/scene/LightmapUtils.h"

#include "client/assets/AssetMgr.h"
#include "engine/core/Describe.h"
#include "engine/scene/GameEnd.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::TextureCache;

namespace Quillmark::Lightmap
{
static const auto description =
    Describe<LightmapUtils>("Quillmark.Lightmap.LightmapUtils")
        .Members<&LightmapUtils::SetLightmap, &LightmapUtils::MergeLightMap, &LightmapUtils::ClearLightmap,
                 &LightmapUtils::GetTexture2DFromCache, &LightmapUtils::releaseAssetReference>();
// The comma drops the call's result and yields true, so that a static variable can run it.
static const bool registered = (GameEnd::On(EGameEnd::ASSETS, &LightmapUtils::releaseAssetReference), true);

TextureCache LightmapUtils::mTextureDict;
std::unordered_map<std::string, int32_t> LightmapUtils::mTextureCountDict;
std::unordered_map<LightmapUtils::Entry, std::string> LightmapUtils::mLightTextureDict;

void LightmapUtils::SetLightmap(int32_t /*lightmapMode*/, const std::string &prefix,
                                const std::vector<std::string> &keys, bool aIsClear)
{
    Entries entries;
    for (const std::string &key : keys)
    {
        const std::string path = AssetMgr::FormatPath(prefix + key);
        // A key that is given twice makes two entries and a count of 2, and its picture stays
        // until both are cleared.
        const Entry &entry = entries.emplace_back(std::make_shared<Engine::Lightmap>(GetTexture2DFromCache(path)));
        mLightTextureDict[entry] = path;
        ++mTextureCountDict[path];
    }
    Entries &all = SceneLight::Current()->Lightmaps;
    all = aIsClear ? std::move(entries) : MergeLightMap(std::move(all), entries);
}

LightmapUtils::Entries LightmapUtils::MergeLightMap(Entries a, const Entries &b)
{
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

void LightmapUtils::ClearLightmap()
{
    if (SceneLight::Values().Lightmaps.empty()) return;
    // The list is emptied first, so the scene no longer holds an entry whose picture is released
    // below.
    for (const Entry &entry : std::exchange(SceneLight::Current()->Lightmaps, {}))
    {
        // Entries that weren't made here give an empty node and are passed over. Taking the node
        // out also means that an entry listed twice is counted down once.
        const auto made = mLightTextureDict.extract(entry);
        if (!made || --mTextureCountDict[made.mapped()] > 0) continue;
        mTextureCountDict.erase(made.mapped());
        mTextureDict.Release(made.mapped());
    }
}

// Loading a picture this way adds nothing to its count.
Texture *LightmapUtils::GetTexture2DFromCache(const std::string &path) { return mTextureDict.Load(path); }

void LightmapUtils::releaseAssetReference()
{
    // This frees only what the scene still shows. ReleaseAll then takes the rest, such as pictures
    // of replaced lightmaps.
    ClearLightmap();
    mTextureDict.ReleaseAll();
    mTextureCountDict.clear();
    mLightTextureDict.clear();
}
}
