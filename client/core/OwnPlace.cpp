#include "client/core/OwnPlace.h"

#include "client/core/EnvPath.h"
#include "engine/coding/Utf8.h"
#include "engine/core/Folders.h"
#include "engine/core/LowerCase.h"

#include <algorithm>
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
    std::error_code error;
    fs::path path = Folders::Resolved(Enviornment::EnvPath::ToFixedSep(aPath.native()));
    const auto isBelow = [&](const fs::path &aFolder)
    { return aFolder == Folders::Persistent || fs::equivalent(aFolder, Folders::Persistent, error); };
    while (path.has_relative_path() && !isBelow(path.parent_path())) path = path.parent_path();
    if (!path.has_relative_path()) return nullptr;
    // Some disks know each file by a short name, too.
    const auto couldBe = [&](const OwnPlace *aOwn)
    { return CouldEnd(path, "/" + std::string(aOwn->mName)) || fs::equivalent(path, aOwn->Path(), error); };
    const auto own = std::ranges::find_if(All(), couldBe);
    return own == All().end() ? nullptr : *own;
}

/// Whether each disk knows it from any English letter: it is one, or one with an accent, a Russian, Chinese, Japanese
/// or Korean one. Others could be taken for one, such as the long s, or be overlooked.
static bool IsDistinct(char32_t aLetter)
{
    constexpr char32_t RANGES[][2] = {{0, 0x7F},        {0xC0, 0xDE},     {0xE0, 0x12F},   {0x400, 0x52F},
                                      {0x3001, 0x312F}, {0x3400, 0x9FFF}, {0xAC00, 0xD7A3}};
    const auto hasIt = [=](const auto &aRange) { return aRange[0] <= aLetter && aLetter <= aRange[1]; };
    return std::ranges::any_of(RANGES, hasIt);
}

bool OwnPlace::CouldEnd(std::string aPath, const std::string &aEnd)
{
    aPath.erase(aPath.find_last_not_of(". ") + 1); // as some disks do
    const std::string path = Engine::ToLower(aPath), end = Engine::ToLower(aEnd);
    std::u32string letters;
    for (const char *at = path.data(), *last = at + path.size(); at != last;)
        letters += Engine::NextCharacter(at, last);
    const auto [letter, own] = std::mismatch(letters.rbegin(), letters.rend(), end.rbegin(), end.rend());
    return own == end.rend() || (letter != letters.rend() && !IsDistinct(*letter));
}
}
