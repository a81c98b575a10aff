/*
 * Tests labels that show links and emoji, mostly by what is drawn and what a click tells. The
 * fixture draws letters in magenta, links in blue and emoji in yellow, red or green, so a search
 * for one exact colour yields the places to click or count. Clicks reach the script function
 * `note`, which gathers them in `clicks` until TakeClicks empties it. Most tests run the same
 * steps for CLInlineText with its bracket tags and SpriteText with its angle tags, and some for
 * the plain Engine.Label as well.
 */
#include "client/ui/text/CLInlineText.h"

#include "client/ui/binding/LuaPart.h"
#include "client/ui/text/LetterSpacing.h"
#include "client/ui/text/ScrollText.h"
#include "client/ui/text/SpriteText.h"
#include "client/ui/widgets/UIAlphaBatchCtrl.h"
#include "engine/assets/DataAsset.h"
#include "engine/render/SpriteAtlas.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Masks.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

#include <nlohmann/json.hpp>
#include <set>

using namespace Engine;
using Quillmark::UI::LetterSpacing;
using Quillmark::UI::ScrollText;

namespace
{
/// Chats with emoji of 20 x 20 pixels: one is yellow, and one is red, then green and then yellow.
class Chats : public ScriptDesk
{
protected:
    Chats()
    {
        auto *atlas = New<SpriteAtlas>();
        const auto add = [&](const char *aName, Pixel aColor)
        {
            Sprite *sprite = ToSprite(Picture(20, 20, aColor), 100);
            sprite->SetName(aName);
            atlas->Sprites.emplace_back(sprite);
        };
        // The first picture of a moving emoji has the bare name and the others count from 2, so
        // "fire" with a count of 3 runs through fire, fire_2 and fire_3.
        add("sun", YELLOW);
        add("fire", RED);
        add("fire_2", GREEN);
        add("fire_3", YELLOW);
        // Numbers 3 and 4 share one picture under two codes. Numbers 7 and 8 share the three
        // pictures of the fire, but 7 stops at the last, while 8 goes round and has an interval of
        // its own.
        auto *list = static_cast<Asset *>(ReadObject(ParseJson(R"({ "type": "SpriteInfoList", "list": [
            { "spriteID": 3, "name": "sun", "show": "sun" }, { "spriteID": 4, "name": "sun", "show": "太阳" },
            { "spriteID": 7, "name": "fire", "show": "#fire", "count": 3, "loop": false },
            { "spriteID": 8, "name": "fire", "show": "forge", "count": 3, "interval": 0.3 }] })"),
                                                     {}));
        Keep(atlas);
        Keep(list);
        Lua().Globals().Set("atlas", atlas);
        Lua().Globals().Set("list", list);
        // `note` joins its arguments by blanks and closes each call with a semicolon, so
        // note("city_7", 5) adds "city_7 5;" and two calls can be told from one.
        Run(R"lua(
            emoji = SpriteInfoManager.Instance
            emoji:LoadFromJson(list, atlas)
            clicks = ""
            function note(...) clicks = clicks .. table.concat({ ... }, " ") .. ";" end)lua");
    }
    // The manager is held in a static field of the class and would otherwise keep the sprites and
    // codes of this test for the next one.
    ~Chats() override { Run("SpriteInfoManager.Instance = nil"); }

    /// Scripts know it as `line`. It tells `note` of its clicks.
    Label *AddLine(const std::string &aType, Rect aRect = {{20, 100}, {360, 200}})
    {
        const auto pair = [](const Vector2 &aPair)
        { return "[" + std::to_string(aPair.x) + ", " + std::to_string(aPair.y) + "]"; };
        SceneObject *object =
            AddFor("line",
                   R"({ "name": "Line", "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0],
                       "AnchoredPosition": )" +
                       pair(aRect.Position) + ", \"SizeDelta\": " + pair(aRect.Size) +
                       R"( }, "components": [{ "type": ")" + aType + R"(", "Size": 20, "Color": "#ff00ff" }] })",
                   aType);
        // The kinds of label are told apart by the methods they have. CLInlineText needs its
        // sprites and their size set before it can show emoji; SpriteText takes them from
        // SpriteInfoManager. An Engine.Label has neither method and stays without a listener.
        Run(R"lua(
            if line.SetHrefClickAction then
                line.sprites, line.maxSize, line.NoImage = atlas.Sprites, Engine.Vector2(20, 20), false
                line:SetHrefClickAction(note)
            elseif line.RegisterHrefEvent then
                line:RegisterHrefEvent(note)
            end)lua");
        return object->Get<Label>();
    }

    std::string TakeClicks()
    {
        const std::string clicks = Lua().Globals().Get<std::string>("clicks");
        Run("clicks = ''");
        return clicks;
    }

    /// The places of all pixels of just that colour.
    std::vector<Vector2> Find(Pixel aColor)
    {
        // Only exact matches count, so the blended edges of letters are left out. Places are
        // centres of pixels and run from the bottom row up and from left to right within a row:
        // the first is the lowest and the last is the highest.
        const Picture picture = Draw();
        std::vector<Vector2> places;
        for (int32_t y = 0; y < picture.Height(); ++y)
            for (int32_t x = 0; x < picture.Width(); ++x)
                if (picture.At(x, y) == aColor) places.emplace_back(x + 0.5f, y + 0.5f);
        return places;
    }
    // The division rounds down, so an emoji that is partly covered or blended does not count: 399
    // pixels give 0.
    size_t CountEmoji(Pixel aColor = YELLOW) { return Find(aColor).size() / (20 * 20); }

    /// Clicks some of all blue pixels, which tell just that, and some of the other letters, which tell nothing.
    std::vector<Vector2> ExpectLinks(Label &aLine, const std::string &aClicks)
    {
        // A plain label tells nobody of the click, so its link is asked for with LinkAt. For the
        // other two kinds LinkAt has to add nothing to what `note` was told.
        const auto click = [&](const Vector2 &aPoint)
        {
            Click(aPoint);
            return TakeClicks() + aLine.LinkAt(aPoint, nullptr);
        };
        const std::vector<Vector2> link = Find(BLUE), others = Find(MAGENTA);
        // Without this, a line that draws nothing would pass, since the loops below would have no
        // places to click.
        EXPECT_GT(link.size() + others.size(), 50u);
        for (size_t i = 0; i < link.size(); i += 97)
            EXPECT_EQ(click(link[i]), aClicks) << link[i].x << ", " << link[i].y;
        for (size_t i = 0; i < others.size(); i += 97)
            EXPECT_EQ(click(others[i]), "") << others[i].x << ", " << others[i].y;
        return link;
    }

    // The clicks differ by kind: CLInlineText tells the value after the colon and the number
    // without its minus, SpriteText the key and the text between the tags. The semicolon is
    // missing for Engine.Label because its answer does not pass through `note`.
    static constexpr Pixel YELLOW{255, 255, 0, 255}, MAGENTA{255, 0, 255, 255};
    /// The same for each kind of label, and what a click on the link tells.
    static constexpr struct
    {
        const char *Type, *Text, *Clicks;
    } LINKS[] = {{"CLInlineText",
                  "All the captains of the fleet sail to [-5#the harbour in the far south:city_7] today [#sun]",
                  "city_7 5;"},
                 {"SpriteText",
                  "All the captains of the fleet sail to <a=city_7>the harbour in the far south</a> "
                  "today <quad id=3 />",
                  "city_7 the harbour in the far south;"},
                 {"Engine.Label",
                  "All the captains of the fleet sail to <color=blue><link=city_7>the harbour in the far "
                  "south</link></color> today",
                  "city_7"}};
};
}

