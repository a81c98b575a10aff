#pragma once

#include "engine/scene/Transform.h"

#include <unordered_map>

namespace Quillmark::Battle
{
/// A layer of the scenery behind a battle. The further away it is, the less it moves with the camera.
class SceneLayeredObject : public Engine::Component
{
public:
    /// How much of the camera's way it goes along.
    float mMoveRateX = 0, mMoveRateY = 0, mMoveRateZ = 0;
    /// By how many degrees its children turn for each unit that the camera is further right.
    float mRotateRate = 0;

    /// Goes on from where it is; its children turn from how they were at first.
    void UpdatePosition(const Engine::Vector3 &aCameraOffset);

    void OnCreate() override;

private:
    std::unordered_map<Engine::Ref<Engine::Transform>, Engine::Quaternion> mChildTransDict;
};
}

namespace Quillmark::Public
{
/// The name that templates and scripts may use.
class SceneLayeredObject : public Battle::SceneLayeredObject
{
};
}
