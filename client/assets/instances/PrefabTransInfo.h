#pragma once

#include "engine/core/Maths.h"

namespace Engine
{
class SceneObject;
class Transform;
}

namespace ResourceManager
{
/// How a template's top object is placed in its parent.
struct PrefabTransInfo
{
    static PrefabTransInfo Create(const Engine::SceneObject &aTemplate);
    void Apply(Engine::Transform &aTransform) const;

    Engine::Vector3 scale{1, 1, 1}, position{};
    Engine::Quaternion rotation{1, 0, 0, 0};
    /// What a rect transform has besides.
    Engine::Vector2 rectOffsetMin{}, rectOffsetMax{}, rectAnchorMin{}, rectAnchorMax{}, rectAnchoredPosition{};
    Engine::Vector3 rectAnchoredPosition3D{};
    Engine::Vector2 rectPivot{}, rectSizeDelta{};
};
}
