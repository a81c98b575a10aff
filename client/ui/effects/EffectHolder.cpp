/*
 * Manages the one effect of a holder: its loading, its return, its timer and the callbacks that
 * wait for its end. Load gives each request a number in mLoad, by which a late arrival is
 * recognised, and Adopt puts an effect below the holder. Await queues the callback of a new play
 * after BreakOff has answered the earlier ones with false. Leave undoes all of it when the holder
 * goes.
 */
#include "client/ui/effects/EffectHolder.h"

#include "client/assets/instances/AssetManager.h"
#include "client/core/Log.h"
#include "client/core/Timer.h"
#include "engine/core/Trimmed.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/TrailRenderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"

using namespace Engine;
using Instances = ResourceManager::AssetManager;

namespace Quillmark::Framework::UI
{
void EffectHolder::GiveBack(const Ref<SceneObject> &aEffect)
{
    if (!aEffect) return;
    aEffect->SetActive(false);
    Instances &objects = *Instances::instance();
    // It doesn't know those that were copied with their holder, and forgets all when the game restarts.
    if (objects.instanceAssetRef.contains(aEffect)) objects.DestroyObj(aEffect.Get());
    else Destroy(aEffect);
}

void EffectHolder::FitIn(const SceneObject &aEffect)
{
    const Ground ground = aEffect.GetAbove<Canvas>();
    for (ParticleSystem *system : aEffect.GetAllBelow<ParticleSystem>(true)) system->SetGround(ground);
    for (TrailRenderer *trail : aEffect.GetAllBelow<TrailRenderer>(true)) trail->SetGround(ground);
    for (Label *text : aEffect.GetAllBelow<Label>(true)) text->VeiledUpTo = Label::ALL_VEILS;
}

void EffectHolder::OnCreate()
{
    // The holder was copied while it played: what has come with it is no play of its own. If a script has moved that
    // elsewhere, it is still the other one's.
    if (!mPath.empty()) return;
    const Ref<SceneObject> copied = std::exchange(mEffObject, nullptr);
    if (!Instances::instance()->instanceAssetRef.contains(copied)) GiveBack(copied);
}

void EffectHolder::Load(const std::string &aPath, std::function<void(SceneObject *)> aTake)
{
    static int32_t loads = 0;
    // Has to come first, since it resets mPath and mLoad, which are set below.
    Clear();
    mPath = aPath;
    mLoad = ++loads;
    const auto arrive = [self = Ref(this), load = mLoad, take = std::move(aTake)](SceneObject *aEffect)
    {
        // If load 7 is under way and another Load makes it 8, the effect of 7 is given back on
        // arrival and its function isn't called. The same happens after Clear, which sets 0, or
        // when the holder is gone.
        if (!self || self->mLoad != load) return GiveBack(aEffect);
        // Reset before the function is called, which may itself start a new Load; afterwards, this
        // would wipe out the new number.
        self->mLoad = 0;
        if (!aEffect) self->mPath.clear();
        take(aEffect);
    };
    Instances::instance()->AsyncLoadObjOrNone(aPath, arrive);
}

void EffectHolder::Adopt(SceneObject &aEffect)
{
    mEffObject = &aEffect;
    aEffect.Transform().SetParent(&Transform(), false);
    // Only after SetParent, because FitIn searches for the canvas above the effect.
    FitIn(aEffect);
}

void EffectHolder::Clear()
{
    CancelEnd();
    mLoad = 0;
    mPath.clear();
    GiveBack(std::exchange(mEffObject, nullptr));
}

void EffectHolder::EndLater(const Delegate<void()> &aEnd, float aSeconds)
{
    // There is one timer at most, so a new end replaces the one before.
    CancelEnd();
    mTimerId = Timer::Execute(aEnd, aSeconds);
}

void EffectHolder::CancelEnd() { Timer::Cancel(std::exchange(mTimerId, -1)); }

bool EffectHolder::IsLeaving() const { return IsEnding() || Owner().IsEnding(); }

bool EffectHolder::Await(const std::string &aPath, const std::string &aFault, const ActionBool &aEndCallback)
{
    if (Trimmed(aPath).empty())
    {
        Log::Warn(aFault);
        Answer(aEndCallback, false);
        return false;
    }
    // True if a callback that BreakOff is just calling asks for another play. Its own callback
    // then joins the queue, and the loop in BreakOff answers it with false too.
    const bool givesWay = mIsBreakingOff;
    if (!givesWay) BreakOff();
    if (aEndCallback) mCallbacks.push_back(aEndCallback);
    if (givesWay) return false;
    // Asked after BreakOff, whose callbacks may have ended the holder. The new callback then gets
    // its false at once.
    if (!IsLeaving()) return true;
    BreakOff();
    return false;
}

void EffectHolder::BreakOff()
{
    CancelEnd();
    mIsBreakingOff = true;
    // Those who play again whenever that ends would never come to rest.
    for (int left = 100; !mCallbacks.empty() && left > 0; --left) Answer(false);
    // Whoever is left after 100 answers is dropped without one.
    mCallbacks.clear();
    mIsBreakingOff = false;
}

EffectHolder::ActionBool EffectHolder::TakeCallback()
{
    // Taken out of the queue before it is called, so that a callback which starts another play
    // isn't answered twice.
    if (mCallbacks.empty()) return {};
    ActionBool callback = std::move(mCallbacks.front());
    mCallbacks.erase(mCallbacks.begin());
    return callback;
}

void EffectHolder::Answer(const ActionBool &aCallback, bool aHasEnded) const
{
    if (!aCallback.IsGone()) Guard([this] { return CallName("mEndCallback"); }, [&] { aCallback(aHasEnded); });
}

void EffectHolder::Leave()
{
    // Emptied before the callbacks are told, so they find neither an effect nor a load here.
    Clear();
    BreakOff();
}

void EffectHolder::OnEnd()
{
    Leave(); // one that was never active isn't told that it is destroyed
    Component::OnEnd();
}
}
