/*
 * Keeps two lanes of scenery filled with random copies of templates. InitScene fills lanes 0 and 2
 * through InitCol; afterwards Tick moves the pieces, and one that has passed calls
 * RemoveMoveObject, which appends its successor. All pieces come from Add and are kept in
 * moveObjectList, which therefore changes while Tick goes through it.
 */
#include "client/world/battle/MoveManager.h"

#include "client/world/battle/Props.h"
#include "engine/core/Describe.h"
#include "engine/physics/BoxCollider.h"

#include <algorithm>
#include <array>

using namespace Engine;

static const auto description =
    Describe<MoveManager, Component>("MoveManager")
        .Members<&MoveManager::templateLeft, &MoveManager::templateRight, &MoveManager::sceneStartPoint,
                 &MoveManager::sceneEndPoint, &MoveManager::leftRoot, &MoveManager::middleRoot, &MoveManager::rightRoot,
                 &MoveManager::speedZ, &MoveManager::space, &MoveManager::offsetZ, &MoveManager::moveObjectList,
                 &MoveManager::InitScene, &MoveManager::InitLeft, &MoveManager::InitRight, &MoveManager::InitMiddle,
                 &MoveManager::InitCol, &MoveManager::Tick, &MoveManager::RemoveMoveObject,
                 &MoveManager::AppendMoveObject>();

/// Pieces of a lane, or of a frame, whatever their sizes and speed say.
static constexpr int MOST = 1000;

void MoveManager::OnCreate()
{
    if (moveObjectList.empty()) InitScene(); // a copy has its pieces already
}

void MoveManager::InitScene()
{
    if (!sceneStartPoint || !sceneEndPoint) Console::Warn(ToText() + " needs a sceneStartPoint and a sceneEndPoint");
    Templates all = templateLeft;
    all.insert(all.end(), templateRight.begin(), templateRight.end());
    // A piece without a collider gets a depth of 0, which would upset the spacing. This just
    // warns; the template stays in use.
    const auto isBare = [](const auto &aPiece) { return aPiece && !aPiece->template Get<BoxCollider>(); };
    if (const auto bare = std::ranges::find_if(all, isBare); bare != all.end())
        Console::Warn(ToText() + " needs a BoxCollider on \"" + (*bare)->Name() + "\", to know its depth");
    InitLeft();
    InitRight();
}

void MoveManager::InitCol(const Templates &aTemplates, int32_t aLane, float aOffsetZ)
{
    if (!sceneStartPoint || !sceneEndPoint) return;
    const float start = sceneStartPoint->Position().z, end = sceneEndPoint->Position().z;
    // From 0 to 100 with a space of 5 and pieces 15 deep, z goes 0, 20, 40, 60, 80, and the near
    // ends lie at 5, 25, 45, 65, 85. The offset is added to the places but not to z, so it shifts
    // the lane without changing how many pieces it gets.
    for (float z = start; z < end;)
    {
        const MoveObject *piece = Add(aTemplates, aLane, z + space + aOffsetZ);
        if (!piece) return;
        const float step = piece->Depth() + space;
        // Keeps the loop finite: a step of 0 or less would never reach the end, and a tiny one
        // would make thousands of pieces. Written with a negation, it also stops at a depth that
        // is not a number. The piece just added stays.
        if (!(step > (end - start) / MOST))
            return Console::Warn(ToText() + " can't fill a lane with \"" + piece->Name() + "\": it has no depth");
        z += step;
    }
}

MoveObject *MoveManager::Add(const Templates &aTemplates, int32_t aLane, float aZ)
{
    Templates there = aTemplates;
    // Works on a copy, so that empty entries can't be drawn and the caller's list is left alone.
    std::erase(there, nullptr);
    if (there.empty()) return nullptr;
    const std::array roots{leftRoot.Get(), middleRoot.Get(), rightRoot.Get()};
    // A lane without a root, or a number outside the three, falls back to this object.
    Engine::Transform *root = aLane >= 0 && aLane < int32_t(roots.size()) ? roots[size_t(aLane)] : nullptr;
    if (!root) root = &Transform();

    auto *piece = SceneObject::Copy(*there[Props::Any(there.size())], root)->Add<MoveObject>();
    // Has to come before the placing, because Depth needs the size that Init reads. The position
    // is the middle of the piece: a near end at 5 and a depth of 15 give 12.5.
    piece->Init(this, aLane);
    piece->Transform().SetPosition({root->Position().x, 0, aZ + piece->Depth() / 2});
    moveObjectList.emplace_back(piece);
    return piece;
}

void MoveManager::Tick()
{
    std::erase(moveObjectList, nullptr);
    // New pieces are added at the end of the list and are ticked in the same pass. If each of them
    // passed at once, the loop would never end without this limit.
    const size_t most = moveObjectList.size() + MOST;
    for (size_t i = 0, ticks = 0; i < moveObjectList.size() && ticks < most; ++ticks)
    {
        // A copy and not a reference into the list, since the tick may erase this entry or make
        // the list grow.
        const Ref<MoveObject> piece = moveObjectList[i];
        if (piece) piece->Tick();
        if (i < moveObjectList.size() && moveObjectList[i] == piece) ++i; // else it has gone, and the next one is there
    }
}

void MoveManager::RemoveMoveObject(MoveObject *aPiece, int32_t aLane)
{
    // Comes before the appending, so that the piece that leaves doesn't count when the lane's end
    // is looked for. A lane other than 0 and 2 gets no successor.
    std::erase(moveObjectList, Ref(aPiece));
    if (aLane == 0) AppendMoveObject(templateLeft, aLane);
    if (aLane == 2) AppendMoveObject(templateRight, aLane);
}

SceneObject *MoveManager::AppendMoveObject(const Templates &aTemplates, int32_t aLane)
{
    // With the end at 100 and a last piece reaching to 105, a space of 5 puts the next near end at
    // 110. An empty lane goes on from the end point itself.
    float end = sceneEndPoint ? sceneEndPoint->Position().z : 0;
    for (const Ref<MoveObject> &piece : moveObjectList) // the last piece may reach beyond the lane's end
        if (piece && piece->groupIndex == aLane)
            end = std::max(end, piece->Transform().Position().z + piece->Depth() / 2);
    MoveObject *piece = Add(aTemplates, aLane, end + space);
    return piece ? &piece->Owner() : nullptr;
}
