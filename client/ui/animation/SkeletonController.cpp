/*
 * Passes calls on to the SkeletonGraphic or SkeletonRenderer on the object. OnEnable looks them up
 * and, with autoPlay, hides the figure and has AutoPlayAnimation called later. What plays at once
 * goes through Set, which gives the entry, and then asks for a sound. Loaded assets leave their
 * reference in mLoaded, from where it moves straight to the slot of its kind. One complete
 * listener sits on the tracks; mIsSpent and mIsBeingTold help decide whether ForgetListeners takes
 * it away.
 */
#include "client/ui/animation/SkeletonController.h"

#include "client/assets/AssetMgr.h"
#include "client/audio/SoundManager.h"
#include "client/core/Log.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/physics/FlatPolygon.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::IAssetHolder;
using Quillmark::Framework::LuaIntegration::ActionVoid;

namespace Quillmark::UI
{
using Controller = SkeletonController;

// SetAnimation has two overloads, so its address needs a cast to say which one is meant; the
// description names them through these.
static constexpr auto SET =
    static_cast<void (Controller::*)(int32_t, const std::string &, bool)>(&Controller::SetAnimation);
static constexpr auto SET_AND_CALL =
    static_cast<void (Controller::*)(int32_t, const std::string &, bool, const ActionVoid &)>(
        &Controller::SetAnimation);

static const auto soundDescription =
    Describe<AudioAnimationEvent>("Quillmark.UI.AudioAnimationEvent")
        .Members<&AudioAnimationEvent::audioEventName, &AudioAnimationEvent::animationEventName>()
        .Constructor<>();
// Defaults stand for the last parameters: for AddAnimation, {false, 0.0} are aLoop and aDelay.
// Whoever changes a parameter list has to keep them in step.
static const auto description =
    Describe<Controller, Component>("Quillmark.UI.SkeletonController")
        .Members<&Controller::isDeactivateAfterAnimation, &Controller::autoPlay, &Controller::delayTime,
                 &Controller::animationName, &Controller::loop, &Controller::m_audioEventName,
                 &Controller::audio_AnimationList, &Controller::_skeletonGraphic, &Controller::_skeletonAnimation>()
        .Alias<&Controller::_skeletonGraphic>("Skeleton_Graphic")
        .Alias<&Controller::_skeletonAnimation>("Skeleton_Animation")
        .Members<&Controller::SetSkeletonData, &Controller::SetSkeletonAnimationData,
                 &Controller::SetSkeletonDataGraphic, &Controller::SetSkeletonDataAnimation,
                 &Controller::SetMaterialGraphic, &Controller::SetGray, &Controller::SetColor,
                 &Controller::SetSortingOrder, &Controller::SetSortingLayerName, &Controller::AutoPlayAnimation,
                 &Controller::PlayAnimation, SET, SET_AND_CALL, &Controller::AddAnimation, &Controller::AniStop,
                 &Controller::SetSpeed, &Controller::SetAnimationName, &Controller::GetCurrentAnimationName,
                 &Controller::SetLuaCompleteListener, &Controller::SetDeactivateAfterAnimation,
                 &Controller::AddSkeletonUtility, &Controller::RemoveSkeletonUtility>()
        .Defaults<&Controller::SetSkeletonData>({nullptr})
        .Defaults<&Controller::SetSkeletonAnimationData>({0, nullptr})
        .Defaults<&Controller::SetSkeletonDataGraphic>({nullptr})
        .Defaults<&Controller::SetSkeletonDataAnimation>({nullptr})
        .Defaults<&Controller::SetMaterialGraphic>({nullptr})
        .Defaults<&Controller::SetColor>({1.0})
        .Defaults<&Controller::PlayAnimation>({"", 0, 1.0})
        .Defaults<SET>({false})
        .Defaults<&Controller::AddAnimation>({false, 0.0})
        .Defaults<&Controller::AniStop>({0, 0.0})
        .Defaults<&Controller::GetCurrentAnimationName>({0});

SkeletonGraphic *Controller::Graphic()
{
    if (!_skeletonGraphic) _skeletonGraphic = Owner().Get<SkeletonGraphic>();
    return _skeletonGraphic.Get();
}

SkeletonRenderer *Controller::Renderer()
{
    if (!_skeletonAnimation) _skeletonAnimation = Owner().Get<SkeletonRenderer>();
    return _skeletonAnimation.Get();
}

void Controller::OnEnable()
{
    _skeletonGraphic = Owner().Get<SkeletonGraphic>();
    _skeletonAnimation = Owner().Get<SkeletonRenderer>();
    TakeUsualSound();
    if (_skeletonGraphic && _skeletonAnimation)
        Console::Error("You put two mutually exclusive components at skelformObj " + Name());
    Stop(std::exchange(mEnd, 0)); // it is left from when the object was last shown
    if (!autoPlay) return;
    // Hidden until AutoPlayAnimation undoes both; it makes the graphic plain white, so a tint from
    // SetColor does not outlast this.
    if (_skeletonAnimation) _skeletonAnimation->SetEnabled(false);
    if (_skeletonGraphic) _skeletonGraphic->SetColor({0, 0, 0, 0});
    // A begin still waiting from the last time would otherwise play as well.
    Stop(mBegin);
    mBegin = CallLater(Bind(this, &Controller::AutoPlayAnimation), delayTime);
}

void Controller::AutoPlayAnimation()
{
    if (SkeletonRenderer *renderer = Renderer()) renderer->SetEnabled(true);
    SetSpeed(2);
    if (SkeletonGraphic *graphic = Graphic()) graphic->SetColor({1, 1, 1, 1});
    const Play play = Set(0, animationName, loop);
    // Scripts can call this too: an older countdown must not switch off what has just begun.
    Stop(std::exchange(mEnd, 0));
    if (play && isDeactivateAfterAnimation)
        mEnd = CallLater(Bind(this, &Controller::SetDeactivateAfterAnimation), play->Length());
    TakeUsualSound();
    PlaySound(m_audioEventName);
}

// Switches the object off at once, in spite of its name; the countdown in mEnd leads here.
void Controller::SetDeactivateAfterAnimation() { Owner().SetActive(false); }

// An empty name stands for FirstAnimation on a graphic and for CurrentAnimation() on a renderer.
// If both figures give an entry, the renderer's is returned. Only a missing figure is logged here;
// for an unknown animation the caller just gets none.
Controller::Play Controller::Set(int32_t aTrack, const std::string &aName, bool aLoops)
{
    Play last;
    if (SkeletonGraphic *graphic = Graphic())
        last = graphic->Tracks()->Set(aTrack, aName.empty() ? graphic->FirstAnimation : aName, aLoops);
    if (SkeletonRenderer *renderer = Renderer())
        if (const Play play =
                renderer->Tracks()->Set(aTrack, aName.empty() ? renderer->CurrentAnimation() : aName, aLoops))
            last = play;
    if (!_skeletonGraphic && !_skeletonAnimation)
        Log::Warn(ToText() + " stands on an object without a figure that could play \"" + aName + '"');
    return last;
}

// The sound is m_audioEventName whatever the animation, not the one listed for it. aSort is
// applied even when it is 0, and only to a renderer.
void Controller::PlayAnimation(const std::string &aAnimationName, int32_t aSort, float aSpeed)
{
    SetSpeed(aSpeed);
    SetSortingOrder(aSort);
    if (Set(0, aAnimationName, false)) PlaySound(m_audioEventName);
}

void Controller::SetAnimation(int32_t aIndex, const std::string &aAniName, bool aLoop)
{
    SetSpeed(2);
    if (Set(aIndex, aAniName, aLoop)) PlaySound(SoundOf(aAniName));
}

// Leaves the speed as it is, while the overload without a callback asks for 2. The callback hangs
// on this one entry, so neither SetLuaCompleteListener nor ForgetListeners removes it. Without an
// entry it is never called.
void Controller::SetAnimation(int32_t aIndex, const std::string &aAniName, bool aLoop, const ActionVoid &aExeFunc)
{
    const Play play = Set(aIndex, aAniName, aLoop);
    if (!play) return;
    play->OnComplete += [function = aExeFunc, self = Ref(this)](const Play &) mutable
    {
        const ActionVoid first = std::exchange(function, nullptr); // not in further rounds
        if (self && !first.IsGone()) first();
    };
    PlaySound(SoundOf(aAniName));
}

void Controller::AddAnimation(int32_t aIndex, const std::string &aAniName, bool aLoop, float aDelay)
{
    if (SkeletonGraphic *graphic = Graphic()) graphic->Tracks()->Add(aIndex, aAniName, aLoop, aDelay);
    if (SkeletonRenderer *renderer = Renderer()) renderer->Tracks()->Add(aIndex, aAniName, aLoop, aDelay);
}

void Controller::AniStop(int32_t aIndex, float aMinDuration)
{
    if (SkeletonGraphic *graphic = Graphic()) graphic->Tracks()->Stop(aIndex, aMinDuration);
    if (SkeletonRenderer *renderer = Renderer()) renderer->Tracks()->Stop(aIndex, aMinDuration);
}

void Controller::SetSpeed(float aSpeed)
{
    // NaN is unequal to 1, so once stored it could not be replaced by a later call.
    if (!std::isfinite(aSpeed)) return Log::Warn(CallName("SetSpeed") + ": this is no speed");
    if (SkeletonGraphic *graphic = Graphic())
    {
        // After AutoPlayAnimation has set 2, PlayAnimation with 1.5 still runs at 2. A graphic
        // with a speed other than 1 ends the call for a renderer as well.
        if (graphic->Speed != 1) return;
        graphic->Speed = aSpeed;
    }
    if (SkeletonRenderer *renderer = Renderer(); renderer && renderer->Speed == 1) renderer->Speed = aSpeed;
}

std::string Controller::GetCurrentAnimationName(int32_t aTrackIndex)
{
    SkeletonGraphic *graphic = Graphic();
    const Play play = graphic ? graphic->Tracks()->Current(aTrackIndex) : nullptr;
    return play ? play->Name() : "";
}

// The listener sits on the graphic's tracks if there is a graphic, else on the renderer's. An
// empty function only removes the old one. Both flags start anew, as they concern the listener
// that has gone.
void Controller::SetLuaCompleteListener(const ActionVoid &aExeFunc)
{
    SkeletonFigure *figure = Graphic();
    if (!figure) figure = Renderer();
    if (!figure) return;
    const std::shared_ptr<SkeletonTracks> tracks = figure->Tracks();
    tracks->OnComplete -= mComplete;
    mComplete = nullptr;
    mIsSpent = mIsBeingTold = false;
    if (aExeFunc)
        mComplete = [aExeFunc, self = Ref(this)](const Play &aPlay)
        {
            if (aExeFunc.IsGone()) return;
            if (self) self->mIsBeingTold = true;
            Guard([&] { return "the animation \"" + aPlay->Name() + '"'; }, [&] { aExeFunc(); });
            if (self) self->mIsBeingTold = false;
        };
    tracks->OnComplete += mComplete;
}

void Controller::ForgetListeners()
{
    // The end of what is under way is still told: a countdown may have the row filled anew each second. But whoever is
    // being told has had it, and may fill the row for that.
    const auto isUnderWay = [](const Play &aPlay) { return !aPlay->Loops && aPlay->Time() < aPlay->Length(); };
    SkeletonFigure *figure = SkeletonFigure::On(Owner());
    // A single play of length 2 keeps the listener at time 0.5 but no longer at 2; a loop does not
    // keep it. After OnPooled, or from within the callback, it goes in any case.
    if (mIsSpent || mIsBeingTold || !figure || std::ranges::none_of(figure->Tracks()->All(), isUnderWay))
        SetLuaCompleteListener(nullptr);
}

void Controller::SetSkeletonData(const std::string &aPath, Object *aUIBase)
{
    SetSkeletonDataGraphic("SkelformSkeleton/" + aPath + "_SkeletonData.asset", aUIBase);
    SetMaterialGraphic("SkelformSkeleton/" + aPath + "_Material.mat", aUIBase);
}

// The graphic has precedence. No material is loaded here, and an order of 0 leaves the present
// one.
void Controller::SetSkeletonAnimationData(const std::string &aPath, int32_t aSortOrder, Object *aUIBase)
{
    const std::string path = "SkelformSkeleton/" + aPath + "_SkeletonData.asset";
    if (Graphic()) SetSkeletonDataGraphic(path, aUIBase);
    else SetSkeletonDataAnimation(path, aUIBase);
    if (aSortOrder != 0) SetSortingOrder(aSortOrder);
}

void Controller::SetSkeletonDataGraphic(const std::string &aPath, Object *aUIBase)
{
    if (SkeletonGraphic *graphic = Graphic()) SetData(*graphic, aPath, aUIBase, mGraphicData);
}

void Controller::SetSkeletonDataAnimation(const std::string &aPath, Object *aUIBase)
{
    if (SkeletonRenderer *renderer = Renderer()) SetData(*renderer, aPath, aUIBase, mRendererData);
}

void Controller::SetData(SkeletonFigure &aFigure, const std::string &aPath, Object *aUIBase, Reference &aHeld)
{
    // Loading with the controller as holder puts the reference into mLoaded through
    // baseAddAssetRef. The former one is let go only after the figure has its new data. If the
    // page holds the asset, mLoaded is empty, and so aHeld is cleared.
    aFigure.SetData(AssetMgr::GetAssetSkeletonDataAsset(aPath, HolderFor(aUIBase)));
    aHeld = std::exchange(mLoaded, nullptr);
}

void Controller::SetMaterialGraphic(const std::string &aPath, Object *aUIBase)
{
    SkeletonGraphic *graphic = Graphic();
    Material *material = graphic ? AssetMgr::GetAssetMaterial(aPath, HolderFor(aUIBase)) : nullptr;
    // Unlike with the data, a failed load leaves the present material and its reference in place.
    if (!material) return;
    graphic->SetMaterial(material);
    mMaterial = std::exchange(mLoaded, nullptr);
}

// The cast gives null both for no page and for an object that can't hold assets; the controller
// then holds them itself.
Object *Controller::HolderFor(Object *aUIBase) { return dynamic_cast<IAssetHolder *>(aUIBase) ? aUIBase : this; }

void Controller::SetGray(const std::string &aPath)
{
    SetMaterialGraphic("SkelformSkeleton/" + aPath + "_gray_Material.mat", nullptr);
}

void Controller::SetColor(float aRed, float aGreen, float aBlue, float aAlpha)
{
    if (SkeletonGraphic *graphic = Graphic()) graphic->SetColor({aRed, aGreen, aBlue, aAlpha});
}

void Controller::SetSortingOrder(int32_t aOrder)
{
    if (SkeletonRenderer *renderer = Renderer()) renderer->Order = aOrder;
}

void Controller::SetSortingLayerName(const std::string &aName)
{
    if (SkeletonRenderer *renderer = Renderer()) renderer->SetSortingLayer(aName);
}

// Skips empty entries. An animation without a sound gives "", which PlaySound takes as silence.
std::string Controller::SoundOf(const std::string &aAnimation) const
{
    const auto found = std::ranges::find_if(audio_AnimationList, [&](const auto &aSound)
                                            { return aSound && aSound->animationEventName == aAnimation; });
    return found == audio_AnimationList.end() ? "" : (*found)->audioEventName;
}

// With "roar" listed for "idle" and "idle" as the figure's animation, m_audioEventName becomes
// "roar". If nothing is listed, it stays as it was. The renderer's animation goes before the
// graphic's.
void Controller::TakeUsualSound()
{
    std::string animation;
    if (SkeletonRenderer *renderer = Renderer()) animation = renderer->CurrentAnimation();
    if (SkeletonGraphic *graphic = Graphic(); graphic && animation.empty()) animation = graphic->FirstAnimation;
    if (const std::string sound = SoundOf(animation); !sound.empty()) m_audioEventName = sound;
}

void Controller::PlaySound(const std::string &aName) const
{
    // Scripts may set animations while the object is hidden; that stays silent.
    if (!aName.empty() && Owner().IsActiveInScene()) SoundManager::Instance().PlayAudio(aName);
}

void Controller::AddSkeletonUtility()
{
    SkeletonFigure *figure = Graphic();
    if (!figure) figure = Renderer();
    if (!figure || mBones) return;
    mBones = figure->MakeBones();
    if (!mBones) return;
    for (SkeletonData::Box &box : figure->Boxes())
    {
        Engine::Transform *bone = mBones->Transform().Find(box.Bone);
        if (!bone) continue; // a script has ended it
        // Below its bone, the part moves along with it and goes with it in RemoveSkeletonUtility.
        SceneObject *part = SceneObject::Make(box.Name, bone);
        part->SetLayer(Owner().Layer());
        part->Transform().SetLocalScale(Vector3(figure->Unit()));
        auto *polygon = part->Add<FlatPolygon>();
        polygon->SetIsTrigger(true);
        polygon->SetPoints(std::move(box.Points));
    }
}

// Emptying the reference lets AddSkeletonUtility make new bones afterwards.
void Controller::RemoveSkeletonUtility() { DestroyNow(std::exchange(mBones, nullptr)); }

void Controller::OnDestroy()
{
    RemoveSkeletonUtility();
    // Takes the references as they are, since Graphic() and Renderer() would search the object
    // again. The figures give up their data because what the controller keeps loaded ends with it.
    for (SkeletonFigure *figure : {static_cast<SkeletonFigure *>(_skeletonGraphic.Get()),
                                   static_cast<SkeletonFigure *>(_skeletonAnimation.Get())})
    {
        if (!figure) continue;
        figure->Tracks()->OnComplete -= mComplete;
        figure->SetData(nullptr);
    }
}
}
