#pragma once

#include "engine/animation/AnimationPlayer.h"

namespace Engine
{
/// Plays clips on its object and below, by their names.
class Animation : public AnimationPlayer
{
public:
    /// How a clip is played here: changes count while it plays, too.
    struct State
    {
        std::string Name;
        AnimationPlay Play;
        /// Clips of higher layers count first; those of different layers play side by side.
        int32_t Layer = 0;
        bool IsPlaying = false;

        float Length() const { return Play.Clip ? Play.Clip->Length() : 0; }
        /// From 0 to 1, and on with further rounds.
        float NormalizedTime() const { return Length() > 0 ? float(Play.Time / Length()) : 0; }
        void SetNormalizedTime(float aTime) { Play.Time = aTime * Length(); }
        float Speed() const { return Play.Speed; }
        void SetSpeed(float aSpeed) { Play.Speed = aSpeed; }
        float Time() const { return float(Play.Time); }
        void SetTime(float aTime) { Play.Time = aTime; }
    };

    /// The first is the default.
    std::vector<Ref<AnimationClip>> Clips;
    bool PlaysAtStart = true;

    EAnimationWrap Wrap() const { return mWrap; }
    void SetWrap(EAnimationWrap aWrap);

    /// From its beginning, in place of all others on its layer, or beside them. False if there is no such clip; "" is
    /// the default one.
    bool Play(const std::string &aName, bool aBeside = false);
    /// Goes over to it in that time.
    bool CrossFade(const std::string &aName, float aSeconds);
    /// "" stops all.
    void Stop(const std::string &aName);
    /// "" asks for any.
    bool IsPlaying(const std::string &aName) const;
    /// Shows now what is playing, as its states say.
    void Sample();

    /// The one that is seen: on the highest layer, and not on its way out. None if nothing plays.
    std::shared_ptr<State> Current() const;
    /// Of a clip, or none. It stays for as long as the component, also if another clip takes the name.
    std::shared_ptr<State> Find(const std::string &aName);
    /// Of all clips.
    std::vector<std::shared_ptr<State>> States();
    /// In place of the one that has the name.
    void AddClip(AnimationClip *aClip, const std::string &aName);

    void Advance(float aSeconds) override;
    void OnStart() override;

private:
    std::vector<Ref<AnimationClip>>::iterator FindClip(const std::string &aName);
    std::shared_ptr<State> Enter(const std::string &aName, AnimationClip &aClip);
    /// Highest layers first.
    std::vector<std::shared_ptr<State>> Playing() const;

    std::vector<std::shared_ptr<State>> mStates;
    EAnimationWrap mWrap = EAnimationWrap::OWN;
};
}
