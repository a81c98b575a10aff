/*
 * Moves one piece of scenery at its manager's speed and removes it once it has passed the start
 * point. It doesn't tick by itself: the manager's loop calls Tick, and CheckBorder calls back into
 * the manager, which changes the list that is being gone through.
 */
#include "client/world/battle/MoveObject.h"

#include "client/world/battle/MoveManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

static const auto description =
    Describe<MoveObject, Component>("MoveObject")
        .Members<&MoveObject::size, &MoveObject::groupIndex, &MoveObject::moveManager, &MoveObject::Init,
                 &MoveObject::Tick, &MoveObject::Move, &MoveObject::CheckBorder>();

void MoveObject::Init(MoveManager *aManager, int32_t aLane)
{
    moveManager = aManager;
    groupIndex = aLane;
    // Without a collider the size stays as it was, 0 for a new piece.
    if (const auto *box = Owner().Get<BoxCollider>()) size = box->Size();
}

float MoveObject::Depth() const { return Transform().LocalScale().z * size.z; }

void MoveObject::Tick()
{
    Move();
    CheckBorder();
}

void MoveObject::Move()
{
    if (moveManager) Transform().Move({0, 0, -moveManager->speedZ * Time::Delta()});
}

void MoveObject::CheckBorder()
{
    const Engine::Transform *border = moveManager ? moveManager->sceneStartPoint.Get() : nullptr;
    // With the border at 0 and a size of 15, the piece goes once its z is -15 or less.
    if (!border || border->Position().z < Transform().Position().z + size.z) return;
    Destroy(&Owner());
    moveManager->RemoveMoveObject(this, groupIndex);
}
