/*
 * Checks how a text with markup becomes lines, characters and quads: breaking, measuring, anchors,
 * tags, missing letters, links, odd numbers, and the sheet that the letters of all fonts share.
 * Set lays a text out with mStyle and keeps its source, and the tests then ask mLayout for the
 * outcome or compare it with TextLayout::Measure. A change to mStyle counts from the next Set or
 * Measure on. Some tests also depend on what was logged or drawn before, so the order of their
 * calls matters.
 */
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/text/Markup.h"
#include "engine/text/TextLayout.h"
#include "tests/engine/render/Stage.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <cmath>
#include <limits>

using namespace Engine;

namespace
{
class Layouts : public Stage
{
protected:
    // The standard font asks the Chinese one for letters it lacks, so texts may mix both scripts.
    Layouts()
    {
        mStyle.Font = Load("standard");
        mStyle.Font->Fallbacks = {Load("chinese")};
        mStyle.Size = 16;
    }

    Font *Load(const std::string &aName)
    {
        auto *font = New<Font>(aName, Files::Read(Source("content/Resources/Fonts/" + aName + ".ttf")));
        Keep(font);
        return font;
    }

    // The text is kept because Lines cuts its pieces out of it by the byte offsets of the
    // characters.
    void Set(const std::string &aText, float aWidth = 200, float aHeight = 1000)
    {
        mText = aText;
        mLayout.Set(aText, mStyle, {{0, 0}, {aWidth, aHeight}});
    }

    /// The lines as they came out, without blanks at their ends.
    std::vector<std::string> Lines() const
    {
        std::vector<std::string> lines;
        for (const TextLayout::Line &line : mLayout.Lines())
        {
            // Begin and End count characters, not bytes, and a Chinese letter has three bytes. End
            // may point behind the last letter, which works because there is one character more
            // than there are quads.
            const uint32_t begin = mLayout.Characters()[size_t(line.Begin)].Byte,
                           end = mLayout.Characters()[size_t(line.End)].Byte;
            lines.push_back(mText.substr(begin, end - begin));
            while (!lines.back().empty() && std::isspace(uint8_t(lines.back().back()))) lines.back().pop_back();
        }
        return lines;
    }

    TextStyle mStyle;
    TextLayout mLayout;
    std::string mText;
};

// Corners 0 and 2 lie opposite each other. Tags, blanks and line breaks keep a quad as well, but
// one shrunk to a point, so that quads and characters share their indices.
bool IsSeen(const Quad &aQuad) { return aQuad[0].Position != aQuad[2].Position; }
}

TEST_F(Layouts, BreakLinesWhereReadersExpectIt)
{
    using Texts = std::vector<std::string>;
    // At size 16 three Chinese letters fit into a width of 50 and a fourth doesn't. The comma
    // would thus begin the second line, and takes the letter before it along instead. A word
    // breaks inside only if it is too wide for a line of its own.
    const std::tuple<std::string, float, Texts> cases[] = {
        {"one two three", 60, {"one two", "three"}},    {"one\n\ntwo", 200, {"one", "", "two"}},
        {"unbreakable", 40, {"unbr", "eaka", "ble"}},   {"港口今晚很安静", 50, {"港口今", "晚很安", "静"}},
        {"港口今，晚", 50, {"港口", "今，晚"}},         // no line begins with a comma
        {"港口（今晚）", 50, {"港口", "（今", "晚）"}}, // nor ends with a bracket that opens
        {"sea 海 port 港", 60, {"sea 海", "port 港"}},
    };
    for (const auto &[text, width, lines] : cases)
    {
        Set(text, width);
        EXPECT_EQ(Lines(), lines) << text;
        for (const TextLayout::Line &line : mLayout.Lines()) EXPECT_LE(line.Width, width) << text;
    }
    // Without wrapping only line breaks in the text end a line, however narrow the rect is.
    mStyle.Wraps = false;
    Set("one two three", 10);
    EXPECT_EQ(mLayout.Lines().size(), 1u);
}

