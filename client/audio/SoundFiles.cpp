/*
 * Looks for sound files in two places: first in Folder, if one is set, then in the asset list of
 * AssetMgr. A caller gets a path from Find and hands it to Read, which looks in neither place
 * again.
 */
#include "client/audio/SoundFiles.h"

#include "client/assets/AssetMgr.h"
#include "client/files/FileUtils.h"

#include <stdexcept>

using Quillmark::Framework::FileUtils;
using Quillmark::Framework::AssetManager::AssetMgr;
namespace fs = std::filesystem;

static const std::string AUDIO(AssetMgr::ResTypeAudio);

std::string SoundFiles::Folder;

/// The file's path in the folder for sounds of updates, or nothing if that lacks it. No name leads out of it.
static std::string FindInFolder(const std::string &aName)
{
    // Normalising gathers the steps up at the front: "a/../../b" becomes "../b" and is turned
    // down, while "a/../b" becomes "b" and may pass.
    const fs::path name = fs::path(aName).lexically_normal();
    if (SoundFiles::Folder.empty() || name.empty() || name.is_absolute() || *name.begin() == "..") return "";
    const fs::path file = SoundFiles::Folder / name;
    // With an error code the check doesn't throw; a failure counts as no file.
    std::error_code ignored;
    return fs::is_regular_file(file, ignored) ? file.string() : "";
}

bool SoundFiles::Has(const std::string &aName)
{
    const auto &list = AssetMgr::Instance->CurAssetList();
    return !FindInFolder(aName).empty() || (list && list->IsResFileExist(AUDIO, aName));
}

std::string SoundFiles::Find(const std::string &aName)
{
    if (std::string file = FindInFolder(aName); !file.empty()) return file;
    if (!Has(aName)) throw std::runtime_error("the game has no audio/" + aName);
    bool isHotfix = false;
    return AssetMgr::Instance->GetResPath(aName, AUDIO, true, isHotfix);
}

Engine::Bytes SoundFiles::Read(const std::string &aPlace)
{
    auto content = FileUtils::LoadBytes(aPlace);
    if (!content) throw std::runtime_error(aPlace + " can't be read");
    return std::move(*content);
}
