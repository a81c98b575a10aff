/*
 * Turns tags such as "[id#name:value]" into links and pictures within a text. SetText stores the
 * input, and Rewrite walks its tags, builds the marked-up text and notes where links and clickable
 * pictures lie in it. Those places are offsets into the built text, not into the input, and a
 * click or the drawing of underlines looks them up in the layout. A tag that can't be used stays
 * in the text as it was written.
 */
#include "client/ui/text/CLInlineText.h"

#include "client/ui/text/NextPlace.h"
#include "engine/core/Describe.h"
#include "engine/ui/Layout.h"

#include <algorithm>
#include <charconv>

using namespace Engine;

static const auto description =
    Describe<CLInlineText, InlineLabel>("CLInlineText")
        .Members<&CLInlineText::UID, &CLInlineText::maxSize, &CLInlineText::useFontHeight, &CLInlineText::unitOffset,
                 &CLInlineText::sprites, &CLInlineText::NoImage, &CLInlineText::OnHrefClick, &CLInlineText::OnClick,
                 &CLInlineText::SetHrefClickAction, &CLInlineText::SetClickAction, &CLInlineText::GetPreferredWidth,
                 &CLInlineText::GetPreferredHeight, &CLInlineText::CalculateLineHeight>()
        .Derived<&CLInlineText::PreferredHeight>("preferredHeight")
        .Property<&CLInlineText::Input, &CLInlineText::SetText>("_text");

namespace
{
/// A tag in what the widget is given: "[id#name:value]".
struct Tag
{
    // From the opening bracket to just behind the closing one.
    size_t Begin, End;
    /// None if it is larger than such a number can be.
    std::optional<int32_t> Id;
    // Views into the searched text, good only as long as that isn't changed.
    std::string_view Name, Value;
};

/// Finds one tag after the other, and looks at no character more than a few times.
class Tags
{
public:
    explicit Tags(std::string_view aText) : mText(aText), mMark(aText, ":]"), mClose(aText, "]") {}

    std::optional<Tag> Next()
    {
        for (size_t open; (open = mText.find('[', mPlace)) != mText.npos; mPlace = open + 1)
        {
            size_t at = open + 1;
            if (at < mText.size() && mText[at] == '-') ++at;
            // If digits run to the end of the text, npos becomes its size, and the check below
            // drops the candidate.
            at = std::min(mText.find_first_not_of("0123456789", at), mText.size());
            if (at == mText.size() || mText[at] != '#' || Markup::IsPlain(mText, at)) continue;

            // The name has one character at least, whatever that is, and so has the value. Yet a captain may have none.
            const size_t name = at + 1;
            const std::string_view rest = mText.substr(name);
            // "[-1#]" has no name, but in "[-1#]]" the first bracket is the name and the second
            // closes the tag.
            const bool isNameless = rest.starts_with(']') && !rest.starts_with("]]");
            size_t mark = mMark.From(name + !isNameless), end = mark;
            if (mark != mText.npos && mText[mark] == ':')
            {
                const size_t next = mClose.From(mark + 1);
                // Skips one character for the value, so "[5#a:]]" has the value "]". If no bracket
                // follows, as in "[5#a:]" at the end, the colon belongs to the name, which is then
                // "a:".
                end = mClose.From(mark + 2);
                if (end == mText.npos) mark = end = next;
            }
            if (end == mText.npos) return {}; // no other tag is closed either
            mPlace = end + 1;
            const std::string_view value = end > mark ? mText.substr(mark + 1, end - mark - 1) : std::string_view();
            return Tag{open, mPlace, ToId(mText.substr(open + 1, at - open - 1)), mText.substr(name, mark - name),
                       value};
        }
        return {};
    }

private:
    static std::optional<int32_t> ToId(std::string_view aDigits)
    {
        int32_t id = 0;
        const auto error = std::from_chars(aDigits.data(), aDigits.data() + aDigits.size(), id).ec;
        // Without digits, as in "[#name]", from_chars fails in another way and leaves the id at 0.
        return error == std::errc::result_out_of_range ? std::nullopt : std::optional(id);
    }

    std::string_view mText;
    NextPlace mMark, mClose;
    size_t mPlace = 0;
};

// Fixed notation keeps an exponent out of the markup, and to_chars doesn't depend on the system's
// locale.
std::string ToPlain(float aNumber)
{
    char text[64];
    return {text, std::to_chars(text, std::end(text), aNumber, std::chars_format::fixed).ptr};
}
}

void CLInlineText::SetText(const std::string &aText)
{
    if (Store(mInput, aText)) Rewrite();
}