TEST_F(Layouts, TakeJustTheRoomThatTheyMeasure)
{
    const std::string texts[] = {"Set sail", "启航 tonight", "i", "<b>bold</b> and <size=30>large</size>",
                                 "two\nlines"};
    for (const std::string &text : texts)
        for (const float pixelsPerUnit : {1.0f, 0.75f, 1.7f})
            for (const bool isDistance : {false, true})
            {
                mStyle.PixelsPerUnit = pixelsPerUnit;
                mStyle.IsDistance = isDistance;
                const Vector2 size = TextLayout::Measure(text, mStyle);
                // A text given just the width that it has measured must not wrap, at fractional
                // scales either, where a rounding error would be enough to push out the last word.
                const Vector2 wrapped = TextLayout::Measure(text, mStyle, size.x);
                EXPECT_EQ(size, wrapped) << text;
                Set(text, size.x, size.y);
                float width = 0, height = 0;
                for (const TextLayout::Line &line : mLayout.Lines())
                {
                    width = std::max(width, line.Width);
                    height += line.Height;
                }
                EXPECT_FLOAT_EQ(width, size.x) << text;
                EXPECT_FLOAT_EQ(height, size.y) << text;
            }
}

TEST_F(Layouts, StandSideBySide)
{
    const auto width = [&](const char *aText) { return TextLayout::Measure(aText, mStyle).x; };
    // The blank at the end of "set " has to count when measured, or the sum would fall short of
    // the whole.
    EXPECT_EQ(width("set ") + width("sail"), width("set sail"));
    EXPECT_GT(width(" "), 0);
    mStyle.Anchor = ETextAnchor::UPPER_RIGHT; // the caret behind a blank is still inside
    Set("set ", 200);
    EXPECT_EQ(mLayout.Characters().back().Position.x, 200);
    // The rect is as wide as the word without its blank. That blank must neither open a second
    // line nor push the word out on the left, though the text is aligned to the right.
    Set("unbreakable ", width("unbreakable"));
    EXPECT_EQ(mLayout.Lines().size(), 1u);
    EXPECT_EQ(mLayout.Characters().front().Position.x, 0);
}

TEST_F(Layouts, HaveFourCornersForEachCharacterWhateverItIs)
{
    Set("a<color=#ff0000>b港</color>\n<quad size=20 width=2 />c");
    // The color tags have 15 and 8 characters, the quad tag 24; with a, b, 港, c and the line break
    // that makes 52. The one character more is the place behind the end.
    ASSERT_EQ(mLayout.Quads().size(), 52u);
    ASSERT_EQ(mLayout.Characters().size(), 53u);
    std::vector<size_t> seen;
    for (size_t i = 0; i < mLayout.Quads().size(); ++i)
        if (IsSeen(mLayout.Quads()[i])) seen.push_back(i);
    // What is seen stands at its index in the source: b follows the first tag at 16, and the
    // picture's room hangs on the first character of its tag, 27.
    EXPECT_EQ(seen, (std::vector<size_t>{0, 16, 17, 27, 51}));
    const auto colorAt = [&](size_t aIndex) { return mLayout.Quads()[aIndex][0].Color; };
    EXPECT_EQ(colorAt(0), WHITE);
    EXPECT_EQ(colorAt(16), RED);
    EXPECT_EQ(colorAt(51), WHITE);

    // Upper left, upper right, lower right, lower left; the place for a picture is as large as it says.
    const Quad &room = mLayout.Quads()[27];
    // The width in the tag is a factor for the size: 20 * 2 = 40.
    EXPECT_EQ(Vector2(room[1].Position - room[3].Position), Vector2(40, 20));
    EXPECT_EQ(room[0].Position.x, room[3].Position.x);
    EXPECT_EQ(room[0].Position.y, room[1].Position.y);
    // The room takes nothing from the sheet of letters, so its corners share one place there.
    EXPECT_EQ(room[0].Uv, room[2].Uv);
}

