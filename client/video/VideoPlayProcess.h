#pragma once

#include "client/video/VideoPlayMessagePort.h"

namespace Quillmark::GD::Video
{
/// One playback of a movie, with a player of its own. Without one, for the game has no template of it, all calls are
/// let pass.
class VideoPlayProcess
{
public:
    using Port = std::shared_ptr<VideoPlayMessagePort>;
    /// A playback of a file in the game's folder "movie".
    VideoPlayProcess(const std::string &aPath, Engine::Transform *aParent, const Port &aMessagePort);

    /// Plays from the beginning. Gives the player.
    Engine::MoviePlayer *Play();
    void Pause();
    void Continue();
    void Stop();
    /// Sets the volume, from 0 to 1.
    void SetVolum(float aVolume);
    void SetMute(bool aMute);

    /// Stops it for good. Its player goes with the next `Update`.
    void Destroy();
    /// Is called in each frame.
    void Update();
    /// Is called before a scene is left, which takes its players along: then the film is over, for whoever waits for
    /// its end.
    static void LeaveScene(const std::shared_ptr<VideoPlayProcess> &aProcess);
    /// Ends the player at once.
    void DestroyImp();

    bool IsDestroyed() const { return isDestroyed; }
    Engine::MoviePlayer *GetMediaPlayer() const { return mediaPlayer.Get(); }
    const std::string &GetPath() const { return path; }

    static void SetTransParent(Engine::Transform *aTrans, Engine::Transform *aTransParent, bool aReset);

private:
    static constexpr const char *mediaPlayerPath = "Assets/GameResources/MediaPlayer/MediaPlayer.prefab";

    static Engine::MoviePlayer *CreateNewMediaPlayer(Engine::Transform *aParent);
    static void OnVideoEvent(VideoPlayMessagePort &aPort, Engine::MoviePlayer &aPlayer, const Engine::MovieNews &aNews);

    const std::string path;
    const Port port;
    Engine::Ref<Engine::MoviePlayer> mediaPlayer;
    bool isDestroyed = false;
};
}
