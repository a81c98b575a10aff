#include "client/core/OwnPlace.h"

#include "engine/core/Folders.h"
#include "engine/core/LowerCase.h"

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

static const OwnPlace lock(OwnPlace::LOCK, OwnPlace::EKind::FILE);

OwnPlace::OwnPlace(std::string_view aName, EKind aKind) : mName(aName), mKind(aKind) { All().push_back(this); }

fs::path OwnPlace::Path() const { return Folders::Persistent / mName; }

const OwnPlace *OwnPlace::At(const fs::path &aPath)
{
    std::error_code error;
    for (const OwnPlace *own : All()) // only of what is there can a disk tell that `RES` is `res` to it
        if (own->mKind == EKind::FOLDER) fs::create_directories(own->Path(), error);
    fs::path real = fs::weakly_canonical(fs::absolute(aPath, error), error);
    const fs::path below = real.lexically_relative(fs::canonical(Folders::Persistent, error));
    const std::string name = below.empty() ? "" : Engine::ToLower(*below.begin());
    for (const OwnPlace *own : All())
        if (own->mKind == EKind::FILE && name == own->mName) return own; // which may not be there yet
    while (real.has_relative_path() && !fs::exists(real, error)) real = real.parent_path();
    for (; real.has_relative_path() && !fs::equivalent(real, Folders::Persistent, error); real = real.parent_path())
        for (const OwnPlace *own : All())
            if (fs::equivalent(real, own->Path(), error)) return own;
    return nullptr;
}
}
