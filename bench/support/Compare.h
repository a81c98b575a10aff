#pragma once

#include <functional>
#include <string>

/// One work done by us and by what bounds it: a bare loop, a copy, the library alone.
struct Comparison
{
    std::string Work;
    std::function<void()> Ours;
    std::string BoundName;
    std::function<void()> Bound;
    /// We may take so many times as long.
    double Aim;
    /// How often one call does the work; times are printed for one.
    double Count = 1;
};

/// Runs both in turn, round after round, since this machine's speed changes by the second, and prints the medians and
/// their ratio. False if it is above the aim.
bool Compare(const Comparison &aComparison);

/// Keeps the compiler from dropping a result that nothing reads.
template <class T>
void Keep(const T &aValue)
{
    asm volatile("" : : "r,m"(aValue) : "memory");
}
