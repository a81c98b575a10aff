#pragma once

#include "client/lua/Callbacks.h"
#include "engine/scene/Component.h"
#include "engine/scene/IReused.h"

#include <map>
#include <set>

namespace Quillmark::Framework::UI
{
enum class EMoveType : int32_t
{
    LINEAR,
    SMOOTH,
};

/// An effect of a group, and where it flies.
struct EffectAnimationInfo
{
    /// Flies, and has the `UIEffect` that plays.
    Engine::Ref<Engine::SceneObject> UIEffectObj;
    /// Without one, it plays in its place.
    Engine::Ref<Engine::Transform> TargetTrans;
    /// In seconds.
    float MoveTime = 0;
    EMoveType MoveType = EMoveType::LINEAR;
    /// What a smooth flight bends towards: its part of the way on each axis. (0, 1) is over the start, as high as the
    /// target.
    Engine::Vector2 ControllPoint{};
};

/// Effects that begin together.
struct GroupInfo
{
    /// Seconds until the next group.
    float GroupTime = 0;
    std::vector<std::shared_ptr<EffectAnimationInfo>> AnimInfoArr;
};

/// Plays groups of effects one after the other, and has them fly: coins from a chest to their counter, say.
class UIEffectAnimation : public Engine::Component, public Engine::IReused
{
public:
    using ActionVoid = LuaIntegration::ActionVoid;
    using ActionInt = LuaIntegration::ActionInt;
    using Vector2 = Engine::Vector2;

    std::vector<std::shared_ptr<GroupInfo>> mGroupInfoArr;

    /// From that group on, from 0. Calls back once all have landed; and, with its number, when a group's time is over.
    void PlayAnim(const ActionVoid &aEndCallback, int32_t aStartGrpIndex, const ActionInt &aGrpAnimEndListener);
    /// What flies is back at its start.
    void StopAnim(bool aInvokeEndCallback);
    /// Leaves effects of a group out of the next play. They count from 1.
    void DeactiveGroupElement(int32_t aGroupIndex, const Engine::LuaTable &aElementIndexArr);
    bool mInPlaying() const { return mPlays; }

    static Vector2 BezierPos(const Vector2 &aSource, const Vector2 &aTarget, const Vector2 &aControl, float aPercent);
    static Vector2 GetControllPointPos(const Vector2 &aSource, const Vector2 &aTarget, const Vector2 &aFractions)
    {
        return aSource + (aTarget - aSource) * aFractions;
    }

    // Its steps.
    void StartGroup(int32_t aGroupIndex);
    static void PlayGroupEff(Engine::SceneObject *aEffObj);
    static void StopGroupEff(Engine::SceneObject *aEffObj);

    void OnCreate() override { SetEnabled(mPlays); }
    void OnUpdate() override;
    void OnDestroy() override { StopAnim(false); }
    void OnReused() override { StopAnim(false); }

private:
    struct Flight
    {
        Engine::Ref<Engine::SceneObject> What;
        Engine::Vector3 Start; // in its parent
        Engine::Ref<Engine::Transform> Target;
        Vector2 To;   // the last place of `Target`, which may end on the way
        Vector2 Bend; // as `ControllPoint`
        float Time, Flown = 0;

        bool IsOver() const { return !(Flown <= Time); }
    };
    void Move(float aSeconds);
    static void Land(const Flight &aFlight);

    bool mPlays = false;
    int32_t mRun = 0; // grows as a play begins or ends
    int32_t mGroup = 0;
    float mTimeLeft = 0; // until the current group is over
    ActionVoid mEndCallback;
    ActionInt mGroupEndCallback;
    std::map<int32_t, std::set<int32_t>> mLeftOut; // for each group, what it is played without
    std::vector<Flight> mFlights;
};
}
