/*
 * Climbs from a path towards its root until a parent is the same directory as the place.
 */
#include "engine/core/Folders.h"

namespace fs = std::filesystem;

namespace Engine
{
bool Folders::IsIn(fs::path aResolved, const fs::path &aPlace)
{
    std::error_code error;
    while (aResolved.has_relative_path() && !fs::equivalent(aResolved, aPlace, error))
        aResolved = aResolved.parent_path();
    return aResolved.has_relative_path();
}
}
