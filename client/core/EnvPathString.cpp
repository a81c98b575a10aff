/*
 * Joins path pieces in one shared text, builder. Suffixed and Prefix each run the whole sequence
 * of BeginCombine, Append and EndCombine, which scripts can also call step by step. The From
 * properties use Prefix to put a root in front of the relative path.
 */
#include "client/core/EnvPathString.h"

#include "client/core/EnvPath.h"
#include "engine/core/Describe.h"
#include "engine/core/Trimmed.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::Enviornment
{
static const auto description =
    Describe<EnvPathString>("Quillmark.Framework.Enviornment.EnvPathString")
        .Constructor<>()
        .Constructor<std::string>()
        .Members<&EnvPathString::From, &EnvPathString::ToString, &EnvPathString::Suffixed, &EnvPathString::Prefix,
                 &EnvPathString::Replace, &EnvPathString::ToFixedSep, &EnvPathString::BeginCombine,
                 &EnvPathString::Append, &EnvPathString::AppendSelf, &EnvPathString::EndCombine>()
        .Property<&EnvPathString::FromAssets>()
        .Property<&EnvPathString::FromAppData>()
        .Property<&EnvPathString::FromPersist>()
        .Property<&EnvPathString::FromStreaming>()
        .Property<&EnvPathString::Length>()
        .Method<&EnvPathString::ToString>("__tostring")
        .Defaults<&EnvPathString::Suffixed>({"", "", "", ""})
        .Defaults<&EnvPathString::Prefix>({"", "", "", ""});

namespace
{
// There is one for all paths, so a join must end before another begins: calling Suffixed or Prefix
// between BeginCombine and EndCombine would discard what was gathered.
std::string builder;
}

void EnvPathString::BeginCombine() { builder.clear(); }

void EnvPathString::Append(std::string_view aStr)
{
    // Blank parts add nothing, which also makes sure that aStr.front() below has a character to
    // read.
    if (Trimmed(aStr).empty()) return;
    if (!builder.empty())
    {
        // "a/" and "/b" give "a/b", "a" and "b" give "a/b", and "a" and ".png" give "a.png". The
        // first part is taken as it is, with any leading slash.
        const bool hasSlash = builder.back() == '/';
        if (hasSlash && aStr.front() == '/') aStr.remove_prefix(1);
        else if (!hasSlash && aStr.front() != '.' && aStr.front() != '/') builder += '/';
    }
    builder += aStr;
}

EnvPathString EnvPathString::EndCombine()
{
    EnvPathString joined(builder);
    builder.clear();
    return joined;
}

EnvPathString EnvPathString::Suffixed(std::string_view aPath0, std::string_view aPath1, std::string_view aPath2,
                                      std::string_view aPath3) const
{
    BeginCombine();
    AppendSelf();
    for (const std::string_view part : {aPath0, aPath1, aPath2, aPath3}) Append(part);
    return EndCombine();
}

EnvPathString EnvPathString::Prefix(std::string_view aPath0, std::string_view aPath1, std::string_view aPath2,
                                    std::string_view aPath3) const
{
    BeginCombine();
    for (const std::string_view part : {aPath0, aPath1, aPath2, aPath3}) Append(part);
    AppendSelf();
    return EndCombine();
}

EnvPathString EnvPathString::FromAssets() const { return Prefix(EnvPath::AssetsRoot.ToString()); }
EnvPathString EnvPathString::FromAppData() const { return Prefix(EnvPath::AppData()); }
EnvPathString EnvPathString::FromPersist() const { return Prefix(EnvPath::PersistData()); }
EnvPathString EnvPathString::FromStreaming() const { return Prefix(EnvPath::StreamingData()); }

std::string EnvPathString::Replace(std::string_view aOld, std::string_view aNew)
{
    // Changes this path itself as well as returning the text, unlike ToFixedSep, which gives a new
    // path.
    return mRelative = Replaced(mRelative, aOld, aNew);
}

EnvPathString EnvPathString::ToFixedSep() const { return EnvPath::ToFixedSep(mRelative); }

int32_t EnvPathString::Length() const
{
    // Counts characters of UTF-8, not bytes: a byte of the form 10xxxxxx continues a character and
    // is passed over, so 0xC3 0xA9 counts as 1.
    return int32_t(std::ranges::count_if(mRelative, [](char aByte) { return (aByte & 0xC0) != 0x80; }));
}
}
