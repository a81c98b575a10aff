#pragma once

#include "client/assets/legacy/AssetMono.h"

namespace ResourceManagementUnit
{
/// The same assets for those who like to be called back. One can be placed in a scene, or is made when it is first
/// asked for.
class AssetLoader : public Quillmark::Asset::AssetMono
{
public:
    /// Stays through all scenes. Never one that a scene brought.
    static AssetLoader *instance();

    /// Calls the function at once, with none if there is nothing of that class.
    template <class M = Engine::Object>
    void LoadAssetSync(const std::string &aResPath, const std::type_identity_t<Engine::Delegate<void(M *)>> &aFunc)
    {
        if (!aFunc) return Engine::Console::Error("AssetLoader.LoadAssetSync() func == null ERROR!!!");
        M *asset = Approach()->RequestSyncT<M>(aResPath);
        if (!asset) Engine::Console::Error("AssetLoader.LoadAssetSync() Load Asset == null resPath = " + aResPath);
        aFunc(asset);
    }
    template <class M = Engine::Object>
    void LoadAssetAsync(const std::string &aKey, const std::type_identity_t<Quillmark::Asset::Callback<M>> &aCallback,
                        const Engine::Value &aState = {})
    {
        Approach()->RequestAsyncT<M>(aKey, aCallback, aState);
    }
    void Return(const std::string &aKey, int32_t aTimes) { Approach()->Return(aKey, aTimes); }
    void UnloadUnused() { Approach()->UnloadUnused(); }

    /// Ends this loader.
    void Cleanup();
};
}
