#include "engine/core/Folders.h"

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

bool Folders::IsIn(std::string aResolved, const fs::path &aPlace)
{
    struct stat place, found;
    const bool isThere = stat(aPlace.c_str(), &place) == 0;
    const std::string name = isThere ? "" : Resolved(aPlace);
    for (std::string &path = aResolved; !path.empty(); path.resize(path.rfind('/')))
        if (isThere ? stat(path.c_str(), &found) == 0 && found.st_ino == place.st_ino && found.st_dev == place.st_dev
                    : strcasecmp(path.c_str(), name.c_str()) == 0) // some disks take any case
            return true;
    return false;
}
}
