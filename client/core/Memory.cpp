/*
 * Trims the C heap after a frame, leaving 16 MiB spare unless compacting.
 */
#include "client/core/Memory.h"

#include <malloc.h>

Engine::Routine Quillmark::Framework::CollectMemory(bool aCompacting)
{
    constexpr size_t KEPT = 16 << 20;
    co_await Engine::NextFrame();
    malloc_trim(aCompacting ? 0 : KEPT);
}
