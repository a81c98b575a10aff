#pragma once

#include "engine/core/Maths.h"

#include <span>

namespace Engine
{
class Material;
class SceneObject;
}

/// Flat pieces of a map, each an object with a mesh of its own. Those that share a material are drawn together.
namespace Quillmark::Game::TileMesh
{
Engine::SceneObject *Make(std::span<const Engine::Vector3> aPoints, std::span<const uint32_t> aTriangles,
                          Engine::Material *aMaterial);

// Of an object that shows no mesh, nothing changes. There is a value for each point.
void SetUvs(const Engine::SceneObject &aTile, std::span<const Engine::Vector2> aUvs);
/// Shaders get these numbers as they are.
void SetColors(const Engine::SceneObject &aTile, std::span<const Engine::Vector4> aColors);
}
