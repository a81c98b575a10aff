#pragma once

#include "engine/animation/AnimationPlay.h"

#include <memory>

namespace Engine
{
/// Plays clips on its object and below, by their names.
class Animation : public Component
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

    /// From its beginning, in place of all others on its layer. False if there is no such clip; "" is the default one.
    bool Play(const std::string &aName);
    /// Goes over to it in that time.
    bool CrossFade(const std::string &aName, float aSeconds);
    /// "" stops all.
    void Stop(const std::string &aName);
    /// "" asks for any.
    bool IsPlaying(const std::string &aName) const;
    /// Shows now what is playing, as its states say.
    void Sample();

    /// Of a clip, or none. It stays for as long as the component.
    std::shared_ptr<State> Find(const std::string &aName);
    void AddClip(AnimationClip *aClip, const std::string &aName);

    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;

    /// A frame's part of it, for all that are active.
    static void AdvanceAll();

private:
    void Advance(float aSeconds);
    /// Highest layers first.
    std::vector<std::shared_ptr<State>> Playing() const;

    std::vector<std::shared_ptr<State>> mStates;
    std::unique_ptr<AnimationPose> mPose;
};
}
