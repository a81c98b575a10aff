#pragma once

#include <cstdint>

namespace Engine
{
/// Where in the code a call stands. As the default of a last parameter, `const Caller &aCaller = Caller::Here()`, it is
/// the place of the call to that function. (Not every compiler has `std::source_location` yet.)
struct Caller
{
    const char *File;
    uint32_t Line;
    const char *Member;

    static constexpr Caller Here(const char *aFile = __builtin_FILE(), uint32_t aLine = __builtin_LINE(),
                                 const char *aMember = __builtin_FUNCTION())
    {
        return {aFile, aLine, aMember};
    }
};
}
