/*
 * Turns marked-up text into a list of text and image elements, in one pass over its tags. Parse
 * keeps a stack of opened texts. A closing tag takes the latest and hands its contents to
 * AddTexts, which cuts them at line breaks, while an image becomes an element at once. Elements
 * thus stand in the order in which their tags end, an inner text before the one around it.
 */
#include "client/ui/text/Parser.h"

#include "client/core/Log.h"
#include "engine/text/Markup.h"

#include <algorithm>

namespace Quillmark::Framework::UI
{
namespace
{
constexpr std::string_view TEXT_HEAD = "<text", TEXT_TAIL = "</text>", IMAGE_HEAD = "<image", IMAGE_TAIL = " />";
constexpr std::string_view BLANKS = " \t\r\n\f\v";

bool IsOfWord(char aLetter)
{
    const auto letter = uint8_t(aLetter);
    return std::isalnum(letter) || letter == '_' || letter >= 0x80;
}
}

void Parser::Parse(const std::string &aRichTextStr, LabelElements &aLabelElementList)
{
    // A text inside others is shown by each of them.
    constexpr size_t MOST_OPEN = 8;
    const std::string_view all = aRichTextStr;
    aLabelElementList.clear();
    // The entries are views into the text of one call, so those left open by an earlier text must
    // go first.
    mOpen.clear();
    mRefused = 0;
    for (size_t begin = all.find('<'), end; begin != all.npos; begin = all.find('<', end))
    {
        end = Engine::Markup::Find(all, '>', begin);
        if (end == all.npos) break;
        const std::string_view tag = all.substr(begin, ++end - begin);
        // The head may stand further inside, as in "<<text size=20>", since a tag reaches from the
        // first "<" to the next ">" that isn't plain.
        if (const size_t head = tag.find(TEXT_HEAD); head != tag.npos)
        {
            // The oldest one gives way, so the closing tags that follow still match the innermost
            // texts.
            if (mOpen.size() == MOST_OPEN) mOpen.erase(mOpen.begin());
            mOpen.push_back({tag.substr(head + TEXT_HEAD.size(), tag.size() - 1 - head - TEXT_HEAD.size()), end});
        }
        if (tag.ends_with(TEXT_TAIL) && !mOpen.empty())
        {
            const Open open = mOpen.back();
            mOpen.pop_back();
            // One tag can both open and close, as "<text </text>" does. Its contents would then
            // end before they start, and the length would wrap around; this makes them empty.
            const size_t stop = std::max(end - TEXT_TAIL.size(), open.Start);
            AddTexts(open, all.substr(open.Start, stop - open.Start), aLabelElementList);
        }
        const size_t head = tag.find(IMAGE_HEAD);
        if (head != tag.npos && tag.ends_with(IMAGE_TAIL) && head + IMAGE_HEAD.size() + IMAGE_TAIL.size() <= tag.size())
        {
            auto image = std::make_unique<LabelElementImage>();
            // The tail may stay in: its blank ends the last value, and "/>" has no "=".
            ApplyAttributes(tag.substr(head), *image);
            aLabelElementList.push_back(std::move(image));
        }
    }
}

/// Words, each followed by "=" and a value.
void Parser::ApplyAttributes(std::string_view aText, LabelElementBase &aElement)
{
    constexpr int32_t MOST_TOLD = 10;
    for (size_t from = 0, sign = aText.find('='); sign != aText.npos; sign = aText.find('=', from))
    {
        // Goes back from the "=" over the letters of the key, but not into what was read before.
        size_t begin = sign;
        while (begin > from && IsOfWord(aText[begin - 1])) --begin;
        from = sign + 1;
        if (begin == sign || Engine::Markup::IsPlain(aText, sign)) continue;
        const size_t end = std::min(aText.find_first_of(BLANKS, sign), aText.size());
        if (end == from) continue;
        const std::string_view key = aText.substr(begin, sign - begin);
        const std::string value = Engine::Markup::Written(aText.substr(from, end - from));
        if (!aElement.SetValue(key, value) && ++mRefused <= MOST_TOLD)
            Log::Warn(std::string(aElement.Name()) + ": SetValue[Key:" + std::string(key) + " Value:" + value +
                      "] Error");
        // Going on behind the value lets it contain "=" itself: "params=a=b" gives the value
        // "a=b".
        from = end;
    }
}

void Parser::AddTexts(const Open &aOpen, std::string_view aContent, LabelElements &aList)
{
    if (aContent.empty()) return;
    LabelElementText look;
    ApplyAttributes(aOpen.Attributes, look);
    const auto add = [&](size_t aBegin, size_t aEnd)
    {
        auto text = std::make_unique<LabelElementText>(look);
        text->Content = aContent.substr(aBegin, aEnd - aBegin);
        aList.push_back(std::move(text));
    };
    size_t begin = 0;
    for (size_t i = 0; i < aContent.size(); ++i)
    {
        const bool isWritten = aContent.substr(i).starts_with("\\n");
        if (aContent[i] != '\n' && !isWritten) continue;
        add(begin, i);
        // A written break has two characters, so the second is skipped too. In "a\nb" written that
        // way, the break is found at 1 and the next part begins at 3.
        i += isWritten;
        begin = i + 1;
    }
    // Runs even if nothing follows the last break, so "a" and a break give two elements, the
    // second one empty.
    add(begin, aContent.size());
}
}
