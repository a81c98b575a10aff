#pragma once

#include "engine/core/Maths.h"

#include <cstring>

namespace Engine
{
/// Four numbers in one register, where the processor has such.
using Four = float __attribute__((vector_size(16)));

inline Four ToFour(const Vector4 &aVector)
{
    Four four;
    std::memcpy(&four, &aVector, sizeof four);
    return four;
}
}
