/*
 * Binds the settings Dao to the sound bank profile: its asset path, its list, and the id as the
 * key.
 */
#pragma once

#include "client/config/ScrSettingsBaseDao.h"
#include "client/config/SoundBanksInfoProfile.h"

namespace ScrObjData::Dao
{
class SoundBanksInfoProfileDao : public ScrSettingsBaseDao<SoundBanksInfoProfile, SoundBanksInfoSetting>
{
public:
    std::string GetProfileFullPath() const override
    {
        return "Assets/GameResources/settings/soundbanksinfoprofile.asset";
    }
    int32_t GetSettingsLength() const override { return int32_t(GetSettings().size()); }
    // Needs a loaded profile, which BuildIndex makes sure of before it asks for the list.
    const std::vector<Setting> &GetSettings() const override { return Profile()->settings; }
    /// Of settings with the same id, the last one counts.
    void AddPrimaryIndex(const Setting &aSetting) override { mCacheSettings[aSetting->id] = aSetting; }
};
}
