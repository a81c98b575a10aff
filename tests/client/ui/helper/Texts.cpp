/*
 * Cuts texts to a number of rows or into pages through the script helper, and measures the results
 * again with the engine's own layout. A cut has to fit and be as long as possible, so each check
 * also tries a little more text and expects that not to fit. The last test strips tags and white
 * space directly in C++.
 */
#include "client/ui/helper/TextCuts.h"
#include "engine/coding/Utf8.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Label.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::UI::TextCuts;

namespace
{
// Words with spaces, Chinese without any, a mix of emoji, tags and line breaks, and one long word
// whose letters go from narrow to wide, so that guessing by an average width fails.
constexpr const char *TEXTS[] = {"The harbour is quiet tonight, and nobody asks where the ship has gone.",
                                 "港口今晚很安静，没有人问船去了哪里。海上有雾，灯塔亮着。",
                                 "sea 海 😀😀 port 港 ⚓ <b>bold</b> <color=#ff0000>red 红</color> end\n\nof it\n",
                                 "Iiiiiiiiiiiiiiiiiiiii.WWWWWWWWWWWWWWWWWWWWWWWWWWW"};

class Texts : public ScriptDesk
{
protected:
    Texts()
    {
        Lua().Globals().Set("label", mLabel);
        Run("helper = Quillmark.UI.UIHelper");
    }
    static std::string Cut(const std::string &aCall)
    {
        Run("result = helper." + aCall);
        return Lua().Globals().Get<std::string>("result");
    }

    Label *mLabel = AddPart<Label>({0, 0}, {90, 60});
};
}

TEST_F(Texts, AreCutWhereTheirRowsAreFull)
{
    const ExpectedLine emoji("a box stands for it");
    for (const float scale : {1.f, 1.7f})
        for (const std::string text : TEXTS)
        {
            // A smaller reference means a larger scale. The style is read from the label
            // afterwards, so the canvas has to be drawn with the new scale first.
            mCanvas->Owner().GetOrAdd<CanvasScaler>()->Reference = Vector2(400) / scale;
            Draw();
            mLabel->SetText(text);
            for (const std::string method : {"InterceptTextLength", "InterceptLength"})
            {
                TextStyle style = mLabel->StyleHere();
                // InterceptTextLength counts tags as text that takes up room, InterceptLength as
                // markup that doesn't, and the measuring has to do the same.
                style.HasMarkup = method == "InterceptLength";
                const auto width = [&](std::string aText)
                {
                    std::erase(aText, '\n'); // all in one row
                    return TextLayout::Measure(aText, style).x;
                };
                const std::string cut = Cut(method + "(label, 60, 3)");
                ASSERT_TRUE(text.starts_with(cut) && cut.size() < text.size()) << text;
                // The cut and one character more, counted in characters, as one of them may take
                // several bytes.
                const std::string next = text.substr(0, FindCharacter(text, CountCharacters(cut) + 1));
                // Three rows of 60 are measured as a single one of 180; the tenth allows for
                // rounding.
                EXPECT_LE(width(cut), 180.1f) << cut;
                EXPECT_GT(width(next), 180) << next;
                // With more room than needed the text comes back whole; a negative width or no
                // label gives an empty one.
                EXPECT_EQ(Cut(method + "(label, 1000, 9)"), text);
                EXPECT_EQ(Cut(method + "(label, -5, 3)"), "");
                EXPECT_EQ(Cut(method + "(nil, 60, 3)"), "");
            }
        }
}

TEST_F(Texts, AreCutIntoPagesThatShowAllOfThem)
{
    const ExpectedLine emoji("a box stands for it");
    for (const std::string text : TEXTS)
        for (const Vector2 size : {Vector2(90, 60), Vector2(50, 30), Vector2(120, 5)})
        {
            // The last size is lower than a row of text, and even there each page has to show all
            // it holds.
            mLabel->Rect().SetSize(size);
            Lua().Globals().Set("text", text);
            Run("pages = helper.FlipOver(label, text) assert(table.concat(pages) == text)");
            const auto pages = Lua().Globals().Get<std::vector<std::string>>("pages");
            ASSERT_GT(pages.size(), 1u) << text;
            // FlipOver leaves markup on, as the end of this test checks, so it is turned off after
            // each call. Tags then count as plain characters.
            mLabel->SetMarkup(false);
            const auto shown = [&](const std::string &aText)
            {
                mLabel->SetText(aText);
                // One quad for each character that found room, spaces and line breaks included, so
                // the number can be compared with the count of characters.
                return mLabel->Layout().Quads().size();
            };
            for (size_t i = 0; i < pages.size(); ++i)
            {
                EXPECT_EQ(shown(pages[i]), CountCharacters(pages[i])) << pages[i];
                if (i + 1 == pages.size()) continue;
                // Adding the next page must not show a single character more, or this page was
                // ended too early.
                EXPECT_EQ(shown(pages[i] + pages[i + 1]), CountCharacters(pages[i])) << "more would fit";
            }
        }
    Run(R"lua(
        assert(#helper.FlipOver(label, "short") == 1 and label.HasMarkup)
        assert(#helper.FlipOver(label, "") == 0 and #helper.FlipOver(nil, "text") == 0))lua");
}

TEST_F(Texts, LoseWhatOnlyMakesThemPretty)
{
    // A tag needs something after its "=", so in the second case the first ">" belongs to the
    // value and the tag ends at the next one. It can't span a line break, and as white space goes
    // after the tags, the third keeps its "<color=>". A tag without an end stays.
    const std::pair<const char *, const char *> cases[] = {
        {"<color=#ff0000>red</color> <b>and\n</b>\t<i>blue</i>\r", "redandblue"},
        {"<color=>x>y", "y"},
        {"<color=\n>a", "<color=>a"},
        {"<color=red <size=3>a", "a"},
        {"a < b <color=", "a<b<color="},
    };
    for (const auto &[text, plain] : cases) EXPECT_EQ(TextCuts::ReplaceRichText(text), plain) << text;
}
