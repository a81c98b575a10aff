/*
 * Drives a whole effect through lists of its particle systems, animations, animators, trails and
 * drawables, which FindParts fills from the hierarchy. mPendingSpeed holds the speed that is
 * wanted and mSpeed the one last given to the parts, as a hidden effect only remembers it until
 * Start or Show. Play sets timers for the end, whose numbers stay in mTimerIds until they fire or
 * CancelEnds drops them. OnReused must come before a new use, or ends of the former one could
 * still reach it.
 */
#include "client/world/effects/EffectExtended.h"

#include "client/core/Log.h"
#include "client/core/Timer.h"
#include "client/objects/ParallelTransPlace.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/render/LitRenderer.h"
#include "engine/scene/GameEnd.h"
#include "engine/ui/LiveGraphic.h"

#include <algorithm>
#include <cmath>
#include <span>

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
                 &EffectExtended::SessionEffectGrade, &EffectExtended::TimeLength, &EffectExtended::Scale,
                 &EffectExtended::mEffectName, &EffectExtended::mTransparency, &EffectExtended::mSpeed>()
        .Members<&EffectExtended::Start, &EffectExtended::Stop, &EffectExtended::Play, &EffectExtended::Show,
                 &EffectExtended::Hide, &EffectExtended::Pause, &EffectExtended::Resume, &EffectExtended::SetSpeed,
                 &EffectExtended::ClearTrails, &EffectExtended::SetScale, &EffectExtended::SetScale3,
                 &EffectExtended::OffsetRenderQueue, &EffectExtended::RevertRenderQueue,
                 &EffectExtended::SetSortingLayer, &EffectExtended::SetSortingOrder, &EffectExtended::GetDefaultGrade>()
        .Defaults<&EffectExtended::Play>({nullptr, false})
        .Derived<&EffectExtended::Speed>()
        .Property<&EffectExtended::PlaySpeed, &EffectExtended::SetPlaySpeed>()
        .Derived<&EffectExtended::IsAlive>()
        .Derived<&EffectExtended::Transparency, &EffectExtended::SetTransparency>()
        .Derived<&EffectExtended::Position, &EffectExtended::SetPosition>();
static const bool registered = (GameEnd::Restore<&EffectExtended::SessionEffectGrade>(), true);

/// Leaves out parts that have ended, and entries that a template never filled in.
template <class T, class F>
static void Each(const std::vector<Ref<T>> &aParts, F &&aCall)
{
    for (const Ref<T> &part : aParts)
        if (T *living = part.Get()) aCall(*living);
}

// Adds parts that came since the last call, but leaves a list alone that somebody else has
// changed. Entries whose part has ended are not taken out.
void EffectExtended::FindParts()
{
    const std::vector<Component *> all = Owner().GetAllBelow<Component>(true);
    const auto find = [&]<class T>(std::vector<Ref<T>> &aParts, uint64_t &aFound)
    {
        // A sum over the keys that also depends on their order: keys 5 and 7 give 5 * 31 + 7 =
        // 162, but 7 and 5 give 222.
        const auto mark = [&]
        {
            uint64_t sum = 0;
            for (const Ref<T> &part : aParts) sum = sum * 31 + part.Key();
            return sum;
        };
        std::vector<Ref<T>> below;
        for (Component *part : all)
            if (part->Is(ClassOf<T>())) below.push_back(static_cast<T *>(part));
        if (mark() != aFound && aParts != below) return; // a list that the template or a script has made
        for (const Ref<T> &part : below)
            if (std::ranges::find(aParts, part) == aParts.end()) aParts.push_back(part);
        // Taken after the additions, or the next call would mistake them for somebody else's
        // change.
        aFound = mark();
    };
    find(ListPS, mFound[0]);
    find(ListAnim, mFound[1]);
    find(ListAmr, mFound[2]);
    find(ListTrail, mFound[3]);
    find(ListRenderer, mFound[4]);
}

void EffectExtended::OnCreate()
{
    FindParts();
    if (mTransparency > 0) SetTransparency(mTransparency);
}

void EffectExtended::OnStart()
{
    FindParts(); // scripts may have put it together since it was created
    Start();
}

