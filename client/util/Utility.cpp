#include "client/util/Utility.h"

#include <filesystem>

std::optional<std::string> Utility::PathCombine(const std::vector<std::string> &aComps)
{
    if (aComps.empty()) return std::nullopt;
    std::filesystem::path path;
    for (const std::string &part : aComps)
        if (!part.empty()) path /= part; // an empty one would leave a slash at the end
    return path.string();
}
