#pragma once

#include "client/ui/effects/EffectHolder.h"
#include "client/world/effects/EffectExtended.h"

namespace Quillmark::Framework::UI
{
/// Plays effects among the pictures of a page:
///
///   widgets.glow:Play(-1, function(isDone) ... end)
///
/// Callbacks get true if the effect has run to its end, and false if something else was played instead, or if there is
/// no such effect. Scripts hear of each start and stop by the event "GlobalEvent.UIEffectUpdate".
class UIEffect : public EffectHolder
{
public:
    using ActionVoid = LuaIntegration::ActionVoid;

    /// Further effects beside `mDefaultAssetPath`.
    std::vector<std::string> mAssetPathArr;
    bool PlayOnAwake = false;
    /// For templates; nobody reads it.
    bool HasTriggerAwakePlay = false;
    /// Of the effect, from 0 to 1.
    float mTransparency = 0;
    void SetTransparency(float aTransparency);

    /// One of `mAssetPathArr`, from 0; -1 is the default one.
    void Play(int32_t aEffectIndex, const ActionBool &aEndCallback);
    void PlayWithPath(const std::string &aAssetPath, const ActionBool &aEndCallback);
    /// It stays there, so that it can play again at once. The callback waits on: for the next play, or the holder's
    /// end.
    void Stop();
    /// Begins it anew; it ends by itself only if so asked, and if it has a length.
    void ActiveEffect(bool aAutoStop);
    /// Loads it, in place of what is there, for the next play. The callback gets false.
    void PreviousCreateEffObject(const std::string &aAssetPath, const ActionBool &aEndCallback);

    /// Whose effect it is, for the event. Without that, it is the screen's that it is on.
    void Initialize(const std::string &aOwnerName) { mOwnerName = aOwnerName; }
    /// Is called whenever an effect begins.
    ActionVoid EffPlayListener;
    void SetEffPlayListener(const ActionVoid &aEffPlayListener) { EffPlayListener = aEffPlayListener; }

    /// Of the effect that plays, to pause it or change its speed; none while nothing does.
    SceneEx::EffectExtended *mEffectExtended() const { return mController.Get(); }
    /// A part of the effect: "Sparks/Blue".
    Engine::Transform *GetEffChildTrans(const std::string &aChildTransPath) const;

    /// Shows what the object and those below it draw among the pictures of the canvas that they are on.
    static void AddUIRender(Engine::SceneObject *aObject);

    void OnCreate() override;

private:
    void Show(Engine::SceneObject *aEffect);
    void End();
    void Tell(const std::string &aWhat) const;

    Engine::Ref<SceneEx::EffectExtended> mController;
    std::string mOwnerName;
    bool mActive = false; // a play is wanted
};
}
