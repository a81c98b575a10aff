#include "native/modules/Random.h"

#include <bit>
#include <charconv>

namespace Native
{
namespace
{
constexpr size_t DIGITS = 16; // of a word of the state

/// Spreads what differs in a few bits over all of them. 0 stays 0.
uint64_t Mix(uint64_t aValue)
{
    aValue = (aValue ^ aValue >> 30) * 0xBF58476D1CE4E5B9;
    aValue = (aValue ^ aValue >> 27) * 0x94D049BB133111EB;
    return aValue ^ aValue >> 31;
}
}

Random::Random(uint64_t aSeed, uint64_t aStream)
{
    uint64_t place = aSeed + Mix(aStream);
    for (uint64_t &word : mState) word = Mix(place += 0x9E3779B97F4A7C15);
}

uint64_t Random::Next()
{
    const uint64_t result = std::rotl(mState[1] * 5, 7) * 9;
    const uint64_t shifted = mState[1] << 17;
    mState[2] ^= mState[0];
    mState[3] ^= mState[1];
    mState[1] ^= mState[2];
    mState[0] ^= mState[3];
    mState[2] ^= shifted;
    mState[3] = std::rotl(mState[3], 45);
    return result;
}

uint64_t Random::UpTo(uint64_t aHighest)
{
    if (aHighest == 0) return 0;
    // A remainder would favour low numbers, so take as few bits as can hold the highest, until they do not exceed it.
    const int unused = std::countl_zero(aHighest);
    uint64_t number = Next() >> unused;
    while (number > aHighest) number = Next() >> unused;
    return number;
}

double Random::Fraction() { return double(Next() >> 11) * 0x1p-53; }

std::string Random::ToText() const
{
    std::string text;
    for (const uint64_t word : mState)
    {
        char digits[DIGITS];
        const size_t count = size_t(std::to_chars(digits, digits + DIGITS, word, 16).ptr - digits);
        text.append(DIGITS - count, '0').append(digits, count);
    }
    return text;
}

std::optional<Random> Random::FromText(std::string_view aText)
{
    Random random;
    if (aText.size() != random.mState.size() * DIGITS) return {};
    const char *digits = aText.data();
    for (uint64_t &word : random.mState)
    {
        const auto [end, error] = std::from_chars(digits, digits + DIGITS, word, 16);
        if (error != std::errc() || end != digits + DIGITS) return {};
        digits = end;
    }
    // The one state that never leaves itself; no seed leads there.
    if (random.mState == decltype(mState){}) return {};
    return random;
}
}
