#pragma once

#include "engine/scene/SceneObject.h"

#include <vector>

/// Tiles that pass by, one after the other, against the z axis. Once one has reached 0, it goes back to where the
/// second one was at first, and the next one moves.
class MoveTileControl : public Engine::Component
{
public:
    /// The tiles, at least two.
    std::vector<Engine::Ref<Engine::SceneObject>> objList;
    /// The number of the tile that moves now, from 0.
    int32_t index = 0;
    /// Twice the way that a tile goes in each frame, however long the frame takes.
    float speed = 0;
    float InitialPosZ = 0;

    void MoveFunc1();

    void OnStart() override;
    void OnUpdate() override { MoveFunc1(); }
};
