/*
 * Keeps pictures loaded by holding one asset reference for each formatted path. Load answers from
 * the map or fills it, while Release and ReleaseAll take references out and hand them to the
 * reference pool. Loads aren't counted: one Release lets go of a path, however often it was
 * loaded.
 */
#include "client/assets/TextureCache.h"

#include "client/assets/AssetMgr.h"

using namespace Engine;
using Quillmark::AssetManager::AssetReference;
using Quillmark::AssetManager::AssetReferencePtr;

namespace Quillmark::Framework::AssetManager
{
Texture *TextureCache::Load(const std::string &aPath)
{
    const std::string path = AssetMgr::FormatPath(aPath);
    auto known = mReferences.find(path);
    if (known == mReferences.end())
    {
        const AssetReferencePtr reference = AssetMgr::LoadAs(path, ClassOf<Texture>());
        if (!reference) return nullptr;
        known = mReferences.emplace(path, reference).first;
    }
    return dynamic_cast<Texture *>(known->second->Asset());
}

void TextureCache::Release(const std::string &aPath)
{
    if (const auto kept = mReferences.extract(AssetMgr::FormatPath(aPath)))
        AssetReference::Pool->Restore(kept.mapped());
}

void TextureCache::ReleaseAll()
{
    // The map is emptied before the first reference goes back, so nothing in it names a reference
    // already given up.
    for (const auto &[path, reference] : std::exchange(mReferences, {})) AssetReference::Pool->Restore(reference);
}
}
