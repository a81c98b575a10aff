#include "client/audio/SoundFiles.h"

#include "client/assets/AssetMgr.h"
#include "client/util/FileUtils.h"

#include <stdexcept>

using Quillmark::Framework::FileUtils;
using Quillmark::Framework::AssetManager::AssetMgr;

static const std::string AUDIO(AssetMgr::ResTypeAudio);

bool SoundFiles::Has(const std::string &aName)
{
    const auto &list = AssetMgr::Instance->CurAssetList();
    std::string file;
    return list && list->GetResFileByName(AUDIO, aName, file);
}

Engine::Bytes SoundFiles::Read(const std::string &aName)
{
    bool isHotfix = false;
    auto content =
        Has(aName) ? FileUtils::LoadBytes(AssetMgr::Instance->GetResPath(aName, AUDIO, true, isHotfix)) : std::nullopt;
    if (!content) throw std::runtime_error("the game has no audio/" + aName);
    return std::move(*content);
}
