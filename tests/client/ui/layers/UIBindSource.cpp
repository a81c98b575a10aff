/*
 * Checks how a page shows the data of its Lua script: bindings written as JSON tie labels, fields,
 * images and list items to names in the data. A page test calls Begin with bindings, children and
 * script, opens the page from Lua, then writes data in short Lua snippets and compares what is
 * shown. The steps of a test build on one another, since Lua globals such as page, own and data
 * stay from one Run to the next. The last test opens no page; it reads templates and compares the
 * complaints about them.
 */
#include "client/ui/layers/UIBindSource.h"

#include "BoundPage.h"
#include "client/ui/layers/UILayerBinder.h"
#include "engine/scene/Template.h"
#include "engine/ui/Shadow.h"
#include "tests/support/Console.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using namespace Quillmark::Framework::UI;

namespace
{
// Pixels are compared whole, with their alpha, so NOTHING is opaque black: what Look finds where
// no picture is drawn.
constexpr Pixel NOTHING(0, 0, 0, 255), RED(255, 0, 0, 255), GREEN(0, 255, 0, 255), BLUE(0, 0, 255, 255);

// Puts the entries behind the type inside the same braces, so aEntries is a bare run of members
// without braces of its own. It needs at least one, or the comma after the type would end the
// object.
std::string Bindings(const std::string &aEntries)
{
    return R"({ "type": "Quillmark.Framework.UI.UIBindSource", )" + aEntries + " }";
}
// aMore lands behind the label inside the list of components, so it has to begin with a comma.
// Siblings are joined by the caller with commas as well.
std::string Label(const std::string &aName, const std::string &aMore = "")
{
    return R"({ "name": ")" + aName + R"(", "rect": {}, "components": [{ "type": "Engine.Label" })" + aMore + "] }";
}
constexpr const char *FLAG = R"({ "name": "Flag", "rect": { "AnchoredPosition": [-200, 0], "SizeDelta": [100, 100] },
    "components": [{ "type": "Engine.Image" }] })";
// The same spot as the AnchoredPosition of FLAG. The two have to move together, or Look would read
// a pixel beside the picture.
constexpr Vector2 ON_FLAG(-200, 0);
}

