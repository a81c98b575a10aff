/*
 * Holds three version numbers, fixed at compile time, and their form as text.
 */
#pragma once

#include <cstdint>
#include <string>

namespace Quillmark::Game
{
class Version
{
public:
    static constexpr uint32_t mMajor = 0;
    static constexpr uint32_t mMinor = 0;
    static constexpr uint32_t mRevision = 0;

    /// "0.0.0"
    static std::string GetVersion();
};
}
