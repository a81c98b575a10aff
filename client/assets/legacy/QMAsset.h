#pragma once

#include "client/assets/legacy/AssetMono.h"

#include <optional>

namespace Engine
{
class SpriteAtlas;
}

namespace Quillmark::Asset
{
/// The older asset system, for code that has no component of it. Before `Init` it finds nothing, which is logged.
///
///   if (auto *chart = QMAsset::Request<Engine::Texture>("Chart/sea.png")) Show(chart);
///   ...
///   QMAsset::Return("Chart/sea.png", 1);
class QMAsset
{
public:
    static constexpr std::string_view AssetPrefixDefault = "Assets/GameResources/", ExtAtlas = ".spriteatlas";

    static void Init();
    static bool Inited() { return bool(mono); }

    static bool IsAssetExist(const std::string &aKey);
    /// The first object of that class in the file, or none. One that is found stays until it is given back.
    template <class M = Engine::Object>
    static M *Request(const std::string &aKey)
    {
        IApproach *approach = Approach(" " + aKey);
        return approach ? approach->RequestSyncT<M>(aKey) : nullptr;
    }
    template <class M = Engine::Object>
    static void Request(const std::string &aKey, const std::type_identity_t<Callback<M>> &aCallback,
                        const Engine::Value &aState = {})
    {
        if (IApproach *approach = Approach()) approach->RequestAsyncT<M>(aKey, aCallback, aState);
    }
    /// An atlas; the ending of its path may be left out.
    static Engine::SpriteAtlas *RequestAtlas(const std::string &aKey);
    /// The text of an asset, which needn't be given back.
    static std::optional<std::string> GetText(const std::string &aKey);
    static void Return(const std::string &aKey, int32_t aTimes);
    static void UnloadUnused();

    /// What is loaded stays.
    static void Cleanup();

    /// For the game's own use.
    static inline int32_t Version = 0;

private:
    /// What loads the assets. None before `Init`, which is logged with the rest of the line.
    static IApproach *Approach(const std::string &aRest = {});

    static Engine::Ref<AssetMono> mono;
};
}
