#pragma once

#include "engine/animation/AnimationClip.h"
#include "tools/models/Gltf.h"

/// A clip of glTF as ours. Keys that say nothing new are left out.
struct MadeClip
{
    std::vector<Engine::AnimationClip::Motion> Motions;
    /// How much of a blend shape there is.
    struct ShapeCurve
    {
        int Node = 0;
        size_t Shape = 0;
        Engine::AnimationCurve Curve;
    };
    std::vector<ShapeCurve> Shapes;
    /// In seconds.
    float Length = 0;
};

/// `aPaths` are those of the nodes; empty for what the model doesn't have.
MadeClip MakeClip(const Gltf &aFile, const tinygltf::Animation &aClip, const std::vector<std::string> &aPaths);