TEST_F(BoundPage, ShowsDataAndFollowsIt)
{
    // In the short form a plain name is a source, while a list has the id of a text first and its
    // sources after it: ["toll", "captain", "toll"] fills the text toll with the data captain and
    // toll, in this order. The long form names text and sources apart.
    Begin(Bindings(R"("TextDataSourceInfoArr": [
                ["@Coins", "coins"],
                { "BindComponent": "@Price:Engine.Label", "LocalizationId": "price", "SourceIdArr": ["coins"] },
                ["@Toll", ["toll", "captain", "toll"]],
                { "BindComponent": "@Title", "LocalizationId": "title" },
                { "BindComponent": "@Answer", "SourceIdArr": ["answer"], "TextType": "INPUT_FILED" }],
              "ReddotDataSourceInfoArr": [["@News/Count", "news"]],
              "TextEffectSourceInfoArr": [["@Coins", "glow"]])"),
          Label("Coins", R"(, { "type": "Engine.Shadow" }, { "type": "Engine.Outline" })") + "," + Label("Price") +
              "," + Label("Toll") + "," + Label("Title") + "," +
              Label("Answer", R"(, { "type": "Engine.InputField", "Label": "@Answer" })") +
              R"(, { "name": "News", "rect": {}, "children": [)" + Label("Count") + "] }",
          R"lua(
              classes.Harbour = { Init = function(self)
                  page = self
                  self.data = { coins = 60, news = 2, toll = 7, answer = "Aye" }
              end }
              ALL = { "Coins", "Price", "Toll", "Title", "Answer", "News/Count" }
          )lua");
    std::string absent;
    // A copy of the whole event, so that assigning it back takes the listener below away again.
    // That listener holds absent by reference and must not outlive it.
    const auto usual = Console::OnLine;
    Console::OnLine += [&](const std::string &aText, const std::string &, ELine)
    {
        if (aText.ends_with(" yet")) absent += aText + "\n";
    };
    Run("open()");
    Console::OnLine = usual;
    // One line for each name that the bindings want and the table of the script lacks. Five of the
    // labels find their data or need none, and stay out of it.
    EXPECT_EQ(absent, "Harbour_Binder.lua's data has no captain yet\nHarbour_Binder.lua's data has no glow yet\n");
    // Say puts a space behind each text, so two in a row mean an empty one: Toll has its 7 but no
    // captain, and shows nothing rather than half a sentence.
    EXPECT_EQ(Say("table.unpack(ALL)"), "60 60 coins  Harbour Aye 2 ") << "a text waits for all that belongs into it";

    // The three values are written in one assignment. Ada completes the text of Toll, and nil
    // empties Answer instead of leaving Aye there.
    Run("data = page.data data.coins, data.captain, data.answer = data.coins + 1, 'Ada', nil");
    EXPECT_EQ(Say("table.unpack(ALL)"), "61 61 coins Ada pays 7 Harbour  2 ");
    // pairs walks the names that have a value: captain, which came later, is among them, while
    // answer has been nil since the step above, so its label stays empty.
    Run("for name in pairs(data) do data[name] = 5 end");
    EXPECT_EQ(Say("table.unpack(ALL)"), "5 5 coins 5 pays 5 Harbour  5 ");
    // Brackets come with each value that is no number above zero. The string '12' counts as a
    // number, 6 / 2 is the float 3.0 in Lua and still shows as 3, and 0.5 is enough to go without
    // brackets.
    for (const auto &[count, shown] :
         {std::pair("0", "(0) "), std::pair("'12'", "12 "), std::pair("-1", "(-1) "), std::pair("'many'", "(many) "),
          std::pair("''", "() "), std::pair("6 / 2", "3 "), std::pair("0.5", "0.5 "), std::pair("false", "() ")})
    {
        Run(std::string("data.news = ") + count);
        EXPECT_EQ(Say("'News/Count'"), shown);
    }

    // The event has the bound texts looked up again and filled with the data as it stands: coins
    // is 5 since the loop over pairs, hence 5 Taler.
    Run("texts.title, texts.price = 'Hafen', '%d Taler' eventManager:SendEvent('language')");
    EXPECT_EQ(Say("'Title', 'Price'"), "Hafen 5 Taler ");
    {
        // Created before the Run that brings the line, and in a block of its own, so that the
        // watch ends before the next step.
        const ExpectedLine line("the data of Title (Engine.Label): no text title");
        Run("texts.title = nil eventManager:SendEvent('language')");
        EXPECT_EQ(Say("'Title'"), "Hafen ") << "such as the words of its template";
    }

    {
        // A missing text is treated differently when data belongs into it: Title could keep its
        // words, but 5 pays 5 would be untrue now that toll is 8, so Toll is emptied. The assert
        // makes sure that the data takes the 8 even though it can't be shown.
        const ExpectedLine line("the data of Toll (Engine.Label): no text toll");
        Run("texts.toll = nil data.toll = 8 assert(data.toll == 8)");
        EXPECT_EQ(Say("'Toll'"), " ") << "not what was true before";
    }
    // No language event is sent here: the change of toll alone fetches the text again and fills it
    // with captain 5 and toll 9.
    Run("texts.toll = '%s pays %d' data.toll = 9");
    EXPECT_EQ(Say("'Toll'"), "5 pays 9 ");
    // false counts as no data, so the text waits again, as it did for the captain.
    Run("data.toll = false");
    EXPECT_EQ(Say("'Toll'"), " ");

    // Gives eight numbers, red, green, blue and alpha of the outline and then of the shadow. The
    // bare Run comes first so that a frame passes before the colors are read.
    const auto colors = [&]
    {
        Run();
        Run("for _, class in ipairs({ Engine.Outline, Engine.Shadow }) do local color = part('Coins', class).Color "
            "hear(color.r, color.g, color.b, color.a) end");
        return Heard();
    };
    const std::string before = colors();
    Run("data.glow = ' '");
    EXPECT_EQ(colors(), before);
    // A name and the four numbers behind it make one color, so Outline gets 0, 0.5, 1, 1. The name
    // Glitter is passed over with its four numbers, and Shadow, which has one number in place of
    // four, stands at four zeros.
    Run("data.glow = 'Glitter,1,1,1,1,Outline,0,0.5,1,1,Shadow,1'");
    EXPECT_EQ(colors(), "0.0 0.5 1.0 1.0 0.0 0.0 0.0 0.0 ");
    // One bad part keeps the whole color out: the three good ones before it would otherwise leave
    // a mixture. Since common number parsers accept nan, it is tried besides a plain word.
    for (const std::string part : {"bright", "nan"})
    {
        const ExpectedLine line('"' + part + "\" is no number");
        Run("data.glow = 'Outline,1,1,1," + part + "'");
        EXPECT_EQ(colors(), "0.0 0.5 1.0 1.0 0.0 0.0 0.0 0.0 ");
    }
}

