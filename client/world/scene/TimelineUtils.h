#pragma once

#include "client/lua/Callbacks.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Director.h"

namespace Quillmark::Framework
{
/// Puts what is there in the game into the parts of a cut-scene. A track is found by its exact name; of several, the
/// first counts.
class TimelineUtils
{
public:
    /// A copy of a template plays the part. It takes the place of the first thing at the mount point, to which the path
    /// leads from the director's object.
    static void TimelineBindTo(Engine::Director &aDirector, const std::string &aAssetPath, const std::string &aPath,
                               const std::string &aTrack);
    /// So does a scene object, or the one that a component is on; none leaves the track without anything to move.
    static void TimelineBindTo(Engine::Director &aDirector, Engine::Object *aObj, const std::string &aTrack);
    /// And in its own way: clips of the track that it has under the same name give way to its own.
    static void TimelineBindAnimation(Engine::Director &aDirector, Engine::Animator &aObj, const std::string &aTrack);
    static void BindTrackAnimation(Engine::Timeline::Track &aTrack, const Engine::Animator &aAnimator);

    static std::vector<std::string> TimelineTrackNameArr(const Engine::Director &aDirector);

    // For scripts alone.
    static LuaIntegration::FuncPlayVideo PlayVideo;
    static LuaIntegration::ActionBattleCameraSync BattleCameraSync;
};
}
