/*
 * Walks its own object from cell to cell and draws the controller's ship after it. Init takes the
 * first cell; from then on OnUpdate steps towards curTarget, Arrive frees the cell behind, and
 * SearchPath asks for a way whose first step SetTarget takes. The manager's record of taken cells
 * is shared with its other users, so what is taken here has to be released here: currPosition and
 * curTarget. Without a manager, OnUpdate does nothing but log an error.
 */
#include "client/world/battle/MoveHero.h"

#include "client/world/battle/HeroMoveManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"

#include <algorithm>

using namespace Engine;

static const auto description =
    Describe<MoveHero, Component>("MoveHero")
        .Members<&MoveHero::chaseSpeed, &MoveHero::speed, &MoveHero::initPositionIndex, &MoveHero::controller,
                 &MoveHero::pivot, &MoveHero::moveMgr, &MoveHero::currPosition, &MoveHero::curTarget,
                 &MoveHero::finalTarget, &MoveHero::currPath, &MoveHero::Init, &MoveHero::Move, &MoveHero::RandomTarget,
                 &MoveHero::SearchPath, &MoveHero::SetTarget, &MoveHero::PrintMap, &MoveHero::PrintPath>()
        .Derived<&MoveHero::ReachTarget>();

void MoveHero::Init(const Vector2 &aCell, HeroMoveManager *aManager)
{
    // Has to come before the fields change, as the old cells are released at the old manager.
    Leave();
    moveMgr = aManager;
    currPosition = curTarget = finalTarget = aCell;
    if (!aManager) return;
    aManager->TakePosition(aCell);
    if (controller)
    {
        Vector3 place = aManager->GetRealPosition(aCell);
        // The ship keeps its own height; the cell gives x and z.
        place.y = controller->Transform().Position().y;
        controller->Transform().SetPosition(place);
    }
    Move();
}

void MoveHero::Leave()
{
    if (!moveMgr) return;
    moveMgr->ReleasePosition(currPosition);
    moveMgr->ReleasePosition(curTarget);
}

void MoveHero::Move()
{
    finalTarget = RandomTarget();
    SearchPath();
}

Vector2 MoveHero::RandomTarget() const { return moveMgr ? moveMgr->RandomPosition() : currPosition; }

void MoveHero::SearchPath()
{
    if (!moveMgr) return;
    currPath = bfs.search(moveMgr->Positions(), moveMgr->MapSize(), currPosition, finalTarget);
    // Without a way, just the goal changes. A hero that stands on curTarget arrives again in the
    // next frame and searches for the new goal then, so one frame never holds more than one search
    // here.
    if (currPath.empty()) finalTarget = RandomTarget();
    else SetTarget(currPath.front()->pos);
}

void MoveHero::SetTarget(const Vector2 &aCell)
{
    // Its own cell is let through although it is taken, by itself. If the cell is refused,
    // curTarget stays as it was, and a waiting hero tries again in the next frame.
    if (!moveMgr || (aCell != currPosition && !moveMgr->IsFree(aCell))) return;
    // Gives back a cell that it was heading for, but not the one it is still in.
    if (curTarget != currPosition) moveMgr->ReleasePosition(curTarget);
    curTarget = aCell;
    moveMgr->TakePosition(aCell);
}

void MoveHero::OnUpdate()
{
    if (!moveMgr)
    {
        const Engine::Transform *above = &Transform();
        // Three levels up, or fewer if the scene ends before, to tell in the log which of several
        // heroes is meant.
        for (int levels = 0; above && levels < 3; ++levels) above = above->Parent();
        return Console::Error("MoveHero not init " + (above ? above->Name() : "") + "/" + Name());
    }
    constexpr float NEAR = 0.05f, PACE = 1.2f;
    Vector3 way = moveMgr->GetRealPosition(curTarget) - Transform().Position();
    // Height doesn't count, or a hero above its cell would never be near enough.
    way.y = 0;
    const float distance = glm::length(way);
    // Returning here also keeps the division by the distance below from meeting 0.
    if (distance <= NEAR) return Arrive();
    // Not beyond it, or it would go to and fro about the cell for ever.
    Transform().Move(way / distance * std::min(PACE * speed * Time::Delta(), distance), true);
    Chase();
}

void MoveHero::Arrive()
{
    // The old cell is freed on arrival and not before. If the hero hasn't moved, both are the same
    // cell, which must stay taken.
    if (currPosition != curTarget) moveMgr->ReleasePosition(currPosition);
    currPosition = curTarget;
    if (finalTarget == curTarget) finalTarget = RandomTarget();
    SearchPath();
}

void MoveHero::Chase()
{
    if (!controller) return;
    const Vector3 way = Transform().Position() - controller->Transform().Position();
    // From 1 unit on, the ship follows at chaseSpeed; closer, it slows down in proportion. With a
    // chaseSpeed of 1 and a frame of 0.02 seconds it goes 0.02 units when 4 away, and 0.01 when
    // 0.5 away. The outer limit of 1 keeps a long frame from taking it past the hero.
    controller->Move(way * std::min(chaseSpeed * Time::Delta() / std::max(glm::length(way), 1.0f), 1.0f));
}

void MoveHero::PrintMap() const
{
    if (!moveMgr) return;
    const std::vector<int32_t> &positions = moveMgr->Positions();
    std::string rows;
    // The cells are listed row by row, so a new line begins at each multiple of the map's width.
    for (size_t i = 0; i < positions.size(); ++i)
        rows += (i % size_t(moveMgr->MapSize().x) ? "" : "\n") + std::to_string(positions[i]) + ",";
    Console::Error(rows);
}

void MoveHero::PrintPath(const BFS::Path &aPath) const
{
    if (!moveMgr) return;
    moveMgr->PrintMap();
    for (const auto &step : aPath)
        if (step) moveMgr->Paint(step->pos, {0, 1, 0, 1});
}