TEST_F(BoundPage, LetsScriptsHaveTheLastWordInFields)
{
    // The type INPUT_FILED ties a field both ways: what is typed goes into words, and Echo, a
    // plain label on the same source, tells whether it has arrived.
    Begin(Bindings(R"("TextDataSourceInfoArr": [
                { "BindComponent": "@Words", "SourceIdArr": ["words"], "TextType": "INPUT_FILED" }, ["@Echo", "words"]])"),
          Label("Echo") + R"(, { "name": "Words", "rect": { "AnchoredPosition": [0, -200], "SizeDelta": [400, 100] },
              "components": [{ "type": "Engine.Image" }, { "type": "Engine.InputField" }] },
          { "name": "Other", "rect": { "AnchoredPosition": [0, 200], "SizeDelta": [400, 100] },
              "components": [{ "type": "Engine.Image" }, { "type": "Engine.InputField" }] })",
          "classes.Harbour = { Init = function(self) page = self end }");
    Run("id = open() field = part('Words', Engine.InputField)");
    // The middle of Words, which takes the strokes from here on.
    Click({0, -200});
    // The stroke waits in the input until the next frame, so a Run has to follow before anything
    // can be compared.
    const auto type = [](const std::string &aText)
    {
        Input::Tell(Stroke{.Text = aText});
        Run();
    };
    // For each value: a script writes it, the player types a 7, and the script writes the same
    // value again, which has to bring the first text back. math.type gives integer for 5, float
    // for 0.1 + 0.2 and nil for what is no number, so typing into a number must leave a number of
    // the same kind. The assert on words shows that 0.1 + 0.2 isn't rounded to the digits in the
    // field.
    for (const std::string value : {"''", "nil", "'Ahoy'", "5", "0.1 + 0.2", "false"})
    {
        SCOPED_TRACE(value);
        Run("page.data.words = " + value);
        Run();
        Run("kind, shown = math.type(page.data.words), field.Text assert(page.data.words == " + value + ")");
        type("7");
        Run("written = field.Text assert(written ~= shown and math.type(page.data.words) == kind, written)");
        EXPECT_EQ(Say("'Echo'"), Lua().Globals().Get<std::string>("written") + " ");
        Run("page.data.words = " + value);
        Run();
        Run("assert(field.Text == shown, field.Text)");
    }
    // A number is written step by step, too.
    Run("page.data.words = 5.2");
    Run();
    // Takes the 2 off 5.2. What is left, 5. with its point, reads as the number 5, yet the field
    // has to keep the point; shown anew from the data it would become 5, and nobody could type a
    // fraction.
    for (const EKey key : {EKey::END, EKey::BACKSPACE}) Input::Tell(Stroke{key});
    Run();
    Run("assert(field.Text == '5.' and page.data.words == 5, field.Text)");
    // Takes away the point and the 5. An empty field is no number, so the data keeps its last one,
    // 5, while the field stays empty for what comes next.
    for (int i = 0; i < 2; ++i) Input::Tell(Stroke{EKey::BACKSPACE});
    Run();
    // Exchanged for the length of one Run and put back at once, as later steps need events that
    // aren't held. While they are, the empty field must not be given its old number yet.
    const auto isHeld = std::exchange(EventSystem::IsHeld, [] { return true; }); // a page moves out
    Run();
    EventSystem::IsHeld = isHeld;
    Run("assert(field.Text == '' and page.data.words == 5, field.Text)");
    Click({0, 200});
    Run();
    Run("assert(field.Text == '5', field.Text)"); // who goes to another one without a number sees the old one
    EXPECT_EQ(Say("'Echo'"), "5 ");
    // Lies between the two fields, which reach from -250 to -150 and from 150 to 250, so nobody is
    // writing when the script empties Words.
    Click({0, 0});
    Run("field.Text = ''");
    Run();
    Run("assert(field.Text == '' and page.data.words == 5, field.Text)"); // but a script has emptied it
    Run("page.data.words = 'Aye'");
    Run();
    {
        // Two lines are awaited, one for the change of the data and one for showing the page
        // again. A field can't show a table and stays empty, and this empty text must not be
        // written back over the table.
        const ExpectedLine change("showChanges: "), entry("gave a table in place of a string");
        Run("words = {} page.data.words = words");
        Run();
        Run("pages:HidePage(id) pages:ShowPage(id)");
        Run("assert(field.Text == '' and page.data.words == words, 'the script has lost its data')");
    }
    Click({0, -200});

    // Also from within, and while the player goes on.
    Run("page.data.words = '' field.OnChanged:Add(function(text) page.data.words = text:upper():sub(1, 3) end)");
    for (const std::string word : {"a", "ho", "y"}) type(word);
    EXPECT_EQ(Say("'Echo'"), "AHO ");
    Run("assert(field.Text == 'AHO', field.Text)");
}

