#include "client/assets/manager/AssetReference.h"

#include "client/assets/manager/AssetMgr.h"
#include "client/assets/manager/Log.h"
#include "engine/core/Describe.h"

using Engine::Describe;
using Engine::Object;

namespace Quillmark::AssetManager
{
static const auto pool = Describe<ObjectPool<AssetReference>>("Quillmark.AssetManager.ObjectPool")
                             .Constructor<>()
                             .Members<&ObjectPool<AssetReference>::Get, &ObjectPool<AssetReference>::Restore>();
static const auto description = Describe<AssetReference>("Quillmark.AssetManager.AssetReference")
                                    .Members<&AssetReference::Pool, &AssetReference::CreateAssetReference,
                                             &AssetReference::Dispose, &AssetReference::ToString>()
                                    .Property<&AssetReference::Asset>()
                                    .Property<&AssetReference::Errno>()
                                    .Property<&AssetReference::LoadAssetKey>()
                                    .Property<&AssetReference::AssetKey>();

std::shared_ptr<ObjectPool<AssetReference>> AssetReference::Pool = std::make_shared<ObjectPool<AssetReference>>();

AssetReferencePtr AssetReference::CreateAssetReference(const std::string &aLoadAssetKey, const std::string &aAssetKey,
                                                       Object *aAsset, LoadErrno aErrno, int32_t aGeneration)
{
    auto reference = std::make_shared<AssetReference>();
    reference->Init(aLoadAssetKey, aAssetKey, aAsset, aErrno, aGeneration);
    return reference;
}

AssetReference::~AssetReference() { Dispose(); }

void AssetReference::Init(const std::string &aLoadAssetKey, const std::string &aRuntimeAssetKey, Object *aAsset,
                          LoadErrno aErrno, int32_t aGeneration)
{
    mLoadAssetKey = aLoadAssetKey;
    mErrno = aErrno;
    mGeneration = aGeneration;
    if (aErrno == LoadErrno::Ok)
    {
        if (!AssetMgr::Instance || !AssetMgr::Instance->AddAssetRef(aRuntimeAssetKey))
        {
            mErrno = LoadErrno::AddAssetRefFailed;
            return Log::Fatal("AddRef for asset:" + aLoadAssetKey + " failed. return empty ref");
        }
        mAssetKey = aRuntimeAssetKey;
    }
    mAsset = aAsset;
}

void AssetReference::Dispose()
{
    if (mAssetKey.empty()) return;
    Log::Debug([this] { return "AssetReference.Dispose() " + mAssetKey; });
    AssetMgr::ReturnAsset(std::exchange(mAssetKey, {}), mGeneration);
    mLoadAssetKey.clear();
    mAsset = nullptr;
    mErrno = LoadErrno::Unknown;
    mGeneration = 0;
}

void AssetReference::Recycle()
{
    Dispose();
    if (mGeneration < 0) Log::Warn("Recycle twice or not init");
    mGeneration = -1;
}

std::string AssetReference::ToString() const { return "[AssetReference Key:" + mLoadAssetKey + "]"; }
}
