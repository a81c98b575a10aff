#pragma once

#include "engine/assets/Asset.h"

#include <memory>
#include <vector>

namespace ScrObjData
{
struct SoundBanksInfoSetting
{
    /// The sound event's name.
    std::string id;
    float duration = 0;
};

/// How long sound events last, as authors have written it down.
class SoundBanksInfoProfile : public Engine::Asset
{
public:
    using Setting = std::shared_ptr<SoundBanksInfoSetting>;
    std::vector<Setting> settings;

    void AddSetting(const Setting &aSetting) { settings.push_back(aSetting); }
    /// The first setting of that id, or none.
    Setting GetSettingById(const std::string &aId) const;
};
}
