#pragma once

#include "engine/render/Mesh.h"

#include <span>

namespace Engine
{
/// Puts quads into a mesh, in place of all that it has. Each of their points is led through the matrix.
void SetQuads(Mesh &aMesh, std::span<const Quad> aQuads, const Matrix &aWay);
}
