#pragma once

#include "engine/render/Sprite.h"

#include <map>

namespace Engine
{
struct SkeletonRig;

/// A flat figure that moves by its bones. Places are in units of the world, x to the right and y up; angles are in
/// degrees, against the clock. `docs/skeletons.md` tells how to make one.
///
///   { "type": "Engine.SkeletonData",
///     "Bones": [{ "Name": "Body" }, { "Name": "Wing", "Parent": "Body", "Position": [0, 0.1] }],
///     "Slots": [{ "Name": "Body" }, { "Name": "Wing" }],
///     "Skins": [{ "Pictures": [{ "Slot": "Body", "Sprite": "Assets/Birds/gull.png[body]" },
///                              { "Slot": "Wing", "Sprite": "Assets/Birds/gull.png[wing]" }] }],
///     "Animations": [{ "Name": "Fly", "Angles": {
///       "Wing": [{ "Value": 30 }, { "Time": 0.4, "Value": -20 }, { "Time": 1, "Value": 30 }] } }] }
class SkeletonData : public Asset
{
public:
    /// A bone at rest.
    struct Bone
    {
        std::string Name;
        /// Stands before it in the list; empty for the figure itself.
        std::string Parent;
        /// From the end of the parent, along its axes.
        Vector2 Position{};
        float Angle = 0;
        Vector2 Scale{1, 1};
        /// Along its x axis, up to its end.
        float Length = 0;
    };
    /// A place for a picture. Later ones are drawn over earlier ones.
    struct Slot
    {
        std::string Name;
        /// It moves with that bone; empty for the one that is called like the slot.
        std::string Bone;
        /// What it shows at rest; empty for the one that is called like the slot.
        std::string Picture;
        /// Whether it shows nothing at rest.
        bool IsEmpty = false;
        Engine::Color Color;
    };
    /// A point of a picture that bends.
    struct Point
    {
        /// In parts of the picture's size, from its lower left corner.
        Vector2 At{};
        /// The bones that it moves with, and how much each counts.
        std::map<std::string, float> Bones;
    };
    struct Picture
    {
        std::string Slot;
        /// Empty for the slot's name.
        std::string Name;
        /// Its pivot is where the bone begins, but for what follows.
        Ref<Engine::Sprite> Sprite;
        Vector2 Position{};
        float Angle = 0;
        Vector2 Scale{1, 1};
        /// Without them, all of it moves with the slot's bone.
        std::vector<Point> Points;
        /// By the numbers of three points each, from 0.
        std::vector<int32_t> Triangles;
    };
    /// A part of the figure that can be touched, from corner to corner around it in the bone's space.
    struct Box
    {
        std::string Name;
        /// Empty for the one that is called like the box.
        std::string Bone;
        std::vector<Vector2> Points;
    };
    struct Skin
    {
        std::string Name;
        std::vector<Picture> Pictures;
        std::vector<Box> Boxes;
    };

    /// How it goes from one key to the next.
    enum class EWay : int32_t
    {
        SMOOTH, // slowly at both ends
        EVEN,
        JUMP, // when the next one comes
    };
    template <class T>
    struct Key
    {
        float Time = 0;
        T Value{};
        EWay Way = EWay::SMOOTH;
    };
    struct ScaleKey : Key<Vector2>
    {
        ScaleKey() { Value = {1, 1}; }
    };
    /// A key of what can only jump.
    template <class T>
    struct Step
    {
        float Time = 0;
        T Value{};
    };
    struct Event
    {
        float Time = 0;
        std::string Name;
        Value Argument;
    };
    struct Animation
    {
        std::string Name;
        /// In seconds; 0 for up to the last key or event.
        float Length = 0;
        /// Of bones, by their names: what is added to how they are at rest, and by what their scale is multiplied.
        std::map<std::string, std::vector<Key<float>>> Angles;
        std::map<std::string, std::vector<Key<Vector2>>> Positions;
        std::map<std::string, std::vector<ScaleKey>> Scales;
        /// Of slots: their pictures by name, where none is "", and their colours.
        std::map<std::string, std::vector<Step<std::string>>> Pictures;
        std::map<std::string, std::vector<Key<Engine::Color>>> Colors;
        /// These slots change places among themselves: the first is drawn behind the others. None are as at rest.
        std::vector<Step<std::vector<std::string>>> Order;
        std::vector<Event> Events;
    };

    std::vector<Bone> Bones;
    std::vector<Slot> Slots;
    /// The first is the usual one: others take from it what they lack.
    std::vector<Skin> Skins;
    std::vector<Animation> Animations;
    /// Seconds in which one animation goes over into the next.
    float DefaultMix = 0.2f;

    /// What has become of all that when it was read. Later changes don't count.
    const std::shared_ptr<const SkeletonRig> &Rig() const { return mRig; }
    void OnRead() override;

private:
    std::shared_ptr<const SkeletonRig> mRig;
};
}