TEST_F(Layouts, FollowOnlyTagsThatMakeSense)
{
    // The number is how many quads are seen. A tag that is followed leaves only the letter; one
    // that isn't is shown as written, so "<B>a</B>" gives 8. Names of tags need small letters,
    // those of colours don't.
    const std::pair<std::string, size_t> cases[] = {
        {"<b>a</b>", 1},
        {"<B>a</B>", 8},
        {"1 < 2 > 1", 5},
        {"<color=nothing>a</color>", 24},
        {"<color=Red>a</color>", 1},
        {"a</b>", 5},
        {"<", 1},
        {"<b><i>a</i></b>", 1},
    };
    for (const auto &[text, count] : cases)
    {
        Set(text, 1000);
        EXPECT_EQ(size_t(std::ranges::count_if(mLayout.Quads(), &IsSeen)), count) << text;
    }
    {
        const ExpectedLine line("a text has <b> without </b>: \"<b>never closed\"");
        Set("<b>never closed", 1000);
        // The 15 characters without the blank: a tag that is never closed is shown as text.
        EXPECT_EQ(std::ranges::count_if(mLayout.Quads(), &IsSeen), 14);
    }
    Set("<b>never closed", 1000); // told once
    mStyle.HasMarkup = false;
    Set("<b>a</b>");
    EXPECT_EQ(std::ranges::count_if(mLayout.Quads(), &IsSeen), 8);
}

TEST_F(Layouts, StandWhereTheirAnchorPutsThem)
{
    for (int anchor = 0; anchor < 9; ++anchor)
    {
        mStyle.Anchor = ETextAnchor(anchor);
        Set("Hip", 100, 60);
        const TextLayout::Line &line = mLayout.Lines().front();
        const Vector2 free(100 - line.Width, 60 - line.Height);
        // The remainder by 3 gives the column, the quotient the row, and each step is half of the
        // free room. Anchor 5 is right and in the middle: all of free.x, and half of free.y below
        // the top. Rounding to whole pixels may move this by half a pixel.
        EXPECT_NEAR(mLayout.Characters()[0].Position.x, free.x * float(anchor % 3) / 2, 0.51f) << anchor;
        EXPECT_NEAR(line.Top, 60 - free.y * float(anchor / 3) / 2, 0.51f) << anchor;
        const Vector2 pen = mLayout.Characters()[0].Position;
        EXPECT_EQ(pen, glm::round(pen)) << anchor; // sharp letters stand on whole pixels
    }
    mStyle.IsAlignedByShape = true;
    mStyle.Anchor = ETextAnchor::LOWER_LEFT;
    Set("H", 100, 60);
    // Aligned by shape, the drawing of the letter itself touches the corner, without the room that
    // its line leaves around it.
    EXPECT_EQ(Vector2(mLayout.Quads()[0][3].Position), Vector2(0));
    mStyle.Anchor = ETextAnchor::MIDDLE_CENTER;
    // An odd width, so that halving the free room may give half a pixel, which has to be rounded
    // away.
    Set("H", 101, 60);
    const Vector2 corner(mLayout.Quads()[0][3].Position), other(mLayout.Quads()[0][1].Position);
    EXPECT_EQ(corner, glm::round(corner));
    mStyle.IsDistance = true; // the room for outlines around it doesn't count
    mStyle.Anchor = ETextAnchor::LOWER_LEFT;
    Set("H", 100, 60);
    // Letters drawn as distances are kept at DISTANCE_SIZE with DISTANCE_REACH pixels around them;
    // both shrink or grow with the size of the style. The quad sticks out by that much on the left
    // and on the right.
    const float outside = float(Letters::DISTANCE_REACH) * mStyle.Size / Letters::DISTANCE_SIZE;
    EXPECT_NEAR(mLayout.Quads()[0][3].Position.x, -outside, 0.01f);
    EXPECT_NEAR(mLayout.Quads()[0][1].Position.x, other.x - corner.x + outside, 1);
}