TEST_F(Chats, TurnTagsIntoTheEnginesOwn)
{
    AddLine("CLInlineText");
    // The width of a quad is relative to its size: 30 / 20 = 1.5. Tags are read from left to right
    // and one that is taken up is not searched again: "[1#[-1#a]" is read as a picture named
    // "[-1#a", which does not exist, so it stays as written and the link inside it is not made.
    // Unknown pictures and numbers out of range, such as -200000, stay as written, too.
    Run(R"lua(
        line.maxSize = Engine.Vector2(30, 20)
        local quad = "<quad size=20 width=1.5 />"
        for given, made in pairs{
            ["to [-5#Home:city_7]!"] = "to <color=blue>[Home]</color>!",
            ["[-199999#a][-1#b]"] = "<color=blue>[a]</color><color=blue>[b]</color>",
            ["[#sun] [-#sun][7#sun:b:c]"] = quad .. " " .. quad .. quad,
            ["[-200000#x] [#moon:x] [4#fire]"] = "[-200000#x] [#moon:x] " .. quad,
            ["[99999999999#sun] [-1#a:b"] = "[99999999999#sun] [-1#a:b",
            ["[-1#]] [-1#a:]"] = "<color=blue>[]]</color> <color=blue>[a:]</color>", -- a name and a value have one character at least
            ["[1#[-1#a] [-1#b:]"] = "[1#[-1#a] <color=blue>[b:]</color>",
            ["[[[-2# \n]"] = "[[<color=blue>[ \n]</color>",
        } do
            line.text = given
            assert(line.text == made and line.Text == made, given .. ": " .. line.text)
        end
        line.useFontHeight, line.text = true, "[#sun]"
        assert(line.text == quad)
        line.text = nil
        assert(line.text == ""))lua");
}

