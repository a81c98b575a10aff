#pragma once

#include "engine/skeleton/BonePlace.h"
#include "engine/skeleton/SkeletonData.h"

#include <array>

namespace Engine
{
/// What figures are shown from: a skeleton's file with numbers in place of names. It never changes, and stays for as
/// long as somebody shows it.
struct SkeletonRig
{
    /// Throws `JsonError` that names the place in the file.
    static std::shared_ptr<const SkeletonRig> Make(const SkeletonData &aData);

    /// A bone. Those above it stand before it.
    struct Bone
    {
        std::string Name;
        int32_t Parent; // -1 for none; so below
        Vector2 Position;
        float Angle;
        Vector2 Scale;
    };
    struct Slot
    {
        int32_t Bone, Picture; // by its number among these
        Vector4 Color;
        std::vector<std::string> Pictures;
    };
    /// A corner that moves with a bone: a part of a point that several bones move.
    struct Pull
    {
        int32_t Bone;
        float Weight;
        Vector2 Corner; // in the bone's space
    };
    struct Point
    {
        Vector2 Uv;
        uint32_t Pulls; // up to that one, from where those of the last point end
    };
    struct Picture
    {
        Ref<Texture> Sheet;
        std::vector<Point> Points;
        std::vector<Pull> Pulls;
        std::vector<std::array<uint32_t, 4>> Quads; // by their points; triangles have the last one twice
    };
    struct Skin
    {
        std::string Name;
        /// The number of the picture for each slot and each of its names: -1 for none.
        std::vector<std::vector<int32_t>> Pictures;
        std::vector<SkeletonData::Box> Boxes;
    };

    template <class T>
    struct Track
    {
        int32_t Target; // a bone or a slot
        std::vector<SkeletonData::Key<T>> Keys;
    };
    struct Animation
    {
        std::string Name;
        float Length;
        std::vector<Track<float>> Angles;
        std::vector<Track<Vector2>> Positions, Scales;
        std::vector<Track<Vector4>> Colors;
        std::vector<Track<int32_t>> Pictures;
        std::vector<SkeletonData::Key<std::vector<int32_t>>> Order; // all slots
        std::vector<SkeletonData::Event> Events;
    };

    std::vector<Bone> Bones;
    std::vector<Slot> Slots;
    std::vector<Picture> Pictures; // of all skins
    std::vector<Skin> Skins;       // at least one
    std::vector<Animation> Animations;
    float Mix;

    /// -1 for none.
    int32_t FindBone(const std::string &aName) const;
};
}
