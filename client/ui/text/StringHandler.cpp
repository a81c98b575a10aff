#include "client/ui/text/StringHandler.h"

#include "engine/coding/Hex.h"
#include "engine/core/AsPart.h"
#include "engine/text/Markup.h"

#include <algorithm>
#include <ranges>
#include <utility>

using namespace Engine;

namespace Quillmark::Framework::UI
{
static std::string HexOf(Pixel aColor, size_t aFrom, size_t aCount)
{
    return ToHex({reinterpret_cast<const char *>(&aColor) + aFrom, aCount});
}

/// One that begins something.
struct StringHandler::Tag
{
    std::string_view Name;
    std::string Text;
    int32_t Alpha; // of a colour

    Tag(std::string_view aText, Pixel aColor)
        : Name(aText.substr(1, aText.find_first_of("= />", 1) - 1)), Text(aText), Alpha(aColor.a)
    {
        constexpr std::string_view PLAIN = "<color=#ff8800>";
        const bool isPlain = aText.size() == PLAIN.size() && aText[PLAIN.find('#')] == '#';
        if (Name == "color" && !isPlain) Text = "<color=#" + HexOf(aColor, 0, 3) + ">";
    }
};

void StringHandler::Line::Open(const Tag &aTag)
{
    Source += aTag.Text;
    if (aTag.Name == "color") Colors.push_back({Source.size() - 1, aTag.Alpha});
}

void StringHandler::Line::Close(const std::vector<Tag> &aTags)
{
    for (const Tag &tag : std::views::reverse(aTags)) Source.append("</").append(tag.Name).append(">");
}

StringHandler::StringHandler(const std::string &aText) : mLines(1)
{
    const std::string_view text = aText;
    Markup markup(text, {});
    std::vector<Tag> open;
    for (size_t at = 0, end = 0; at < text.size(); at = end)
    {
        if (text[at] == '\n')
        {
            mLines.back().Close(open);
            mLines.emplace_back();
            for (const Tag &tag : open) mLines.back().Open(tag);
            end = at + 1;
            continue;
        }
        const auto tag = text[at] == '<' ? markup.Follow(at) : std::nullopt;
        end = tag ? tag->End : std::min(text.find_first_of("<\n", at + 1), text.size());
        const std::string_view part = text.substr(at, end - at);
        const bool isEnd = tag && part[1] == '/';
        if (isEnd) open.pop_back();
        if (!tag) mLines.back().Source += Markup::Plain(part);
        else if (isEnd || part.starts_with("<quad")) mLines.back().Source += part;
        else mLines.back().Open(open.emplace_back(part, markup.Now().Color));
    }
    mLines.back().Close(open);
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
