/*
 * Follows the tags of a text while the caller walks through it from front to back. `Follow` is
 * asked at a "<": an opening tag puts the look so far on a stack and changes it, and its closing
 * tag brings that look back. Where it returns nothing, the look is as before and the caller shows
 * the "<" as text. `Plain` and `Written` add and remove the mark that keeps characters from
 * counting as parts of tags.
 */
#include "engine/text/Markup.h"

#include "engine/coding/ParseNumber.h"
#include "engine/coding/Utf8.h"
#include "engine/core/Console.h"

#include <algorithm>
#include <set>

namespace Engine
{
namespace
{
/// The value behind "size=" among a tag's words, without quotes.
std::string_view FindValue(std::string_view aWords, std::string_view aName)
{
    // The name may also turn up within another word or value, so the search goes on until it
    // begins a word and "=" follows.
    for (size_t place = aWords.find(aName); place != aWords.npos; place = aWords.find(aName, place + 1))
    {
        std::string_view rest = aWords.substr(place + aName.size());
        if ((place > 0 && aWords[place - 1] != ' ') || !rest.starts_with('=')) continue;
        rest.remove_prefix(1);
        const bool isQuoted = rest.starts_with('"') && !Markup::IsPlain(rest, 0);
        if (isQuoted) rest.remove_prefix(1);
        return rest.substr(0, Markup::Find(rest, isQuoted ? '"' : ' '));
    }
    return {};
}

float ToNumber(std::string_view aText, float aOtherwise)
{
    const std::optional<float> number = ParseNumber<float>(aText);
    return number ? std::clamp(*number, 0.0f, Markup::LARGEST) : aOtherwise;
}

void WarnOfOpen(std::string_view aName, std::string_view aText)
{
    constexpr size_t MOST_TOLD = 100;
    static std::set<std::string, std::less<>> told; // each text once: many are set anew in every frame
    const std::string_view start = aText.substr(0, FindCharacter(aText, 100));
    if (told.size() >= MOST_TOLD || told.contains(start)) return;
    told.emplace(start);
    Console::Warn("a text has <" + std::string(aName) + "> without </" + std::string(aName) + ">: \"" +
                  std::string(start) + "\"");
}
}

std::string Markup::Plain(std::string_view aText)
{
    constexpr std::string_view OF_TAGS = "<[-#:=\"]>\\";
    std::string plain;
    // Then "<b>" becomes "<", mark, "b", ">", mark.
    for (const char letter : Written(aText)) // without marks that somebody has typed
    {
        plain += letter;
        if (OF_TAGS.find(letter) != OF_TAGS.npos) plain += MARK;
    }
    return plain;
}

std::string Markup::Written(std::string_view aPlain)
{
    std::string written;
    for (const char letter : aPlain)
    {
        // The mark is several bytes long, so it is cut off once its last byte has arrived. Looking
        // at the end each time also catches a mark that closes up when another is cut out.
        written += letter;
        if (written.ends_with(MARK)) written.resize(written.size() - MARK.size());
    }
    return written;
}

bool Markup::IsClosed(std::string_view aName, size_t aEnd)
{
    auto last = std::ranges::find(mLastEnds, aName, &std::pair<std::string_view, size_t>::first);
    // Searched once for each name and then remembered, so that many tags don't each search the
    // whole text.
    if (last == mLastEnds.end()) last = mLastEnds.insert(last, {aName, mText.rfind("</" + std::string(aName) + ">")});
    return last->second != mText.npos && last->second >= aEnd;
}

std::optional<Markup::Tag> Markup::Follow(size_t aPlace)
{
    // Bounds the search for ">", which would otherwise run on from each "<".
    constexpr size_t LONGEST = 200;
    const std::string_view rest = mText.substr(aPlace + 1, LONGEST);
    const size_t close = Find(rest, '>');
    if (close == rest.npos) return {};
    const std::string_view tag = rest.substr(0, close);
    const size_t end = aPlace + 1 + close + 1;

    if (tag.starts_with('/'))
    {
        // Only the innermost open tag can be closed; in "<b><i></b>" the last one is text.
        if (mOpen.empty() || mOpen.back().Name != tag.substr(1)) return {};
        mLook = mOpen.back().Before;
        mOpen.pop_back();
        return Tag{end};
    }

    const std::string_view name = tag.substr(0, tag.find_first_of("= /"));
    if (name == "quad")
    {
        const std::string_view words = tag.substr(0, tag.size() - tag.ends_with('/'));
        const float size = ToNumber(FindValue(words, "size"), mLook.Size);
        // "size=32 width=1.5" gives 48 by 32, before the limit.
        const Vector2 room = Vector2(ToNumber(FindValue(words, "width"), 1), 1) * size;
        return Tag{end, glm::min(room, Vector2(mLargest))};
    }
    // Changed on a copy, so that a tag that turns out to be text leaves no trace.
    Look next = mLook;
    if (const std::string_view value = FindValue(tag, name); name == "color")
    {
        const std::optional<Color> color = ParseColor(value);
        if (!color) return {};
        next.Color = ToPixel(*color);
    }
    else if (name == "size") next.Size = std::min(ToNumber(value, mLook.Size), mLargest);
    else if (name == "b") next.Style = EFontStyle(int(next.Style) | int(EFontStyle::BOLD));
    else if (name == "i") next.Style = EFontStyle(int(next.Style) | int(EFontStyle::ITALIC));
    else if (name == "link") next.Link = int32_t(mLinks.size());
    else return {};
    if (!IsClosed(name, end))
    {
        if (!std::exchange(mHasWarned, true)) WarnOfOpen(name, mText);
        return {};
    }
    // Added only now, so an unclosed link uses up no number; `next.Link` already holds this place.
    if (name == "link") mLinks.push_back(Written(FindValue(tag, name)));
    mOpen.push_back({name, std::exchange(mLook, next)});
    return Tag{end};
}
}
