#pragma once

#include "engine/animation/AnimationCurve.h"
#include "engine/assets/Asset.h"
#include "engine/core/Value.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
enum class EAnimationWrap : int32_t
{
    ONCE, // and then it stops
    LOOP,
    PING_PONG,
    HOLD, // stays at its end
};

/// How some members of objects change in the course of time.
///
///   { "type": "Engine.AnimationClip", "Wrap": "LOOP",
///     "Tracks": [
///       { "Path": "Ship/Sail", "Type": "Engine.Transform", "Member": "LocalPosition.y",
///         "Curve": { "Keys": [{ "Time": 0 }, { "Time": 1.5, "Value": 2 }] } },
///       { "Path": "Flag", "Type": "Engine.SpriteRenderer", "Member": "Sprite",
///         "Steps": [{ "Time": 0.2, "Object": "Assets/Ship/flag.png[flag_1]" }] }],
///     "Events": [{ "Time": 1, "Method": "PlaySound", "Argument": "creak" }] }
class AnimationClip : public Asset
{
public:
    struct Step
    {
        float Time = 0;
        Ref<Engine::Object> Object;
    };
    struct Track
    {
        /// From the animated object down; empty for itself.
        std::string Path;
        /// Of the component, or "Engine.SceneObject".
        const Class *Type = nullptr;
        /// Such as "Alpha", or "Color.a".
        std::string Member;
        AnimationCurve Curve;
        /// By time. In place of the curve, for members that refer to objects.
        std::vector<Step> Steps;
    };
    /// Calls a method of the animated object's components.
    struct Event
    {
        float Time = 0;
        std::string Method;
        Value Argument;
    };

    std::vector<Track> Tracks;
    std::vector<Event> Events;
    EAnimationWrap Wrap = EAnimationWrap::ONCE;

    /// In seconds. Without one of its own, up to the last key, step or event.
    float Length() const;
    void SetLength(float aLength) { mLength = aLength; }

    /// Where it stands after so many seconds.
    float TimeAt(double aSeconds) const;
    /// Shows the object as it is at that time of the clip.
    void Sample(SceneObject &aObject, float aTime) const;

private:
    float mLength = 0;
};
}
