/*
 * Carries out the events of animation clips, each steered by its text: materials, effects, sounds,
 * list fades and calls into scripts. Things are looked up by name anew for each event, so only
 * mListeners and mAreSpent last between calls. Scripts register functions by event name,
 * CallCustomEvent runs them, and ForgetListeners drops them when a row is filled again. It spares
 * them during an animation, unless OnPooled has marked them as spent since the last registration.
 */
#include "client/ui/effects/AnimationCustomEvt.h"

#include "client/assets/AssetMgr.h"
#include "client/audio/AudioMgr.h"
#include "client/core/Log.h"
#include "client/ui/effects/UIEffect.h"
#include "client/ui/effects/UIEffect3D.h"
#include "client/ui/lists/groups/LayoutScrollRect.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/ui/Image.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Framework::UI
{
using Event = AnimationCustomEvt;
static const auto description =
    Describe<Event, Component>("Quillmark.Framework.UI.AnimationCustomEvt")
        .Members<&Event::ChangeMaterial, &Event::PlayUIEffect, &Event::StopUIEffect, &Event::PlayChildUIEffect,
                 &Event::PlayUIEffect3D, &Event::StopUIEffect3D, &Event::GetUIEffect3D, &Event::PlayAudio,
                 &Event::PlayScrollFadeIn, &Event::BreakScrollFadeIn, &Event::PlayShake, &Event::CallCustomEvent,
                 &Event::RegisterEvtListener, &Event::UnregisterEvtListener>()
        .Defaults<&Event::PlayShake>({0.0, 0.0, 0.0, 0.0});

namespace
{
template <class T>
std::vector<Ref<T>> AllNamed(const SceneObject &aObject, std::string_view aName)
{
    std::vector<Ref<T>> found; // what is done to one may end the others
    for (T *part : aObject.GetAllBelow<T>())
        if (part->Name() == aName) found.push_back(part);
    return found;
}

template <class T>
T *FirstNamed(const SceneObject &aObject, std::string_view aName)
{
    const auto found = AllNamed<T>(aObject, aName);
    // An empty name finds nothing, even if there are objects without a name.
    return aName.empty() || found.empty() ? nullptr : found.front().Get();
}
}

void AnimationCustomEvt::ChangeMaterial(Text aParams)
{
    const size_t comma = aParams.find(',');
    // Needs exactly one comma: "Icon" and "Icon,a,b" are both ignored.
    if (comma == aParams.npos || aParams.find(',', comma + 1) != aParams.npos) return;
    const std::string path = aParams.substr(comma + 1);
    for (const Ref<Image> &image : AllNamed<Image>(Owner(), std::string_view(aParams).substr(0, comma)))
    {
        Material *pattern = path == DefaultMatTag ? nullptr : AssetMgr::GetAssetMaterial(path, nullptr);
        // A material that isn't found ends the whole event, as the path is the same for each
        // image. Only DefaultMatTag may go on with null, which takes the material away.
        if (!pattern && path != DefaultMatTag) return;
        image->SetMaterial(pattern ? Material::MakeOwn(pattern, *image).Get() : nullptr);
    }
}

void AnimationCustomEvt::PlayUIEffect(Text aName)
{
    if (aName.empty()) return Log::Warn("PlayUIEffect Err. Object is null!");
    for (const Ref<UIEffect> &effect : AllNamed<UIEffect>(Owner(), aName))
        if (effect) effect->Play(-1, {});
}

void AnimationCustomEvt::StopUIEffect(Text aName)
{
    if (aName.empty()) return Log::Warn("PlayUIEffect Err. Invalid Effect Object Name!");
    for (const Ref<UIEffect> &effect : AllNamed<UIEffect>(Owner(), aName))
        if (effect) effect->Stop();
}

void AnimationCustomEvt::PlayChildUIEffect(Text aPath)
{
    if (aPath.empty()) return Log::Warn("PlayUIEffect Err. Object is null!");
    const Engine::Transform *top = Transform().Find(aPath);
    // A path that leads nowhere, or to an inactive object, plays nothing and logs nothing.
    if (!top || !top->Owner().IsActiveInScene()) return;
    const std::vector<UIEffect *> found = top->Owner().GetAllBelow<UIEffect>();
    // Turned into references before the first one plays: a plain pointer wouldn't show that its
    // effect has ended meanwhile.
    for (const Ref<UIEffect> &effect : std::vector<Ref<UIEffect>>(found.begin(), found.end()))
        if (effect) effect->Play(-1, {});
}

UIEffect3D *AnimationCustomEvt::GetUIEffect3D(Text aName) const { return FirstNamed<UIEffect3D>(Owner(), aName); }

void AnimationCustomEvt::PlayUIEffect3D(Text aName)
{
    if (UIEffect3D *effect = GetUIEffect3D(aName)) effect->Play({});
}

void AnimationCustomEvt::StopUIEffect3D(Text aName)
{
    if (UIEffect3D *effect = GetUIEffect3D(aName)) effect->Stop();
}

void AnimationCustomEvt::PlayAudio(Text aEvent)
{
    if (aEvent.empty()) return Log::Warn("PlayAudio Err. Invalid Audio Event Name!");
    Game::Shared::AudioMgr::Instance().EmitAudio(aEvent);
}

void AnimationCustomEvt::PlayScrollFadeIn(Text aName)
{
    if (auto *list = FirstNamed<LayoutScrollRect>(Owner(), aName)) list->PlayFadeInAnimManual();
}

void AnimationCustomEvt::BreakScrollFadeIn(Text aName)
{
    if (auto *list = FirstNamed<LayoutScrollRect>(Owner(), aName)) list->BreakFadeInAnimManual();
}

void AnimationCustomEvt::CallCustomEvent(Text aName)
{
    const auto listener = mListeners.find(aName);
    // An event without a listener passes silently, as does one whose function is gone.
    if (listener != mListeners.end() && !listener->second.IsGone()) listener->second();
}

void AnimationCustomEvt::RegisterEvtListener(Text aEvtName, const ActionVoid &aFunc)
{
    if (!aFunc) return Log::Fatal("Register event error! Func is null!");
    mListeners[aEvtName] = aFunc;
    // The new function belongs to the present filling. Were the mark of OnPooled left standing,
    // the next ForgetListeners would remove it in the middle of an animation.
    mAreSpent = false;
}

void AnimationCustomEvt::ForgetListeners()
{
    // What plays has still to tell them: a countdown may have the row filled anew each second.
    const auto *clips = Owner().Get<Animation>();
    auto *states = Owner().Get<Animator>();
    const bool isUnderWay = (clips && clips->IsPlaying("")) || (states && states->IsUnderWay());
    // A listener that is kept here can still be replaced, since RegisterEvtListener overwrites by
    // name. Once the row has been pooled, its old listeners go even if something plays.
    if (mAreSpent || !isUnderWay) mListeners.clear();
}

void AnimationCustomEvt::UnregisterEvtListener(Text aEvtName)
{
    // erase gives the number of entries removed, so 0 means that the name was unknown.
    if (!mListeners.erase(aEvtName)) Log::Fatal("Register event " + aEvtName + " first!");
}
}
