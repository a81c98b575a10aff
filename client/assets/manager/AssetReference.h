#pragma once

#include "client/assets/manager/LoadErrno.h"
#include "client/assets/manager/ObjectPool.h"
#include "engine/core/Delegate.h"

namespace Quillmark::AssetManager
{
class RuntimeAssetInfo;

/// What every load answers with. Its asset stays loaded until it is given back. Several may hold the same reference:
/// once one of them gives it back, it is empty for all. One that is dropped gives itself back.
class AssetReference
{
public:
    /// Scripts may put another in its place.
    static std::shared_ptr<ObjectPool<AssetReference>> Pool;

    /// With `Ok` it takes a count on the runtime key. If nothing is loaded under it, it is empty, with
    /// `AddAssetRefFailed`.
    static std::shared_ptr<AssetReference> CreateAssetReference(const std::string &aLoadAssetKey,
                                                                const std::string &aAssetKey, Engine::Object *aAsset,
                                                                LoadErrno aErrno, int32_t aGeneration);
    AssetReference() = default;
    /// Takes a count on the loaded asset.
    AssetReference(std::string aLoadAssetKey, std::shared_ptr<RuntimeAssetInfo> aInfo, Engine::Object *aAsset,
                   int32_t aGeneration);
    /// Holds nothing.
    AssetReference(std::string aLoadAssetKey, Engine::Object *aAsset, LoadErrno aErrno, int32_t aGeneration);
    ~AssetReference();
    AssetReference(const AssetReference &) = delete;

    /// The loaded asset. None for a scene, too.
    Engine::Object *Asset() const { return mAsset.Get(); }
    LoadErrno Errno() const { return mErrno; }
    /// The key as the caller gave it, with a sub-asset's name behind it.
    const std::string &LoadAssetKey() const { return mLoadAssetKey; }
    /// The key under which the reference's count is held; empty if it holds none.
    std::string AssetKey() const;

    /// Gives the count back, in the manager's next step; the reference is empty at once. From any thread.
    void Dispose();
    /// The same, for the pool, which takes each only once.
    void Recycle();

    std::string ToString() const;

private:
    Engine::Ref<Engine::Object> mAsset;
    std::string mLoadAssetKey;
    std::shared_ptr<RuntimeAssetInfo> mInfo; // the asset that it holds a count on
    LoadErrno mErrno = LoadErrno::Ok;
    int32_t mGeneration = 0; // of the manager; -1 once recycled
};

using AssetReferencePtr = std::shared_ptr<AssetReference>;
/// Called once with the answer. The receiver gives the reference back when it no longer needs the asset.
using ActionAssetReference = Engine::Delegate<void(const AssetReferencePtr &aReference)>;
}
