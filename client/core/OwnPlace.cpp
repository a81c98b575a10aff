#include "client/core/OwnPlace.h"

#include "client/core/EnvPath.h"
#include "engine/core/Folders.h"
#include "engine/core/LowerCase.h"

#include <algorithm>
#include <vector>

namespace fs = std::filesystem;

namespace Quillmark::Framework
{
static std::vector<const OwnPlace *> &All()
{
    static std::vector<const OwnPlace *> all; // the first place may be older than what stands here
    return all;
}

OwnPlace::OwnPlace(std::string_view aName) : mName(aName) { All().push_back(this); }

fs::path OwnPlace::Path() const { return Engine::Folders::Persistent / mName; }

const OwnPlace *OwnPlace::At(const fs::path &aPath)
{
    std::error_code error; // of a path that nobody can write to either
    const fs::path path = fs::weakly_canonical(Enviornment::EnvPath::ToFixedSep(aPath.native()), error);
    const auto own = std::ranges::find_if(All(), [&](const OwnPlace *aOne) { return aOne->Holds(path); });
    return own == All().end() ? nullptr : *own;
}

bool OwnPlace::Holds(const fs::path &aPath) const
{
    const fs::path own = fs::weakly_canonical(Path());
    const std::string name = Engine::ToLower(own); // some disks take any case
    std::error_code error;
    for (fs::path place = aPath; place.has_relative_path(); place = place.parent_path())
        if (Engine::ToLower(place) == name || fs::equivalent(place, own, error)) return true;
    return false;
}
}
