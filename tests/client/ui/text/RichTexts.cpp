/*
 * Checks how QMRichText turns markup into pieces on the screen: parsing, breaking rows, sizes,
 * drawing, presses, reuse of its views and odd input. A layout test makes a text with AddRich,
 * fills it through SetText and reads the pieces back from the children of its Transform. Parsing
 * alone goes through Read, which needs no text on a canvas. The expected numbers rest on the font
 * size that AddRich sets and on the break letters in AppConfig, which is shared and so taken back
 * after each test.
 */
#include "client/ui/text/QMRichText.h"

#include "client/config/AppConfig.h"
#include "client/ui/binding/LuaPart.h"
#include "client/ui/widgets/UIAlphaBatchCtrl.h"
#include "engine/coding/Hex.h"
#include "engine/core/Time.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/LineGroup.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

#include <sstream>

using namespace Engine;
using namespace Quillmark::Framework::UI;
using Quillmark::Framework::Config::AppConfig;
using Quillmark::Framework::Config::UIConfig;

namespace
{
/// Letters of 20 units: an "o" takes 11 of them, a blank 6, and a Chinese character 20.
class RichTexts : public ScriptDesk
{
protected:
    RichTexts()
    {
        AppConfig::Instance().UIConf = std::make_shared<UIConfig>();
        // Rows may break at a blank and at a hyphen, so "oo-oo-oooo" falls into oo, -, oo, - and
        // oooo.
        AppConfig::Instance().UIConf->QMRichTextSplitChar = " -";
    }
    ~RichTexts() override { AppConfig::Instance().UIConf = nullptr; }

    /// Its upper left corner is that of the surface.
    QMRichText *AddRich(int32_t aWidth, int32_t aWidthMode = 0, int32_t aHeightMode = 1)
    {
        auto *text = AddPart<QMRichText>({0, 400}, {100, 100});
        text->Rect().SetPivot({0, 1});
        text->mFontSize = 20;
        text->mWidth = aWidth;
        text->SetWidthModeIndex(aWidthMode);
        text->SetHeightModeIndex(aHeightMode);
        return text;
    }

    /// Its pieces and "#" for pictures, with "|" between neighbours and "/" between rows.
    static std::string RowsOf(const QMRichText &aText)
    {
        // Begins a new row where the middle of a child lies at another height than that of the
        // child before. Nothing is sorted, so the result shows the order of the children as well
        // as their places.
        std::string rows;
        float end = 0, middle = 0;
        for (const Transform *child : aText.Transform().Children())
        {
            const auto *text = child->Owner().Get<ViewElementText>();
            const std::string shown = text ? text->Text() : "#";
            const RectTransform &rect = child->Owner().MakeRect();
            const Rect place{Vector2(child->LocalPosition()) + rect.Rect().Position, rect.Size()};
            // Rows of 20 units have middles about 21 apart, so one unit of tolerance tells them
            // apart. Blanks and empty pieces may overlap, since nothing of them is seen.
            const bool isSameRow = std::abs(place.Center().y - middle) < 1, isSeen = !shown.empty() && shown != " ";
            EXPECT_FALSE(isSameRow && isSeen && place.Position.x < end - 0.01f) << "it covers its neighbour";
            if (!rows.empty()) rows += isSameRow ? "|" : "/";
            rows += shown;
            end = place.Max().x;
            middle = place.Center().y;
        }
        return rows;
    }
    static std::string Text(const std::string &aContent) { return "<text>" + aContent + "</text>"; }
};

std::string Times(const std::string &aText, int aCount)
{
    std::string all;
    for (int i = 0; i < aCount; ++i) all += aText;
    return all;
}

/// The elements with what isn't as usual about them.
std::string Read(const std::string &aMarkup)
{
    // Only what differs from a plain black text is written, so an expected string names just what
    // the markup has set; size 0 stands for none given.
    LabelElements elements;
    Parser().Parse(aMarkup, elements);
    std::ostringstream all;
    const auto tell = [&](const Color &aColor)
    {
        const Pixel pixel = ToPixel(aColor);
        // The length is given because a zero byte must not end the text: red is ff 00 00 ff and
        // needs all eight digits.
        all << " #" << ToHex({reinterpret_cast<const char *>(&pixel), 4});
    };
    for (const auto &element : elements)
    {
        if (const auto *text = dynamic_cast<const LabelElementText *>(element.get()))
        {
            all << '[' << text->Content;
            if (text->Size) all << " size " << text->Size;
            if (text->FontStyle != EFontStyle::NORMAL) all << " style " << int(text->FontStyle);
            if (text->Color != Color{0, 0, 0, 1}) tell(text->Color);
            if (text->Type != "normal") all << ' ' << text->Type;
            if (text->IsSetOutline) all << " outline", tell(text->OutlineColor);
        }
        else if (const auto *image = dynamic_cast<const LabelElementImage *>(element.get()))
            all << '[' << image->Path << ' ' << image->SizeX << 'x' << image->SizeY << " * " << image->ScaleX << 'x'
                << image->ScaleY;
        if (!element->Params.empty()) all << " params " << element->Params;
        all << ']';
    }
    return all.str();
}
}

