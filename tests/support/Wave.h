/*
 * Builds a WAV file with one channel in memory, header first and then the samples, by asking a
 * function for the value at each moment. The type of each argument decides how many bytes are
 * appended, so the casts in the header are part of the format.
 */
#pragma once

#include "engine/core/Value.h"

#include <cmath>
#include <functional>

/// A WAV file of the given values by time: whole numbers, or as they are.
template <class T = int16_t>
Engine::Bytes Wave(double aSeconds, int32_t aRate, const std::function<double(double aTime)> &aValue)
{
    constexpr bool isWhole = std::is_integral_v<T>;
    const auto count = uint32_t(aSeconds * aRate);
    const auto size = uint32_t(count * sizeof(T));
    std::string file;
    const auto put = [&](auto aPart) { file.append(reinterpret_cast<const char *>(&aPart), sizeof aPart); };
    const auto name = [&](const char *aName) { file += aName; };
    // The size after "RIFF" leaves out the first 8 bytes: 4 for "WAVE", 24 for the format and 8
    // for the data's header make 36.
    name("RIFF"), put(36 + size), name("WAVE"), name("fmt "), put(uint32_t(16)), put(uint16_t(isWhole ? 1 : 3));
    put(uint16_t(1)), put(uint32_t(aRate)), put(uint32_t(aRate * int32_t(sizeof(T)))), put(uint16_t(sizeof(T)));
    put(uint16_t(sizeof(T) * 8)), name("data"), put(size);
    for (uint32_t i = 0; i < count; ++i)
    {
        const double value = aValue(double(i) / aRate);
        put(isWhole ? T(std::lround(value * 32768)) : T(value));
    }
    return {file.begin(), file.end()};
}
/// One that is always as loud, from -1 to 1.
inline Engine::Bytes Level(double aLevel, double aSeconds = 1)
{
    return Wave(aSeconds, 48'000, [=](double) { return aLevel; });
}
