#pragma once

#include "client/lua/Callbacks.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/TrailRenderer.h"
#include "engine/scene/IReused.h"

namespace Quillmark::Framework::SceneEx
{
/// A part of an effect that weaker devices leave out.
struct ObjInfo
{
    Engine::Ref<Engine::SceneObject> Obj;
    /// The lowest grade of the game at which it shows.
    int32_t grade = 0;
};

/// A material of an effect's own that is drawn later or earlier, and its place in the drawing as it was before.
struct MaterialRef
{
    Engine::Ref<Engine::Material> mat;
    int32_t renderQueue = 0;
};

/// One handle for all that an effect consists of: its particles, trails and animations go faster, halt, fade, grow and
/// end together. It stands on the effect's top object. A template may name the parts; lists that it leaves out have all
/// that is below.
class EffectExtended : public Engine::Component, public Engine::IReused
{
public:
    static constexpr const char *TransparencyMaterialParam = "_Transparency";

    /// The running game's grade of effects, which each effect takes over when it starts.
    static inline int32_t SessionEffectGrade = 2;

    std::vector<std::shared_ptr<ObjInfo>> EffectObjInfo;
    std::vector<Engine::Ref<Engine::ParticleSystem>> ListPS;
    std::vector<Engine::Ref<Engine::Animation>> ListAnim;
    std::vector<Engine::Ref<Engine::Animator>> ListAmr;
    std::vector<Engine::Ref<Engine::TrailRenderer>> ListTrail;
    std::vector<Engine::Ref<Engine::Drawable>> ListRenderer;
    /// How long one play lasts, in seconds; 0 for an effect that has no end of its own.
    float TimeLength = 0;
    /// The scale that was last set by `SetScale`.
    float Scale = 1;
    /// For scripts.
    std::string mEffectName;
    /// The transparency that was last set; materials get it by `Transparency`.
    float mTransparency = 0;
    /// The speed that its parts have.
    float mSpeed = 1;

    /// Shows what the game's grade allows, at the speed that was last asked for.
    void Start();
    /// Ends the birth of particles; those that live play on.
    void Stop();
    /// Calls back after its `TimeLength`, and then destroys the whole effect, if so asked. False if it has no length.
    bool Play(const LuaIntegration::ActionVoid &aCallback, bool aAutoDestroy);
    void Show();
    /// Hides the effect, and ends what `Play` had still planned.
    void Hide();
    void Pause();
    void Resume();
    /// Sets the speed; while the effect is hidden, that waits until it shows.
    void SetSpeed(float aSpeed);
    float Speed() const { return mSpeed; }
    /// The speed with which the effect goes on after a pause. A copy plays with it at once.
    float PlaySpeed() const { return mSpeedBeforePause.value_or(mPendingSpeed); }
    void SetPlaySpeed(float aSpeed) { (mSpeedBeforePause ? *mSpeedBeforePause : mPendingSpeed) = aSpeed; }
    bool IsAlive() const;
    void ClearTrails();

    /// Sets the scale of all that the effect consists of.
    void SetScale(float aScale);
    /// Sets the scale of the effect's object alone.
    void SetScale3(const Engine::Vector3 &aScale);
    float Transparency() const { return mTransparency; }
    /// Sets how much one sees through the effect, from 0 to 1, when nothing is seen any more. Materials get it as
    /// "_Transparency".
    void SetTransparency(float aTransparency);

    /// Draws the effect later or earlier than its materials say. What is solid stays so.
    void OffsetRenderQueue(int32_t aValue);
    void RevertRenderQueue();
    void SetSortingLayer(const std::string &aSortingLayer);
    void SetSortingOrder(int32_t aSortingOrder);
    /// The grade of a part; 0 if it has none.
    int32_t GetDefaultGrade(Engine::SceneObject *aChildObj) const;

    Engine::Vector3 Position() const;
    void SetPosition(const Engine::Vector3 &aPosition);

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;
    void OnReused() override;

private:
    /// Puts all that is below it in those lists that the template leaves out, also what has come there later.
    void FindParts();
    void CancelEnds();
    void ShowSpeed(float aSpeed);
    /// Calls the function with each material that it is drawn with, or none, with its usual place in the drawing, and
    /// with what makes it the effect's own. False if it is drawn with nothing.
    template <class F>
    bool EachMaterial(F &&aCall);
    void TellThatNothingIsThere() const;

    std::array<uint64_t, 5> mFound{}; // marks of the lists that it has filled
    float mPendingSpeed = 1;          // the speed to have when it shows
    std::optional<float> mSpeedBeforePause;
    std::vector<int32_t> mTimerIds; // of plays that have not ended
    int32_t mUse = 0;               // grows whenever somebody else gets it
    std::vector<MaterialRef> mMaterials;
};
}

namespace Quillmark::Public
{
/// The name that templates and scripts may use.
class EffectExtendedPublic : public Framework::SceneEx::EffectExtended
{
};
}
