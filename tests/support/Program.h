#pragma once

#include <functional>
#include <string>
#include <vector>

struct Outcome
{
    /// -1 if it was killed.
    int Status = 0;
    std::string Output;
    /// Without what a slow machine tells of how far it is.
    std::string Errors;
};

/// Runs one of the build's programs to its end, or kills it once that comes true.
Outcome RunProgram(const std::string &aName, const std::vector<std::string> &aArguments,
                   const std::function<bool()> &aIsToDie = {});
