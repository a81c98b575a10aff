#include "engine/core/Folders.h"

#include <strings.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace Engine
{
/// Empty if it can't be looked up, and so not be opened either.
static std::string Resolved(const fs::path &aPath)
{
    std::error_code error;
    return fs::weakly_canonical(fs::absolute(aPath, error), error);
}

bool Folders::IsIn(const fs::path &aPath, const fs::path &aPlace)
{
    struct stat place, found;
    const bool isThere = stat(aPlace.c_str(), &place) == 0;
    const std::string name = isThere ? "" : Resolved(aPlace);
    for (std::string path = Resolved(aPath); !path.empty(); path.resize(path.rfind('/')))
        if (isThere ? stat(path.c_str(), &found) == 0 && found.st_ino == place.st_ino && found.st_dev == place.st_dev
                    : strcasecmp(path.c_str(), name.c_str()) == 0) // some disks take any case
            return true;
    return false;
}
}