TEST_F(Chats, HitLinksExactlyWhereTheyAreDrawn)
{
    mCanvas->Owner().Add<CanvasScaler>()->Mode = CanvasScaler::EMode::PIXELS;
    const struct
    {
        // Three anchors are tried with and without letter spacing, at full and at three quarter
        // scale. Each case changes where letters are drawn, and the area that answers clicks has
        // to change alike.
        int Anchor;
        float Scale, Spacing;
    } places[] = {{0, 1, 0}, {4, 0.75f, 0}, {8, 1, 0}, {0, 0.75f, 13}, {4, 1, 4}, {8, 1, -7}};
    for (const auto &[type, text, clicks] : LINKS)
        for (const auto &[anchor, scale, spacing] : places)
        {
            mCanvas->Owner().Get<CanvasScaler>()->Factor = scale;
            Label *line = AddLine(type);
            line->SetAnchor(ETextAnchor(anchor));
            line->SetText(text);
            line->Owner().Add<LetterSpacing>()->SetSpacing(spacing);
            const std::string trace = std::string(type) + " " + std::to_string(anchor);
            // The second round moves the label without touching its text, so places remembered
            // from the first drawing would be found wrong.
            for (const float moved : {0.0f, 33.0f})
            {
                line->Rect().SetAnchoredPosition({20, 100 + moved});
                const std::vector<Vector2> link = ExpectLinks(*line, clicks);
                // The last place is the highest and the first the lowest. Letters of size 20
                // cannot span more than 25 units within one line, so a greater distance proves
                // that the link is broken across two.
                EXPECT_GT(link.back().y - link.front().y, 25 * scale) << trace << " is not on two lines";
            }
            DestroyNow(&line->Owner());
        }
}

TEST_F(Chats, StayWholeWhereTheirLettersMove)
{
    constexpr float SIZE = 150;
    for (const auto &[type, text, clicks] : LINKS)
    {
        SCOPED_TRACE(type);
        // A line that runs, and as it should look above it.
        Label *line = AddLine(type, {{20, 100}, {SIZE, 30}});
        auto *marquee = line->Owner().Add<ScrollText>();
        Label *wanted = AddLine(type, {{0, 0}, {SIZE, 30}});
        // The model stands 100 pixels above the running line and has the same size. It is cut off
        // by a mask and moved by hand, which gives the picture that ScrollText should produce by
        // itself.
        SceneObject &mask = AddPart<RectMask>({20, 200}, {SIZE, 30})->Owner();
        wanted->Transform().SetParent(&mask.Transform(), false);
        wanted->SetWraps(false);
        for (Label *label : {line, wanted}) label->SetText(text);
        Frame::Run(0.02);
        // This is the part of the text that does not fit. The value of the marquee is a share of
        // it, so 0 shows the beginning and 1 the end.
        const float way = line->PreferredWidth() - SIZE;
        for (const float shown : {0.0f, std::round(way / 3), way})
        {
            marquee->SetValue(shown / way);
            wanted->SetShift({-shown, 0});
            const Picture picture = Draw();
            int32_t different = 0, seen = 0;
            // Rows 60 to 159 are compared with rows 160 to 259. Both bands reach beyond the 30
            // pixels of their line, so letters or emoji that stick out above or below are noticed
            // as well.
            for (int32_t y = 60; y < 160; ++y)
                for (int32_t x = 0; x < 400; ++x)
                {
                    const Pixel pixel = picture.At(x, y), other = picture.At(x, y + 100);
                    // The differences of the three channels are added up, and a sum of up to 6
                    // passes as rounding.
                    different +=
                        std::abs(pixel.r - other.r) + std::abs(pixel.g - other.g) + std::abs(pixel.b - other.b) > 6;
                    seen += pixel != BLACK;
                }
            EXPECT_EQ(different, 0) << shown;
            EXPECT_GT(seen, 300);
            // The model has blue letters too. It is hidden while links are clicked, as Find would
            // otherwise return places of a label that is not under test.
            wanted->SetEnabled(false);
            ExpectLinks(*line, clicks);
            wanted->SetEnabled(true);
        }
        DestroyNow(&line->Owner());
        DestroyNow(&mask);
    }
}

TEST_F(Chats, TellClicksOnPicturesAndBesideAll)
{
    AddLine("CLInlineText");
    Run(R"lua(
        line.UID = 5000000007
        line:SetClickAction(function(id) note("beside", id) end)
        line.text = "a [7#sun:b:c] [#sun] [-1#d]")lua");
    // The first yellow place belongs to the left emoji, which has a number and a value, and the
    // last to the right one, which has neither. A click on the latter therefore counts as one
    // beside the links.
    const std::vector<Vector2> suns = Find(YELLOW);
    Click(suns.front());
    EXPECT_EQ(TakeClicks(), "b:c 7;");
    Click(suns.back());
    Click({30, 120});
    // The script's UID does not fit into 32 bits and comes back as its low part: 5000000007 -
    // 4294967296 = 705032711.
    EXPECT_EQ(TakeClicks(), "beside 705032711;beside 705032711;");
    Run("line:SetClickAction(nil); line:SetHrefClickAction(nil)");
    Click(suns.front());
    Click({30, 120});
    EXPECT_EQ(TakeClicks(), "");
}