TEST_F(RichTexts, ReadTheirMarkup)
{
    // What Plain returns must not act as markup: alone it yields no element, within a text it
    // comes back letter by letter, and in params its blanks and quotes don't end the value.
    const std::string plain = Engine::Markup::Plain("<text>a</text> C:\\new <image path=b /> <");
    // Attributes count in the order they stand: scale=2 scaleY=3 ends at 2x3, but scaleY=3 scale=2
    // at 2x2, as the later scale sets both. Of nested texts the inner one is listed first, and the
    // outer one keeps the inner markup as its letters.
    const std::pair<std::string, std::string> cases[] = {
        {"abc", ""},
        {"<text>abc</text>xyz<text></text>", "[abc]"},
        {"<text>a\nb\\n</text>", "[a][b][]"},
        {"<text size=20 style=bi color=#ff0000>a</text><text style=x size=1.5>b</text>",
         "[a size 20 style 3 #ff0000ff][b]"},
        {"<text outlineDisX=3>a</text><text type=underline params=a=\"b\" outlineColor=#fff>b</text>",
         "[a outline #000000ff][b underline outline #ffffffff params a=\"b\"]"},
        {"<text size=9>a<text>b</text>c</text>", "[b][a<text>b</text>c size 9]"},
        {"</text><text>a <b>1 < 2</b> I <3 you</text><text>never closed", "[a <b>1 < 2</b> I <3 you]"},
        {"<image path=a.png size=0.5 params=buy /><image path=b/>", "[a.png 0.5x0.5 * 1x1 params buy]"},
        {"<image scale=2 scaleY=3 sizeX=inf /><image scaleY=3 scale=2 sizeY=2m />", "[ 0x1 * 2x3][ 1x0 * 2x2]"},
        {plain, ""},
        {Text(plain) + Text("b"), "[" + plain + "][b]"},
        {"<text params=" + Engine::Markup::Plain("a:b>\"") + ">c</text>", "[c params a:b>\"]"},
        {"<text params=" + Engine::Markup::Plain("a=b params=evil size=9") + ">c</text>", "[c params a=b]"},
    };
    for (const auto &[markup, elements] : cases) EXPECT_EQ(Read(markup), elements) << markup;

    // Each mistake costs only itself: size=3 after the unknown key still counts, and the picture
    // stays 1x1. The lines are announced before Read, which brings them about.
    const ExpectedLine text("LabelElementText: SetValue[Key:colour Value:red] Error");
    const ExpectedLine image("LabelElementImage: SetValue[Key:color Value:reddish] Error");
    EXPECT_EQ(Read("<text colour=red size=3>a</text><image color=reddish />"), "[a size 3][ 1x1 * 1x1]");
}

TEST_F(RichTexts, FillTheirRows)
{
    struct Case
    {
        std::string Markup, Rows;
        int32_t Width = 110;
        ETextAnchor Alignment = ETextAnchor::UPPER_LEFT;
    };
    const std::string five = Text("ooooo");
    // Ten letters of 11 units fill 110, so 25 make rows of 10, 10 and 5. In 102 units nine letters
    // leave 3, too few for a blank of 6, which becomes an empty piece. Bold letters are wider:
    // after one plain letter only eight of them fit, and the tags are closed and opened again at
    // the break. A row narrower than one character still takes one.
    const Case cases[] = {
        {Text(Times("o", 25)), "oooooooooo/oooooooooo/ooooo"},
        {Text("oooo") + Text(Times("o", 8)), "oooo|oooooo/oo"},
        {Text("oooo oooo oooo o"), "oooo| |oooo| /oooo| |o"},
        {Text("ooooooooo oo"), "ooooooooo|/oo", 102},
        {Text("海海海海海海"), "海海海海海/海"},
        {Text("海o"), "海/o", 10},
        {Text("o<b>oooooooooo</b>"), "o<b>oooooooo</b>/<b>oo</b>"},
        {five + five + five, "ooooo|ooooo/ooooo"},
        {five + five + five, "ooooo/ooooo|ooooo", 110, ETextAnchor::LOWER_LEFT},
        {Text("oooo <b>oooo oooo</b>"), "oooo| /<b>oooo</b>| |<b>oooo</b>", 110, ETextAnchor::LOWER_RIGHT},
        {Text("oo-oo-oooo"), "oo|-|oo|-/oooo", 70},
    };
    for (const Case &one : cases)
    {
        QMRichText *text = AddRich(one.Width);
        // Lower anchors fill the rows from below, so the short row is the upper one: of three
        // pieces of 55 units in 110, one stands above two.
        text->SetAlignment(one.Alignment);
        text->SetText(one.Markup);
        EXPECT_EQ(RowsOf(*text), one.Rows) << one.Markup;
        DestroyNow(&text->Owner());
    }
}

