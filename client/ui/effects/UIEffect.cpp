/*
 * Plays an effect among the pictures of a page. Play picks a path, and PlayWithPath either
 * restarts the effect that is there or loads another. Show takes what was loaded, adds the UI
 * renderers and passes on to ActiveEffect, which restarts the effect, tells scripts and sets the
 * timer for End. Stop only hides the object, so that the next play of the same path needs no load.
 * mActive tells Show whether the play is still wanted when the load comes back.
 */
#include "client/ui/effects/UIEffect.h"

#include "client/core/IApp.h"
#include "client/core/Log.h"
#include "client/ui/effects/UIMeshRender.h"
#include "client/ui/effects/UIParticleRender.h"
#include "client/ui/effects/UITrailRender.h"
#include "client/ui/pages/ILayerPlugin.h"
#include "client/ui/pages/UIBase.h"
#include "engine/core/Describe.h"
#include "engine/core/Trimmed.h"

using namespace Engine;
using Quillmark::Framework::SceneEx::EffectExtended;

namespace Quillmark::Framework::UI
{
// The defaults stand for the last parameters: Play can be called with none at all, while
// PlayWithPath still needs its path.
static const auto description =
    Describe<UIEffect, Component>("Quillmark.Framework.UI.UIEffect")
        .Members<&UIEffect::mDefaultAssetPath, &UIEffect::mAssetPathArr, &UIEffect::PlayOnAwake,
                 &UIEffect::HasTriggerAwakePlay, &UIEffect::mTransparency, &UIEffect::mEffObject,
                 &UIEffect::EffPlayListener>()
        .Members<&UIEffect::Play, &UIEffect::PlayWithPath, &UIEffect::Stop, &UIEffect::ActiveEffect,
                 &UIEffect::PreviousCreateEffObject, &UIEffect::Initialize, &UIEffect::SetTransparency,
                 &UIEffect::SetEffPlayListener, &UIEffect::GetEffChildTrans, &UIEffect::AddUIRender>()
        .Defaults<&UIEffect::Play>({-1, nullptr})
        .Defaults<&UIEffect::PlayWithPath>({nullptr})
        .Defaults<&UIEffect::ActiveEffect>({true})
        .Defaults<&UIEffect::PreviousCreateEffObject>({nullptr})
        .Derived<&UIEffect::mCurEffAssetPath>()
        .Derived<&UIEffect::mEffectExtended>();

void UIEffect::OnCreate()
{
    EffectHolder::OnCreate();
    if (PlayOnAwake) Play(-1, {});
}

void UIEffect::Play(int32_t aEffectIndex, const ActionBool &aEndCallback)
{
    if (aEffectIndex == -1) return PlayWithPath(mDefaultAssetPath, aEndCallback);
    // With two paths in the array, 0 and 1 are played; 2 and -2 get the warning, and their
    // callback gets false.
    if (aEffectIndex >= 0 && size_t(aEffectIndex) < mAssetPathArr.size())
        return PlayWithPath(mAssetPathArr[size_t(aEffectIndex)], aEndCallback);
    Log::Warn(Name() + " Invalid Effect Index " + std::to_string(aEffectIndex) + ", MaxLength " +
              std::to_string(mAssetPathArr.size()) + "!");
    Answer(aEndCallback, false);
}

void UIEffect::PlayWithPath(const std::string &aAssetPath, const ActionBool &aEndCallback)
{
    const std::string path = aAssetPath; // which may be a field that the callbacks change
    if (!Await(path, Name() + " Play uiEffect failed. AssetPath is null or empty!", aEndCallback)) return;
    // The effect is there already, playing or hidden by Stop, so it is begun anew without a load.
    if (mEffObject && mCurEffAssetPath() == path) return ActiveEffect(true);
    // Only a load that was begun for a play will do. After Stop or PreviousCreateEffObject mActive
    // is false, and the path is loaded again with Show at its end; what PreviousCreateEffObject
    // passes to Load would only put the effect away hidden.
    if (mActive && IsLoading() && mCurEffAssetPath() == path) return BreakOff(); // it plays as soon as it comes
    // This must be set before the load, because Show reads it when the effect comes.
    mActive = true;
    mController = nullptr;
    Load(path, [this](SceneObject *aEffect) { Show(aEffect); });
}

void UIEffect::Show(SceneObject *aEffect)
{
    // Either the load brought nothing, or Stop was called while it ran. In both cases nothing will
    // be shown, and the waiting callback gets false.
    if (!aEffect || !mActive)
    {
        mActive = false;
        Clear();
        GiveBack(aEffect);
        return Answer(false);
    }
    // ActiveEffect works on mEffObject, so the effect is adopted first. The renderers are there
    // before it is switched on.
    Adopt(*aEffect);
    AddUIRender(aEffect);
    ActiveEffect(true);
}

void UIEffect::ActiveEffect(bool aAutoStop)
{
    if (!mEffObject) return Log::Warn(CallName("ActiveEffect") + ": there is no effect yet");
    // A timer left from the play before would end this one too early.
    CancelEnd();
    mEffObject->SetActive(false); // so that all of it begins anew
    mEffObject->SetActive(true);
    mController = mEffObject->Get<EffectExtended>();
    // Without a controller there is no length to wait for: the effect ends at once, and the
    // callback gets true.
    if (!mController) return End();
    mController->Show(); // also one that was paused
    // Where nothing shines through, it needs no materials of its own.
    if (mTransparency > 0 || mController->Transparency() > 0) mController->SetTransparency(mTransparency);

    // The event's text is owner, path, id and 0 at a start, but owner, id and 1 at a stop. For the
    // id 42 that is "owner,path,42,0" and later "owner,42,1", so a listener can't count on the
    // same number of parts.
    Tell(mCurEffAssetPath() + "," + std::to_string(Owner().InstanceId()) + ",0");
    if (!EffPlayListener.IsGone()) Guard([this] { return CallName("EffPlayListener"); }, [this] { EffPlayListener(); });
    // Scripts may have stopped it, or begun it anew.
    if (aAutoStop && mController && mController->TimeLength > 0 && !EndsLater())
        EndLater(Bind(this, &UIEffect::End), mController->TimeLength);
}

void UIEffect::End()
{
    const ActionBool callback = TakeCallback(); // scripts may play again as soon as they hear of the stop
    // Scripts hear of the stop by the event before the callback gets its answer.
    Stop();
    Answer(callback, true);
}

void UIEffect::Stop()
{
    mController = nullptr;
    // Cleared before the check below, so that it also calls off a play whose effect is still
    // loading. Nothing has begun in that case, and no stop is told.
    mActive = false;
    if (!mEffObject) return;
    CancelEnd();
    mEffObject->SetActive(false);
    Tell(std::to_string(Owner().InstanceId()) + ",1");
}

void UIEffect::Tell(const std::string &aWhat) const
{
    // A name from Initialize wins. Otherwise the page above is looked up anew for each event; if
    // that is no layer either, the owner stays empty and the text begins with a comma.
    const auto *screen = mOwnerName.empty() ? dynamic_cast<const ILayer *>(Owner().GetAbove<Pool::UIBase>()) : nullptr;
    Guard([this] { return CallName("GlobalEvent.UIEffectUpdate"); },
          [&]
          {
              IApp::Current().DispatchToLuaString("GlobalEvent.UIEffectUpdate",
                                                  (screen ? screen->AssetPath() : mOwnerName) + "," + aWhat);
          });
}

void UIEffect::PreviousCreateEffObject(const std::string &aAssetPath, const ActionBool &aEndCallback)
{
    const std::string path = aAssetPath;
    if (!Await(path, Name() + " previous create eff object err. AssetPath is null or empty!", aEndCallback)) return;
    // Unlike Show, this leaves the effect switched off and tells no event. The answer is false
    // even when the load went well, since nothing has played.
    const auto keep = [this](SceneObject *aEffect)
    {
        if (aEffect)
        {
            Adopt(*aEffect);
            AddUIRender(aEffect);
            aEffect->SetActive(false);
        }
        Answer(false);
    };
    mActive = false;
    mController = nullptr;
    Load(path, keep);
}

void UIEffect::SetTransparency(float aTransparency)
{
    // Kept even when nothing plays; ActiveEffect hands it to the controller at the next start.
    mTransparency = aTransparency;
    if (mController) mController->SetTransparency(aTransparency);
}

Engine::Transform *UIEffect::GetEffChildTrans(const std::string &aChildTransPath) const
{
    if (!Trimmed(aChildTransPath).empty() && mEffObject) return mEffObject->Transform().Find(aChildTransPath);
    Log::Warn(Name() + " GetEffChildTrans fail. " +
              (mEffObject ? "ChildTransPath is null or empty!" : "Current has no eff object!"));
    return nullptr;
}

void UIEffect::AddUIRender(SceneObject *aObject)
{
    if (!aObject) return;
    // An object gets one renderer at most, by the first kind that fits: with both a particle
    // system and a mesh, it is drawn as particles. One that was added before is used again.
    if (aObject->Get<ParticleSystem>()) aObject->GetOrAdd<UIParticleRender>();
    else if (aObject->Get<MeshRenderer>()) aObject->GetOrAdd<UIMeshRender>();
    else if (aObject->Get<TrailRenderer>()) aObject->GetOrAdd<UITrailRender>();
    for (int32_t i = 0, count = aObject->Transform().ChildCount(); i < count; ++i)
        AddUIRender(&aObject->Transform().Child(i)->Owner());
}
}
