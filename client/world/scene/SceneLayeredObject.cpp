/*
 * Shifts a layer of scenery with the camera and turns its children. OnCreate has to run first,
 * since it notes the rotations that UpdatePosition starts from; children added later don't turn.
 */
#include "client/world/scene/SceneLayeredObject.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Battle
{
using Layer = SceneLayeredObject;
static const auto description = Describe<Layer, Component>("Quillmark.Battle.SceneLayeredObject")
                                    .Members<&Layer::mMoveRateX, &Layer::mMoveRateY, &Layer::mMoveRateZ,
                                             &Layer::mRotateRate, &Layer::UpdatePosition>();
static const auto shared = Describe<Public::SceneLayeredObject, Layer>("Quillmark.Public.SceneLayeredObject");

void SceneLayeredObject::OnCreate()
{
    for (auto *child : Transform().Children()) mChildTransDict[child] = child->Rotation();
}

void SceneLayeredObject::UpdatePosition(const Vector3 &aCameraOffset)
{
    // This adds up over calls, while the turn doesn't: at rates of 0.5 and 10, two calls with x =
    // 2 move it by 2 in all, but leave the children at 20 degrees.
    Transform().SetPosition(Transform().Position() + Vector3(mMoveRateX, mMoveRateY, mMoveRateZ) * aCameraOffset);
    const Quaternion turn = FromEuler({0, mRotateRate * aCameraOffset.x, 0});
    for (const auto &[child, rotation] : mChildTransDict)
        if (child) child->SetRotation(turn * rotation);
}
}
