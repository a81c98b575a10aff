/*
 * Binds models, scene objects and animators to the named tracks of a director, so that a cut-scene
 * moves what the game supplies. A call looks up its track and writes the track's Bound; a mount
 * point or track that isn't found is logged as a warning and leaves Bound as it was. For a model,
 * the call also loads it and places it at a mount point first. For an animator, it goes on to
 * exchange clips inside the track itself.
 */
#include "client/world/scene/TimelineUtils.h"

#include "client/assets/instances/AssetManager.h"
#include "client/core/Log.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;
using Templates = ResourceManager::AssetManager;

namespace Quillmark::Framework
{
// The function has two overloads, so a cast has to pick one before its address can serve as a
// template argument.
static constexpr auto BIND_MODEL =
    static_cast<void (*)(Director &, const std::string &, const std::string &, const std::string &)>(
        &TimelineUtils::TimelineBindTo);
static constexpr auto BIND_OBJECT =
    static_cast<void (*)(Director &, Object *, const std::string &)>(&TimelineUtils::TimelineBindTo);
static const auto description =
    Describe<TimelineUtils>("Quillmark.Framework.TimelineUtils")
        .Members<BIND_MODEL, BIND_OBJECT, &TimelineUtils::TimelineBindAnimation, &TimelineUtils::TimelineTrackNameArr,
                 &TimelineUtils::PlayVideo, &TimelineUtils::BattleCameraSync>();

LuaIntegration::FuncPlayVideo TimelineUtils::PlayVideo;
LuaIntegration::ActionBattleCameraSync TimelineUtils::BattleCameraSync;

static void WarnOf(const std::string &aBound, const std::string &aTrack)
{
    Log::Warn("bind object " + aBound + " to timeline track failed, track " + aTrack + " was not found" +
              Console::ScriptPlace());
}

void TimelineUtils::TimelineBindTo(Director &aDirector, const std::string &aAssetPath, const std::string &aPath,
                                   const std::string &aTrack)
{
    Transform *mount = aDirector.Transform().Find(aPath);
    if (!mount)
        return Log::Warn("bind object " + aAssetPath + " to timeline track failed, there is no " + aPath + " below " +
                         aDirector.Owner().Name() + Console::ScriptPlace());
    // Further children stay. The first goes before the new model is loaded, so a load that fails
    // leaves the mount point without either, while the track keeps its old Bound.
    if (mount->ChildCount() > 0)
    {
        SceneObject &before = mount->Child(0)->Owner();
        if (Templates::instance()->instanceAssetRef.contains(&before)) Templates::instance()->DestroyObj(&before);
        DestroyNow(&before);
    }
    SceneObject *model = Templates::instance()->SyncLoadObj(aAssetPath, mount, nullptr);
    if (!model) return;
    model->Transform().SetLocalPosition({});
    // A wrong track name costs the binding alone: the model is loaded by now and stays at the
    // mount point.
    if (const auto track = aDirector.Find(aTrack)) track->Bound = model;
    else WarnOf(aAssetPath, aTrack);
}

void TimelineUtils::TimelineBindTo(Director &aDirector, Object *aObj, const std::string &aTrack)
{
    if (const auto track = aDirector.Find(aTrack)) track->Bound = aObj;
    else WarnOf(aObj ? aObj->ToText() : "", aTrack);
}

void TimelineUtils::TimelineBindAnimation(Director &aDirector, Animator &aObj, const std::string &aTrack)
{
    // The kind is part of the search: a track of another kind with the same name is passed over,
    // so BindTrackAnimation can't throw from here.
    const auto isMeant = [&](const auto &aOne)
    { return aOne->Name == aTrack && aOne->Kind == Timeline::EKind::ANIMATION; };
    const auto track = std::ranges::find_if(aDirector.Tracks(), isMeant);
    if (track == aDirector.Tracks().end()) return WarnOf(aObj.ToText(), aTrack);
    (*track)->Bound = &aObj.Owner();
    BindTrackAnimation(**track, aObj);
}

void TimelineUtils::BindTrackAnimation(Timeline::Track &aTrack, const Animator &aAnimator)
{
    if (aTrack.Kind != Timeline::EKind::ANIMATION)
        throw std::invalid_argument("the track " + aTrack.Name + " plays no animations");
    const std::vector<AnimationClip *> own = aAnimator.Clips();
    for (const auto &clip : aTrack.Clips)
    {
        if (!clip || !clip->Animation) continue;
        // If the track plays "wave" and the animator has a "wave" too, the animator's clip
        // replaces it in the track. A clip whose name the animator lacks stays.
        const auto same = std::ranges::find(own, clip->Animation->Name(), [](auto *aOwn) { return aOwn->Name(); });
        if (same != own.end()) clip->Animation = *same;
    }
}

std::vector<std::string> TimelineUtils::TimelineTrackNameArr(const Director &aDirector)
{
    std::vector<std::string> names;
    for (const auto &track : aDirector.Tracks()) names.push_back(track->Name);
    return names;
}
}
