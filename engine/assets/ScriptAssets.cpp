/*
 * Lists the assets that scripts made and destroys those still there when the game is left.
 */
#include "engine/assets/ScriptAssets.h"

#include "engine/scene/GameEnd.h"

#include <vector>

namespace Engine
{
static std::vector<Ref<Asset>> made;
static size_t most = 0; // so many, and those that have ended are taken out
static const bool registered = (GameEnd::On(EGameEnd::LEFT, &ScriptAssets::End), true);

void ScriptAssets::Add(Asset &aAsset)
{
    if (made.size() >= most)
    {
        std::erase(made, nullptr);
        // With 10 still alive the next clearing comes at 36, so its cost per asset stays small.
        most = 2 * made.size() + 16;
    }
    made.emplace_back(&aAsset);
}

void ScriptAssets::End()
{
    for (const Ref<Asset> &asset : std::exchange(made, {})) DestroyNow(asset);
}
}
