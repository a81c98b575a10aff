/*
 * Asks the C library's allocator and the system how much memory the program has; the allocator's
 * figures are kept in one static copy and counted anew only once a second has passed.
 */
#include "engine/core/Memory.h"

#include "engine/core/Time.h"

#include <algorithm>
#include <fstream>
#include <malloc.h>
#include <sys/resource.h>
#include <unistd.h>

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

// Large blocks are mapped on their own and lie outside the arenas, so hblkhd is added here and in
// Allocated.
int64_t Memory::Reserved() { return int64_t(Count().arena + Count().hblkhd); }

int64_t Memory::Resident()
{
    int64_t all = 0, resident = 0; // in pages
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * sysconf(_SC_PAGESIZE);
}

int64_t Memory::MostResident()
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return std::max(int64_t(usage.ru_maxrss) * 1024, Resident()); // the system notes the most only now and then
}
}