TEST_F(RichTexts, TakeTheSizeOfTheirModes)
{
    struct Case
    {
        // Padding leaves 70 of the 80 units, too few for 55 + 6 + 44 = 105, hence two rows. Mode 1
        // shrinks around them to 55 + 10 by 41 + 10, while width mode 2 keeps a single row of 105
        // + 10 = 115.
        int32_t WidthMode, HeightMode;
        Vector2 Size;
        int32_t Left; // where the first row begins
        bool HasBackground;
    };
    // Two rows of 20 units, 55 and 44 wide, with a unit between and 5 around.
    const Case cases[] = {
        {0, 0, {80, 90}, 12, true},
        {1, 1, {65, 51}, 5, false},
        {2, 2, {115, 90}, 5, false},
    };
    for (const Case &one : cases)
    {
        QMRichText *text = AddRich(80, one.WidthMode, one.HeightMode);
        auto *background = text->Owner().Add<Image>();
        // AddRich has set this mode already, but before there was an Image; set again, it finds a
        // background to switch.
        text->SetHeightModeIndex(one.HeightMode);
        text->mHeight = 90;
        text->SetPadding({5, 5, 5, 5});
        text->SetAlignment(ETextAnchor::MIDDLE_CENTER);
        text->SetText(Text("ooooo oooo"));
        EXPECT_EQ(text->Rect().Size(), one.Size) << one.WidthMode;
        EXPECT_EQ(Vector2(text->minWidth(), text->minHeight()), one.Size);
        EXPECT_EQ(background->Enabled(), one.HasBackground);
        const auto *first = text->Owner().GetBelow<ViewElementText>();
        // Centred in 70 units, the first row begins at 5 + (70 - 55) / 2 = 12.5, cut to 12. The
        // blank at its end doesn't count, or it would be 9.5.
        EXPECT_EQ(int(first->Transform().Position().x), one.Left);
        DestroyNow(&text->Owner());
    }
}

TEST_F(RichTexts, DrawWhatTheyDescribe)
{
    QMRichText *text = AddRich(200);
    text->SetText("<image size=0.2 color=red /><text color=lime type=underline>oo</text><text color=blue>oo</text>");
    const Picture drawn = Draw();
    // Pictures count their rows from below, and the surface is 400 high.
    const auto at = [&](int aX, int aFromTop) { return drawn.At(aX, 399 - aFromTop); };
    EXPECT_EQ(at(10, 10), RED);
    // The picture takes the units from 0 to 19 and "oo" the next 22, so the underline has to run
    // from 20 to 41 and reach under neither neighbour. Row 20 is just beneath the letters.
    for (const int x : {20, 30, 41}) EXPECT_EQ(at(x, 20), GREEN) << x;
    EXPECT_NE(at(42, 20), GREEN);
    EXPECT_NE(at(19, 20), GREEN);
}