TEST_F(BoundPage, LeavesFieldsAsTheyAreWrittenToOlderModules)
{
    // The module is a copy, member by member: require hands out one table to whoever asks, and
    // taking setBindData out of that one would take it from the others too.
    Begin(
        Bindings(
            R"("TextDataSourceInfoArr": [{ "BindComponent": "@Words", "SourceIdArr": ["words"], "TextType": "INPUT_FILED" }])"),
        R"({ "name": "Words", "rect": { "SizeDelta": [400, 100] },
              "components": [{ "type": "Engine.Image" }, { "type": "Engine.InputField" }] })",
        "classes.Harbour = { Init = function(self) self.data = { words = 'Ahoy' } end }", R"lua(
            local module = {}
            for name, part in pairs(require("Framework.Binder")) do module[name] = part end
            module.setBindData = nil
            return module)lua");
    Run("id = open() field = part('Words', Engine.InputField) field:Activate()");
    Input::Tell(Stroke{.Text = "!"});
    Run();
    Run("field:Deactivate()");
    Run();
    // Without setBindData the module can't be handed what is typed. Leaving the field must then
    // not bring Ahoy back, or the player's last stroke would be lost.
    Run("assert(field.Text == 'Ahoy!', field.Text)");
}

TEST_F(BoundPage, ShowsWhateverTableItsScriptTakes)
{
    // The table has a list part, a named value and a metatable with a method, and it is set in
    // DoShow, after Init. None of this may be lost when the page takes it as its data.
    Begin(Bindings(R"("TextDataSourceInfoArr": [["@Coins", "coins"], ["@Price", ["price", "coins"]]])"),
          Label("Coins") + "," + Label("Price"), R"lua(
              account = setmetatable({ "rope", "tea", coins = 60 }, { __index = { worth = function(self) return self.coins * 2 end } })
              classes.Harbour = { DoShow = function(self) page = self self.data = account end }
          )lua");
    // own is read before the second open() puts its page there, so other stands for the first
    // page, while page and own belong to the second.
    Run("first = open() other, second = own, open()");
    EXPECT_EQ(Say("'Coins', 'Price'"), "60 60 coins ");
    Run("account.coins = account.coins + 1 assert(page.data:worth() == 122)");
    Run("table.insert(page.data, 'rum') assert(#account == 3 and next(account) == 1 and rawequal(page.data, account))");
    EXPECT_EQ(Say("'Coins', 'Price'"), "61 61 coins ");
    // Only the second page gets the new table. It must no longer follow account, which goes on to
    // 7 for the first page.
    Run("page.data = { coins = 5 } account.coins = 7");
    EXPECT_EQ(Say("'Coins', 'Price'"), "5 5 coins ");
    Run("own = other");
    EXPECT_EQ(Say("'Coins', 'Price'"), "7 7 coins ") << "several pages can show the same";
    // With the first page closed no page shows account any longer, and it still has to work as a
    // table: worth gives 8 * 2 = 16.
    Run("pages:ClosePage(first) account.coins = 8 assert(account:worth() == 16 and page.data.coins == 5)");
    Run("page.data = nil own = pages:GetPage(second)");
    EXPECT_EQ(Say("'Coins', 'Price'"), "  ");
    const ExpectedLine line("the data of a screen has to be a table, not 5");
    Run("page.data = 5 own = page.own");
    Run();
}

