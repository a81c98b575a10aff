#pragma once

#include <optional>
#include <string>
#include <vector>

class Utility
{
public:
    /// The parts as one path; one that begins at the root replaces what came before. None without parts.
    static std::optional<std::string> PathCombine(const std::vector<std::string> &aComps);
};
