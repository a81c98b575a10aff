#pragma once

#include <string>
#include <vector>

struct Outcome
{
    int Status = 0;
    std::string Output, Errors;
};

/// Runs one of the build's programs to its end.
Outcome RunProgram(const std::string &aName, const std::vector<std::string> &aArguments);
