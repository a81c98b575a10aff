/*
 * Describes the sound setting, its profile and its Dao to the engine under their full names, in
 * constants built at start-up, and implements the profile's own search by id. That search walks
 * the list, while the Dao answers from its map.
 */
#include "client/config/SoundBanksInfoProfileDao.h"

#include "engine/core/Describe.h"

#include <algorithm>

using Engine::Describe;

namespace ScrObjData
{
static const auto setting = Describe<SoundBanksInfoSetting>("ScrObjData.SoundBanksInfoSetting")
                                .Members<&SoundBanksInfoSetting::id, &SoundBanksInfoSetting::duration>()
                                .Constructor();
static const auto profile = Describe<SoundBanksInfoProfile, Engine::Asset>("ScrObjData.SoundBanksInfoProfile")
                                .Members<&SoundBanksInfoProfile::settings, &SoundBanksInfoProfile::AddSetting,
                                         &SoundBanksInfoProfile::GetSettingById>();
static const auto dao =
    Describe<Dao::SoundBanksInfoProfileDao>("ScrObjData.Dao.SoundBanksInfoProfileDao")
        .Members<&Dao::SoundBanksInfoProfileDao::LoadData, &Dao::SoundBanksInfoProfileDao::UnloadData,
                 &Dao::SoundBanksInfoProfileDao::GetSetting>()
        .Property<&Dao::SoundBanksInfoProfileDao::Profile>()
        .Constructor();

// Null entries are passed over before their id is read. With two settings "a" of durations 1 and
// 2, this gives the first, the Dao's GetSetting the second.
SoundBanksInfoProfile::Setting SoundBanksInfoProfile::GetSettingById(const std::string &aId) const
{
    const auto found =
        std::ranges::find_if(settings, [&](const Setting &aSetting) { return aSetting && aSetting->id == aId; });
    return found == settings.end() ? nullptr : *found;
}
}
