#include "client/core/OwnPlace.h"

#include "client/core/EnvPath.h"
#include "engine/coding/Utf8.h"
#include "engine/core/Folders.h"
#include "engine/core/LowerCase.h"

#include <algorithm>
#include <optional>
#include <sys/stat.h>
#include <vector>

using Engine::Folders;
namespace fs = std::filesystem;

namespace Quillmark::Framework
{
using Enviornment::EnvPath;

namespace
{
std::vector<const OwnPlace *> &All()
{
    static std::vector<const OwnPlace *> all; // the first place may be older than what stands here
    return all;
}

/// Tells what is there by whichever of its names; none if nothing is.
using Identity = std::optional<std::pair<dev_t, ino_t>>;

Identity Find(const std::string &aPath)
{
    struct stat status;
    if (stat(aPath.c_str(), &status) != 0) return std::nullopt;
    return std::pair(status.st_dev, status.st_ino);
}

/// Letters that some disk takes for English ones, where it doesn't mind capitals.
struct Folded
{
    char32_t Letter;
    const char *Plain;
};
constexpr Folded FOLDED[] = {{0xDF, "ss"},    {0x130, "i"},   {0x131, "i"},   {0x17F, "s"},   {0x1E9E, "ss"},
                             {0x212A, "k"},   {0xFB00, "ff"}, {0xFB01, "fi"}, {0xFB02, "fl"}, {0xFB03, "ffi"},
                             {0xFB04, "ffl"}, {0xFB05, "st"}, {0xFB06, "st"}};

/// Ranges of letters that show nothing, which some disk leaves out: each from the first to the last.
constexpr char32_t IGNORED[][2] = {
    {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},     {0x115F, 0x1160},   {0x17B4, 0x17B5},  {0x180B, 0x180F},
    {0x200B, 0x200F}, {0x202A, 0x202E}, {0x2060, 0x206F},   {0x3164, 0x3164},   {0xFE00, 0xFE0F},  {0xFEFF, 0xFEFF},
    {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFF8}, {0x1BCA0, 0x1BCA3}, {0x1D173, 0x1D17A}, {0xE0000, 0xE0FFF}};
}

OwnPlace::OwnPlace(std::string_view aName) : mName(aName) { All().push_back(this); }

fs::path OwnPlace::Path() const { return Folders::Persistent / mName; }

const OwnPlace *OwnPlace::At(const fs::path &aPath)
{
    std::error_code error;
    const std::string path = EnvPath::ToFixedSep(fs::absolute(aPath, error).native()), data = EnvPath::PersistData();
    const Identity dataThere = Find(data);
    std::vector<Identity> there; // some disks know each file by a short name, too
    for (const OwnPlace *own : All()) there.push_back(Find(own->Path()));

    const OwnPlace *place = nullptr; // the last one, for links may lead from one to another
    bool isInData = false;
    std::string last; // of what is there already
    for (size_t begin = 1, end; begin < path.size(); begin = end + 1)
    {
        end = std::min(path.find('/', begin), path.size());
        const std::string way = path.substr(0, end), name = isInData ? PlainName(way.substr(begin)) : "";
        const Identity found = Find(way);
        for (size_t i = 0; i < there.size(); ++i)
            if ((isInData && name == PlainName(All()[i]->mName)) || (found && found == there[i])) place = All()[i];
        isInData = way == data || (found && found == dataThere);
        if (found) last = way;
        else if (end > data.size()) break; // all that follows is new
    }
    const fs::path real = fs::canonical(last, error); // links may also lead to what is inside of one
    const OwnPlace *realPlace = real.empty() || real == last ? nullptr : At(real);
    return realPlace ? realPlace : place;
}

std::string OwnPlace::PlainName(std::string_view aName)
{
    std::string plain;
    for (const char *at = aName.data(), *end = at + aName.size(); at != end;)
    {
        const char *const begin = at;
        const char32_t letter = Engine::NextCharacter(at, end);
        const auto hasIt = [=](const auto &aRange) { return aRange[0] <= letter && letter <= aRange[1]; };
        const auto *folded = std::ranges::find(FOLDED, letter, &Folded::Letter);
        if (folded != std::end(FOLDED)) plain += folded->Plain;
        else if (std::ranges::none_of(IGNORED, hasIt)) plain.append(begin, at);
    }
    plain.erase(plain.find_last_not_of(". ") + 1);
    return Engine::ToLower(std::move(plain));
}
}
