#include "client/core/OwnPlace.h"

#include "engine/core/Folders.h"

#include <algorithm>
#include <fstream>
#include <vector>

using Engine::Folders;
namespace fs = std::filesystem;

namespace Quillmark::Framework
{
static std::vector<const OwnPlace *> &All()
{
    static std::vector<const OwnPlace *> all; // here, as places in other sources may come first
    return all;
}

OwnPlace::OwnPlace(std::string_view aName, EKind aKind) : mName(aName), mKind(aKind) { All().push_back(this); }

fs::path OwnPlace::Path() const { return Folders::Persistent / mName; }

const OwnPlace *OwnPlace::At(const fs::path &aPath)
{
    std::error_code error;
    for (const OwnPlace *own : All()) // only of what is there can a disk tell that `RES` is `res` to it
        if (own->mKind == EKind::FILE) std::ofstream(own->Path(), std::ios::app);
        else fs::create_directories(own->Path(), error);
    const fs::path real = fs::weakly_canonical(fs::absolute(aPath, error), error);
    const auto found = std::ranges::find_if(All(), [&](const auto *aOwn) { return Folders::IsIn(real, aOwn->Path()); });
    return found == All().end() ? nullptr : *found;
}
}
