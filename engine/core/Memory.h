#pragma once

#include <cstdint>
#include <functional>

namespace Engine
{
/// The program's memory, in bytes, as it was less than a second ago: to count it takes a while.
struct Memory
{
    /// What the program uses. A test may put its own figure in the place of the real one.
    static std::function<int64_t()> Allocated;
    /// What it has from the system: that, and what it keeps for later.
    static int64_t Reserved();

    /// All that the machine's memory holds of it, with its code and the files in use: by this, phones choose whom to
    /// end. Now, and at most so far.
    static int64_t Resident();
    static int64_t MostResident();
};
}
