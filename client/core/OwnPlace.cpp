#include "client/core/OwnPlace.h"

#include "client/core/EnvPath.h"
#include "engine/core/Folders.h"

#include <vector>

using Engine::Folders;
namespace fs = std::filesystem;

namespace Quillmark::Framework
{
static std::vector<const OwnPlace *> &All()
{
    static std::vector<const OwnPlace *> all; // the first place may be older than what stands here
    return all;
}

OwnPlace::OwnPlace(std::string_view aName) : mName(aName) { All().push_back(this); }

fs::path OwnPlace::Path() const { return Folders::Persistent / mName; }

const OwnPlace *OwnPlace::At(const fs::path &aPath)
{
    const std::string path = Folders::Resolved(Enviornment::EnvPath::ToFixedSep(aPath.native()));
    for (const OwnPlace *own : All())
        if (Folders::IsIn(path, own->Path())) return own;
    return nullptr;
}
}
