/*
 * Copies vectors between the engine and Bullet by component; Bullet's fourth one is dropped coming
 * back.
 */
#pragma once

#include "engine/core/Maths.h"

#include <LinearMath/btVector3.h>

namespace Engine
{
inline btVector3 ToBullet(const Vector3 &aVector) { return {aVector.x, aVector.y, aVector.z}; }
inline Vector3 FromBullet(const btVector3 &aVector) { return {aVector.x(), aVector.y(), aVector.z()}; }
}
