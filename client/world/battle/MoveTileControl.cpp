/*
 * Shifts a row of tiles, one tile a frame, by a fixed step. OnStart reads from the second tile how
 * far a finished one is sent back, and index says whose turn it is.
 */
#include "client/world/battle/MoveTileControl.h"

#include "engine/core/Describe.h"
#include "engine/scene/Transform.h"

using namespace Engine;

static const auto description =
    Describe<MoveTileControl, Component>("MoveTileControl")
        .Members<&MoveTileControl::objList, &MoveTileControl::index, &MoveTileControl::speed,
                 &MoveTileControl::InitialPosZ, &MoveTileControl::MoveFunc1>();

void MoveTileControl::OnStart()
{
    std::erase(objList, nullptr);
    if (objList.size() < 2) return Console::Warn(ToText() + " needs at least two tiles");
    InitialPosZ = objList[1]->Transform().LocalPosition().z;
}

void MoveTileControl::MoveFunc1()
{
    std::erase(objList, nullptr);
    if (objList.size() < 2) return;
    const auto tile = [&]() -> Engine::Transform &
    {
        // Brings the number back into the list, also after tiles were removed: with 3 tiles, 3
        // becomes 0.
        index = int32_t(uint32_t(index) % objList.size());
        return objList[size_t(index)]->Transform();
    };
    if (const Vector3 place = tile().LocalPosition(); place.z <= 0)
    {
        // Added and not set, so that the overshoot isn't lost: from -0.2 with 30 it goes to 29.8.
        // After the increment, tile() means the next one, which moves in this same frame.
        tile().SetLocalPosition(place + Vector3(0, 0, InitialPosZ));
        ++index;
    }
    tile().Move({0, 0, -0.5f * speed});
}
