/*
 * Runs one playback: it loads a player from a prefab, passes the player's news on to the port and
 * takes the player down again. Destroy stops and disables the player and sets a flag; Update sees
 * the flag and calls DestroyImp, which disconnects the port and ends the object. If a scene takes
 * the player along, LeaveScene reports the end in its place.
 */
#include "client/video/VideoPlayProcess.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/instances/AssetManager.h"
#include "engine/core/Describe.h"
#include "engine/core/MainThread.h"
#include "engine/scene/Scene.h"
#include "engine/video/MovieImage.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Instances = ResourceManager::AssetManager;

// The engine's own classes, by the names of this family of games.
static const bool areNamed = (ClassOf<MoviePlayer>().AlsoEnter("Quillmark.Public.MediaPlayer"),
                              ClassOf<MovieImage>().AlsoEnter("Quillmark.Public.VideoCanvasDisplay"), true);

namespace Quillmark::GD::Video
{
using Process = VideoPlayProcess;

static const auto description =
    Describe<Process>("Quillmark.GD.Video.VideoPlayProcess")
        .Constructor<const std::string &, Transform *, const Process::Port &>()
        .Members<&Process::Play, &Process::Pause, &Process::Continue, &Process::Stop, &Process::SetVolum,
                 &Process::SetMute, &Process::Destroy, &Process::Update, &Process::DestroyImp, &Process::IsDestroyed,
                 &Process::GetMediaPlayer, &Process::GetPath, &Process::SetTransParent>();

// The port is never null: a missing one is replaced by the base class, which ignores all news. The
// other methods therefore use it untested.
Process::VideoPlayProcess(const std::string &aPath, Transform *aParent, const Port &aMessagePort)
    : path(aPath), port(aMessagePort ? aMessagePort : std::make_shared<VideoPlayMessagePort>()),
      mediaPlayer(CreateNewMediaPlayer(aParent))
{
    // The function holds the port and the player instead of this process, so news can still be
    // delivered after the process itself is gone.
    if (mediaPlayer)
        mediaPlayer->OnNews.Add([port = port, player = mediaPlayer](const MovieNews &aNews)
                                { OnVideoEvent(*port, *player, aNews); });
}

MoviePlayer *Process::CreateNewMediaPlayer(Transform *aParent)
{
    SceneObject *object = Instances::instance()->SyncLoadObj(mediaPlayerPath, nullptr, {});
    if (!object) return nullptr;
    SetTransParent(&object->Transform(), aParent, true);
    return object->GetOrAdd<MoviePlayer>();
}

void Process::SetTransParent(Transform *aTrans, Transform *aTransParent, bool aReset)
{
    // Without a parent nothing is reset either, and the object keeps the place it was loaded with.
    if (!aTrans || !aTransParent) return;
    aTrans->SetParent(aTransParent);
    if (!aReset) return;
    // This comes after SetParent, since local values count from the new parent.
    aTrans->SetLocalPosition(Vector3(0));
    aTrans->SetLocalScale(Vector3(1));
    aTrans->SetLocalAngles(Vector3(0));
}

// News without a fault goes on unchanged. A failure is logged and told as an end that keeps its
// fault: LoadFailed arrives as FinishedPlaying with LoadFailed, so the port can still tell it from
// a normal end.
void Process::OnVideoEvent(VideoPlayMessagePort &aPort, MoviePlayer &aPlayer, const MovieNews &aNews)
{
    if (aNews.Fault == EMovieFault::None) return aPort.OnVideoEvent(&aPlayer, aNews.Kind, aNews.Fault);
    const std::string_view fault = aNews.Fault == EMovieFault::LoadFailed ? NameOf<EMovieFault::LoadFailed>()
                                                                          : NameOf<EMovieFault::DecodeFailed>();
    Console::Error("PlayMediaError, EventType:" + std::string(NameOf<EMovieNews::Failed>()) +
                   ", ErrorCode:" + std::string(fault) + ", Path:" + aPlayer.Path());
    aPort.OnVideoEvent(&aPlayer, EMovieNews::FinishedPlaying, aNews.Fault); // so who waits for the end goes on
}

MoviePlayer *Process::Play()
{
    if (!mediaPlayer) return nullptr;
    // AssetMgr::Instance must be set before a movie is played.
    mediaPlayer->Open(AssetMgr::Instance->GetVideoPath(path), true);
    return mediaPlayer.Get();
}

void Process::Pause()
{
    if (mediaPlayer) mediaPlayer->Pause();
}

void Process::Continue()
{
    if (mediaPlayer) mediaPlayer->Play();
}

void Process::Stop()
{
    if (mediaPlayer) mediaPlayer->Stop();
}

void Process::SetVolum(float aVolume)
{
    if (mediaPlayer) mediaPlayer->SetVolume(aVolume);
}

void Process::SetMute(bool aMute)
{
    if (mediaPlayer) mediaPlayer->SetMuted(aMute);
}

void Process::Destroy()
{
    isDestroyed = true;
    Stop();
    if (mediaPlayer) mediaPlayer->SetEnabled(false);
}

void Process::Update()
{
    if (isDestroyed) DestroyImp();
}

void Process::LeaveScene(const std::shared_ptr<Process> &aProcess)
{
    const MoviePlayer *player = aProcess->GetMediaPlayer();
    // Nothing is reported for a player that has no movie open, or that lies in the persistent
    // scene and so outlives the change.
    if (!player || !player->IsOpen() || player->Owner().Scene() == &Scene::Persistent()) return;
    // The captured pointer keeps the process alive until this runs. It may have been destroyed by
    // then, hence the test, and its player may have gone with the scene, hence the null.
    MainThread::Post( // since who hears of it may open yet another scene
        [aProcess]
        {
            if (!aProcess->IsDestroyed())
                aProcess->port->OnVideoEvent(nullptr, EMovieNews::FinishedPlaying, EMovieFault::None);
        });
}

void Process::DestroyImp()
{
    if (!mediaPlayer) return;
    // Cleared first, so that nothing the player tells while it ends reaches the port.
    mediaPlayer->OnNews.Clear();
    // The field is already null when DestroyObj runs, so a further call returns at once and the
    // manager can drop the process.
    Instances::instance()->DestroyObj(&std::exchange(mediaPlayer, nullptr)->Owner());
}
}
