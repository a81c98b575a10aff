/*
 * Sails the fleet to its end point once a round and raises two events on the way. Approach is an
 * endless routine that waits until reach and sendBattleEvt are both false, which Reset brings
 * about when EnemyFleetStartMove comes. It raises MoveCameraUp once 70 units or less are left, and
 * BattleStart at 1.5 or less, then sets the flags that make it wait again.
 */
#include "client/world/battle/MoveEnemyFleet.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"

using namespace Engine;
using Event = EventManager::EventType;

static const auto description =
    Describe<MoveEnemyFleet, Component>("MoveEnemyFleet")
        .Members<&MoveEnemyFleet::startTrans, &MoveEnemyFleet::endTrans, &MoveEnemyFleet::speed,
                 &MoveEnemyFleet::moveDir, &MoveEnemyFleet::reach, &MoveEnemyFleet::sendBattleEvt,
                 &MoveEnemyFleet::sendMoveCameraUp, &MoveEnemyFleet::Reset>();

void MoveEnemyFleet::OnCreate()
{
    if (moveDir == Vector3(0)) return; // it sets out as its template says
    reach = true;                      // a copy of one under way waits for its own battle
    sendBattleEvt = sendMoveCameraUp = false;
}

void MoveEnemyFleet::OnEnable() { Start(Approach()); }

void MoveEnemyFleet::OnStart()
{
    if (!startTrans || !endTrans) Console::Warn(ToText() + " needs a startTrans and an endTrans");
    // The speed is read here and not in Sail, so a later change of it has no effect on moveDir.
    moveDir = {0, 0, -speed};
    if (startTrans) Transform().SetPosition(startTrans->Position());
    Listen(Event::EnemyFleetStartMove, Bind(this, &MoveEnemyFleet::Reset));
}

void MoveEnemyFleet::Reset()
{
    reach = sendMoveCameraUp = sendBattleEvt = false;
    if (startTrans) Transform().SetPosition(startTrans->Position());
}

// Positive before the end point, negative beyond it. Without an end point it is 0, so a round
// counts as arrived at once.
float MoveEnemyFleet::Distance() const { return endTrans ? Transform().Position().z - endTrans->Position().z : 0; }

void MoveEnemyFleet::Sail()
{
    const float before = Distance();
    Transform().Move(moveDir * Time::Delta());
    const float beyond = -Distance();
    // With 0.5 units left and a step of 0.8, the fleet is 0.3 beyond and is put back by 0.3. A
    // fleet that was beyond the end before the step isn't pulled back.
    if (before >= 0 && beyond > 0) Transform().Move({0, 0, beyond}, true); // a long frame doesn't take it past the end
}

Routine MoveEnemyFleet::Approach()
{
    constexpr float IN_VIEW = 70, ARRIVED = 1.5f;
    for (;;)
    {
        co_await Until([this] { return !reach && !sendBattleEvt; });
        Console::Info("Turn Start");
        co_await EndOfFrame();
        for (float left = Distance(); !reach;)
        {
            if (!sendMoveCameraUp)
            {
                // Measured anew in each frame of this stage. A Reset on the way clears
                // sendMoveCameraUp and so leads back here, where the new place counts.
                left = Distance();
                Sail();
                if (left > IN_VIEW)
                {
                    co_await EndOfFrame();
                    continue;
                }
                sendMoveCameraUp = true;
                Raise(Event::MoveCameraUp);
            }
            if (left > ARRIVED)
            {
                Sail();
                left = Distance();
                co_await EndOfFrame();
                continue;
            }
            // Set before the event is raised, so that a listener that calls Reset at once doesn't
            // have its cleared flags overwritten.
            reach = sendBattleEvt = true;
            Raise(Event::BattleStart);
        }
    }
}