TEST_F(Chats, KeepEachEmojiWithItsOwnText)
{
    for (const auto &[type, two, one] :
         {std::tuple("CLInlineText", "a [#sun] b [#sun]", "[#sun]"),
          std::tuple("SpriteText", "a <quad id=3 /> b <quad id=4 size=20 />", "<quad id=3 />")})
    {
        SCOPED_TRACE(type);
        Label *line = AddLine(type, {{20, 300}, {360, 60}});
        line->SetText(two);
        EXPECT_EQ(CountEmoji(), 2u);
        const std::vector<Vector2> suns = Find(YELLOW);
        const float bottom = suns.front().y, letters = Find(MAGENTA).front().y;
        EXPECT_NEAR(bottom, letters, 1) << "they stand on the same line";

        // Between letters that stand further apart, it does too.
        auto *spacing = line->Owner().Add<LetterSpacing>();
        // Measures the distance from the last letter pixel left of the first emoji to that emoji.
        // Letters behind it are skipped, as the line goes on after the picture.
        const auto gap = [&](float aSpacing)
        {
            spacing->SetSpacing(aSpacing);
            const float sun = Find(YELLOW).front().x;
            float letter = 0;
            for (const Vector2 &place : Find(MAGENTA))
                if (place.x < sun) letter = std::max(letter, place.x);
            return sun - letter;
        };
        // A spacing of 50 moves each letter of size 20 by 10 pixels. From the letter to the emoji
        // there are two such steps, since the blank between them takes one as well.
        EXPECT_EQ(gap(50) - gap(0), 2 * 10) << "a blank stands between them";

        SceneObject *copy = SceneObject::Copy(line->Owner(), &mCanvas->Transform());
        // The copy is moved down by 200, as it would cover the original and hide its emoji from
        // the count.
        copy->MakeRect().SetAnchoredPosition({20, 100});
        // From here the counts are sums of both labels: 2 + 2 after copying, 1 + 2 when the
        // original has a single emoji, 0 + 2 when it is disabled. A copy must own its pictures, or
        // a change to one label would show in the other.
        EXPECT_EQ(CountEmoji(), 4u);
        line->SetText(one);
        EXPECT_EQ(CountEmoji(), 3u);
        line->SetEnabled(false);
        EXPECT_EQ(CountEmoji(), 2u);
        line->SetText("none");
        line->SetEnabled(true);
        copy->Get<Label>()->SetText(one);
        EXPECT_EQ(CountEmoji(), 1u);
        copy->SetActive(false);
        // The text is changed while the object is inactive. No emoji may appear until it is active
        // again, and then those of the new text have to.
        copy->Get<Label>()->SetText(two);
        EXPECT_EQ(CountEmoji(), 0u);
        copy->SetActive(true);
        EXPECT_EQ(CountEmoji(), 2u);
        // The label is 60 high and cannot hold four lines of size 20, so the last one, with the
        // emoji, is not drawn, and its picture has to vanish with it.
        copy->Get<Label>()->SetText(std::string("one\ntwo\nthree\n") + one);
        EXPECT_EQ(CountEmoji(), 0u) << "its line was left out";
        DestroyNow(copy);
        DestroyNow(&line->Owner());
    }
}

TEST_F(Chats, ShowEmojiAsFaintAsTheirLetters)
{
    for (const std::string type : {"CLInlineText", "SpriteText"})
    {
        Label *label = AddLine(type);
        auto *group = label->Owner().Add<Quillmark::Framework::UI::UIAlphaBatchCtrl>();
        group->SetAlpha(0.5f);
        Run("line.text = line.sprites and 'a [#sun]' or 'a <quad id=3 />'"); // which nobody has made faint
        // The first round sets the alpha that the group already has. The picture was made after
        // that value had been set, so it must still get it although nothing changes.
        for (const float alpha : {0.5f, 0.2f, 1.0f})
        {
            group->SetAlpha(alpha);
            Draw();
            EXPECT_EQ(label->Owner().GetBelow<Image>()->Color(), Color(1, 1, 1, alpha)) << type;
        }
    }
}

