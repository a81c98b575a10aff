#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"

#include <span>

namespace Engine
{
/// What the packer makes of a model: ready to become an object template, with all that belongs to it.
struct ModelFile
{
    struct Picture
    {
        std::string Name;
        /// PNG or JPEG.
        Bytes File;
        Texture::EWrap Wrap = Texture::EWrap::CLAMP;
        bool IsSmooth = true;
    };
    struct Mesh
    {
        std::string Name;
        std::vector<MeshVertex> Vertices;
        std::vector<Engine::Mesh::Indices> Parts;
        bool HasNormals = false;
        std::vector<Engine::Mesh::Hold> Holds;
        std::vector<Matrix> FromMeshToBones;
        std::vector<Engine::Mesh::Shape> Shapes;
    };
    /// Where an object is in its parent.
    struct Place
    {
        Vector3 Position{};
        Quaternion Rotation{1, 0, 0, 0};
        Vector3 Scale{1};
    };

    std::vector<Picture> Pictures;
    std::vector<Mesh> Meshes;
    /// A list of JSON: materials, then clips. Here and in the template, "#2" stands for the third of the kind that is
    /// wanted.
    std::string Assets;
    /// Of each clip.
    std::vector<std::vector<AnimationClip::Motion>> Motions;
    /// JSON, but for where its objects are: that is told from the top down, each one before those below it.
    std::string Template;
    std::vector<Place> Places;

    Bytes Write() const;
    /// Throws `std::runtime_error` if it is damaged.
    static ModelFile Read(std::span<const uint8_t> aFile);
};

/// What lies beside "captain.glb" as "captain.glb.settings".
struct ModelSettings
{
    /// Names of clips that begin anew when they end.
    std::vector<std::string> Loops;
};
}