TEST_F(RichTexts, TellScriptsWhatIsPressed)
{
    const Ref<SceneObject> object = AddFor("text", R"({
        "name": "Text", "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1] },
        "components": [{ "type": "Quillmark.Framework.UI.QMRichText", "mWidth": 200, "WidthModeIndex": 0,
                         "FontSize": 20, "Text": "<text params=shop>oo</text><text>oo</text>" }] })",
                                           "Quillmark.Framework.UI.QMRichText");
    const auto press = [&](float aX)
    {
        // Cleared first, so the answer holds only what this click brought. Each "oo" is 22 wide:
        // 10 hits the first and 30 the second.
        Run("heard = ''");
        Click({aX, 390});
        return Lua().Globals().Get<std::string>("heard");
    };
    // The handler in the middle fails to show that the third is called all the same. The parent's
    // button would add "row", which must not turn up.
    Run(R"(
        function first(params) heard = heard .. '1' .. params end
        function second(params) heard = heard .. '2' .. params end
        text.Transform.Parent.Owner:Add(Engine.Button).OnClick:Add(function() heard = heard .. 'row' end)
        text:RegisterClickHandler(first)
        text:RegisterClickHandler(function() error('a slip') end)
        text:RegisterClickHandler(second))");
    Frame::Run(0.02); // it shows its text when it starts
    {
        const ExpectedLine line("a slip");
        EXPECT_EQ(press(10), "1shop2shop");
    }
    EXPECT_EQ(press(30), "") << "nothing to press";

    // Taking away a handler that is no longer registered must do nothing. The new one replaces the
    // text while the press is still being told; afterwards params belongs to the second "oo", so a
    // press at 10 finds nothing.
    Run(R"(
        text:UnAllRegisterClickHandler()
        text:RegisterClickHandler(first)
        text:UnRegisterClickHanlder(second)
        text:RegisterClickHandler(function() text.Text = '<text>oo</text><text params=bank>oo</text>' end)
        text:RefreshView())");
    EXPECT_EQ(press(10), "1shop");
    EXPECT_EQ(press(10), "");
    // Destroys the text from within its own press, which has to end well although its object is
    // gone.
    Run("text:RegisterClickHandler(function() text.Owner:DestroyNow() end) text:RefreshView()");
    EXPECT_EQ(press(30), "1bank");
    EXPECT_FALSE(object);
}

TEST_F(RichTexts, TellOnlyWhoFilledTheirRowLast)
{
    QMRichText *text = AddRich(200);
    Lua().Globals().Set("text", text);
    Quillmark::UI::LuaPartItem item;
    item.ObjComponent = text;
    Run(R"lua(
        function register() fills = (fills or 0) + 1 local fill = fills
            text:RegisterClickHandler(function(params) heard = heard .. fill .. params end) end
        function write() text.Text = "<text params=shop>oo</text>" end)lua");
    // Each order is played twice, so the fills are 1 and 2, then 3 and 4, and only the later of
    // each pair may answer, whether it registers before or after it writes.
    for (const auto &[fill, heard] : {std::pair("register() write()", "2shop"), {"write() register()", "4shop"}})
    {
        for (int i = 0; i < 2; ++i)
        {
            item.RemoveListeners();
            Run(fill);
            Frame::Run(0.02);
        }
        Run("heard = ''");
        Click({10, 390});
        EXPECT_EQ(Lua().Globals().Get<std::string>("heard"), heard);
    }
}

TEST_F(RichTexts, UseTheirViewsAgain)
{
    const std::string one = Text("ooooo ooooo") + "<image /><text type=underline outlineColor=red>oo</text>",
                      other = "<image />" + Text("oo");
    // Taken anew in the second round, when the shared objects exist already, so only that round
    // has to come out even.
    size_t before = 0;
    for (int round = 0; round < 2; ++round) // the first one makes what all texts share
    {
        Frame::Run(0.02);
        before = Objects::Count();
        QMRichText *text = AddRich(110);
        // Shows both markups and then nothing, so that enough views exist for either. From here on
        // a change may take views and give them back, but not make any.
        for (const std::string &markup : {one, other, std::string()}) text->SetText(markup);
        EXPECT_EQ(text->Transform().ChildCount(), 0);
        const size_t warm = Objects::Count();
        for (const std::string &markup : {other, one, other, one})
        {
            text->SetText(markup);
            EXPECT_EQ(Objects::Count(), warm);
        }
        // Two words need 55 + 6 + 55 = 116 units, more than 110. The picture takes 100, as size
        // 0.2 gave 20, and so has a row to itself.
        EXPECT_EQ(RowsOf(*text), "ooooo| /ooooo/#/oo");

        SceneObject *copy = SceneObject::Copy(text->Owner(), &mCanvas->Transform());
        Frame::Run(0.02);
        // The copy brings the shown pieces along, and when it starts it must not lay out a second
        // set beside them.
        EXPECT_EQ(copy->Transform().ChildCount(), text->Transform().ChildCount()) << "not the text twice";

        text->SetText("");
        DestroyNow(copy);
        DestroyNow(&text->Owner());
        Frame::Run(0.02);
    }
    EXPECT_EQ(Objects::Count(), before);
}

TEST_F(RichTexts, StayAsFaintAsTheirRow)
{
    QMRichText *text = AddRich(200);
    auto *fade = text->Owner().Add<UIAlphaBatchCtrl>();
    fade->SetAlpha(0.5f);
    Image *shade = AddImage({0, 0}, {9, 9}, {0, 0, 0, 0.4f}, &text->Transform());
    // The longer text needs more pieces: the added ones must become faint too, and those used
    // again must not be faded twice, to 0.25.
    for (const std::string content : {"one", "one and two"})
    {
        text->SetText(Text(content));
        Pass(0.2);
        const auto labels = text->Owner().GetAllBelow<Label>();
        EXPECT_FALSE(labels.empty());
        for (const Label *label : labels) EXPECT_EQ(label->Color().a, 0.5f) << label->Text();
        EXPECT_EQ(shade->Color().a, 0.4f) << "that isn't the text's";
    }
}