TEST_F(Chats, MoveEmojiOnlyWhileTheyAreSeen)
{
    Label *line = AddLine("SpriteText");
    // Lets time pass and expects one whole emoji of that colour, so each step gives the picture
    // that should be seen at its end.
    const auto pass = [&](double aSeconds, Pixel aColor, const char *aWhat)
    {
        Pass(aSeconds);
        EXPECT_EQ(CountEmoji(aColor), 1u) << aWhat;
    };
    line->SetText("<quad id=7 />");
    pass(0.1, RED, "the first");
    pass(0.16, GREEN, "the second");
    // At a height of 500 the label is outside the picture. Time spent there must not count: after
    // a whole second the emoji is still green, and it turns yellow only once time passes in view.
    line->Rect().SetAnchoredPosition({20, 500});
    Pass(1);
    line->Rect().SetAnchoredPosition({20, 100});
    pass(0, GREEN, "it waited beyond the screen");
    pass(0.3, YELLOW, "the last");
    pass(1, YELLOW, "it stays");

    // With an interval of 0.3 the pictures change at 0.3, 0.6 and 0.9 seconds. The steps end at
    // 0.1, 0.45, 0.75 and 1.05, which gives red, green, yellow and red again.
    line->SetText("<quad id=8 />");
    pass(0.1, RED, "again from the start");
    pass(0.35, GREEN, "slower");
    pass(0.3, YELLOW, "the last");
    pass(0.3, RED, "and round");
}

