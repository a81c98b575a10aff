#pragma once

#include <cstdint>

namespace Quillmark::Pool
{
/// How a pooled thing is to be treated, as bits.
class Flags
{
public:
    static constexpr int32_t NONE = 0, PERMANENT = 1, DESTROY_ON_RECYCLE = 2;

    static constexpr bool IsPermanent(int32_t aFlag) { return aFlag & PERMANENT; }
    static constexpr bool DestroyOnRecycle(int32_t aFlag) { return aFlag & DESTROY_ON_RECYCLE; }
};
}
