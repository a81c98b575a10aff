#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/Component.h"

class MoveManager;

/// A piece of the scenery that a `MoveManager` lets pass by.
class MoveObject : public Engine::Component
{
public:
    /// The size of its box collider.
    Engine::Vector3 size{};
    /// The lane: 0 is the left one, 2 the right one.
    int32_t groupIndex = 0;
    Engine::Ref<MoveManager> moveManager;

    void Init(MoveManager *aManager, int32_t aLane);
    /// Along z, in units.
    float Depth() const;

    /// Is called in each frame: the piece moves on, and gives way to another one once it has passed.
    void Tick();
    void Move();
    void CheckBorder();
};
