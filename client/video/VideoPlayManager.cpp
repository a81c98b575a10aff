/*
 * Starts movies for scripts, keeps the playbacks it began in allProcess and ends them in two
 * steps. InitAndPlay makes a process through Begin, applies the sound settings and plays it.
 * Destroy and Clear stop a process and mark it; the next Update ends its player and drops it from
 * the list. The calls that control a single process are static and don't look at the list, so they
 * also serve processes that it doesn't hold.
 */
#include "client/video/VideoPlayManager.h"

#include "client/lua/HostcodeToLuaFunc.h"
#include "engine/core/Describe.h"
#include "engine/core/Preferences.h"
#include "engine/scene/GameEnd.h"

using namespace Engine;
using Quillmark::Lua::HostcodeToLuaFunc;

namespace Quillmark::GD::Video
{
using Manager = VideoPlayManager;
using Normal = NormalPlayerMessagePort;

// InitAndPlay has two overloads, so the cast has to pick one. Members and Defaults below must both
// name the same one.
static constexpr auto PLAY_FOR_SCRIPTS =
    static_cast<Manager::Process (Manager::*)(const std::string &, const Normal::FinishedCallback &,
                                              const Normal::EventCallback &, MovieImage *)>(&Manager::InitAndPlay);

// Three defaults for InitAndPlay leave only the path to be given; the one for CreateNewProcess
// stands for the port.
static const auto description =
    Describe<Manager>("Quillmark.GD.Video.VideoPlayManager")
        .Members<&Manager::GetInstance, PLAY_FOR_SCRIPTS,
                 static_cast<Manager::Process (Manager::*)(const std::string &, const Manager::Port &)>(
                     &Manager::InitAndPlay),
                 &Manager::CreateNewProcess, &Manager::Play, &Manager::Pause, &Manager::Continue, &Manager::Stop,
                 &Manager::Destroy, &Manager::DestroyImp, &Manager::Clear, &Manager::Update>()
        .Members<&Manager::OnPCPlayingStateChange, &Manager::SetProcessSettings, &Manager::GetBgmVolumeRate,
                 &Manager::GetVideoVolumRatio, &Manager::shouldMute, &Manager::ExistCgRecourcesByPath>()
        .Defaults<PLAY_FOR_SCRIPTS>({nullptr, nullptr, nullptr})
        .Defaults<&Manager::CreateNewProcess>({nullptr});
// The comma expression is there for its side effect: initializing the constant signs up the
// handler.
static const bool registered =
    (GameEnd::On(EGameEnd::PARTS,
                 []
                 {
                     if (const auto movies = Manager::Existing())
                     {
                         movies->Clear();
                         movies->Update(); // ends the players too, before the scripts that hear of them
                     }
                 }),
     true);

Manager::VideoPlayManager() : transRoot(&SceneObject::Make("MediaPlayerRoot")->Transform()) {}

Manager::Process Manager::InitAndPlay(const std::string &aPath, const Normal::FinishedCallback &aCb,
                                      const Normal::EventCallback &aDefaultEvent, MovieImage *aDisplay)
{
    const Process process = Begin(aPath, std::make_shared<NormalLuaPlayerMessagePort>(aCb, aDefaultEvent));
    // Joined before Play, so that the display already has the player when the movie opens.
    if (aDisplay) aDisplay->SetPlayer(process->GetMediaPlayer());
    Play(process);
    return process;
}

Manager::Process Manager::InitAndPlay(const std::string &aPath, const Port &aMessagePort)
{
    const Process process = Begin(aPath, aMessagePort);
    Play(process);
    return process;
}

Manager::Process Manager::Begin(const std::string &aPath, const Port &aMessagePort)
{
    allProcess.push_back(CreateNewProcess(aPath, aMessagePort));
    return allProcess.back();
}

// Begin enters the result in allProcess, this does not. A direct caller gets no Update or Clear
// from the manager and must end the process with DestroyImp, or with Destroy and then the
// process's own Update.
Manager::Process Manager::CreateNewProcess(const std::string &aPath, const Port &aMessagePort) const
{
    return std::make_shared<VideoPlayProcess>(aPath, transRoot.Get(), aMessagePort);
}

void Manager::Play(const Process &aProcess)
{
    SetProcessSettings(aProcess);
    if (aProcess) aProcess->Play();
}

// Runs at each Play, so a volume changed in the settings reaches a movie when it is next played.
// It also lifts a mute that OnPCPlayingStateChange has set.
void Manager::SetProcessSettings(const Process &aProcess)
{
    if (!aProcess) return;
    aProcess->SetVolum(GetBgmVolumeRate());
    aProcess->SetMute(false);
    if (MoviePlayer *player = aProcess->GetMediaPlayer()) player->PausesWithApp = true;
}

// The setting is a percentage: 80 gives 0.8, and one that was never set gives 100 / 100 = 1.
float Manager::GetBgmVolumeRate() { return Preferences::GetFloat("Music_Bus_Volume", 100) / 100; }

void Manager::Pause(const Process &aProcess)
{
    if (aProcess) aProcess->Pause();
}

void Manager::Continue(const Process &aProcess)
{
    if (aProcess) aProcess->Continue();
}

void Manager::Stop(const Process &aProcess)
{
    if (aProcess) aProcess->Stop();
}

void Manager::Destroy(const Process &aProcess)
{
    if (aProcess) aProcess->Destroy();
}

void Manager::DestroyImp(const Process &aProcess)
{
    if (aProcess) aProcess->DestroyImp();
}

void Manager::Clear()
{
    for (const Process &process : allProcess) process->Destroy();
}

void Manager::Update()
{
    for (const Process &process : allProcess) process->Update();
    // Both conditions are needed: a process whose player left with its scene stays listed until
    // somebody destroys it.
    std::erase_if(allProcess, [](const Process &aOne) { return aOne->IsDestroyed() && !aOne->GetMediaPlayer(); });
}

void Manager::OnPCPlayingStateChange(bool aIsPlaying)
{
    for (const Process &process : allProcess) process->SetMute(!aIsPlaying);
}

bool Manager::ExistCgRecourcesByPath(const std::string &aPath)
{
    return HostcodeToLuaFunc::ExistCgRecourcesByPath(aPath);
}
}
