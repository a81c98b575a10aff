#pragma once

#include <cstdint>

namespace Quillmark::Generic
{
/// The sizes of hash tables: primes, so that regular keys spread well.
class PrimeHelper
{
public:
    /// The size for so many elements: of the usual ones, or else the next prime.
    static int32_t ToPrime(int32_t aX);
    /// The size that follows a full table's: larger by half at least.
    static int32_t Next(int32_t aSize);
};
}
