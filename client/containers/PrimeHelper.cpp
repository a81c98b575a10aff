/*
 * Picks table sizes from a sorted list of primes, and searches upward by trial division once a
 * size exceeds the list.
 */
#include "client/containers/PrimeHelper.h"

#include <algorithm>
#include <iterator>

namespace Quillmark::Generic
{
namespace
{
constexpr int32_t PRIMES[] = {11,      19,      37,      73,      109,     163,     251,     367,    557,
                              823,     1237,    1861,    2777,    4177,    6247,    9371,    14057,  21089,
                              31627,   47431,   71143,   106721,  160073,  240101,  360163,  540217, 810343,
                              1215497, 1823231, 2734867, 4102283, 6153409, 9230113, 13845163};

/// Whether an odd number is a prime.
bool IsPrime(int64_t aX)
{
    // The 64-bit divisor keeps its square from overflowing near the top of the int32_t range.
    for (int64_t divisor = 3; divisor * divisor <= aX; divisor += 2)
        if (aX % divisor == 0) return false;
    return true;
}
}

int32_t PrimeHelper::ToPrime(int32_t aX)
{
    const auto *usual = std::ranges::lower_bound(PRIMES, aX);
    if (usual != std::end(PRIMES)) return *usual;
    int32_t prime = aX | 1;
    while (!IsPrime(prime)) prime += 2; // the largest number of 32 bits is one
    return prime;
}

int32_t PrimeHelper::Next(int32_t aSize)
{
    // Adding 1 moves past a size that is itself listed: 11 looks for 12 and gets 19.
    if (aSize < *std::prev(std::end(PRIMES))) return ToPrime(aSize + 1);
    // The product is taken in 64 bits and capped before it is narrowed.
    return ToPrime(int32_t(std::min<int64_t>(int64_t(aSize) * 3 / 2, INT32_MAX)));
}
}
