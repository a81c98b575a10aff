/*
 * Loads the sprites behind one path at most once at a time and puts them into playing order.
 * Callers queue up while a load runs and are called back together when it succeeds; later ones are
 * called at once. The loaded asset's reference is kept with the sprites.
 */
#include "client/world/sprites/Frames.h"

#include "client/core/Log.h"
#include "engine/coding/ParseNumber.h"
#include "engine/core/Describe.h"
#include "engine/render/SpriteAtlas.h"

#include <algorithm>
#include <map>

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetLoadPriority;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::AssetReferencePtr;

namespace Quillmark::Framework::SpriteAsset
{
static const auto description = Describe<Frames>("Quillmark.Framework.SpriteAsset.Frames")
                                    .Members<&Frames::Mirror, &Frames::AtlasFilePath, &Frames::SpriteCount>();

namespace
{
using Sprites = std::vector<Ref<Sprite>>;

// It has to be a reference: InOrder keeps views into these names.
const std::string &NameOf(const Ref<Sprite> &aSprite) { return aSprite->Name(); }

/// Programs that pack pictures often sort them by name, so that "walk_10" comes before "walk_2". Where all are called
/// alike but for a number at the end, that tells their order.
Sprites InOrder(const Sprites &aSprites)
{
    std::map<uint32_t, Ref<Sprite>> numbered;
    std::string_view common;
    for (const Ref<Sprite> &sprite : aSprites)
    {
        const std::string_view name = NameOf(sprite);
        // A name of digits alone gives npos + 1, which is 0: an empty stem, and the whole name as
        // the number.
        const size_t end = name.find_last_not_of("0123456789") + 1;
        const auto number = ParseNumber<uint32_t>(name.substr(end));
        if (numbered.empty()) common = name.substr(0, end);
        // One sprite without a number, with another stem or with a number already taken, as
        // "walk_1" and "walk_01", leaves the whole list as it came.
        if (!number || name.substr(0, end) != common || !numbered.emplace(*number, sprite).second) return aSprites;
    }
    Sprites sorted;
    for (const auto &[number, sprite] : numbered) sorted.push_back(sprite);
    return sorted;
}
}

void RuntimeFrames::Load(const LuaIntegration::ActionVoid &aCallback)
{
    // Without a path there is nothing to fetch: it counts as loaded, with no sprites.
    if (mPath.empty()) IsLoaded = true;
    if (IsLoaded) return aCallback();
    mWaiting.push_back(aCallback);
    if (std::exchange(mIsLoading, true)) return;
    // The callback holds a shared pointer, so this lives until the load is over; it must therefore
    // be owned by one itself.
    AssetMgr::Instance->LoadAllSubAssetsAsync(
        mPath,
        [self = shared_from_this()](const auto &aReference, const auto &aParts) { self->Take(aReference, aParts); },
        AssetLoadPriority::Normal);
}

void RuntimeFrames::Take(const AssetReferencePtr &aReference, const std::shared_ptr<AssetMgr::SubAssets> &aParts)
{
    // Cleared on failure too, so that a later Load tries again. Those who waited for the failed
    // one are dropped.
    mIsLoading = false;
    const auto waiting = std::exchange(mWaiting, {});
    if (!aParts) return;
    mAtlasAssetRef = aReference;
    IsLoaded = true;
    const auto *list = dynamic_cast<const SpriteAtlas *>(aReference->Asset());
    if (list) SpriteArr = list->Sprites;
    else
        for (const Ref<Object> &part : *aParts)
            if (auto *sprite = dynamic_cast<Sprite *>(part.Get())) SpriteArr.push_back(sprite);
    // Has to come before the sorting, which reads the name of each sprite.
    std::erase(SpriteArr, nullptr);
    if (SpriteArr.empty()) Log::Warn("there are no sprites in " + mPath);
    // What somebody has put in an order of his own stays so.
    if (!list || std::ranges::is_sorted(SpriteArr, {}, &NameOf)) SpriteArr = InOrder(SpriteArr);
    for (const auto &callback : waiting) Guard("what waits for " + mPath, callback);
}
}
