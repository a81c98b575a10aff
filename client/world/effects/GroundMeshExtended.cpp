/*
 * Shows a mark for a limited or unlimited time, driven from outside: it has no update of its own.
 * `InitGroundMesh` starts the countdown and sets both children's materials, then each
 * `SyncPosition` moves the mark, takes off the time gone by and passes the elapsed part to the
 * overlay's shader. Before the first and after `OnDestory`, syncing does nothing.
 */
#include "client/world/effects/GroundMeshExtended.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::Framework::SceneEx
{
static const auto description =
    Describe<GroundMeshExtended, Component>("Quillmark.Framework.SceneEx.GroundMeshExtended")
        .Members<&GroundMeshExtended::InitGroundMesh, &GroundMeshExtended::SyncPosition, &GroundMeshExtended::Stop,
                 &GroundMeshExtended::OnDestory>();

static constexpr int32_t OVERLAY = 0, UNDERLAY = 1;

// Looks the child up at each call, so callers must expect null whenever the child or its renderer
// is missing.
Material *GroundMeshExtended::MaterialOf(int32_t aChild) const
{
    const Engine::Transform *child = Transform().Child(aChild);
    auto *renderer = child ? child->Owner().Get<MeshRenderer>() : nullptr;
    return renderer ? renderer->OwnMaterial() : nullptr;
}

void GroundMeshExtended::OnCreate()
{
    if (!MaterialOf(OVERLAY) || !MaterialOf(UNDERLAY))
        Log::Warn(CallName("OnCreate") + ": it lacks a child with a mesh");
    // Leaves the mark on if `InitGroundMesh` came first.
    if (!mIsShown) Owner().SetActive(false);
}

void GroundMeshExtended::OnDestory()
{
    Owner().SetActive(false);
    mIsShown = false;
}

void GroundMeshExtended::Place(const Vector3 &aPos, const Quaternion &aRot)
{
    // Replaces the height that the caller passes; only x and z count.
    constexpr float HEIGHT = 0.1f;
    Transform().SetLocalPosition({aPos.x, HEIGHT, aPos.z});
    Transform().SetLocalRotation(aRot);
}

void GroundMeshExtended::Dissolve(float aPart)
{
    static const PropertyName DISSOLVE("_Dissolve");
    if (Material *material = MaterialOf(OVERLAY)) material->Floats[DISSOLVE] = aPart;
}

void GroundMeshExtended::InitGroundMesh(const Vector3 &aPos, const Quaternion &aRot, const Vector3 &aScale,
                                        float aDegree, int32_t aColorType, float aDuration)
{
    constexpr Color COLORS[][2] = {{{0, 0.165f, 1, 0.4f}, {0, 0, 1}},
                                   {{0.75f, 0, 1, 0.4f}, {0.666f, 0, 1}},
                                   {{1, 0.0823f, 0, 0.4f}, {1, 0, 0}},
                                   {{1, 0.4156f, 0, 0.4f}, {1, 0.333f, 0}},
                                   {{0.5f, 0.5f, 0.5f}, {0.5f, 0.5f, 0.5f}}};
    constexpr int32_t OTHER = std::size(COLORS) - 1;
    // Set before the object is switched on: should `OnCreate` run only then, it mustn't hide it
    // again.
    mIsShown = true;
    Owner().SetActive(true);
    mLeft = mTotal = aDuration;
    Place(aPos, aRot);
    Transform().SetLocalScale(aScale);
    for (const int32_t child : {OVERLAY, UNDERLAY})
    {
        Material *material = MaterialOf(child);
        if (!material) continue;
        if (aDegree != 0) material->Floats["_Rotation"] = aDegree;
        // Any type outside 0 to 3 takes the last row: both -1 and 7 become 4.
        material->Colors["_TintColor"] = COLORS[aColorType < 0 ? OTHER : std::min(aColorType, OTHER)][child];
    }
    // Undoes what an earlier showing has left in the material.
    Dissolve(0);
}

void GroundMeshExtended::SyncPosition(const Vector3 &aPos, const Quaternion &aRot, float aDeltaTime)
{
    if (!mIsShown) return;
    Place(aPos, aRot);
    // Without a countdown, or once it is over, the mark still moves but its visibility stays as it
    // is.
    if (!(mLeft >= 0)) return;
    mLeft -= aDeltaTime;
    // With 2 seconds in all, a first step of 0.5 leaves 1.5 and dissolves 0.25. A total of 0 would
    // divide by zero, so it counts as fully dissolved.
    if (mLeft < 0) Owner().SetActive(false);
    else Dissolve(mTotal > 0 ? (mTotal - mLeft) / mTotal : 1);
}
}