TEST_F(BoundPage, ShowsTheLatestPictureAndKeepsNoOther)
{
    Begin(Bindings(R"("AssetDataSourceInfoArr": [["@Flag", "flag"]])"), FLAG,
          "classes.Harbour = { Init = function(self) page = self self.data = { flag = picture('red') } end }");
    Run();
    // What is held before the page opens is the base for the later counts: one more while a
    // picture is shown, and the same again after the page has closed.
    const int held = Held();
    Run("id = open()");
    // A picture may take several frames to come, so its color is waited for and not expected at
    // once.
    const auto comes = [&](Pixel aColor) { return RunUntil([&] { return Look(ON_FLAG) == aColor; }); };
    EXPECT_TRUE(comes(RED));
    Run("assert(not own.Transform:Find('Flag').Owner:Get(Quillmark.Framework.UI.AssetDelayLoader))");
    // Green is replaced before it can come. The count further down shows that it isn't kept.
    Run("page.data.flag = picture('green') page.data.flag = picture('blue')");
    EXPECT_TRUE(comes(BLUE));
    Run("page.data.flag = 'PICTURES/green/Green.png[green]'");
    EXPECT_TRUE(comes(GREEN)) << "in any letter case";
    EXPECT_TRUE(RunUntil([&] { return Held() == held + 1; })) << "one picture";
    Run("page.data.flag = ''");
    EXPECT_EQ(Look(ON_FLAG), NOTHING);
    {
        const ExpectedLine missing("there is no \"Pictures/none.png\"");
        Run("page.data.flag = 'Pictures/none.png'");
        EXPECT_EQ(Look(ON_FLAG), NOTHING);
    }

    // The path is relative to the folder of the resources, while the console names it in full. The
    // spot has to be empty afterwards, so a failure may not leave an earlier picture there.
    const auto fails = [&](const std::string &aPath, const std::string &aLine)
    {
        const ExpectedLine failure(aLine);
        Run("page.data.flag = '" + aPath + "'");
        EXPECT_TRUE(RunUntil([&] { return failure.HasCome(); }));
        EXPECT_EQ(Look(ON_FLAG), NOTHING);
    };
    const std::string folder = "Assets/GameResources/";
    // The name in brackets is that of a picture inside the file. The file is there, but has none
    // called moon.
    fails("Pictures/red/red.png[moon]",
          "加载失败 " + folder + "Pictures/red/red.png[moon] failed. err:SubAssetNotFound");
    {
        // The template can be loaded but is no picture, so a reason comes besides the failure.
        // This watch has to live while fails waits for its own line.
        const ExpectedLine reason("GetSprite Error, Harbour incompatible");
        fails("UI/Objtpls/Harbour.objtpl", "类型转换失败 " + folder + "UI/Objtpls/Harbour.objtpl failed.");
    }
    Run("page.data.flag = picture('green')");
    EXPECT_TRUE(comes(GREEN));

    // Nobody loads for what can't be seen.
    Run("flag = own.Transform:Find('Flag').Owner flag.Active = false page.data.flag = picture('red')");
    Run(5);
    Run("page.data.flag = picture('blue')");
    Run(5);
    EXPECT_EQ(Held(), held + 1) << "what was shown last";
    Run("flag.Active = true");
    EXPECT_TRUE(comes(BLUE));
    // Red is asked for as the flag appears, and green right after it. Whichever arrives last,
    // green has to stay, so five more frames are given to a late red.
    Run("flag.Active = false page.data.flag = picture('red') flag.Active = true page.data.flag = picture('green')");
    EXPECT_TRUE(comes(GREEN));
    Run(5);
    EXPECT_EQ(Look(ON_FLAG), GREEN) << "the one that was wanted before has come too late";

    // Closes the page while red is still wanted and green is shown; neither may be held
    // afterwards.
    Run("page.data.flag = picture('red') pages:ClosePage(id)");
    EXPECT_TRUE(RunUntil([&] { return Held() == held; })) << "something wasn't given back";
}

