/*
 * Loads a profile asset, keeps the reference to it, and indexes its settings by id in a hash map.
 * LoadData drops what was there, loads the asset, casts it to P and calls BuildIndex, which hands
 * each non-null setting to AddPrimaryIndex. A derived class supplies the path, the list and its
 * length, and fills mCacheSettings in AddPrimaryIndex. GetSetting reads that map alone, so it
 * finds nothing before a load or after UnloadData.
 */
#pragma once

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"

#include <unordered_map>

namespace ScrObjData::Dao
{
/// Loads a profile, a data asset that lists settings, and finds them by their ids.
template <class P, class S>
class ScrSettingsBaseDao
{
public:
    using Setting = std::shared_ptr<S>;

    virtual ~ScrSettingsBaseDao() = default;

    /// Anew, if it was loaded before. What is wrong is logged, and what can be found of it is.
    void LoadData();
    void UnloadData();
    /// The setting of that id, or none.
    Setting GetSetting(const std::string &aId) const
    {
        const auto found = mCacheSettings.find(aId);
        return found == mCacheSettings.end() ? nullptr : found->second;
    }

    // Null until a load has succeeded, and again after UnloadData.
    P *Profile() const { return mProfile.Get(); }
    const std::unordered_map<std::string, Setting> &CacheSettings() const { return mCacheSettings; }

    virtual std::string GetProfileFullPath() const = 0;
    virtual int32_t GetSettingsLength() const = 0;
    virtual const std::vector<Setting> &GetSettings() const = 0;
    virtual void BuildIndex();
    // Adds nothing by itself: a class that keeps this version and BuildIndex gets an empty map.
    virtual void AddPrimaryIndex(const Setting & /*aSetting*/) {}

protected:
    std::unordered_map<std::string, Setting> mCacheSettings;

private:
    Engine::Ref<P> mProfile;
    Quillmark::AssetManager::AssetReferencePtr mAssetRef;
};

template <class P, class S>
void ScrSettingsBaseDao<P, S>::LoadData()
{
    using namespace Quillmark::Framework;
    UnloadData();
    const std::string path = AssetManager::AssetMgr::FormatPath(GetProfileFullPath());
    mAssetRef = AssetManager::AssetMgr::Instance->LoadAssetSync(path, AssetManager::AssetLoadPriority::Normal);
    if (!mAssetRef->Asset())
        return Log::Fatal(" " + path +
                          " failed.err: " + std::string(Quillmark::AssetManager::NameOf(mAssetRef->Errno())));
    mProfile = dynamic_cast<P *>(mAssetRef->Asset());
    if (mProfile) return BuildIndex();
    Log::Fatal("类型转换失败 " + path + " failed.");
    // An asset of another type is of no use here, so its reference goes back to the pool at once.
    UnloadData();
}

template <class P, class S>
void ScrSettingsBaseDao<P, S>::UnloadData()
{
    // The member is emptied as the reference is handed over, so a second UnloadData can't restore
    // it again.
    if (mAssetRef) Quillmark::AssetManager::AssetReference::Pool->Restore(std::exchange(mAssetRef, nullptr));
    mProfile = nullptr;
    mCacheSettings.clear();
}

template <class P, class S>
void ScrSettingsBaseDao<P, S>::BuildIndex()
{
    // This comes first because GetSettingsLength and GetSettings may read the profile.
    if (!mProfile) return;
    mCacheSettings.clear();
    mCacheSettings.reserve(size_t(GetSettingsLength()));
    size_t count = 0;
    for (const Setting &setting : GetSettings())
    {
        if (!setting) continue; // an author's null
        AddPrimaryIndex(setting);
        ++count;
    }
    // Ids a, b, a and a null give a count of 3 but a map of 2, which is logged. The null counts on
    // neither side.
    if (mCacheSettings.size() != count)
        Quillmark::Framework::Log::Fatal(GetProfileFullPath() + ":存在重复数据，请改数据");
}
}
