/*
 * Opens the movie named by videoPath when the component is enabled and stops it when disabled. A
 * missing player or movie leads to a warning and no playback. OnPack checks the folder ahead of
 * that.
 */
#include "client/video/VideoAutoPlayer.h"

#include "client/assets/AssetMgr.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

static const auto description =
    Describe<VideoAutoPlayer, Component>("VideoAutoPlayer").Members<&VideoAutoPlayer::videoPath>();

// The slash belongs to it, so that cutting it off "movie/harbour.mp4" leaves "harbour.mp4", the
// bare name that the lookups below take.
static constexpr std::string_view FOLDER = "movie/";

void VideoAutoPlayer::OnEnable()
{
    const auto warn = [this](const std::string &aText) { Console::Warn(CallName("OnEnable") + ": " + aText); };
    MoviePlayer *player = Player();
    if (!player) return warn("there is no Engine.MovieImage with a player beside it");
    const std::string name = videoPath.starts_with(FOLDER) ? videoPath.substr(FOLDER.size()) : "";
    const auto list = AssetMgr::Instance ? AssetMgr::Instance->CurAssetList() : nullptr;
    if (!list || !list->IsResFileExist(std::string(AssetMgr::ResTypeVideo), name))
        return warn("the game has no movie \"" + videoPath + "\"");
    player->Open(AssetMgr::Instance->GetVideoPath(name), true);
}

void VideoAutoPlayer::OnDisable()
{
    // The player is asked for anew, as there may be none by now.
    if (MoviePlayer *player = Player()) player->Stop();
}

void VideoAutoPlayer::OnPack(const Complaints &aTell) const
{
    if (!videoPath.starts_with(FOLDER)) aTell("videoPath", "movies lie in the folder \"movie\"");
}