TEST_F(Layouts, LeaveOutLinesBelowTheirRectButNeverAll)
{
    Set("one\ntwo\nthree", 100, 40);
    EXPECT_EQ(Lines(), (std::vector<std::string>{"one", "two"}));
    // "one", "two" and their two line breaks: the characters of a line left out have no quads.
    EXPECT_EQ(mLayout.Quads().size(), 8u);
    Set("one\ntwo", 100, 5);
    EXPECT_EQ(Lines(), (std::vector<std::string>{"one"}));
    mStyle.IsCut = false;
    Set("one\ntwo\nthree", 100, 40);
    EXPECT_EQ(mLayout.Lines().size(), 3u);
}

TEST_F(Layouts, ShowABoxForLettersThatNoFontHas)
{
    const ExpectedLine line("standard (Engine.Font) has no letter \"\xE1\x9A\xA0\" (U+16A0): a box stands for it");
    Set("\xE1\x9A\xA0");
    EXPECT_TRUE(IsSeen(mLayout.Quads()[0]));
    // The two broken bytes count as one character each, which makes 4 with the letter and the
    // blank.
    Set("\xE1\x9A\xA0 \xff\xe1"); // told once; broken bytes are characters too
    EXPECT_EQ(mLayout.Quads().size(), 4u);
}

TEST_F(Layouts, BorrowBoldLettersForABoldFont)
{
    const float width = TextLayout::Measure("港", mStyle).x, boldWidth = TextLayout::Measure("<b>港</b>", mStyle).x;
    EXPECT_GT(boldWidth, width);
    // The bold letter has to be found both ways: among the fallbacks of the standard font, and in
    // the standard font itself.
    for (const Ref<Font> &standard : {mStyle.Font, Ref<Font>(Load("chinese"))})
    {
        Font::Standard = standard; // which helps others too, as do its fallbacks
        mStyle.Font = Load("bold");
        EXPECT_EQ(TextLayout::Measure("港", mStyle).x, boldWidth);
    }
}

TEST_F(Layouts, TellPlacesAndBack)
{
    Set("one two\nthree", 200);
    // 7 is the line break and 13 the place behind the last letter, so the second line begins at 8.
    for (int32_t i : {0, 3, 6, 9, 13})
    {
        const TextLayout::Character &character = mLayout.Characters()[size_t(i)];
        EXPECT_EQ(mLayout.NearestTo(character.Position + Vector2(1, 2)), i);
        EXPECT_EQ(mLayout.LineOf(i), i < 8 ? 0 : 1);
    }
    EXPECT_EQ(mLayout.NearestTo({1000, 1000}), 7); // before the line break
    EXPECT_EQ(mLayout.NearestTo({-10, -1000}), 8);
    Set("");
    EXPECT_EQ(mLayout.NearestTo({5, 5}), 0);
    EXPECT_EQ(mLayout.Characters().size(), 1u);
}

TEST_F(Layouts, KeepTheirLinesInOddPlaces)
{
    // Lays the text out and gives the height of each line, rounded so that lines can be compared
    // with whole numbers.
    const auto heights = [&](const std::string &aText, float aWidth = 1000)
    {
        Set(aText, aWidth);
        std::vector<float> all;
        for (const TextLayout::Line &line : mLayout.Lines()) all.push_back(std::round(line.Height));
        return all;
    };
    const float line = heights("a").front();
    // A picture makes room for itself, however the letters are drawn.
    for (const bool isDistance : {false, true})
    {
        mStyle.IsDistance = isDistance;
        const float high = heights("a<quad size=60 />").front();
        EXPECT_GT(high, 60) << isDistance;
        EXPECT_LT(high, 70) << isDistance;
    }
    mStyle.IsDistance = false;
    // Tags and blanks at the beginning of a narrow line are no word of their own.
    EXPECT_EQ(heights("<b>WW</b>", 5).size(), 2u);
    // A carriage return and a line feed together are one break, and the return takes no room
    // either.
    EXPECT_EQ(heights("a\r\nb").size(), 2u);
    EXPECT_EQ(TextLayout::Measure("a \r\nb", mStyle), TextLayout::Measure("a \nb", mStyle));

    // The last line that is seen needs no room below, also if others are cut off.
    mStyle.LineSpacing = 2;
    // With double spacing, two lines need 2 + 1 = 3 heights, as the last one needs no gap below; a
    // third would need 5.
    Set("a\nb\nc\nd", 100, 3 * line);
    EXPECT_EQ(mLayout.Lines().size(), 2u);
    mStyle.Anchor = ETextAnchor::LOWER_LEFT;
    Set("a\nb\nc\nd", 100, 3 * line);
    // The last line that is left stands on the floor of the rect, so its top is one height above
    // it.
    EXPECT_NEAR(mLayout.Lines().back().Top, line, 0.5f);
    mStyle.LineSpacing = 1;

    // An empty text has a place for the first letter, and takes no room.
    mStyle.Anchor = ETextAnchor::UPPER_LEFT;
    Set("x", 100, 60);
    const Vector2 place = mLayout.Characters()[0].Position;
    Set("", 100, 60);
    EXPECT_EQ(mLayout.Characters()[0].Position, place);
    EXPECT_EQ(TextLayout::Measure("", mStyle), Vector2(0));
}

