#pragma once

#include <stdexcept>
#include <string>

namespace Native
{
/// What went wrong, in words for the log, and the system error's number that comes nearest for callers. Where that
/// number tells all, as for a missing file, `std::system_error` does instead, and nothing is logged.
class Failure : public std::runtime_error
{
public:
    Failure(int aError, const std::string &aText) : std::runtime_error(aText), Error(aError) {}

    const int Error;
};
}