void EffectExtended::Start()
{
    for (const std::shared_ptr<ObjInfo> &info : std::vector(EffectObjInfo))
    {
        if (!info || !info->Obj) continue;
        // A session grade of 1 shows objects of grade 0 and 1 and hides those of 2.
        const bool isWanted = SessionEffectGrade >= info->grade;
        if (info->Obj->Active() != isWanted) info->Obj->SetActive(isWanted);
    }
    SetSpeed(mPendingSpeed);
}

void EffectExtended::Stop()
{
    Each(ListPS, [](ParticleSystem &aSystem) { aSystem.Stop(false); });
}

// Starts no part; it only arranges what happens after TimeLength. The result says whether there is
// such a length, even when nothing is to be done at its end.
bool EffectExtended::Play(const LuaIntegration::ActionVoid &aCallback, bool aAutoDestroy)
{
    if (!(TimeLength > 0)) return false;
    if (!aCallback && !aAutoDestroy) return true;
    // The timer's number is known only after Execute returns, so the callback gets it through
    // shared memory.
    const auto id = std::make_shared<int32_t>();
    *id = Timer::Execute(
        [self = Ref(this), aCallback, aAutoDestroy, id]
        {
            if (!self) return;
            EffectExtended &effect = *self;
            // Taken out before the callback, which may call CancelEnds by way of Hide.
            std::erase(effect.mTimerIds, *id);
            const int32_t use = effect.mUse;
            if (!aCallback.IsGone()) Guard([&] { return effect.CallName("Play"); }, aCallback);
            // The callback may have destroyed the effect or handed it out for a new use; OnReused
            // raises mUse, and then the object must live on.
            if (aAutoDestroy && self && effect.mUse == use) Destroy(&effect.Owner());
        },
        TimeLength);
    mTimerIds.push_back(*id);
    return true;
}

void EffectExtended::CancelEnds()
{
    for (const int32_t id : std::exchange(mTimerIds, {})) Timer::Cancel(id);
}

// Also ends a pause. Paused at speed 1.5, it goes on at 1.5; if SetSpeed(2) came during the pause,
// mPendingSpeed isn't 0 and 2 stays.
void EffectExtended::Show()
{
    Owner().SetActive(true);
    const std::optional<float> before = std::exchange(mSpeedBeforePause, {});
    if (before && mPendingSpeed == 0) mPendingSpeed = *before;
    ClearTrails();
    SetSpeed(mPendingSpeed);
}

void EffectExtended::Hide()
{
    Owner().SetActive(false);
    // Ends arranged by Play are dropped: their callbacks don't come, and they don't destroy the
    // object.
    CancelEnds();
    ClearTrails();
}

void EffectExtended::Pause()
{
    // A second Pause would otherwise remember 0 as the speed to go back to.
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
    if (!std::isfinite(aSpeed)) return Log::Warn(CallName("SetSpeed") + " got no number");
    const bool isShown = Owner().Active();
    // Both are compared: if 2 was set while hidden and the parts still run at 1, neither 1 nor 2
    // may be skipped.
    if (isShown && aSpeed == mSpeed && aSpeed == mPendingSpeed) return;
    mPendingSpeed = aSpeed;
    if (isShown) ShowSpeed(aSpeed);
}

