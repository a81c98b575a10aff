#pragma once

#include "client/core/Singleton.h"
#include "client/video/VideoPlayProcess.h"
#include "engine/video/MovieImage.h"

#include <algorithm>

namespace Quillmark::GD::Video
{
/// Plays the game's movies for scripts. Each has a process, which is there until somebody destroys it.
class VideoPlayManager : public TSingleton<VideoPlayManager>
{
public:
    using Process = std::shared_ptr<VideoPlayProcess>;
    using Port = VideoPlayProcess::Port;

    VideoPlayManager();

    /// Begins a movie on the display. The first function hears of its end, also if it can't be played, and the second
    /// one of all that happens.
    Process InitAndPlay(const std::string &aPath, const NormalPlayerMessagePort::FinishedCallback &aCb,
                        const NormalPlayerMessagePort::EventCallback &aDefaultEvent, Engine::MovieImage *aDisplay);
    Process InitAndPlay(const std::string &aPath, const Port &aMessagePort);
    /// A playback that begins only when it is told to, and that the caller ends.
    Process CreateNewProcess(const std::string &aPath, const Port &aMessagePort) const;

    // These let none pass.
    static void Play(const Process &aProcess);
    static void Pause(const Process &aProcess);
    static void Continue(const Process &aProcess);
    static void Stop(const Process &aProcess);
    static void Destroy(const Process &aProcess);
    static void DestroyImp(const Process &aProcess);

    /// Destroys all.
    void Clear();
    /// Is called in each frame: ends the players of playbacks that are destroyed.
    void Update();
    /// Is called before a scene is left.
    void LeaveScene() const { std::ranges::for_each(allProcess, &VideoPlayProcess::LeaveScene); }

    /// The player of the game is there, or has left.
    void OnPCPlayingStateChange(bool aIsPlaying);
    static void SetProcessSettings(const Process &aProcess);
    /// The music's, from 0 to 1, as the player of the game has set it.
    static float GetBgmVolumeRate();
    static float GetVideoVolumRatio(const Process & /*aProcess*/) { return 1; }
    static bool shouldMute() { return false; }

    /// Whether the game has that movie, as its scripts know.
    static bool ExistCgRecourcesByPath(const std::string &aPath);

private:
    Process Begin(const std::string &aPath, const Port &aMessagePort);

    const Engine::Ref<Engine::Transform> transRoot; // gone once its scene is left
    std::vector<Process> allProcess;
};
}
