#include "engine/core/Memory.h"

#include "engine/core/Time.h"

#include <malloc.h>

namespace Engine
{
static const struct mallinfo2 &Count()
{
    static struct mallinfo2 figures;
    static double counted = -1;
    if (const double now = Time::Real(); counted < 0 || now - counted >= 1)
    {
        figures = mallinfo2();
        counted = now;
    }
    return figures;
}

std::function<int64_t()> Memory::Allocated = [] { return int64_t(Count().uordblks + Count().hblkhd); };

int64_t Memory::Reserved() { return int64_t(Count().arena + Count().hblkhd); }
}
