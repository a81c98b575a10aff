#pragma once

#include "engine/render/Vertex.h"
#include "engine/text/Letters.h"

#include <optional>
#include <string_view>

namespace Engine
{
/// How the characters at some place of a text look.
struct Look
{
    Pixel Color{255};
    EFontStyle Style = EFontStyle::NORMAL;
    float Size = 0;
    /// The number of the link that it belongs to, or -1.
    int32_t Link = -1;

    bool operator==(const Look &) const = default;
};

/// Follows the tags in a text:
///
///   <b>bold</b> <i>slanted</i> <color=#ff8800>orange</color> <size=30>large</size> <link=shop>a link</link>
///   <quad size=32 width=1.5 /> keeps a place free, as high as its size and so many times as wide
///
/// A tag that is unknown or never closed is text like any other, and the log tells of the latter.
class Markup
{
public:
    /// For what players have written, within a text with tags of any kind, a chat's too: all of it is shown as it
    /// stands. A mark that nobody sees follows each character that tags are made of.
    static std::string Plain(std::string_view aText);
    /// Takes the marks away again.
    static std::string Written(std::string_view aPlain);
    /// Whether one follows the character there, so that this belongs to no tag.
    static bool IsPlain(std::string_view aText, size_t aPlace) { return aText.substr(aPlace + 1).starts_with(MARK); }
    /// The first place from there on of a character, or of one of several, that none follows; or `npos`.
    template <class T>
    static size_t Find(std::string_view aText, const T &aCharacters, size_t aFrom = 0)
    {
        size_t found = aText.find_first_of(aCharacters, aFrom);
        while (found != aText.npos && IsPlain(aText, found)) found = aText.find_first_of(aCharacters, found + 1);
        return found;
    }
    static constexpr std::string_view MARK = "\u2060";
    static constexpr char32_t MARK_CODE = U'\u2060';

    /// Of a letter or a picture, in units.
    static constexpr float LARGEST = 2000;

    /// Tags make nothing larger than the last number says.
    Markup(std::string_view aText, const Look &aLook, float aLargest = LARGEST)
        : mText(aText), mLook(aLook), mLargest(aLargest)
    {
    }

    struct Tag
    {
        /// Its end in the text.
        size_t End;
        /// Of a "quad": the place that it keeps free.
        Vector2 Room{};
    };
    /// The tag that begins at that "<", or none. It counts from now on.
    std::optional<Tag> Follow(size_t aPlace);

    const Look &Now() const { return mLook; }
    /// The texts behind "link=", in order.
    const std::vector<std::string> &Links() const { return mLinks; }

private:
    struct Open
    {
        std::string_view Name;
        Look Before;
    };

    /// Whether the tag of that name that ends there is closed further on.
    bool IsClosed(std::string_view aName, size_t aEnd);

    std::string_view mText;
    Look mLook;
    float mLargest;
    std::vector<Open> mOpen;
    std::vector<std::pair<std::string_view, size_t>> mLastEnds; // where each name is closed for the last time
    bool mHasWarned = false;
    std::vector<std::string> mLinks;
};
}
