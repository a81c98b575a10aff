#pragma once

#include "engine/scene/RectTransform.h"

namespace Engine
{
class Camera;
}

/// Where things on one canvas are seen from another.
struct Sight
{
    /// A point of the world that one camera sees, in a rect that maybe another one sees. False if it is nowhere there.
    static bool PlaceIn(const Engine::RectTransform &aRect, const Engine::Vector3 &aPoint,
                        const Engine::Camera *aCamera, Engine::Vector2 &aPlace);
};