TEST_F(Layouts, BearNumbersThatAreNone)
{
    for (const char *size : {"nan", "inf", "-5", "1e30", "0"})
    {
        Set("<size=" + std::string(size) + ">a</size><quad size=" + size + " width=" + size + " />b", 100);
        const TextLayout::Character &end = mLayout.Characters().back();
        // Both comparisons are false for a number that is none, so this rules it out together with
        // the infinite ones.
        EXPECT_TRUE(end.Position.x >= 0 && end.Position.x < 5e6f) << size << ' ' << end.Position.x;
    }
    mStyle.Size = std::nanf("");
    Set("a");
    EXPECT_TRUE(std::isfinite(mLayout.Characters().back().Position.x));
}

TEST_F(Layouts, LeaveOutLettersThatAreFarTooLarge)
{
    Bytes file = Files::Read(Source("content/Resources/Fonts/standard.ttf"));
    // In the directory of a TrueType file, a table's tag is followed by four bytes of checksum and
    // then its offset, the highest byte first.
    const auto entry = std::ranges::search(file, std::string_view("head")).begin() + 8;
    const int at = entry[0] << 24 | entry[1] << 16 | entry[2] << 8 | entry[3];
    // The two bytes at 18 in this table become 0 and 64. A drawing 1280 units high then measures
    // 1280 * 16 / 64 = 320 at size 16.
    file[size_t(at) + 18] = 0; // units of its drawings in the size of a letter: so few that letters become huge
    file[size_t(at) + 19] = 64;
    mStyle.Font = New<Font>("huge", file);
    Keep(mStyle.Font.Get());
    for (const bool isDistance : {false, true})
    {
        mStyle.IsDistance = isDistance;
        Set("ship");
        // Letters too large for the sheet are left out in both ways of drawing, and the text still
        // gets its quads.
        EXPECT_TRUE(std::ranges::none_of(mLayout.Quads(), &IsSeen));
    }
}

TEST_F(Layouts, ShowNothingWithoutAFont)
{
    Set("something");
    mStyle.Font = nullptr;
    // The standard font would step in for the missing one, so it has to go as well.
    Font::Standard = nullptr;
    Set("other");
    // Nothing of the text before may be left; only the character for the end remains.
    EXPECT_TRUE(mLayout.Quads().empty());
    EXPECT_EQ(mLayout.Characters().size(), 1u);
}

TEST_F(Layouts, KeepLinksWhole)
{
    // Quotation marks around a link are taken off, and without them it ends at the first blank.
    // What has passed through Plain is taken literally, so marks and brackets in there belong to
    // the link.
    const std::pair<std::string, std::string> cases[] = {
        {"<link=shop/armour>a</link>", "shop/armour"},
        {"<link=\"a b\">a</link>", "a b"},
        {"<link=7 x=1>a</link>", "7"},
        {"<link=" + Markup::Plain("\"a>b\"") + ">a</link>", "\"a>b\""},
        {"<link=\"" + Markup::Plain("a \"b>") + "\">a</link>", "a \"b>"}};
    for (const auto &[text, link] : cases)
    {
        Set(text);
        EXPECT_EQ(mLayout.Links(), std::vector{link});
    }
    Set("<quad size=20 width=2/>");
    // The slash that closes the tag is no part of the number before it, so the width is 20 * 2.
    EXPECT_EQ(mLayout.Characters()[0].Width, 40);
}

