#pragma once

#include "client/world/battle/BFS.h"
#include "engine/physics/CharacterController.h"
#include "engine/scene/Component.h"

class HeroMoveManager;

/// Goes from cell to cell of a `HeroMoveManager`, always to any free one, and leads a ship that follows. It takes the
/// next cell before it leaves its own, so that no two meet.
class MoveHero : public Engine::Component
{
public:
    /// Units a second at which the ship follows; less when it is close.
    float chaseSpeed = 1;
    /// Times 1.2 units a second.
    float speed = 10;
    /// The cell where it begins; -1 for any.
    int32_t initPositionIndex = -1;
    /// The ship.
    Engine::Ref<Engine::CharacterController> controller;
    /// For scripts.
    Engine::Ref<Engine::Transform> pivot;
    Engine::Ref<HeroMoveManager> moveMgr;

    /// The cell that it is in, the next one, and the one where it wants to go.
    Engine::Vector2 currPosition{}, curTarget{}, finalTarget{};
    BFS::Path currPath;

    void Init(const Engine::Vector2 &aCell, HeroMoveManager *aManager);
    /// Goes somewhere else than it wanted.
    void Move();
    Engine::Vector2 RandomTarget() const;
    void SearchPath();
    /// Takes the next cell, unless somebody else has it.
    void SetTarget(const Engine::Vector2 &aCell);
    bool ReachTarget() const { return reachTarget; }

    /// Logs which cells are taken.
    void PrintMap() const;
    /// Colours the cells of a path green for a frame.
    void PrintPath(const BFS::Path &aPath) const;

    void OnUpdate() override;
    void OnDestroy() override { Leave(); }

private:
    void Arrive();
    void Chase();
    /// Frees its cells for others.
    void Leave();

    BFS bfs;
    bool reachTarget = true;
};
