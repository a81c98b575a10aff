/*
 * Splits a marked-up text into lines that can each have their own alpha. The constructor closes
 * open tags at the end of a line and opens them again in the next, so that each Source stands
 * alone, with Colors telling where alpha digits belong. SetAlpha and Fade go through Show, which
 * makes Shown from both, and GetString joins the results.
 */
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

struct StringHandler::Tag
{
    std::string_view Written;
    Pixel Color; // of the letters within it
};

void StringHandler::Line::Open(const Tag &aTag)
{
    // Only a colour of just this form stays as written. Others are written anew from the Pixel:
    // color=#ff880080 becomes color=#ff8800, and its alpha of 128 goes into Colors.
    constexpr std::string_view PLAIN = "<color=#ff8800>";
    const bool isColor = aTag.Written.starts_with("<color");
    const bool isPlain = aTag.Written.size() == PLAIN.size() && aTag.Written[PLAIN.find('#')] == '#';
    if (isColor && !isPlain) Source.append("<color=#").append(HexOf(aTag.Color, 0, 3)).append(">");
    else Source += aTag.Written;
    // This is the place of the closing bracket, so that Show can put the digits right before it.
    if (isColor) Colors.push_back({Source.size() - 1, aTag.Color.a});
}

StringHandler::StringHandler(const std::string &aText) : mLines(1)
{
    const std::string_view text = aText;
    std::vector<Tag> open;
    Markup markup(text, {});
    for (size_t at = 0, end = 0;; at = end)
    {
        std::string &source = mLines.back().Source;
        if (at == text.size() || text[at] == '\n')
        {
            // The innermost tag closes first. Its name ends before the first of these characters,
            // so color=#ff8800 is closed as color.
            for (const Tag &tag : open | std::views::reverse)
                source.append("</").append(tag.Written, 1, tag.Written.find_first_of("= >") - 1).append(">");
            if (at == text.size()) break; // tags may still be open: "<b>one <b>two</b>"
            end = at + 1;
            Line &next = mLines.emplace_back();
            for (const Tag &tag : open) next.Open(tag);
            continue;
        }
        const auto tag = text[at] == '<' ? markup.Follow(at) : std::nullopt;
        end = tag ? tag->End : std::min(text.find_first_of("<\n", at + 1), text.size());
        const std::string_view part = text.substr(at, end - at);
        if (!tag) source += Markup::Plain(part);
        else if (part.starts_with("<quad")) source += part;
        else if (part[1] == '/')
        {
            source += part;
            // This needs an open tag, and so relies on Follow to take an end tag only where there
            // is one.
            open.pop_back();
        }
        else mLines.back().Open(open.emplace_back(part, markup.Now().Color));
    }
}

static int32_t ToByte(float aAlpha) { return int32_t(AsPart(aAlpha) * 255); }

bool StringHandler::SetAlpha(size_t aLine, float aAlpha)
{
    return aLine < mLines.size() && Show(mLines[aLine], ToByte(aAlpha));
}

bool StringHandler::Fade(float aAlpha)
{
    bool isNew = false;
    // At 0.5, which is 127, a line at 255 goes down to 127, one at 40 stays, and a hidden one
    // keeps its -1.
    for (Line &line : mLines) isNew |= Show(line, std::min(line.Alpha, ToByte(aAlpha)));
    return isNew;
}

bool StringHandler::Show(Line &aLine, int32_t aAlpha)
{
    if (std::exchange(aLine.Alpha, aAlpha) == aAlpha) return false;
    // A colour's own alpha is scaled by that of the line: 128 in a line at 127 gives 127 * 128 /
    // 255 = 63.
    const auto digits = [&](int32_t aOwn) { return HexOf(Pixel(aAlpha * aOwn / 255), 3, 1); };
    aLine.Shown = "<color=#ffffff" + digits(255) + ">";
    size_t copied = 0;
    for (const auto &[end, own] : aLine.Colors)
    {
        aLine.Shown.append(aLine.Source, copied, end - copied).append(digits(own));
        copied = end;
    }
    aLine.Shown.append(aLine.Source, copied).append("</color>");
    return true;
}

void StringHandler::Hide()
{
    for (Line &line : mLines)
    {
        // No alpha becomes -1, so the next SetAlpha writes the line again, even with 0.
        line.Alpha = -1;
        line.Shown.clear();
    }
}

std::string StringHandler::GetString() const
{
    std::string all;
    for (const Line &line : mLines)
    {
        if (&line != mLines.data()) all += '\n';
        all += line.Shown;
    }
    return all;
}
}
