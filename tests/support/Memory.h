#pragma once

#include <cstdint>
#include <sys/resource.h>

/// The most memory that this process has ever held, in MB.
inline int64_t MostMemory()
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
}
