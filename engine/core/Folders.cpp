#include "engine/core/Folders.h"

#include <cctype>
#include <cstring>
#include <strings.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace Engine
{
std::string Folders::Resolved(const fs::path &aPath)
{
    std::error_code error;
    return fs::weakly_canonical(fs::absolute(aPath, error), error);
}

/// Whether names may be spelt with capitals or without: some disks don't mind.
static bool TakesAnyCase(const fs::path &aFolder)
{
    std::string other = aFolder;
    for (size_t i = other.rfind('/') + 1; i < other.size(); ++i)
        if (std::isalpha(uint8_t(other[i]))) other[i] ^= 'a' ^ 'A';
    std::error_code error;
    return fs::equivalent(aFolder, other, error);
}

bool Folders::IsIn(std::string aResolved, const fs::path &aPlace)
{
    struct stat place, found;
    const bool isThere = stat(aPlace.c_str(), &place) == 0;
    const std::string name = isThere ? "" : Resolved(aPlace);
    const auto compare = isThere || !TakesAnyCase(aPlace.parent_path()) ? strcmp : strcasecmp;
    for (; !aResolved.empty(); aResolved.resize(aResolved.rfind('/')))
        if (isThere
                ? stat(aResolved.c_str(), &found) == 0 && found.st_ino == place.st_ino && found.st_dev == place.st_dev
                : compare(aResolved.c_str(), name.c_str()) == 0)
            return true;
    return false;
}
}
