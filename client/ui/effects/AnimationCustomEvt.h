#pragma once

#include "client/lua/Callbacks.h"
#include "engine/scene/Component.h"
#include "engine/scene/IReused.h"

#include <unordered_map>

namespace Quillmark::Framework::UI
{
class UIEffect3D;

/// What the events of animation clips can do on a page: each calls one of these methods, with its text. They find
/// things by the names of their objects, on this object and below; only active ones.
class AnimationCustomEvt : public Engine::Component, public Engine::IReused
{
public:
    using ActionVoid = LuaIntegration::ActionVoid;
    using Text = const std::string &;

    static constexpr const char *DefaultMatTag = "Default";
    /// "Icon,UI/Material/gold.mat" gives all images of that name a material, "Icon,Default" takes it away.
    void ChangeMaterial(Text aParams);

    /// Of all objects of that name.
    void PlayUIEffect(Text aName);
    void StopUIEffect(Text aName);
    /// All of an object and below it, by a path such as "Chest/Lid".
    void PlayChildUIEffect(Text aPath);
    /// Of the first object of that name.
    void PlayUIEffect3D(Text aName);
    void StopUIEffect3D(Text aName);
    UIEffect3D *GetUIEffect3D(Text aName) const;

    void PlayAudio(Text aEvent);
    /// Lets the items of the first list of that name enter, or shows them at once.
    void PlayScrollFadeIn(Text aName);
    void BreakScrollFadeIn(Text aName);
    /// Does nothing.
    static void PlayShake(float, float, float, float) {}

    /// Calls the function that a script has registered under that name.
    void CallCustomEvent(Text aName);
    /// In place of the one before.
    void RegisterEvtListener(Text aEvtName, const ActionVoid &aFunc);
    void UnregisterEvtListener(Text aEvtName);
    void ForgetListeners() override;
    void OnReused() override { mListeners.clear(); }
    void OnPooled() override { mAreSpent = true; }

private:
    std::unordered_map<std::string, ActionVoid> mListeners;
    bool mAreSpent = false; // the next filling takes them away, whatever plays
};
}