TEST_F(BoundPage, FillsItemsOfLists)
{
    // Group is the template of the list, with Card as its item. The rows made from it are found as
    // group_0/0, group_0/1 and so on, which is where sayAll looks.
    const std::string list = R"({ "name": "Ships", "rect": { "SizeDelta": [300, 400] },
        "components": [{ "type": "Engine.Image" }, { "type": "Quillmark.Framework.UI.LayoutScrollRect", "Content": "@Ships/Content", "IsHorizontal": false }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "Pivot": [0, 1], "SizeDelta": [0, 0] },
            "components": [{ "type": "Engine.VerticalGroup" }], "children": [
                { "name": "Group", "rect": { "SizeDelta": [300, 100] }, "components": [{ "type": "Engine.VerticalGroup" }], "children": [
                    { "name": "Card", "rect": { "SizeDelta": [300, 100] }, "children": [)" +
                             Label("Name") + "," + Label("Price") + "," + Label("Title") + R"(] }] }] }] })";
    // Init fills the list itself, before the bindings have shown anything. Items count from 0 and
    // Lua lists from 1, hence item + 1. The price is the length of the name, so Heron with its 5
    // letters gives 0Heron and 5 coins; asked counts the calls.
    Begin(Bindings(
              R"("TextDataSourceInfoArr": [["@Coins", "coins"]], "SvTextDataSourceInfoArr": [["@Ships", "Name", "name"],
        { "BindScrollView": "@Ships", "BindObjectName": "Price", "LocalizationId": "price", "SourceIdArr": ["pay"] },
        ["@Ships", "Title", ["title"]]])"),
          Label("Coins") + "," + list, R"lua(
              ships, asked = { "Heron", "Gull" }, 0
              classes.Harbour = {
                  Init = function(self, own)
                      page, list = self, own.Transform:Find("Ships").Owner:Get(Quillmark.Framework.UI.LayoutScrollRect)
                      show()
                  end,
                  itemData = function(_, group, item)
                      asked = asked + 1
                      return { name = group .. ships[item + 1], pay = #ships[item + 1] }
                  end,
              }
              function show()
                  list:Refit({ list:CreateGroupInfo(0, #ships, false) })
                  list:Refresh(false, false, nil, nil, 0, 0, true)
              end
              function sayAll()
                  for i = 0, #ships - 1 do
                      for _, name in ipairs({ "Name", "Price", "Title" }) do
                          say("Ships/Content/group_0/" .. i .. "/" .. name)
                      end
                  end
              end
          )lua");
    const auto all = []
    {
        Run("sayAll()");
        return Heard();
    };
    Run("open()");
    EXPECT_EQ(all(), "0Heron 5 coins Harbour 0Gull 4 coins Harbour ") << "though the list was filled before";
    {
        const ExpectedLine noText("no price today"), noData("no ship today");
        // The text becomes a table that throws as soon as something is looked up in it, so the
        // price fails while the name of the same item is still filled.
        Run("price, texts.price = texts.price, setmetatable({}, { __index = function() error('no price today') end })");
        Run("list:UpdateSingleItem(0, 0) texts.price = price");
        // Both right sides are read before anything is assigned, so give gets the old itemData.
        // Setting page.itemData to nil later uncovers the one of the class again.
        Run("name, ships[2] = ships[2], nil page.itemData, give = function() error('no ship today') end, "
            "page.itemData");
        Run("list:UpdateSingleItem(0, 1) page.itemData, ships[2] = nil, name");
    }
    EXPECT_EQ(all(), "0Heron  Harbour   Harbour ") << "a used row would show what another one has";
    // An item is asked for once, though Name and Price both draw on the answer: one update takes
    // asked from 2 to 3, and three ships take it from 2 to 5.
    Run("asked = 2 list:UpdateSingleItem(0, 0)");
    Run("assert(asked == 3, asked) asked = 2 ships = { 'Star', 'Heron', 'Gull' } show()");
    EXPECT_EQ(all(), "0Star 4 coins Harbour 0Heron 5 coins Harbour 0Gull 4 coins Harbour ");
    Run("assert(asked == 5, asked) ships[1] = 'Patience' list:UpdateSingleItem(0, 0)");
    Run("texts.price, texts.title = '%d Taler', 'Hafen' eventManager:SendEvent('language')");
    EXPECT_EQ(all(), "0Patience 8 Taler Hafen 0Heron 5 Taler Hafen 0Gull 4 Taler Hafen ");

    const auto binder = SceneObject::Find("UIBaseRoot/Main/Harbour")->Get<UIBindSource>()->LayerBinder;
    // A recycled binder doesn't ask for items, and coins changes meanwhile. Reuse and then enter
    // have to catch up with both, and the steps after them show that later changes are followed
    // again.
    binder->PluginRecycle();
    Run("asked = 0 ships = { 'Teacup', 'Kettle', 'Moth' } show() assert(asked == 0) page.data.coins = 7");
    binder->PluginReuse();
    binder->PluginEnter();
    EXPECT_EQ(all(), "0Teacup 6 Taler Hafen 0Kettle 6 Taler Hafen 0Moth 4 Taler Hafen ");
    EXPECT_EQ(Say("'Coins'"), "7 ");
    Run("ships[3] = 'Star' list:UpdateSingleItem(0, 2) page.data.coins = page.data.coins + 1");
    EXPECT_EQ(Say("'Coins'"), "8 ");
    EXPECT_EQ(all(), "0Teacup 6 Taler Hafen 0Kettle 6 Taler Hafen 0Star 4 Taler Hafen ");
}

TEST(UIBindSource, TellsThePackerWhatCantWork)
{
    // Plain has neither rect nor components, Name has a label and nothing else, and the item of
    // the list is itself a label. The complaints below rest on what each of them lacks.
    const std::string children = "[" + Label("Name") + R"(, { "name": "Plain" },
        { "name": "Ships", "rect": {}, "components": [{ "type": "Quillmark.Framework.UI.LayoutScrollRect", "Content": "@Ships/Content" }],
          "children": [{ "name": "Content", "rect": {}, "components": [{ "type": "Engine.VerticalGroup" }], "children": [{ "name": "Group", "rect": {}, "children": [)" +
                                 Label("Item") + "] }] }] }]";
    const auto faults = [&](const std::string &aEntries)
    {
        std::string all;
        for (const JsonError &fault : FaultsInTemplate(
                 ParseJson(R"({ "components": [)" + Bindings(aEntries) + "], \"children\": " + children + "}")))
            all += fault.what() + std::string("\n");
        return all;
    };
    // Entries that fit give no complaint, so those below come from the entries and not from the
    // tree. An empty object name stands for the item itself.
    EXPECT_EQ(
        faults(R"("TextDataSourceInfoArr": [["@Name", "name"]], "SvTextDataSourceInfoArr": [["@Ships", "", "name"]])"),
        "");
    // A part of the message is enough. Places count from 0, so [1] is the second entry, and
    // GroupStyle 1 asks for a second template where the list has the one Group.
    for (
        const auto &[entries, fault] :
        {std::pair(R"("TextDataSourceInfoArr": [["@Name", "a"], ["@Plain", "b"]])",
                   "TextDataSourceInfoArr[1].TextType: Plain has no label"),
         std::pair(
             R"("TextDataSourceInfoArr": [{ "BindComponent": "@Name", "SourceIdArr": ["a"], "TextType": "RICHTEXT" }])",
             "Name has no QMRichText"),
         std::pair(R"("TextDataSourceInfoArr": [{ "BindComponent": "@Name" }])", "SourceIdArr: there is none"),
         std::pair(R"("TextDataSourceInfoArr": [{ "SourceIdArr": ["a"] }])", "BindComponent: there is none"),
         std::pair(R"("TextDataSourceInfoArr": [["@Name", 1.5]])", "must be a name, or a whole number"),
         std::pair(R"("AssetDataSourceInfoArr": [["@Name", "a"]])", "Name has no image"),
         std::pair(R"("TextEffectSourceInfoArr": [["@Name", "a"]])", "Name has neither a shadow nor an outline"),
         std::pair(R"("SvAssetDataSourceInfoArr": [["@Ships", "", "a"]])", "Item has no image"),
         std::pair(R"("SvReddotDataSourceInfoArr": [["@Ships", "Dot", "a"]])",
                   "BindObjectName: the items have no \"Dot\""),
         std::pair(
             R"("SvTextDataSourceInfoArr": [{ "BindScrollView": "@Ships", "GroupStyle": 1, "SourceIdArr": ["a"] }])",
             "GroupStyle: the list has no such template")})
        EXPECT_NE(faults(entries).find(fault), std::string::npos) << faults(entries);
}