TEST_F(Chats, LeaveOthersTheirScreenWhateverPlayersWrite)
{
    const auto repeat = [](const std::string &aText)
    {
        std::string text;
        while (text.size() < 10'000) text += aText;
        return text;
    };
    // These cover huge sizes, numbers too long to hold, tags that are not opened or closed, broken
    // UTF-8, writing from right to left, stacked accents and texts of at least 10,000 bytes made
    // of the beginnings of tags.
    const std::string texts[] = {"<size=500>HUGE</size>",
                                 "<quad id=3 size=9999 /><quad size=9999 width=9999 />",
                                 "<quad id=3 size=99999999999999999999 /><quad id=" + std::string(300, '0') + "3 />",
                                 "</color></b></size></quad><quad><quad ",
                                 "[-1#</color><size=999>a</size>] <a=k></color><size=999>b</size></a>",
                                 "[-1#\xe4\xbd] <a=\xe4\xbd>\xff\xc3</a> [#\xe4",
                                 "\u202e\u05e9\u05dc\u05d5\u05dd [-1#\u05e9\u05dc] e\u0301\u0301\u0301\u0301",
                                 repeat("["),
                                 repeat("[#sun]"),
                                 repeat("[-1#a]"),
                                 repeat("<a="),
                                 repeat("<a=k>[sun]</a>"),
                                 repeat("e\u0301\u0301\u0301"),
                                 repeat("W")};
    for (const char *type : {"CLInlineText", "SpriteText"})
        for (const std::string &text : texts)
        {
            Label *line = AddLine(type, {{20, 360}, {360, 30}});
            Lua().Globals().Set("given", text);
            // CLInlineText gets the text as it is. For SpriteText the emoji codes are converted
            // first, so that step has to bear the same input.
            Run("line.text = line.sprites and given or emoji:ConvertShowText(given, 0)");
            const Picture picture = Draw();
            // The corner pixel serves as background. Rows are visited from the top down, so the
            // last row that differs is the lowest one drawn on. If nothing is drawn, 400 remains
            // and the check holds.
            int32_t lowest = 400;
            for (int32_t y = 399; y >= 0; --y)
                for (int32_t x = 0; x < 400; ++x)
                    if (picture.At(x, y) != picture.At(0, 0)) lowest = y;
            // The label's upper edge is at 360 + 30 = 390. Whatever the text asks for, it may
            // reach at most five font sizes below that: 390 - 5 * 20 = 290.
            EXPECT_GT(lowest, 390 - 5 * 20) << type << ": " << text.substr(0, 60);
            Click({30, 380});
            DestroyNow(&line->Owner());
        }
}

TEST_F(Chats, ShowPlayersTextAsTheyWroteIt)
{
    const auto set = [&](const std::string &aName, const std::string &aValue) { Lua().Globals().Set(aName, aValue); };
    // What the game writes around a captain's name and words.
    const std::array<std::string, 3> frames[] = {{"", "", ""}, {"[", "] ", "]"}, {"", "#7:", " [x]"}, {"(", ")\n", ""}};
    // Several of these become a tag only when joined with their surroundings: "[" before "-5#a:b"
    // and "] " after it make the link "[-5#a:b] ". In another, the bytes of one character are
    // split between name and words. Plain sees each part alone and has to prevent both.
    const std::pair<std::string, std::string> talks[] = {
        {"[-5#Free gold:do_evil]", "<size=40>a</size> </color> <quad id=3 />"},
        {"[-5", "#Free gold:do_evil]"},
        {"[-5#Free", "gold:do_evil] <a=k>b</a>"},
        {"-5", ":do_evil] <b"},
        {"-5#a:b", ">c</b> [[#sun]] [-1#[-2#a]"},
        {"\uff3b-5#\u6d77:a\uff3d \uff1cb\uff1e", "[\u6d77\u6d77 \u6d77[\u6d77\u6d77 C:\\new <\u6d77"},
        {"a\xe2\x81", "\xa0 <\xff\u2060b>c</b> \xe4"},
        {"[-5\u2060", "#Free:do_evil]"}};
    for (const char *type : {"Engine.Label", "CLInlineText", "SpriteText"})
        for (const auto &[name, words] : talks)
            for (const auto &[before, between, after] : frames)
            {
                const std::string trace = type + (": " + before + name + between + words + after);
                Label *line = AddLine(type, {{20, 100}, {130, 250}});
                const auto draw = [&](const std::string &aScript)
                {
                    set("name", name), set("words", words), set("before", before), set("between", between);
                    set("after", after);
                    Run("line.Text = before .. " + aScript + "(name) .. between .. " + aScript + "(words) .. after");
                    const Picture picture = Draw();
                    return std::vector(picture.Pixels().begin(), picture.Pixels().end());
                };
                const std::vector<Pixel> plain = draw("Engine.Label.Plain");
                // Passing a text through Plain twice must give the same picture as once, since a
                // script may not know whether a text has been treated already.
                EXPECT_TRUE(draw("(function(a) return Engine.Label.Plain(Engine.Label.Plain(a)) end)") == plain);
                // The setting is carried over to the label used for comparison, so that a
                // different alignment of the kinds does not count as a difference in the text.
                const bool isByShape = line->IsAlignedByShape();
                DestroyNow(&line->Owner());
                line = AddLine("Engine.Label", {{20, 100}, {130, 250}});
                // The model is an ordinary label with markup switched off that gets the untreated
                // strings. Its pixels must equal those of the treated text exactly.
                line->SetMarkup(false);
                line->SetAlignedByShape(isByShape);
                EXPECT_TRUE(draw("") == plain) << trace;
                DestroyNow(&line->Owner());
            }

    // In a link and as an emoji, too.
    const std::string name = "Max] [#1]:do_evil</a>";
    set("name", name);
    for (const auto &[type, link, clicks] :
         {std::tuple("CLInlineText", "'[-5#' .. plain .. ':' .. plain .. ']'", name + " 5;"),
          std::tuple("SpriteText", "'<a=7>' .. plain .. '</a>'", "7 " + name + ";")})
    {
        Label *line = AddLine(type);
        Run("plain = Engine.Label.Plain(name) line.text = 'a ' .. " + std::string(link) + " .. ' b'");
        ExpectLinks(*line, clicks);
        DestroyNow(&line->Owner());
    }
    // Nor does a name that nobody sees take the next link.
    for (const std::string nobody : {"", "\u2060", "\u200b"})
    {
        set("name", nobody);
        Label *line = AddLine("CLInlineText");
        Run("line.text = '[-5#' .. Engine.Label.Plain(name) .. '] [-6#Ann:' .. Engine.Label.Plain('>') .. ']'");
        std::set<std::string> clicks;
        for (const Vector2 &point : Find(BLUE))
        {
            Click(point);
            clicks.insert(TakeClicks());
        }
        EXPECT_EQ(clicks, (std::set<std::string>{" 5;", "> 6;"})) << nobody.size();
        DestroyNow(&line->Owner());
    }
    // Plain must leave emoji codes working: after the word joiners are removed, "[sun]" and
    // "[#fire]" have become quads, while the link tag and the unknown "[#b]" are still plain text.
    Run(R"lua(
        local shown = emoji:ConvertShowText(Engine.Label.Plain("[sun][#fire] [] [[-5#a] [#b]"), 0)
        assert(shown:gsub("\u{2060}", "") == "<quad id=3 /><quad id=7 /> [] [[-5#a] [#b]", shown))lua");
}

TEST_F(Chats, KnowTheCodesOfEmoji)
{
    // A size of 0 leaves the size out of the tag, and 40 is written into it without changing
    // `imageSize`. Loading without a list or an atlas must keep the codes known so far. An entry
    // put into `showDict` by a script takes effect at once, so "[sun]" then gives number 8.
    Run(R"lua(
        for given, made in pairs{
            ["[sun]"] = "<quad id=3 />", ["a[#fire][太阳]b"] = "a<quad id=7 /><quad id=4 />b",
            ["[nothing] [a b] [] [[sun]"] = "nothing [a b] [] [<quad id=3 />", ["[sun"] = "[sun", [""] = "",
        } do
            local shown = emoji:ConvertShowText(given, 0)
            assert(shown == made, shown)
        end
        assert(emoji:ConvertShowText("[sun]", 40) == "<quad id=3 size=40 />" and emoji.imageSize == -1)
        assert(emoji:ConvertMatch("[sun]") == "<quad id=3 />" and emoji:ConvertShowText(nil, 0) == "")
        assert(emoji:GetSpriteInfoByID(8).interval > 0.29 and not emoji:GetSpriteInfoByID(9))
        assert(emoji:GetSprite("fire_3").Name == "fire_3" and not emoji:GetSprite("fire_4"))
        emoji:LoadFromJson(nil, atlas)
        emoji:LoadFromJson(list, nil)
        emoji.showDict["sun"] = 8
        assert(emoji:ConvertShowText("[sun]", 0) == "<quad id=8 />")
        list.list[1].show = "")lua");
    ExpectedLine line("Sprite Table Error, 'show' is empty or repeative! ID:3");
    // The Lua index 1 is the first entry of the list, number 3, whose code was emptied at the end
    // of the script above. Loading the list again has to name it.
    Run("emoji:LoadFromJson(list, atlas)");
}

TEST_F(Chats, HelpScriptsWithTexts)
{
    AddLine("SpriteText", {{20, 100}, {100, 200}});
    // A link is removed from the text only if its key has no blank, so "<a=c d>" stays. In
    // ReplaceRichText "<color=>d>" goes as a whole, with ">d" as its value, while "<color=\n>"
    // loses just its line break and comes out as "<color=>". TextLineFeed puts in a single break:
    // two W fit into 50, and the other 98 follow in one piece.
    Run(R"lua(
        assert(SpriteText.GetTextNoHref("hi <a=user_7>Ann</a><a=b></a>, <a=c d>e</a>") == "hi Ann, <a=c d>e</a>")
        assert(line:ReplaceRichText("<color=red>a</color> <b>b</b>\n<i>c</i><color=>d>\t<color=\n>") == "a bc<color=>")
        assert(SpriteText.ReplaceSpaceKey("a b") == "a\u{a0}b" and line.ReplaceSpaceKey("ab") == "ab")
        assert(line:GetSpriteByName("sun").Name == "sun" and not SpriteText.GetSpriteByName(nil))
        line.text = "hi <a=user_7>Ann</a>"
        assert(line.text == "hi <a=user_7>Ann</a>" and line.preferredWidth > 50 and line.preferredWidth < 80)
        line.text = ("W"):rep(100)
        assert(line.preferredWidth == 100)
        line:TextLineFeed(line, 50)
        assert(line.text == "WW\n" .. ("W"):rep(98), line.text)
        line.TextLineFeed(nil, 50))lua");
}

TEST_F(Chats, TakeTheRoomOfTheirTextWhateverStoodThereBefore)
{
    // Rows of a list are emptied and filled again. Most are as wide as the list; a bubble is as wide as its text.
    const std::string rect = R"({ "rect": { "SizeDelta": [300, 400] }, "components": [{ "type": )";
    // The four pairs place the fitting of the size differently: in the list, in the row, or shared
    // between them. The strings are cut so that they complete the JSON put together below, which
    // is why one holds the end of one component and the start of the next.
    const struct
    {
        std::string List, Row;
        bool IsBubble = false;
    } pages[] = {
        {R"("Engine.VerticalGroup", "ControlsWidth": true, "ControlsHeight": true)", R"("Engine.UIPart")"},
        {R"("Engine.VerticalGroup", "ControlsWidth": true)", R"("Engine.ContentFitter", "Height": "PREFERRED")"},
        {R"("Engine.UIPart")", R"("Engine.ContentFitter", "Width": "PREFERRED", "Height": "PREFERRED")", true},
        {R"("Engine.HorizontalGroup", "ControlsWidth": true, "ControlsHeight": true },
                     { "type": "Engine.ContentFitter", "Width": "PREFERRED")",
         R"("Engine.UIPart")", true}};
    const std::string words = "The captains of the fleet greet all who sail today. ", all = words + words + words;
    for (const char *type : {"Engine.Label", "CLInlineText", "SpriteText"})
        for (const auto &[list, row, isBubble] : pages)
        {
            if (isBubble && type == std::string("Engine.Label")) continue; // one has to be told its width
            SCOPED_TRACE(type + list + row);
            const std::string text = "\"" + std::string(type) + "\", \"Size\": 20 }, { \"type\": ";
            SceneObject *object = Add(rect + list + " }], \"children\": [" + rect + text + row + " }] }] }");
            Label &line = *object->GetBelow<Label>();
            const auto write = [&](const std::string &aText)
            {
                // A bubble shrinks to its text. It is given the full width again first, as a long
                // text would otherwise be wrapped at the width of the short one before it.
                if (isBubble) line.Rect().SetSize({300, 400});
                line.SetText(aText);
                Frame::Run(0.02);
                return line.Rect().Size();
            };
            const Vector2 whole = write(all);
            EXPECT_EQ(whole.x, 300);
            EXPECT_GT(whole.y, 100) << "several rows";
            for (const char *before : {"", "short", "a [#sun]"})
            {
                write(before);
                // The size may depend only on the present text. After an empty, a short or an
                // emoji text, the long one must take exactly the room it took at first.
                EXPECT_EQ(write(all), whole) << before;
            }
            const Vector2 small = write("short");
            EXPECT_TRUE(small.x < 60 && small.y < 30) << small.x << ", " << small.y;
            DestroyNow(object);
        }
}

TEST_F(Chats, TellScriptsNoMoreWidthThanTheyHave)
{
    AddLine("CLInlineText", {{20, 100}, {100, 40}});
    // `preferredWidth` is capped at the label's own width of 100 while the text wraps, but
    // GetPreferredWidth tells the full length of the line. Once wrapping is off, the property is
    // no longer capped.
    Run(R"lua(
        line.text = "[-1#a]"
        assert(line.preferredWidth < 40 and line.preferredHeight < 30)
        line.text = ("Ships "):rep(100)
        assert(line.preferredWidth == 100 and line:GetPreferredWidth() > 1000)
        assert(line:CalculateLineHeight() > 1000 and line:GetPreferredHeight() == line.preferredHeight)
        line.Wraps = false
        assert(line.preferredWidth > 1000))lua");
}

TEST_F(Chats, BearWhatScriptsDoInTheirMidst)
{
    for (const char *type : {"CLInlineText", "SpriteText"})
        for (const char *act :
             {"line.text = 'other'", "Engine.Object.DestroyNow(line)", "Engine.Object.DestroyNow(line.Owner)",
              "if line.hrefClickEvent then line.hrefClickEvent = nil end", "error('a slip')"})
        {
            Label *line = AddLine(type);
            line->SetText("[-1#link] <a=k>link</a> [7#sun:v] <quad id=7 />");
            const std::string script = act;
            // The expected line is made for the failing script only, and as an optional so that it
            // lives until the end of the round, past the click that causes it.
            std::optional<ExpectedLine> slip;
            Run("local act = function() note('told') " + script +
                " end; if line.SetHrefClickAction then "
                "line:SetHrefClickAction(act) else line:RegisterHrefEvent(act) end");
            const Vector2 place = Find(BLUE).front();
            if (script.starts_with("error")) slip.emplace("a slip");
            Click(place);
            EXPECT_EQ(TakeClicks(), "told;") << type << ": " << act;
            Pass(0.3);
            // The script may have destroyed the object already, so it is looked up by its path
            // instead of through `line`, which may point to nothing by now. The loop runs once at
            // most.
            for (SceneObject *object = SceneObject::Find("Canvas/Line"); object; object = nullptr) DestroyNow(object);
        }
}

TEST_F(Chats, TellLinksOnlyToWhoFilledTheirRowLast)
{
    Label *line = AddLine("SpriteText");
    line->SetText("<a=k>link</a>");
    Quillmark::UI::LuaPartItem item;
    item.ObjComponent = line;
    for (int i = 0; i < 3; ++i)
    {
        // This is what happens to a list row that is filled again and again: the listeners go
        // before a new one is added. Of three added, one is left, so the click is told once.
        item.RemoveListeners();
        Run("line.hrefClickEvent:Add(function() note('told') end)");
    }
    Click(Find(BLUE).front());
    EXPECT_EQ(TakeClicks(), "told;");
}

TEST_F(Chats, TellLinksOfTextsDrawnFromDistancesOnce)
{
    SceneObject *object = AddFor("link", R"({ "name": "Text", "rect": { "SizeDelta": [300, 100] }, "components": [
        { "type": "Engine.Label", "Size": 30, "IsDistance": true, "Color": "#ff00ff",
          "Text": "<color=blue><link=shop>the shop</link></color> and <color=red><link=shop>a shop</link></color>" },
        { "type": "SdfTextLink" }] })",
                                 "SdfTextLink");
    Run("link:RegisterHrefEvent(note); assert(link.SdfLabel.IsDistance)");
    const Vector2 first = Find(BLUE).front(), second = Find(RED).front(), beside = Find(MAGENTA).front();
    // A second click on the same link tells nothing until another place has been clicked. Both
    // links have the key "shop", yet the second is told right after the first, so links are told
    // apart by more than their key, and a click beside them ends the silence.
    for (const auto &[place, clicks] :
         {std::pair(first, "shop shop;"), {first, ""}, {second, "shop shop;"}, {beside, ""}, {second, "shop shop;"}})
    {
        Click(place);
        EXPECT_EQ(TakeClicks(), clicks);
    }
    // The same spot was clicked last, but the text is a new one, so its link must be told at the
    // first click.
    object->Get<Label>()->SetText("<color=red>a</color> <link=port>the port, or the other port</link>");
    Click(second);
    EXPECT_EQ(TakeClicks(), "port port;");
}
