#pragma once

#include "engine/render/Mesh.h"

/// The upper half of a sphere, 1 unit wide, seen from inside: what clouds are drawn on.
struct uNimbDomeData
{
    uNimbDomeData();
    /// Ready to be drawn, whatever a camera looks at.
    static Engine::Mesh *MakeMesh();

    std::vector<Engine::Vector3> vertices;
    /// Once round along the horizon, and up to the zenith.
    std::vector<Engine::Vector2> UV0;
    /// As seen from above: the zenith in the middle.
    std::vector<Engine::Vector2> UV2;
    std::vector<int32_t> triangles;
    std::vector<Engine::Vector3> normals;
    std::vector<Engine::Vector4> tangents;
};
