#pragma once

#include "client/lua/Callbacks.h"
#include "engine/scene/Component.h"
#include "engine/scene/IReused.h"

#include <functional>

namespace Quillmark::Framework::UI
{
/// The base of places that show one effect at a time, loaded by the path of its template. An effect that makes room for
/// another, comes too late, or outlives its holder goes back; whoever waits for an end hears of it once.
class EffectHolder : public Engine::Component, public Engine::IReused
{
public:
    using ActionBool = LuaIntegration::ActionBool;

    std::string mDefaultAssetPath;
    /// What is there now: a copy of the template, below this object.
    Engine::Ref<Engine::SceneObject> mEffObject;
    /// The path of the effect that is there, or on its way here.
    const std::string &mCurEffAssetPath() const { return mPath; }

    /// Takes an effect off the screen, and ends it with the frame. Its template needs no longer stay loaded for it.
    static void GiveBack(const Engine::Ref<Engine::SceneObject> &aEffect);
    /// On a page, its particles and trails have the page's units, and fall to its bottom; its texts are as grey as all
    /// around them.
    static void FitIn(const Engine::SceneObject &aEffect);

    void OnCreate() override;
    void OnDestroy() override { Leave(); }
    void OnReused() override { mCallbacks.clear(); }

protected:
    void OnEnd() override;

    /// In place of what is there or on its way. The function gets the effect, or none if that fails; nobody does if it
    /// is no longer wanted by then.
    void Load(const std::string &aPath, std::function<void(Engine::SceneObject *)> aTake);
    bool IsLoading() const { return mLoad != 0; }
    void Adopt(Engine::SceneObject &aEffect);
    /// There is nothing here, nor on its way.
    void Clear();

    /// Calls the function after so many seconds, unless the effect ends before.
    void EndLater(const Engine::Delegate<void()> &aEnd, float aSeconds);
    bool EndsLater() const { return mTimerId != -1; }
    void CancelEnd();

    /// Another play begins, in place of the one before, whose callback hears of that. False if this one gives way: one
    /// that such a callback asks for, that comes when the holder ends, or whose path is blank, which is logged.
    bool Await(const std::string &aPath, const std::string &aFault, const ActionBool &aEndCallback);
    /// Tells whoever waits that there won't be an end, though they play again.
    void BreakOff();
    /// Tells whoever waits for the end of this play; before it, they may be taken from here.
    void Answer(bool aHasEnded) { Answer(TakeCallback(), aHasEnded); }
    void Answer(const ActionBool &aCallback, bool aHasEnded) const;
    ActionBool TakeCallback();

private:
    bool IsLeaving() const;
    void Leave();

    std::string mPath;
    int32_t mLoad = 0; // the number of the load under way; 0 without one
    int32_t mTimerId = -1;
    /// Of this play, and while it is broken off, of those that its callbacks have asked for.
    std::vector<ActionBool> mCallbacks;
    bool mIsBreakingOff = false;
};
}
