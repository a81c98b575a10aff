#include "client/world/effects/EffectExtended.h"

#include "client/core/Log.h"
#include "client/core/Timer.h"
#include "client/objects/ParallelTransPlace.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::SceneEx
{
static const auto infos =
    Describe<ObjInfo>("Quillmark.Framework.SceneEx.ObjInfo").Members<&ObjInfo::Obj, &ObjInfo::grade>().Constructor<>();
static const auto materials = Describe<MaterialRef>("Quillmark.Framework.SceneEx.MaterialRef")
                                  .Members<&MaterialRef::mat, &MaterialRef::renderQueue>();
static const auto description =
    Describe<EffectExtended, Component>("Quillmark.Framework.SceneEx.EffectExtended")
        .Members<&EffectExtended::EffectObjInfo, &EffectExtended::ListPS, &EffectExtended::ListAnim,
                 &EffectExtended::ListAmr, &EffectExtended::ListTrail, &EffectExtended::ListRenderer,
                 &EffectExtended::TimeLength, &EffectExtended::Scale, &EffectExtended::mEffectName,
                 &EffectExtended::mTransparency>()
        .Members<&EffectExtended::Start, &EffectExtended::Stop, &EffectExtended::Play, &EffectExtended::Show,
                 &EffectExtended::Hide, &EffectExtended::Pause, &EffectExtended::Resume, &EffectExtended::SetSpeed,
                 &EffectExtended::ClearTrails, &EffectExtended::SetScale, &EffectExtended::SetScale3,
                 &EffectExtended::OffsetRenderQueue, &EffectExtended::RevertRenderQueue,
                 &EffectExtended::SetSortingLayer, &EffectExtended::SetSortingOrder, &EffectExtended::GetDefaultGrade>()
        .Defaults<&EffectExtended::Play>({nullptr, false})
        .Derived<&EffectExtended::SessionEffectGrade, &EffectExtended::SetSessionEffectGrade>()
        .Derived<&EffectExtended::Speed>()
        .Derived<&EffectExtended::IsAlive>()
        .Derived<&EffectExtended::Transparency, &EffectExtended::SetTransparency>()
        .Derived<&EffectExtended::Position, &EffectExtended::SetPosition>();

/// Whose entries may have ended, or never been filled in.
template <class T, class F>
static void Each(const std::vector<Ref<T>> &aParts, F &&aCall)
{
    for (const Ref<T> &part : std::vector(aParts))
        if (part) aCall(*part);
}

void EffectExtended::OnCreate()
{
    const auto isEmpty = [](const auto &...aLists) { return (aLists.empty() && ...); };
    if (!isEmpty(ListPS, ListAnim, ListAmr, ListTrail, ListRenderer)) return;
    const auto find = [this]<class T>(std::vector<Ref<T>> &aParts)
    {
        for (T *part : Owner().GetAllBelow<T>(true)) aParts.push_back(part);
    };
    find(ListPS);
    find(ListAnim);
    find(ListAmr);
    find(ListTrail);
    find(ListRenderer);
}

void EffectExtended::Start()
{
    for (const std::shared_ptr<ObjInfo> &info : std::vector(EffectObjInfo))
    {
        if (!info || !info->Obj) continue;
        const bool isWanted = sSessionEffectGrade >= info->grade;
        if (info->Obj->Active() != isWanted) info->Obj->SetActive(isWanted);
    }
    SetSpeed(mPendingSpeed);
}

void EffectExtended::Stop()
{
    Each(ListPS, [](ParticleSystem &aSystem) { aSystem.Stop(false); });
}

bool EffectExtended::Play(const LuaIntegration::ActionVoid &aCallback, bool aAutoDestroy)
{
    if (!(TimeLength > 0)) return false;
    if (!aCallback && !aAutoDestroy) return true;
    const auto id = std::make_shared<int32_t>();
    *id = Timer::Execute(
        [self = Ref(this), aCallback, aAutoDestroy, id]
        {
            if (!self) return;
            std::erase(self->mTimerIds, *id);
            if (aCallback) aCallback();
            if (aAutoDestroy && self) Destroy(&self->Owner());
        },
        TimeLength);
    mTimerIds.push_back(*id);
    return true;
}

void EffectExtended::CancelEnds()
{
    for (const int32_t id : std::exchange(mTimerIds, {})) Timer::Cancel(id);
}

void EffectExtended::Show()
{
    Owner().SetActive(true);
    if (mSpeedBeforePause) mPendingSpeed = *std::exchange(mSpeedBeforePause, {});
    ClearTrails();
    SetSpeed(mPendingSpeed);
}

void EffectExtended::Hide()
{
    Owner().SetActive(false);
    CancelEnds();
    ClearTrails();
}

void EffectExtended::Pause()
{
    if (mSpeedBeforePause) return;
    mSpeedBeforePause = Owner().Active() ? mSpeed : mPendingSpeed;
    SetSpeed(0);
}

void EffectExtended::Resume()
{
    if (mSpeedBeforePause) SetSpeed(*std::exchange(mSpeedBeforePause, {}));
}

void EffectExtended::SetSpeed(float aSpeed)
{
    const bool isShown = Owner().Active();
    if (isShown && aSpeed == mSpeed && aSpeed == mPendingSpeed) return;
    mPendingSpeed = aSpeed;
    if (isShown) ShowSpeed(aSpeed);
}

void EffectExtended::ShowSpeed(float aSpeed)
{
    mSpeed = aSpeed;
    for (const Ref<ParticleSystem> &system : ListPS)
        if (system) system->Speed = aSpeed;
        else Console::Error("这个特效" + Owner().Name() + "需要refresh一下");
    Each(ListAnim,
         [&](Animation &aAnimation)
         {
             for (const std::shared_ptr<Animation::State> &state : aAnimation.States()) state->SetSpeed(aSpeed);
         });
    Each(ListAmr, [&](Animator &aAnimator) { aAnimator.Speed = aSpeed; });
}

bool EffectExtended::IsAlive() const
{
    return std::ranges::any_of(ListPS,
                               [](const Ref<ParticleSystem> &aSystem) { return aSystem && aSystem->IsAlive(false); });
}

void EffectExtended::ClearTrails()
{
    Each(ListTrail, [](TrailRenderer &aTrail) { aTrail.Clear(); });
}

void EffectExtended::SetScale(float aScale)
{
    if (aScale == 0) return;
    if (!IsActive()) return Log::Fatal("not active effect but scale");
    Transform().SetLocalScale(Vector3(aScale));
    const float ratio = aScale / std::exchange(Scale, aScale);
    if (!std::isfinite(ratio)) return;
    Each(ListPS,
         [&](ParticleSystem &aSystem)
         {
             // Others have grown with the object already.
             if (aSystem.Scaling == ParticleSystem::EScaling::ALL) return;
             for (ParticleRange *range :
                  {&aSystem.StartSpeed, &aSystem.StartSize, &aSystem.Gravity, &aSystem.Velocity.X, &aSystem.Velocity.Y,
                   &aSystem.Velocity.Z, &aSystem.Force.X, &aSystem.Force.Y, &aSystem.Force.Z, &aSystem.Limit.Speed,
                   &aSystem.Limit.X, &aSystem.Limit.Y, &aSystem.Limit.Z})
                 range->Factor *= ratio;
             for (ParticleSpeeds *speeds :
                  {&aSystem.ColorBySpeed.Speeds, &aSystem.SizeBySpeed.Speeds, &aSystem.SpinBySpeed.Speeds})
                 *speeds = {speeds->From * ratio, speeds->To * ratio};
         });
    Each(ListTrail, [&](TrailRenderer &aTrail) { aTrail.Width.Factor *= ratio; });
}

void EffectExtended::SetScale3(const Vector3 &aScale) { Transform().SetLocalScale(aScale); }

void EffectExtended::SetTransparency(float aTransparency)
{
    mTransparency = std::clamp(aTransparency, 0.0f, 1.0f);
    CollectMaterials();
    for (const MaterialRef &material : mMaterials)
        if (material.mat) material.mat->Floats[TransparencyMaterialParam] = mTransparency;
}

void EffectExtended::CollectMaterials()
{
    if (!mMaterials.empty()) return;
    if (ListRenderer.empty())
        return Console::Error("Effect Extended Renderer List is Null, Effect Name:" + Owner().Name());
    const auto add = [&](Material &aMaterial, int32_t aUsualQueue) {
        mMaterials.push_back({&aMaterial, aMaterial.DrawnQueue(aUsualQueue)});
    };
    Each(ListRenderer,
         [&](Drawable &aDrawable)
         {
             if (aDrawable.Material()) add(*aDrawable.OwnMaterial(), aDrawable.UsualQueue());
             auto *system =
                 aDrawable.Is(ClassOf<ParticleSystem>()) ? static_cast<ParticleSystem *>(&aDrawable) : nullptr;
             if (!system || !system->TrailMaterial) return;
             system->TrailMaterial = Material::Copy(*system->TrailMaterial);
             mTrailMaterials.push_back(system->TrailMaterial);
             add(*system->TrailMaterial, Material::CLEAR_QUEUE);
         });
}

void EffectExtended::OffsetRenderQueue(int32_t aValue)
{
    CollectMaterials();
    mRenderQueueOffset = aValue;
    for (const MaterialRef &material : mMaterials)
        if (material.mat) material.mat->Queue = material.renderQueue + aValue;
}

void EffectExtended::SetSortingLayer(const std::string &aSortingLayer)
{
    Each(ListRenderer, [&](Drawable &aDrawable) { aDrawable.SetSortingLayer(aSortingLayer); });
}

void EffectExtended::SetSortingOrder(int32_t aSortingOrder)
{
    Each(ListRenderer, [&](Drawable &aDrawable) { aDrawable.Order = aSortingOrder; });
}

int32_t EffectExtended::GetDefaultGrade(SceneObject *aChildObj) const
{
    for (const std::shared_ptr<ObjInfo> &info : EffectObjInfo)
        if (info && aChildObj && info->Obj.Get() == aChildObj) return info->grade;
    return 0;
}

Vector3 EffectExtended::Position() const { return ParallelTransPlace::getPosition(Transform()); }

void EffectExtended::SetPosition(const Vector3 &aPosition) { ParallelTransPlace::setPosition(Transform(), aPosition); }

void EffectExtended::OnDestroy()
{
    CancelEnds();
    for (const Ref<Material> &material : mTrailMaterials) DestroyNow(material);
}
}

namespace Quillmark::Public
{
static const auto description =
    Describe<EffectExtendedPublic, Framework::SceneEx::EffectExtended>("Quillmark.Public.EffectExtendedPublic");
}