TEST_F(Layouts, TellTheRoomOfSomeOfTheirCharacters)
{
    Set("one <b>two three</b>", 60); // lines: "one two", "three"
    // Character 4 begins the tag, "two" begins at 7 and "three" ends before 16. The range covers
    // parts of two lines and so gives a rect for each.
    const std::vector<Rect> rects = mLayout.RoomOf(4, 16);
    ASSERT_EQ(rects.size(), 2u);
    EXPECT_EQ(rects[0].Position.x, mLayout.Characters()[7].Position.x) << "tags take none";
    EXPECT_EQ(rects[1].Position.x, 0);
    for (size_t i = 0; i < 2; ++i)
    {
        EXPECT_EQ(rects[i].Max().y, mLayout.Lines()[i].Top);
        EXPECT_EQ(rects[i].Size.y, mLayout.Lines()[i].Height);
    }
    EXPECT_EQ(mLayout.RoomOf(0, 4).size(), 1u);
    // 4 to 7 is the tag alone, which has no room to tell.
    EXPECT_TRUE(mLayout.RoomOf(4, 7).empty());
}

TEST_F(Layouts, GrowNoFurtherThanTheyMay)
{
    mStyle.Largest = 20;
    const Vector2 most = TextLayout::Measure("<size=20>a</size>", mStyle);
    EXPECT_EQ(TextLayout::Measure("<size=500>a</size>", mStyle), most);
    // The limit holds for the whole width of a picture and not just for its size, or this would be
    // 20 * 9 = 180.
    EXPECT_EQ(TextLayout::Measure("<quad size=500 width=9 />", mStyle).x, 20);
}

TEST_F(Layouts, AreSetWhileAnotherOneIs)
{
    // What the log tells may be shown at once, in the middle of the text that has brought it about.
    const ExpectedLine line("U+16A2");
    const auto before = Console::OnLine;
    // The listener measures a text while Set is still busy with its own, so a layout must not
    // leave half-finished work where another one would overwrite it.
    Console::OnLine += [&](const std::string &aText, const std::string &, ELine)
    { TextLayout::Measure("The console says, at some length: " + aText, mStyle); };
    Set("ab\xE1\x9A\xA2 cd");
    // One quad for each character, the unknown letter and the blank included: the text in between
    // has left no trace.
    EXPECT_EQ(mLayout.Quads().size(), 6u);
    EXPECT_EQ(Lines(), std::vector{mText});

    // Also where the letters have just got a larger sheet, and those before it are forgotten.
    const ExpectedLine other("U+16A3");
    mStyle.Size = 400;
    const std::string large = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789@%&\xE1\x9A\xA3";
    const Vector2 size = TextLayout::Measure(large, mStyle);
    // The listener refers to this test and must not outlive it. Without it the same text has to
    // measure the same.
    Console::OnLine = before;
    EXPECT_EQ(TextLayout::Measure(large, mStyle), size);
}

TEST_F(Layouts, GoOnWhenAllLettersNoLongerFitTogether)
{
    Set("Vesper");
    const std::vector<Quad> before = mLayout.Quads();
    const int32_t version = Font::SheetVersion();
    // 90 sizes with 62 letters and digits each are more than one sheet can take, so it has to be
    // begun anew, which the version shows. It grows no wider than 4096.
    for (int32_t size = 100; size < 190; ++size) // each size has letters of its own
    {
        mStyle.Size = float(size);
        Set("ABCDEFGHIJKLMNOPQRSTUVWXYZ abcdefghijklmnopqrstuvwxyz 0123456789", 4000);
    }
    EXPECT_NE(Font::SheetVersion(), version);
    EXPECT_EQ(Font::Sheet()->Width(), 4096);
    mStyle.Size = 16;
    Set("Vesper");
    // Only positions are compared, since the letters may have got other places in the new sheet.
    for (size_t i = 0; i < before.size(); ++i) EXPECT_EQ(mLayout.Quads()[i][1].Position, before[i][1].Position);
}

