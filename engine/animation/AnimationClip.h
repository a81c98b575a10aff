#pragma once

#include "engine/animation/AnimationCurve.h"
#include "engine/assets/Asset.h"
#include "engine/core/Maths.h"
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
    OWN,  // as a clip has it by itself; otherwise the same as ONCE
};

constexpr bool IsEndless(EAnimationWrap aWrap)
{
    return aWrap == EAnimationWrap::LOOP || aWrap == EAnimationWrap::PING_PONG;
}
/// Where something of that length stands after so many seconds.
double TimeAt(double aSeconds, double aLength, EAnimationWrap aWrap);

/// How some members of objects change in the course of time, and how objects move, such as a character's bones.
///
///   { "type": "Engine.AnimationClip", "Wrap": "LOOP",
///     "Tracks": [
///       { "Path": "Ship/Sail", "Type": "Engine.Transform", "Member": "LocalPosition.y",
///         "Curve": { "Keys": [{ "Time": 0 }, { "Time": 1.5, "Value": 2 }] } },
///       { "Path": "Flag", "Type": "Engine.SpriteRenderer", "Member": "Sprite",
///         "Steps": [{ "Time": 0.2, "Object": "Assets/Ship/flag.png[flag_1]" }] }],
///     "Motions": [{ "Path": "Ship/Mast", "Rotations": [[0, [0, 0, -5]], [1, [0, 0, 5]]] }],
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
        /// Such as "Alpha", or "Color.a"; or an item of a map by its key: "ShapeWeights.smile".
        std::string Member;
        AnimationCurve Curve;
        /// By time. In place of the curve, for members that refer to objects.
        std::vector<Step> Steps;
    };
    /// A vector or a rotation at a time.
    template <class T>
    struct Key
    {
        float Time = 0;
        T Value{};
    };
    /// Moves, turns and scales an object within its parent, all as a whole: rotations go the short way round.
    struct Motion
    {
        /// From the animated object down; empty for itself. Several motions may share one.
        std::string Path;
        /// What has no keys stays as it is.
        std::vector<Key<Vector3>> Positions;
        std::vector<Key<Quaternion>> Rotations;
        std::vector<Key<Vector3>> Scales;
        /// Stays at each key until the next, instead of going there evenly.
        bool Jumps = false;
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

    const std::vector<Motion> &Motions() const { return mMotions; }
    /// Takes their keys in any order, and rotations of any length.
    void SetMotions(std::vector<Motion> aMotions);

    /// In seconds. Without one of its own, up to the last key, step or event.
    float Length() const;
    void SetLength(float aLength) { mLength = aLength; }

    /// Shows the object as it is at that time of the clip.
    void Sample(SceneObject &aObject, float aTime) const;

private:
    std::vector<Motion> mMotions;
    float mLength = 0, mMotionLength = 0;
};
}

template <class T>
inline constexpr bool Engine::IS_VALUE<Engine::AnimationClip::Key<T>> = true;