void CLInlineText::Rewrite()
{
    // Ids from here to -1 are links; others are looked up as sprites. "[-5#Shop:x]" is shown as
    // "[Shop]", and a click on it reports 5 and x.
    constexpr int32_t FIRST_LINK = -199999;
    mLinks.clear();
    mClickable.clear();
    std::vector<Picture> pictures;
    std::string text;
    size_t last = 0;
    const auto bound = [](float aSize) { return std::min(std::max(0.0f, aSize), Markup::LARGEST); }; // NaN gives 0
    const Vector2 most(bound(maxSize.x), bound(maxSize.y));
    // At least 1, because the width below is divided by it.
    const float height = std::max(1.0f, useFontHeight ? Size() : most.y);
    // The width is a ratio to the height: a largest size of 40 by 20, without the font's height,
    // gives size 20 and width 2.
    const std::string quad = "<quad size=" + ToPlain(height) + " width=" + ToPlain(most.x / height) + " />";
    Tags tags(mInput);
    while (const std::optional<Tag> tag = tags.Next())
    {
        if (!tag->Id) continue;
        const int32_t id = *tag->Id;
        // Called only once a tag is sure to be replaced. For a skipped one, last stays where it
        // is, and the next copy takes the tag along as plain text.
        const auto copyBefore = [&]
        {
            text.append(mInput, last, tag->Begin - last);
            last = tag->End;
        };
        if (id >= FIRST_LINK && id < 0)
        {
            copyBefore();
            text += "<color=blue>";
            // Taken behind the color tag, so the link covers the brackets and the name but no
            // markup.
            const size_t begin = text.size();
            text.append("[").append(tag->Name).append("]");
            mLinks.push_back({{begin, text.size()}, -id, Markup::Written(tag->Value)});
            text += "</color>";
            continue;
        }
        const auto sprite = std::ranges::find_if(sprites, [&](const Ref<Sprite> &aSprite)
                                                 { return aSprite && aSprite->Name() == tag->Name; });
        if (sprite == sprites.end()) continue;
        copyBefore();
        // Noted before the quad is appended, so the offset is that of the quad. With NoImage the
        // quad still takes its room and can be clicked.
        if (!NoImage) pictures.push_back({text.size(), *sprite, glm::min((*sprite)->Rect.Size, most)});
        if (!tag->Value.empty()) mClickable.push_back({{text.size(), text.size()}, id, Markup::Written(tag->Value)});
        text += quad;
    }
    // What follows the last replaced tag, or the whole input if there was none.
    text.append(mInput, last);
    Show(text, std::move(pictures));
}

float CLInlineText::Largest() const { return std::max({InlineLabel::Largest(), maxSize.x, maxSize.y}); }

float CLInlineText::GetPreferredWidth() const { return Layout::NeedOf(Rect(), 0).Preferred; }
float CLInlineText::GetPreferredHeight() const { return Layout::NeedOf(Rect(), 1).Preferred; }

void CLInlineText::OnEnable()
{
    // The color and quad tags that Rewrite puts in need markup to be read.
    SetMarkup(true);
    SetAlignedByShape(true);
    InlineLabel::OnEnable();
}

void CLInlineText::OnStart() { Rewrite(); } // sprites may have come after the text

void CLInlineText::OnPointerClick(PointerEvent &aEvent)
{
    Vector2 point;
    if (!FindPoint(aEvent.Position, aEvent.Camera.Get(), point)) return;
    const TextLayout &layout = Layout();
    // Pictures are tried before links. One without a value isn't in the list, so a click on it
    // counts as one on the whole text, unless a link is there.
    const auto picture = std::ranges::find_if(mClickable,
                                              [&](const Link &aPicture)
                                              {
                                                  const auto room = RoomOf(layout, aPicture.Begin);
                                                  return room && room->Contains(point);
                                              });
    const Link *hit = picture != mClickable.end() ? &*picture : FindAt(layout, mLinks, point);
    if (hit) OnHrefClick.Raise(hit->Value, hit->Id);
    else OnClick.Raise(int32_t(UID));
}

void CLInlineText::Draw(const TextLayout &aLayout, UIMesh &aMesh)
{
    InlineLabel::Draw(aLayout, aMesh);
    if (mLinks.empty()) return;
    TextLayout line;
    // Laid out by itself in the label's style, to lend its quad to the underlines. If it gives no
    // quad, links are left without them.
    line.Set("_", StyleHere(), {});
    if (!line.Quads().empty())
        for (const Link &link : mLinks) Underline(link, aLayout, line, aMesh);
}

/// Stretches the middle of a "_" below all letters of a line.
void CLInlineText::Underline(const Link &aLink, const TextLayout &aLayout, const TextLayout &aLine, UIMesh &aMesh)
{
    const int32_t begin = CharacterAt(aLayout, aLink.Begin), end = CharacterAt(aLayout, aLink.End);
    for (auto i = size_t(aLayout.LineOf(begin)); i < aLayout.Lines().size() && aLayout.Lines()[i].Begin < end; ++i)
    {
        const int32_t first = std::max(begin, aLayout.Lines()[i].Begin), last = std::min(end, aLayout.Lines()[i].End);
        for (const Engine::Rect &room : aLayout.RoomOf(first, last))
        {
            // Not under the blanks at its ends, which may lie outside the label.
            const float left = std::max(room.Position.x, aLayout.Quads()[size_t(first)][0].Position.x);
            const float right = std::min(room.Max().x, aLayout.Quads()[size_t(last) - 1][1].Position.x);
            // Moves the "_" from the height of its own layout to that of this line.
            const float shift = aLayout.Characters()[size_t(first)].Position.y - aLine.Characters()[0].Position.y;
            Quad quad = aLine.Quads()[0];
            // All corners take the middle column of the glyph's picture, so its soft ends aren't
            // stretched along the line.
            const float middle = (quad[0].Uv.x + quad[1].Uv.x) / 2;
            for (size_t corner = 0; corner < quad.size(); ++corner)
            {
                // Corners 1 and 2 are the right ones, 0 and 3 the left.
                const bool isRight = corner == 1 || corner == 2;
                quad[corner].Position.x = isRight ? right : left;
                quad[corner].Position.y += shift;
                quad[corner].Uv.x = middle;
                // The color of the piece's first letter, so the line matches the link.
                quad[corner].Color = aLayout.Quads()[size_t(first)][0].Color;
            }
            aMesh.AddQuad(quad);
        }
    }
}