TEST_F(Layouts, TakeNoLongerForWhatPlayersMightSend)
{
    const auto repeat = [](std::string_view aWhat, size_t aSize)
    {
        std::string all;
        while (all.size() < aSize) all += aWhat;
        return all;
    };
    const auto work = [&](const std::string &aText) // of the processor for this program, however busy others keep it
    {
        // The least of three runs is the one least disturbed by other work, such as filling the
        // sheet for the first time.
        std::clock_t least = std::numeric_limits<std::clock_t>::max();
        for (int i = 0; i < 3; ++i)
        {
            const std::clock_t start = std::clock();
            Set(aText);
            least = std::min(least, std::clock() - start);
        }
        return least;
    };
    constexpr size_t SIZE = 150'000;
    const ExpectedLine line("a text has <b> without </b>"), other("a text has <color> without </color>");
    // Plain text of the same length is the measure, so the limit holds on slow machines too. Work
    // that grew with the square of 150,000 characters would go far beyond 30 times as much.
    const std::clock_t usual = work(repeat("hello ", SIZE));
    for (const std::string &text :
         {repeat("<b>", SIZE), repeat("<b>", SIZE / 2) + repeat("</b>", SIZE / 2), repeat("<color=#ffffff>", SIZE),
          repeat("<", SIZE), repeat("<link=a>b</link>", SIZE)})
        EXPECT_LT(work(text), usual * 30) << text.substr(0, 20);

    // More letters than are drawn at a time, whatever one does: the text must not be set anew without end.
    std::string large;
    // 80 sizes with 52 letters each, 4160 drawings in one text.
    for (int size = 120; size < 200; ++size)
        large += "<size=" + std::to_string(size) + ">ABCDEFGHIJKLMNOPQRSTUVWXYZ abcdefghijklmnopqrstuvwxyz</size>";
    // The first rounds may still change the sheet. After them the same text must find it settled,
    // or it would be set anew each time it is shown.
    for (int i = 0; i < 3; ++i) Set(large);
    const int32_t version = Font::SheetVersion();
    Set(large);
    EXPECT_EQ(Font::SheetVersion(), version);
    EXPECT_EQ(Font::Sheet()->Width(), 4096);
    // A letter that found no place in the sheet has to be left out; shown without one, it would be
    // a patch of a single colour.
    EXPECT_TRUE(std::ranges::all_of(mLayout.Quads(),
                                    [](const Quad &aQuad) { return !IsSeen(aQuad) || aQuad[0].Uv != aQuad[2].Uv; }));
}

TEST_F(Layouts, ShowPlayersTextAsTheyWroteIt)
{
    for (const std::string name : {"<size=500>Max</size>", "a < b > c", "</b>", "<quad size=500 />", "<", "<b", "Ann"})
    {
        mStyle.HasMarkup = false;
        Set(name);
        // Without markup the name is shown letter for letter, which is the measure for the same
        // name inside of tags.
        const std::vector<Quad> expected = mLayout.Quads();
        mStyle.HasMarkup = true;
        // The tags around it make it harder: an unfinished "<b" could join with what follows, and
        // "</b>" could close the bold part early.
        Set("<i></i><b>" + Markup::Plain(name) + "</b>!");
        std::vector<Quad> seen;
        std::ranges::copy_if(mLayout.Quads(), std::back_inserter(seen), IsSeen);
        // The one more is the exclamation mark, which must still be seen behind the name.
        EXPECT_EQ(seen.size(), size_t(std::ranges::count_if(expected, IsSeen)) + 1) << name;
        EXPECT_EQ(mLayout.Lines().size(), 1u) << name;
        // Had a size of 500 been followed, the line would be far higher than one at size 16.
        EXPECT_LT(mLayout.Lines()[0].Height, 30) << name;
    }
}