void EffectExtended::ShowSpeed(float aSpeed)
{
    mSpeed = aSpeed;
    FindParts();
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

// Only particles count: an effect of animations or trails alone is never alive.
bool EffectExtended::IsAlive() const
{
    return std::ranges::any_of(ListPS,
                               [](const Ref<ParticleSystem> &aSystem) { return aSystem && aSystem->IsAlive(false); });
}

void EffectExtended::ClearTrails()
{
    Each(ListTrail, [](TrailRenderer &aTrail) { aTrail.Clear(); });
}

/// Makes a particle system larger by that ratio, as far as it doesn't grow with its object.
static void Grow(ParticleSystem &aSystem, float aRatio)
{
    const auto multiply = [&](std::initializer_list<ParticleRange *> aRanges)
    {
        for (ParticleRange *range : aRanges) range->Factor *= aRatio;
    };
    // Start speed and size of such a system follow the transform; multiplying them too would count
    // the scale twice.
    const bool growsItself = aSystem.Scaling == ParticleSystem::EScaling::ALL;
    multiply({&aSystem.Gravity});
    if (!growsItself) multiply({&aSystem.StartSpeed, &aSystem.StartSize});
    if (growsItself && aSystem.Space == ParticleSystem::ESpace::LOCAL) return;
    multiply({&aSystem.Velocity.X, &aSystem.Velocity.Y, &aSystem.Velocity.Z, &aSystem.Force.X, &aSystem.Force.Y,
              &aSystem.Force.Z, &aSystem.Limit.Speed, &aSystem.Limit.X, &aSystem.Limit.Y, &aSystem.Limit.Z});
    // The bounds move with the speeds: at a ratio of 2, a particle of speed 3 between 2 and 4
    // becomes 6 between 4 and 8, still in the middle.
    for (ParticleSpeeds *speeds :
         {&aSystem.ColorBySpeed.Speeds, &aSystem.SizeBySpeed.Speeds, &aSystem.SpinBySpeed.Speeds})
        *speeds = {speeds->From * aRatio, speeds->To * aRatio};
}

void EffectExtended::SetScale(float aScale)
{
    if (aScale == 0) return;
    if (!std::isfinite(aScale)) return Log::Warn(CallName("SetScale") + " got no number");
    if (!IsActive()) return Log::Fatal("not active effect but scale");
    Transform().SetLocalScale(Vector3(aScale));
    // The factors keep what they got, so only the change is passed on: from 1 to 2 and on to 3
    // gives 2 and 1.5, together 3. From a Scale of 0 the ratio isn't finite, and the parts stay as
    // they are.
    const float ratio = aScale / std::exchange(Scale, aScale);
    if (!std::isfinite(ratio) || ratio == 1) return;
    Each(ListPS, [&](ParticleSystem &aSystem) { Grow(aSystem, ratio); });
    Each(ListTrail, [&](TrailRenderer &aTrail) { aTrail.Width.Factor *= ratio; });
}

// Changes the transform alone; Scale and the factors of particles and trails stay.
void EffectExtended::SetScale3(const Vector3 &aScale) { Transform().SetLocalScale(aScale); }

/// What else a drawable is drawn with: further parts, or trails.
static std::span<Kept<Material>> MoreMaterials(Drawable &aDrawable)
{
    if (aDrawable.Is(ClassOf<LitRenderer>())) return static_cast<LitRenderer &>(aDrawable).MoreMaterials;
    if (!aDrawable.Is(ClassOf<ParticleSystem>())) return {};
    auto &system = static_cast<ParticleSystem &>(aDrawable);
    // The condition becomes the length, 1 or 0. With trails enabled the slot counts even when it
    // is empty.
    return {&system.TrailMaterial, size_t(system.TrailMaterial || system.Trails.Enabled)};
}

static const PropertyName TRANSPARENCY(EffectExtended::TransparencyMaterialParam);

// Compares with the material's own value, else the shader's default, else 0. No material counts as
// 0, so a transparency of 0 doesn't make one.
static bool HasTransparency(const Material *aMaterial, float aTransparency)
{
    if (!aMaterial) return aTransparency == 0;
    const float *value = aMaterial->Floats.Find(TRANSPARENCY);
    const Shader *shader = aMaterial->Shader.Get();
    if (!value && shader) value = shader->Text().Defaults.Floats.Find(TRANSPARENCY);
    return (value ? *value : 0) == aTransparency;
}

/// False if there are none.
static bool FadePictures(const SceneObject &aEffect, float aTransparency)
{
    bool hasAny = false;
    for (Graphic *graphic : aEffect.GetAllBelow<Graphic>(true))
    {
        if (graphic->Is(ClassOf<LiveGraphic>())) continue; // shows an effect, whose material fades
        const Color tint = graphic->Tint();
        graphic->SetTint({tint.r, tint.g, tint.b, 1 - aTransparency});
        hasAny = true;
    }
    return hasAny;
}

void EffectExtended::SetTransparency(float aTransparency)
{
    mTransparency = aTransparency > 0 ? std::min(aTransparency, 1.0f) : 0;
    // A template only remembers the value; OnCreate hands one above 0 to this method again.
    if (Owner().IsTemplate()) return;
    const bool hasPictures = FadePictures(Owner(), mTransparency);
    const bool hasMaterials = EachMaterial(
        [&](const Material *aShown, int32_t, auto aOwn)
        {
            // Most effects never fade, and are drawn faster with the materials that others have too.
            if (!HasTransparency(aShown, mTransparency)) aOwn().Floats[TRANSPARENCY] = mTransparency;
        });
    if (mTransparency > 0 && !hasPictures && !hasMaterials) TellThatNothingIsThere();
}

void EffectExtended::TellThatNothingIsThere() const
{
    Console::Error("Effect Extended Renderer List is Null, Effect Name:" + Owner().Name());
}

// Gives aCall the material that is drawn, its usual queue, and a function that makes the material
// the drawable's own. Callers run that function only when they want to change something. True if
// the list has entries, even ended ones.
template <class F>
bool EffectExtended::EachMaterial(F &&aCall)
{
    FindParts();
    Each(ListRenderer,
         [&](Drawable &aDrawable)
         {
             const int32_t queue = aDrawable.UsualQueue();
             aCall(aDrawable.Material(), queue, [&]() -> Material & { return *aDrawable.OwnMaterial(); });
             const bool isTrail = aDrawable.Is(ClassOf<ParticleSystem>());
             for (Kept<Material> &material : MoreMaterials(aDrawable))
                 aCall(material.Get(), isTrail ? Material::CLEAR_QUEUE : queue,
                       [&]() -> Material & { return Material::Own(material, aDrawable); });
         });
    return !ListRenderer.empty();
}

void EffectExtended::OffsetRenderQueue(int32_t aValue)
{
    // Offsets don't add up: after 5 and then 3, the queue is 3 above the first one.
    RevertRenderQueue();
    if (aValue == 0) return;
    const bool hasMaterials = EachMaterial(
        [&](const Material *, int32_t aUsualQueue, auto aOwn)
        {
            Material &material = aOwn();
            mMaterials.push_back({&material, material.OwnQueue(aUsualQueue)});
        });
    if (!hasMaterials) TellThatNothingIsThere();
    // Queues are changed only after all were recorded, so that a material met twice isn't recorded
    // with its offset.
    for (const MaterialRef &material : mMaterials)
    {
        // A material stays on its side of LAST_SOLID_QUEUE: one that lies 2 below it stops at
        // LAST_SOLID_QUEUE with an offset of 5. The sum is made in 64 bits, where it can't
        // overflow.
        const bool isSolid = material.renderQueue <= Material::LAST_SOLID_QUEUE;
        const int64_t first = isSolid ? 0 : Material::LAST_SOLID_QUEUE + 1;
        const int64_t last = isSolid ? Material::LAST_SOLID_QUEUE : UINT16_MAX;
        material.mat->Queue = int32_t(std::clamp(int64_t(material.renderQueue) + aValue, first, last));
    }
}

void EffectExtended::RevertRenderQueue()
{
    // The list is emptied at once, so a second call changes nothing. Materials may have ended in
    // the meantime.
    for (const MaterialRef &material : std::exchange(mMaterials, {}))
        if (material.mat) material.mat->Queue = material.renderQueue;
}

void EffectExtended::SetSortingLayer(const std::string &aSortingLayer)
{
    FindParts();
    Guard([this] { return CallName("SetSortingLayer"); },
          [&] { Each(ListRenderer, [&](Drawable &aDrawable) { aDrawable.SetSortingLayer(aSortingLayer); }); });
}

void EffectExtended::SetSortingOrder(int32_t aSortingOrder)
{
    FindParts();
    Each(ListRenderer, [&](Drawable &aDrawable) { aDrawable.Order = aSortingOrder; });
}

int32_t EffectExtended::GetDefaultGrade(SceneObject *aChildObj) const
{
    // A null child is turned away, or it would match an entry whose object has ended.
    for (const std::shared_ptr<ObjInfo> &info : EffectObjInfo)
        if (info && aChildObj && info->Obj.Get() == aChildObj) return info->grade;
    return 0;
}

Vector3 EffectExtended::Position() const { return ParallelTransPlace::getPosition(Transform()); }

void EffectExtended::SetPosition(const Vector3 &aPosition) { ParallelTransPlace::setPosition(Transform(), aPosition); }

void EffectExtended::OnReused()
{
    // A callback of Play that is running just now sees the change and leaves the object alive.
    ++mUse;
    CancelEnds();
    // A pause of the former use doesn't last into the new one.
    Resume();
}

void EffectExtended::OnDestroy()
{
    CancelEnds();
    RevertRenderQueue();
}
}

namespace Quillmark::Public
{
// Adds only a name of its own to what EffectExtended describes.
static const auto description =
    Describe<EffectExtendedPublic, Framework::SceneEx::EffectExtended>("Quillmark.Public.EffectExtendedPublic");
}
