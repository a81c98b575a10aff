/*
 * Gives a load's answer a lifetime that carries one count on the loaded asset, and registers the
 * class and its pool for use by name. CreateAssetReference chooses between two constructors: one
 * takes a count, the other only carries an error. Dispose, through which the destructor and
 * Recycle go too, hands the count to ReturnQueue together with the generation in which it was
 * taken.
 */
#include "client/assets/manager/AssetReference.h"

#include "client/assets/manager/AssetMgr.h"
#include "client/assets/manager/Log.h"
#include "client/assets/manager/ReturnQueue.h"
#include "engine/core/Describe.h"

using Engine::Describe;
using Engine::Object;

namespace Quillmark::AssetManager
{
static const auto pool = Describe<ObjectPool<AssetReference>>("Quillmark.AssetManager.ObjectPool")
                             .Constructor<>()
                             .Members<&ObjectPool<AssetReference>::Get, &ObjectPool<AssetReference>::Restore>();

static const std::shared_ptr<ObjectPool<AssetReference>> &PoolNow() { return AssetReference::Pool; }
static void ReplacePool(std::shared_ptr<ObjectPool<AssetReference>> aPool)
{
    if (aPool) AssetReference::Pool = std::move(aPool); // the client always needs a pool
}

static const auto description =
    Describe<AssetReference>("Quillmark.AssetManager.AssetReference")
        .Members<&AssetReference::CreateAssetReference, &AssetReference::Dispose, &AssetReference::ToString>()
        .Property<&PoolNow, &ReplacePool>("Pool")
        .Property<&AssetReference::Asset>()
        .Property<&AssetReference::Errno>()
        .Property<&AssetReference::LoadAssetKey>()
        .Property<&AssetReference::AssetKey>();

std::shared_ptr<ObjectPool<AssetReference>> AssetReference::Pool = std::make_shared<ObjectPool<AssetReference>>();

AssetReference::AssetReference(std::string aLoadAssetKey, std::shared_ptr<RuntimeAssetInfo> aInfo, Object *aAsset,
                               int32_t aGeneration)
    : mAsset(aAsset), mLoadAssetKey(std::move(aLoadAssetKey)), mInfo(std::move(aInfo)), mGeneration(aGeneration)
{
    // The info must not be null here. CreateAssetReference comes this way only with one that it
    // found in the store.
    mInfo->AddRef();
}

AssetReference::AssetReference(std::string aLoadAssetKey, Object *aAsset, LoadErrno aErrno, int32_t aGeneration)
    : mAsset(aAsset), mLoadAssetKey(std::move(aLoadAssetKey)), mErrno(aErrno), mGeneration(aGeneration)
{
}

AssetReference::~AssetReference() { Dispose(); }

AssetReferencePtr AssetReference::CreateAssetReference(const std::string &aLoadAssetKey, const std::string &aAssetKey,
                                                       Object *aAsset, LoadErrno aErrno, int32_t aGeneration)
{
    // A failed load takes no count, so the store isn't asked, and AssetKey() stays empty.
    if (aErrno != LoadErrno::Ok) return std::make_shared<AssetReference>(aLoadAssetKey, aAsset, aErrno, aGeneration);
    if (AssetMgr::Instance)
        if (const auto &info = AssetMgr::Instance->RuntimeResStore()->TryGetRuntimeAsset(aAssetKey))
            return std::make_shared<AssetReference>(aLoadAssetKey, info, aAsset, aGeneration);
    Log::Fatal("AddRef for asset:" + aLoadAssetKey + " failed. return empty ref");
    // The asset is left out even if the caller gave one, because without a count nothing here
    // would keep it loaded.
    return std::make_shared<AssetReference>(aLoadAssetKey, nullptr, LoadErrno::AddAssetRefFailed, aGeneration);
}

std::string AssetReference::AssetKey() const { return mInfo ? mInfo->AssetKey : ""; }

void AssetReference::Dispose()
{
    // Without a count there is nothing to give back. A second call therefore does no harm, and a
    // failed reference keeps its key and its error.
    if (!mInfo) return;
    Log::Debug([this] { return "AssetReference.Dispose() " + mInfo->AssetKey; });
    // Comes after the log, which still reads the info, and before the generation is cleared below.
    ReturnQueue::Add(std::move(mInfo), mGeneration);
    mLoadAssetKey.clear();
    mAsset = nullptr;
    // An emptied reference must not go on reading as Ok.
    mErrno = LoadErrno::Unknown;
    mGeneration = 0;
}

void AssetReference::Recycle()
{
    Dispose();
    // A reference of generation 2 that holds a count gets 0 from Dispose and -1 below. On a second
    // call Dispose returns early, so the -1 is still there and is noticed.
    if (mGeneration < 0) Log::Warn("Recycle twice or not init");
    mGeneration = -1;
}

std::string AssetReference::ToString() const { return "[AssetReference Key:" + mLoadAssetKey + "]"; }
}
