#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Native
{
/// Random numbers that are the same for the same seed on every machine: xoshiro256** by Blackman and Vigna, which is
/// integer arithmetic alone, seeded by their SplitMix64.
class Random
{
public:
    /// Streams of one seed have nothing to do with each other.
    explicit Random(uint64_t aSeed, uint64_t aStream = 0);

    uint64_t Next();
    /// From 0 to the highest, each as likely as any other.
    uint64_t UpTo(uint64_t aHighest);
    /// From 0 up to, but not including, 1.
    double Fraction();

    /// What is to come, as 64 hexadecimal digits. None if the text is something else.
    std::string ToText() const;
    static std::optional<Random> FromText(std::string_view aText);

private:
    Random() = default;

    std::array<uint64_t, 4> mState{};
};
}
