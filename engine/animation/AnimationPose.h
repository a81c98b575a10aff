#pragma once

#include "engine/animation/AnimationClip.h"

#include <unordered_map>

namespace Engine
{
/// Mixes clips into one pose of an object and all below it.
class AnimationPose
{
public:
    explicit AnimationPose(SceneObject &aObject) : mObject(&aObject) {}

    /// What is added first counts first: later ones only get what that leaves of a weight of 1.
    void Add(const AnimationClip &aClip, float aTime, float aWeight);
    /// Writes all that has been added where it changes something, and tells those objects.
    void Write();

private:
    /// A number within a member.
    struct Part
    {
        const Type *Kind;
        size_t Offset;
        std::string Key; // of a map's item, in place of the offset
        float Sum = 0, Weight = 0;
    };
    struct Target
    {
        Ref<Object> Thing;
        const Member *What;
        std::vector<Part> Parts;
        Ref<Object> Step; // what the member refers to, where it has no parts to move
        float StepWeight = 0;
    };
    /// An object that is moved as a whole.
    struct Bone
    {
        Ref<Transform> Place;
        Vector3 Position{}, Scale{};
        Quaternion Rotation{0, 0, 0, 0};
        float PositionWeight = 0, RotationWeight = 0, ScaleWeight = 0;
    };
    /// Where a clip's track leads; -1 for nowhere.
    struct Way
    {
        int32_t Target = -1, Part = -1;
    };
    struct Ways
    {
        std::vector<Way> Tracks;
        std::vector<int32_t> Motions; // their bones, or -1
    };

    const Ways &WaysOf(const AnimationClip &aClip);
    Way Find(const AnimationClip::Track &aTrack);
    int32_t Find(const AnimationClip::Motion &aMotion);
    /// False if it is there already.
    static bool Write(const Bone &aBone);
    /// False if the member is like that already.
    static bool Write(const Target &aTarget);

    Ref<SceneObject> mObject;
    std::vector<Target> mTargets;
    std::vector<Bone> mBones;
    std::unordered_map<Ref<const AnimationClip>, Ways> mWays;
    uint32_t mTreeVersion = 0;
    bool mIsEmpty = true; // nothing was added since the last writing
    bool mIsWriting = false;
};
}
