/*
 * Lets scripts, through the description below, give a flat object a collider and a kinematic body,
 * and change the collider's size and offset. The object itself holds all the state: each call
 * looks up the component it needs on it. So AddCollider2D has to come before the calls for size
 * and offset, which find nothing to change otherwise and don't warn of that.
 */
#include "client/objects/SpriteColliderTools.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/physics/FlatBody.h"
#include "engine/physics/FlatBox.h"
#include "engine/physics/FlatCapsule.h"
#include "engine/physics/FlatCircle.h"
#include "engine/physics/FlatPolygon.h"

using namespace Engine;
using Quillmark::Framework::Log;

namespace Quillmark::Game::Instance
{
using Tools = SpriteColliderTools;

static const auto description =
    Describe<Tools>("Quillmark.Game.Instance.SpriteColliderTools")
        .Members<&Tools::AddCollider2D, &Tools::SetColliderSize, &Tools::SetColliderOffset, &Tools::AddRigibody2D>();

// Turns a type number into a component: 1 gives a box, 2 a polygon, 4 a circle, and both 3 and 5 a
// capsule. Nothing here takes another type away, so asking for 1 and then for 4 leaves the object
// with a box and a circle.
static FlatCollider *GetOrAdd(SceneObject &aObject, int32_t aColliderType)
{
    switch (aColliderType)
    {
    case Tools::BOX: return aObject.GetOrAdd<FlatBox>();
    case Tools::POLYGON: return aObject.GetOrAdd<FlatPolygon>();
    case Tools::CAPSULE:
    case Tools::ANOTHER_CAPSULE: return aObject.GetOrAdd<FlatCapsule>();
    case Tools::CIRCLE: return aObject.GetOrAdd<FlatCircle>();
    // The number is a plain integer and may lie outside the enum, such as 0 or 6. AddCollider2D
    // checks for this null and warns.
    default: return nullptr;
    }
}

void Tools::AddCollider2D(SceneObject *aObject, bool aIsTrigger, int32_t aColliderType)
{
    if (!aObject) return Log::Warn("AddCollider2D Err! Object is null");
    FlatCollider *collider = GetOrAdd(*aObject, aColliderType);
    if (!collider) return Log::Warn("AddCollider2D: there is no collider type " + std::to_string(aColliderType));
    collider->SetIsTrigger(aIsTrigger);
}

void Tools::SetColliderSize(SceneObject *aObject, const Vector2 &aSize)
{
    if (!aObject) return Log::Warn("SetColliderSize Err! Object is null");
    // An object with both gets only its box changed.
    if (auto *box = aObject->Get<FlatBox>()) box->SetSize(aSize);
    else if (auto *capsule = aObject->Get<FlatCapsule>()) capsule->SetSize(aSize);
}

void Tools::SetColliderOffset(SceneObject *aObject, const Vector2 &aOffset)
{
    if (!aObject) return Log::Warn("SetColliderOffset Err! Object is null");
    if (auto *box = aObject->Get<FlatBox>()) box->SetCenter(aOffset);
    else if (auto *capsule = aObject->Get<FlatCapsule>()) capsule->SetCenter(aOffset);
}

void Tools::AddRigibody2D(SceneObject *aObject)
{
    if (!aObject) return Log::Warn("AddRigibody2D Err! Object is null");
    // A body that is already there is used again, and is made kinematic and switched on as well.
    auto *body = aObject->GetOrAdd<FlatBody>();
    body->SetIsKinematic(true);
    body->SetEnabled(true);
}
}
