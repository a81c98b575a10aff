#pragma once

#include "client/lua/Callbacks.h"
#include "client/ui/animation/StateAnimationType.h"
#include "engine/animation/Animation.h"
#include "engine/scene/IReused.h"

namespace Quillmark::Framework::UI
{
/// Plays the clips of the `Animation` on its object as named states: several clips together, with a sound, and with
/// objects below that come or go. States stand in groups, each of which has one at a time; groups play side by side.
class AnimPlayer : public StateAnimationType, public Engine::IReused
{
public:
    using ActionBool = LuaIntegration::ActionBool;

    struct VisibleInfo
    {
        /// The path of an object below.
        std::string Name;
        bool Visible = false;
    };
    struct AnimStateInfo
    {
        /// Of states with the same name, the first counts, whatever its group.
        std::string Name;
        std::vector<std::shared_ptr<VisibleInfo>> VisibleInfoList;
        std::vector<std::string> AnimationClipNameList;
        /// Empty for none.
        std::string AudioEvent;
    };
    struct AnimGroupInfo
    {
        /// For people: what counts is the place in the list.
        int32_t GroupIndex = 0;
        /// Played when the object appears, unless something else has been asked for meanwhile. Empty for none.
        std::string DefaultStateName;
        std::vector<std::shared_ptr<AnimStateInfo>> StateInfoList;
    };
    std::vector<std::shared_ptr<AnimGroupInfo>> GroupInfoList;

    /// Calls back once: with true when the longest clip is over; with false if the state is not played, because it
    /// plays or has played already and isn't forced to begin again, or if another one takes its place. While the object
    /// is inactive, the group's latest wish waits for it to appear.
    void Play(const std::string &aStateName, const ActionBool &aCallback, bool aForceUpdate);
    /// Shows a moment of a state without playing it: from 0 to 1.
    void SampleAnim(const std::string &aStateName, float aNormalizeTime);
    void PauseAnim();
    /// Goes on at the usual speed.
    void ResumeAnim();
    /// The latest state of each group that has played anything.
    std::vector<std::string> GetRuntimeStateNames() const;
    /// As if no group had played anything yet. Their clips go on.
    void Clean();

    /// None with -1 if there is no such state.
    std::shared_ptr<AnimStateInfo> GetStateInfo(const std::string &aStateName, int32_t &aGrpIndex) const;
    /// The longest of its clips, or "".
    std::string GetStateAnimName(const std::shared_ptr<AnimStateInfo> &aStateInfo);
    void UpdateActiveAnimSpeed(float aSpeed);

    void OnCreate() override;
    void OnEnable() override;
    void OnReused() override;

protected:
    void OnEnd() override;

private:
    using Clip = std::shared_ptr<Engine::Animation::State>;

    /// What a group plays, or has played last.
    struct Running
    {
        std::string State;
        ActionBool Callback; // until it is answered
        Clip Longest;
    };
    struct Request
    {
        std::string State;
        ActionBool Callback;
        bool IsForced;
    };

    Engine::Animation *Clips();
    Clip FindClip(const std::string &aName);
    Clip FindLongest(const AnimStateInfo &aState);
    /// None is logged.
    std::shared_ptr<AnimStateInfo> Find(const std::string &aStateName, int32_t &aGroup) const;

    void Begin(const AnimStateInfo &aState, int32_t aGroup);
    /// Stops if what it shows or hides has the group play something else.
    void Show(const AnimStateInfo &aState, int32_t aGroup);
    void SetSpeed(const std::string &aStateName, float aSpeed);
    /// Forgets what the groups have played, and gives the callbacks that wait for it.
    std::vector<ActionBool> Forget();
    /// They may do anything, and even end the player.
    void Answer(const std::vector<ActionBool> &aCallbacks, bool aIsDone) const;

    Engine::Routine WaitForEnd(std::shared_ptr<Running> aRunning);

    std::map<int32_t, std::shared_ptr<Running>> mRunning;
    std::map<int32_t, Request> mRequests;
    Engine::Ref<Engine::Animation> mAnimation;
    bool mInPausing = false;
};
}
