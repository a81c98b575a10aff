#pragma once

#include "client/world/battle/BattlePart.h"
#include "engine/scene/Routine.h"
#include "engine/scene/Transform.h"

/// Brings the enemy's fleet, which is below its object, from one place to another at the beginning of each round. It
/// sails against its own z axis, and tells when it comes into view and when it has arrived.
class MoveEnemyFleet : public BattlePart
{
public:
    Engine::Ref<Engine::Transform> startTrans, endTrans;
    /// Units a second; it counts when the fleet starts.
    float speed = 3;
    Engine::Vector3 moveDir{};
    /// Whether the fleet has arrived.
    bool reach = true;
    // What it has told in this round.
    bool sendBattleEvt = false, sendMoveCameraUp = false;

    /// Has the fleet set out from the start, wherever it is.
    void Reset();

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;

private:
    Engine::Routine Approach();
    /// Along the world's z axis, until it has arrived.
    float Distance() const;
    void Sail();
};
