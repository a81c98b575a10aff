#include "client/ui/text/StringHandler.h"

#include "engine/coding/Hex.h"
#include "engine/core/AsPart.h"
#include "engine/text/Markup.h"

#include <algorithm>
#include <array>
#include <utility>

using namespace Engine;

namespace Quillmark::Framework::UI
{
namespace
{
/// What tags say about letters. Where one changes, all that stand behind it here are written anew.
constexpr std::string_view KINDS[] = {"link", "color", "size", "b", "i"};

std::string HexOf(Pixel aColor, size_t aFrom, size_t aCount)
{
    return ToHex({reinterpret_cast<const char *>(&aColor) + aFrom, aCount});
}

constexpr float NO_SIZE = -1;
}

/// Those that count for some letters: the last one of each kind, as it is written.
struct StringHandler::Tags
{
    std::array<std::string_view, std::size(KINDS)> Each{};
    Look Seen{.Size = NO_SIZE};
    /// Of all sizes around them, as lines have room for each.
    std::string_view Largest{};
    float LargestSize = NO_SIZE;

    void Add(std::string_view aTag, const Look &aLook)
    {
        size_t kind = 0;
        while (!aTag.substr(1).starts_with(KINDS[kind])) ++kind;
        const bool isNoSize = KINDS[kind] == "size" && aLook.Size == Seen.Size; // that of the tag around it stays
        if (!isNoSize) Each[kind] = aTag;
        Seen = aLook;
        if (Seen.Size <= LargestSize) return;
        Largest = aTag;
        LargestSize = Seen.Size;
    }
};

void StringHandler::Line::Change(const Tags &aFrom, const Tags &aTo)
{
    size_t first = 0;
    while (first < std::size(KINDS) && aFrom.Each[first] == aTo.Each[first]) ++first;
    for (size_t i = std::size(KINDS); i-- > first;)
        if (!aFrom.Each[i].empty()) Source.append("</").append(KINDS[i]).append(">");
    for (size_t i = first; i < std::size(KINDS); ++i)
    {
        const std::string_view tag = aTo.Each[i];
        const bool isColor = KINDS[i] == "color" && !tag.empty();
        constexpr std::string_view PLAIN = "<color=#ff8800>";
        const bool isPlain = tag.size() == PLAIN.size() && tag[PLAIN.find('#')] == '#';
        if (isColor && !isPlain) Source.append("<color=#").append(HexOf(aTo.Seen.Color, 0, 3)).append(">");
        else Source += tag;
        if (isColor) Colors.push_back({Source.size() - 1, aTo.Seen.Color.a});
    }
}

StringHandler::StringHandler(const std::string &aText) : mLines(1)
{
    const std::string_view text = aText;
    std::vector<Tags> open(1); // the last ones count
    Markup markup(text, open.back().Seen);
    for (size_t at = 0, end = 0; at < text.size(); at = end)
    {
        const Tags now = open.back();
        if (text[at] == '\n')
        {
            mLines.back().Change(now, {});
            Line &line = mLines.emplace_back();
            if (now.LargestSize > now.Seen.Size) line.Source.append(now.Largest).append("</size>");
            line.Change({}, now);
            end = at + 1;
            continue;
        }
        const auto tag = text[at] == '<' ? markup.Follow(at) : std::nullopt;
        end = tag ? tag->End : std::min(text.find_first_of("<\n", at + 1), text.size());
        const std::string_view part = text.substr(at, end - at);
        if (!tag) mLines.back().Source += Markup::Plain(part);
        else if (part.starts_with("<quad")) mLines.back().Source += part;
        else
        {
            if (part[1] == '/') open.pop_back();
            else open.emplace_back(now).Add(part, markup.Now());
            mLines.back().Change(now, open.back());
        }
    }
    mLines.back().Change(open.back(), {});
}

static int32_t ToByte(float aAlpha) { return int32_t(AsPart(aAlpha) * 255); }

bool StringHandler::SetAlpha(size_t aLine, float aAlpha)
{
    return aLine < mLines.size() && Show(mLines[aLine], ToByte(aAlpha));
}

bool StringHandler::Fade(float aAlpha)
{
    bool isNew = false;
    for (Line &line : mLines) isNew |= Show(line, std::min(line.Alpha, ToByte(aAlpha)));
    return isNew;
}

bool StringHandler::Show(Line &aLine, int32_t aAlpha)
{
    if (std::exchange(aLine.Alpha, aAlpha) == aAlpha) return false;
    const auto digits = [&](int32_t aOwn) { return HexOf(Pixel(aAlpha * aOwn / 255), 3, 1); };
    aLine.Shown = "<color=#ffffff" + digits(255) + ">";
    size_t copied = 0;
    for (const auto &[end, own] : aLine.Colors)
    {
        aLine.Shown.append(aLine.Source, copied, end - copied).append(digits(own));
        copied = end;
    }
    aLine.Shown.append(aLine.Source, copied).append("</color>");
    mIsOld = true;
    return true;
}

void StringHandler::Hide()
{
    for (Line &line : mLines)
    {
        line.Alpha = -1;
        line.Shown.clear();
    }
    mIsOld = true;
}

const std::string &StringHandler::GetString()
{
    if (!std::exchange(mIsOld, false)) return mString;
    mString.clear();
    for (const Line &line : mLines)
    {
        if (&line != mLines.data()) mString += '\n';
        mString += line.Shown;
    }
    return mString;
}
}
