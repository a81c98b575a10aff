#pragma once

#include "client/assets/IAssetHolder.h"
#include "client/lua/Callbacks.h"
#include "client/ui/animation/AudioAnimationEvent.h"
#include "engine/scene/IReused.h"
#include "engine/skeleton/SkeletonGraphic.h"
#include "engine/skeleton/SkeletonRenderer.h"

namespace Quillmark::UI
{
/// Has scripts play the figure with bones on its object, which is either on a canvas or in the world, with its sounds.
/// Figures are files with names by convention: "SkelformSkeleton/hero_SkeletonData.asset" belongs to "hero".
class SkeletonController : public Engine::Component,
                           public Framework::AssetManager::IAssetHolder,
                           public Engine::IReused
{
public:
    /// Each time that its object appears, the figure shows after so many seconds only, and plays `animationName`.
    bool autoPlay = false;
    float delayTime = 0;
    /// Empty for the one that the figure begins with.
    std::string animationName;
    bool loop = false;
    /// After that animation's length, the object is switched off.
    bool isDeactivateAfterAnimation = false;

    /// Played with that animation, and by `PlayAnimation`.
    std::string m_audioEventName;
    /// Of each animation, its sound: the first that names it counts.
    std::vector<std::shared_ptr<AudioAnimationEvent>> audio_AnimationList;

    Engine::Ref<Engine::SkeletonGraphic> _skeletonGraphic;
    Engine::Ref<Engine::SkeletonRenderer> _skeletonAnimation;

    // Another figure, or none if it can't be loaded. The page keeps what is loaded; without one, the controller does
    // until it ends or gets another.
    void SetSkeletonData(const std::string &aPath, Object *aUIBase);
    void SetSkeletonAnimationData(const std::string &aPath, int32_t aSortOrder, Object *aUIBase);
    // The same by whole paths.
    void SetSkeletonDataGraphic(const std::string &aPath, Object *aUIBase);
    void SetSkeletonDataAnimation(const std::string &aPath, Object *aUIBase);
    void SetMaterialGraphic(const std::string &aPath, Object *aUIBase);

    void SetGray(const std::string &aPath);
    void SetColor(float aRed, float aGreen, float aBlue, float aAlpha);
    void SetSortingOrder(int32_t aOrder);
    void SetSortingLayerName(const std::string &aName);

    void AutoPlayAnimation();
    /// Once. "" is the one that the figure begins with.
    void PlayAnimation(const std::string &aAnimationName, int32_t aSort, float aSpeed);
    void SetAnimation(int32_t aIndex, const std::string &aAniName, bool aLoop);
    /// Calls back when it has come to its end for the first time.
    void SetAnimation(int32_t aIndex, const std::string &aAniName, bool aLoop,
                      const Framework::LuaIntegration::ActionVoid &aExeFunc);
    void AddAnimation(int32_t aIndex, const std::string &aAniName, bool aLoop, float aDelay);
    void AniStop(int32_t aIndex, float aMinDuration);
    /// Only while the figure has its usual speed of 1: scripts rely on it that the first other one stays.
    void SetSpeed(float aSpeed);
    void SetAnimationName(const std::string &aName) { animationName = aName; }
    /// Empty if that track is idle, and in the world.
    std::string GetCurrentAnimationName(int32_t aTrackIndex);
    /// Called whenever any animation has come to its end, in place of the one before.
    void SetLuaCompleteListener(const Framework::LuaIntegration::ActionVoid &aExeFunc);
    void ForgetListeners() override;
    void OnReused() override { SetLuaCompleteListener(nullptr); }
    void OnPooled() override { mIsSpent = true; }
    void SetDeactivateAfterAnimation();

    /// Makes an object for each bone, that follows it, and below them those parts of the figure that can be touched.
    void AddSkeletonUtility();
    void RemoveSkeletonUtility();

    void OnEnable() override;
    void OnDestroy() override;
    void baseAddAssetRef(const Quillmark::AssetManager::AssetReferencePtr &aReference) override
    {
        mLoaded = aReference;
    }

private:
    using Play = Engine::SkeletonTracks::Play;
    using Reference = Quillmark::AssetManager::AssetReferencePtr;

    Engine::SkeletonGraphic *Graphic();
    Engine::SkeletonRenderer *Renderer();
    /// Gives the entry of the last figure, or none if there is no such animation.
    Play Set(int32_t aTrack, const std::string &aName, bool aLoops);
    void SetData(Engine::SkeletonFigure &aFigure, const std::string &aPath, Object *aUIBase, Reference &aHeld);
    Object *HolderFor(Object *aUIBase);

    std::string SoundOf(const std::string &aAnimation) const;
    void TakeUsualSound();
    void PlaySound(const std::string &aName) const;

    Engine::Delegate<void(Play)> mComplete;
    bool mIsBeingTold = false;
    bool mIsSpent = false;        // the next filling takes it away, whatever plays
    int64_t mBegin = 0, mEnd = 0; // calls to come
    Engine::Ref<Engine::SceneObject> mBones;
    // What it keeps itself; the first is on its way to one of the others.
    Reference mLoaded, mGraphicData, mRendererData, mMaterial;
};
}