TEST_F(RichTexts, FollowChanges)
{
    Time::Scale = 0; // of a halted game's menu, too
    QMRichText *text = AddRich(110);
    text->SetText(Text("oooo"));
    const auto sizeOf = [&] { return text->Owner().GetBelow<ViewElementText>()->Rect().Size(); };
    Pass(0.2);

    text->mFontSize = 40;
    Pass(0.3);
    EXPECT_EQ(sizeOf(), Vector2(44, 20)) << "nobody asked for it";
    // A new size is answered after a short wait: not yet at 0.08 seconds, but by 0.14, when four
    // letters take 4 * 22 = 88 units.
    text->Rect().SetSize({300, 300});
    Pass(0.08);
    EXPECT_EQ(sizeOf(), Vector2(44, 20));
    Pass(0.06);
    EXPECT_EQ(sizeOf(), Vector2(88, 40)) << "a new size shows what else is new";

    text->Owner().SetActive(false);
    text->SetText(Text("oo"));
    EXPECT_EQ(RowsOf(*text), "oooo");
    text->Owner().SetActive(true);
    EXPECT_EQ(RowsOf(*text), "oo");

    // Where somebody else insists on another size, it comes to rest all the same.
    auto *group = AddPart<VerticalGroup>({0, 0}, {300, 300});
    group->SetControlsWidth(true);
    group->SetExpandsWidth(true);
    text->Transform().SetParent(&group->Transform());
    Pass(0.5);
    // Writes over a piece without telling the text. A further layout would bring "oo" back, so the
    // word still standing later proves that text and group no longer resize each other in turn.
    text->Owner().GetBelow<ViewElementText>()->SetText("rest");
    Pass(0.5);
    EXPECT_EQ(RowsOf(*text), "rest");

    // Letters of whole pixels have other widths, in units, on another screen.
    text->SetText(Text(Times("o", 30)));
    // 400 pixels for 330 units make 20 units about 24.2 pixels, so the letters' widths shift and
    // the rows have to be laid out again to fit their rects.
    mCanvas->Owner().Add<CanvasScaler>()->Reference = {330, 330};
    Pass(0.3);
    for (const auto *view : text->Owner().GetAllBelow<ViewElementText>())
        EXPECT_NEAR(view->PreferredWidth(), view->Rect().Size().x, 1);
}

TEST_F(RichTexts, StandWhateverIsInThem)
{
    // Too long, deeply nested, never closed, or with numbers beyond any sensible size. The last
    // one holds bytes that aren't UTF-8, combining marks, and letters that run from right to left.
    const std::string texts[] = {
        Text(Times("o", 10000)),
        Text(Times("o ", 5000)),
        Text(Times("<b>o", 2500) + Times("</b>", 2000)),
        Times("<text>", 800) + "o" + Times("</text>", 800),
        Times("<", 10000),
        "<text " + Times("=", 500'000) + ">o</text>", // the test would end late if they counted by their square
        "<text size=2147483647>o</text><text size=-5>o</text><image size=1e30 scale=1e30 /><image sizeX=-3 scale=nan "
        "/>",
        Text("<size=99999>o</size><quad size=99999 width=99999 />"),
        Text("\xff\xc3\xe6\xb5 \u0301\u0301o\u202e\u05d0\u05d1\u200d\ufe0f"),
    };
    for (const int width : {110, 0, -20})
        for (const std::string &markup : texts)
        {
            QMRichText *text = AddRich(width);
            text->mSpacingX = std::numeric_limits<float>::infinity();
            text->mSpacingY = std::numeric_limits<float>::quiet_NaN();
            text->SetText(markup);
            Frame::Run(0.02);
            for (const Transform *child : text->Transform().Children())
            {
                const Vector2 size = child->Owner().MakeRect().Size();
                // A NaN fails these comparisons as well, so they also prove that the spacing set
                // above spoils no size and no place.
                EXPECT_TRUE(size.x <= 300 && size.y <= 2000) << size.x << " " << size.y;
                EXPECT_LT(glm::length(child->LocalPosition()), 1e6f);
                EXPECT_LE(glm::length(child->LocalScale()), 30);
            }
            DestroyNow(&text->Owner());
        }
}
