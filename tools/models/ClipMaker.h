#pragma once

#include "engine/animation/AnimationClip.h"
#include "tools/models/Gltf.h"

/// A clip as ours has it. Keys that say nothing new are left out.
struct MadeClip
{
    std::vector<Engine::AnimationClip::Motion> Motions;
    /// Time, value, and how steep it arrives there and leaves.
    using CurveKey = std::array<float, 4>;
    /// How much of a blend shape there is, from 0 to 100. They are told by their places in the mesh.
    struct ShapeCurve
    {
        int Node = 0;
        size_t Shape = 0;
        std::vector<CurveKey> Keys;
    };
    std::vector<ShapeCurve> Shapes;
    /// In seconds.
    float Length = 0;
};

/// `aPaths` are those of the nodes; empty for what the model doesn't have.
MadeClip MakeClip(const Gltf &aFile, const tinygltf::Animation &aClip, const std::vector<std::string> &aPaths);
