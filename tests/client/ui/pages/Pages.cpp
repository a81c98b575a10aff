/*
 * Opens, hides, moves and closes pages and sections made from JSON layouts and Lua classes, and
 * checks what the scripts hear, which page lies on top and when the input reacts. A test hands
 * layouts and a script to Begin, acts through Pages() or from Lua, and lets frames pass with Run.
 * Scripts note events with hear; Heard() returns the notes and empties them, so a comparison
 * covers what has come since the one before. Configuration keys follow the names alphabetically,
 * while ids are given out on opening, so the two must not be mixed up.
 */
#include "client/lua/LuaGlobalState.h"
#include "client/ui/pages/TweenPage.h"
#include "client/ui/pages/UILuaPage.h"
#include "client/ui/pages/UILuaSection.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/core/Time.h"
#include "tests/client/ui/pages/Screens.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::UI::EUILay;
using Quillmark::UI::EUIState;
using Quillmark::UI::UILuaPage;
using Quillmark::UI::UILuaSection;

namespace
{
/// Writes down all that pages and sections hear, with their names.
const std::string TELLS = R"lua(
    for _, name in ipairs({ "City", "Bag", "Part" }) do
        local class = {}
        for _, step in ipairs({ "Init", "DoShow", "DoHide", "DoClose", "DoDestroy" }) do
            class[step] = function() hear(name .. "." .. step) end
        end
        classes[name] = class
    end
)lua";

// aInside lands behind the components array and before the closing brace, so it has to begin with
// a comma, as in ', "children": [...]'.
std::string Page(const std::string &aInside = "")
{
    return R"({ "components": [{ "type": "Quillmark.UI.UILuaPage" }])" + aInside + " }";
}
const std::string SECTION = R"({ "components": [{ "type": "Quillmark.UI.UILuaSection" }] })";

/// Moves for a tenth of a second when the page opens, and for another one when it closes.
std::string MovingPage()
{
    // The position tween runs when the page opens, from (0, 500, 0) to the panel's own place; the
    // scale tween, marked Close, shrinks the panel to nothing when the page closes. Each lasts
    // 0.25 seconds, which is over in the third frame of a tenth of a second, so a wait of five
    // frames covers either.
    return R"({ "components": [{ "type": "Quillmark.UI.UILuaPage" },
        { "type": "Quillmark.UI.TweenPage", "autoPlay": true, "tweenObjs": ["@Panel"] }],
        "children": [{ "name": "Panel", "rect": {}, "components": [
            { "type": "Quillmark.UI.TweenPosition", "from": [0, 500, 0], "duration": 0.25 },
            { "type": "Quillmark.UI.TweenScale", "to": [0, 0, 0], "duration": 0.25, "tweenType": "Close" }] }] })";
}
}

TEST_F(Screens, LeadPagesThroughTheirLife)
{
    Begin({{"Bag", Page()}, {"City", Page()}, {"Part", SECTION}}, TELLS); // keys 1, 2 and 3
    const int32_t city = Open(2), bag = Open(1);
    // Ids count upwards in the order of opening, whatever the key: City has key 2 but opens first,
    // so Bag's id is one higher.
    EXPECT_EQ(bag, city + 1);
    EXPECT_EQ(Heard(), "City.Init City.DoShow Bag.Init Bag.DoShow ");
    EXPECT_EQ(Pages().GetMainLayerPageCount(), 2);
    // "Last" means the one before: the page that was opened ahead of Bag in the same layer.
    EXPECT_EQ(Pages().GetLastPage(Pages().GetPage(bag)), Pages().GetPage(city));

    // One key may be open twice on the same page; each opening gets a section id of its own,
    // counted from 1.
    EXPECT_EQ(Pages().OpenSection(3, city, nullptr), 1);
    EXPECT_EQ(Pages().OpenSection(3, city, nullptr), 2);
    EXPECT_EQ(Heard(), "Part.Init Part.DoShow Part.Init Part.DoShow ");
    EXPECT_EQ(Pages().HaveSectionByKey(3, city), 1);
    // Sections hear of the hiding before their page does. The page keeps its id and its object,
    // but no longer counts in its layer.
    EXPECT_TRUE(Pages().HidePage(city));
    EXPECT_EQ(Heard(), "Part.DoHide Part.DoHide City.DoHide ");
    EXPECT_FALSE(Pages().GetPage(city)->Owner().Active());
    EXPECT_EQ(Pages().GetMainLayerPageCount(), 1);
    EXPECT_TRUE(Pages().ShowPage(city, nullptr));
    EXPECT_EQ(Pages().GetMainLayerPageCount(), 2);
    EXPECT_EQ(Heard(), "City.DoShow ") << "its sections wait for whoever knows which are to be seen";
    // The 1 is City's id, the first one given out, and not its key, which is 2.
    Run("for _, section in ipairs(pages:GetPage(1).ShowSections) do pages:ShowSection(section, 1) end");
    EXPECT_EQ(Heard(), "Part.DoShow Part.DoShow ");

    // The page is gone from the map as soon as it is closed; its object is looked at a frame
    // later, by which time the Ref must have turned empty.
    const Ref<SceneObject> object = &Pages().GetPage(city)->Owner();
    EXPECT_TRUE(Pages().ClosePageByName("City", int32_t(EUILay::MAIN)));
    EXPECT_EQ(Heard(), "Part.DoClose Part.DoDestroy Part.DoClose Part.DoDestroy City.DoClose City.DoDestroy ");
    EXPECT_FALSE(Pages().HavePage(city));
    Run(1);
    EXPECT_FALSE(object);
    // Closing what is closed already, by id or by name, answers false and does no harm.
    EXPECT_FALSE(Pages().ClosePage(city));
    EXPECT_FALSE(Pages().ClosePageByName("City", 1));

    // The same from scripts, which may leave the last arguments out.
    Run(R"lua(
        local page = pages:OpenPage(2, OCDictionary("luaParam", { gold = 5 }))
        assert(pages:GetPage(page):GetParam().gold == 5)
        assert(pages.m_pageMap[page].Name == "City")
        local lay = pages:GetPage(page).BelongLay
        assert(lay[1] == page and lay[2] == -1 and lay.Name == "Main" and lay.None == nil)
        assert(pages:GetPage(page).State == Quillmark.UI.EUIState.SHOW and Quillmark.UI.EUIState.NULL == 0)
        assert(Quillmark.UI.UIProxy.Instance.Inited)
        assert(pages:ClosePage("City") and not pages:ClosePage("City"))
        assert(pages:GetLastPage(nil) == nil))lua");

    // An id of 0 says that no page was opened, here because the layer is out of range.
    for (const int32_t lay : {9, 10, -1}) EXPECT_EQ(Open(2, lay), 0);
    const ExpectedLine line("can't find ui config, please check ui_config , key:77");
    EXPECT_EQ(Open(77), 0);
}

TEST_F(Screens, GiveScriptsTheWidgets)
{
    const std::string inside = R"(, "children": [
        { "name": "Title", "rect": {}, "components": [{ "type": "Engine.Label", "Text": "Bag" }] },
        { "name": "Item", "rect": {}, "components": [{ "type": "Quillmark.UI.LuaPart",
            "luaParts": [{ "PartName": "icon", "ObjPart": "@Item/Icon", "PartType": "Image" }] }],
          "children": [{ "name": "Icon", "rect": {}, "components": [{ "type": "Engine.Image" }] }] }])";
    std::string page = Page(inside);
    // UILuaPage and its closing quote are 10 characters, so this inserts the two lists right
    // behind the type, within the same component, and replaces nothing. Keys and values pair up by
    // position: "lost", the fourth key, has no value, while the three before it still work. A dot
    // makes a nested table, so "list.first" is read as widgets.list.first.
    page.replace(
        page.find("UILuaPage\"") + 10, 0,
        R"(, "keyList": ["title", "item", "list.first", "lost"], "valueList": ["@Title:Engine.Label", "@Item", "@Title"])");
    Begin({{"Bag", page}, {"Part", SECTION}}, R"lua(
        classes.Part = {}
        classes.Bag = {
            Init = function(self, page, widgets)
                widgets.title.Text = "Full"
                self.page, self.widgets = page, widgets
            end,
            DoShow = function(self, page, widgets)
                hear(widgets.title.Text, widgets.item.Name, widgets.list.first.Name, page == self.page)
                hear(page:GetWidget("title").Name, page:GetPartWidget("item", "icon").Name)
            end,
            DoHide = function() error("a slip") end })lua");
    const ExpectedLine unequal("names 4 widgets in its keyList, but has 3 in its valueList");
    const int32_t bag = Open(1);
    EXPECT_EQ(Heard(), "Full Item Title true Title Icon ");
    {
        const ExpectedLine line("a slip");
        EXPECT_TRUE(Pages().HidePage(bag)) << "a faulty script stops nobody";
    }
    const ExpectedLine line("控件未找到，请确认控件是否在 LuaPage 的名单中 :purse");
    EXPECT_EQ(static_cast<UILuaPage *>(Pages().GetPage(bag))->GetWidget("purse"), nullptr);
    const ExpectedLine ofSection("控件未找到，请确认控件是否在 LuaSection 的名单中 :purse");
    // Part has key 2 here, as there is no City. OpenSection takes that key and returns a section
    // id, which means something only together with the id of its page.
    const int32_t part = Pages().OpenSection(2, bag, nullptr);
    EXPECT_EQ(static_cast<UILuaSection *>(Pages().GetUISection(part, bag))->GetWidget("purse"), nullptr);
}

TEST_F(Screens, TellByNameWhoHasNoScript)
{
    // Row 1 is Bag's. Its class path is taken away after the text of CSUtil.lua, in the same
    // script, so that opening the page finds a row without a path.
    Begin({{"Bag", Page()}},
          Files::ReadText(Source("content/Lua/Framework/CSUtil.lua")) + "rows.uiPageConfig[1].lua_class_path = nil");
    const ExpectedLine line("Bag's script: its line in Lua/Config has no lua_class_path"), path("script load error");
    // One opening prints both lines, and the page still gets an id.
    EXPECT_NE(Open(1), 0);
}

TEST_F(Screens, LieOverEachOtherInTheirOrder)
{
    const std::string inside = R"(, "children": [
        { "name": "High", "components": [{ "type": "Engine.Canvas", "Order": 5, "IsSortedAlone": true }] }])";
    Begin({{"Bag", Page(inside)}, {"City", Page()}, {"Part", SECTION}},
          TELLS + "rows.uiSectionConfig[3].cover_page = 1");
    const auto orderOf = [](int32_t aPage) { return Pages().GetPage(aPage)->UICanvas->Order; };
    const int32_t bag = Open(1), city = Open(2);
    const auto *high = Pages().GetPage(bag)->Transform().Find("High")->Owner().Get<Canvas>();
    // The layout's Order of 5 has become 250 on opening. A page above must therefore clear the
    // highest canvas inside the page below, and not just that page's own order.
    EXPECT_EQ(high->Order, 250);
    EXPECT_GT(orderOf(city), 250) << "over all of the page below";

    // cover_page is 1 for this section, so it goes over High's 250, and City, which was opened
    // before it, must still end up above both.
    const int32_t part = Pages().OpenSection(3, bag, nullptr);
    const int32_t cover = Pages().GetUISection(part, bag)->UICanvas->Order;
    EXPECT_GT(cover, 250) << "it covers its page at once";
    EXPECT_GT(orderOf(city), cover);
    // If an order already given were taken for one from the layout, High would leave 250 in the
    // first round and climb on with the others.
    for (int i = 0; i < 3; ++i)
    {
        Pages().GetPage(bag)->InitRenderComponets(true); // scripts do so when they have added canvases
        Pages().ShowPage(bag, nullptr);
    }
    EXPECT_EQ(high->Order, 250) << "orders that were given are no new places";

    // Refreshing with another layer moves the page there. Main is left with City alone, which
    // drops from above 250 to 0, the place of the lowest page.
    Pages().RefreshPage(bag, nullptr, int32_t(EUILay::PLOT));
    EXPECT_EQ(Pages().GetPage(bag)->UICanvas->SortingLayer(), "Plot");
    EXPECT_EQ(Pages().GetPage(bag)->LayId, int32_t(EUILay::PLOT));
    EXPECT_EQ(Pages().GetMainLayerPageCount(), 1);
    EXPECT_EQ(orderOf(city), 0);
}

TEST_F(Screens, ReactOnlyBetweenMovements)
{
    Begin({{"Bag", MovingPage()}}, TELLS);
    // The event system is switched off while a page moves, so its Enabled flag tells whether the
    // player can tap.
    const auto reacts = [] { return Proxy::Instance()->system->Enabled(); };
    // Counts in frames of a tenth of a second, so pass(0.5) is Run(5). lround is needed because a
    // quotient such as 0.3 / 0.1 comes out just below 3 and would be cut down to 2.
    const auto pass = [](double aSeconds) { Run(int(std::lround(aSeconds / 0.1))); };

    const int32_t bag = Open(1);
    EXPECT_FALSE(reacts());
    pass(0.5);
    EXPECT_TRUE(reacts());
    EXPECT_EQ(Pages().GetPage(bag)->Transform().Find("Panel")->AsRect()->AnchoredPosition(), Vector2());
    // The answer is true at once, although the page stays in the map until its closing movement
    // has ended.
    EXPECT_TRUE(Pages().ClosePage(bag));
    EXPECT_FALSE(reacts());
    EXPECT_TRUE(Pages().HavePage(bag)) << "until it has moved out";
    pass(0.5);
    EXPECT_TRUE(reacts());
    EXPECT_FALSE(Pages().HavePage(bag));

    // However a page ends, the others react again.
    const std::pair<const char *, std::function<void(int32_t)>> ends[] = {
        {"closed while it opens", [](int32_t aPage) { Pages().ClosePage(aPage); }},
        {"closed at once", [](int32_t aPage) { Pages().ClosePageAfterTweenne(Pages().GetPage(aPage)); }},
        {"with its layer", [](int32_t) { Pages().ForceCloseByLay(1); }},
        {"hidden while it closes",
         [&](int32_t aPage)
         {
             // Waits until the opening movement is over, so that the close starts one of its own
             // for HidePage to break off.
             pass(0.5);
             Pages().ClosePage(aPage);
             Pages().HidePage(aPage);
         }},
        {"closed while it is hidden",
         [](int32_t aPage)
         {
             Pages().HidePage(aPage);
             Pages().ClosePage(aPage);
         }},
        {"stopped by a script while it closes",
         [&](int32_t aPage)
         {
             pass(0.5);
             Pages().ClosePage(aPage);
             // The movement is stopped rather than finished, and the page must go all the same.
             Pages().GetPage(aPage)->uiTween->Stop();
         }},
        {"destroyed by a script", [](int32_t aPage) { Destroy(&Pages().GetPage(aPage)->Owner()); }},
        {"all end", [](int32_t) { Pages().Shutdown(); }},
    };
    // Ten frames are a full second, more than the opening and the closing take together (0.25 +
    // 0.25), so whatever is still switched off or still in the map then has got stuck.
    for (const auto &[how, end] : ends)
    {
        const int32_t page = Open(1);
        end(page);
        pass(1);
        EXPECT_TRUE(reacts()) << how;
        EXPECT_FALSE(Pages().HavePage(page)) << how;
    }

    // Who switches the input off against second taps leaves the rest to the page.
    int32_t page = 0;
    // The four share one page id, which the first of them sets, so they have to run in this order.
    const std::function<void()> acts[] = {[&] { page = Open(1); }, [&] { Pages().HidePage(page); },
                                          [&] { Pages().ShowPage(page, nullptr); }, [&] { Pages().ClosePage(page); }};
    for (const auto &act : acts)
    {
        // Switched off before the act and not by it, as a script might do on a tap; the page has
        // to switch it on again once the act is through.
        Proxy::Instance()->system->SetEnabled(false);
        act();
        pass(0.5);
        EXPECT_TRUE(reacts());
    }
    Proxy::Instance()->system->SetEnabled(false);
    Open(1);
    // One frame is 0.1 of the 0.25 seconds that the opening takes, so the page is closed while it
    // is still moving in.
    pass(0.1);
    Pages().ForceCloseByLay(1);
    EXPECT_TRUE(reacts()) << "it has gone before it had come";
}

TEST_F(Screens, ComeAndGoHoweverFastTheGameRuns)
{
    // Leaves the object open: the caller adds further members, such as tweenType, or just the
    // closing brace.
    const auto tween = [](const std::string &aType, const std::string &aSeconds)
    { return R"({ "type": "Quillmark.UI.)" + aType + R"(", "duration": )" + aSeconds; };
    const std::string parts = tween("TweenScale", "0.3") + " }, " + tween("TweenAlpha", "0.2") + " }, ";
    Begin({{"Bag", R"({ "components": [{ "type": "Quillmark.UI.UILuaPage" },
        { "type": "Quillmark.UI.TweenPage", "autoPlay": true, "tweenObjs": ["@", "@Panel"] },
        { "type": "Quillmark.UI.TweenPage", "autoPlay": true, "tweenObjs": ["@"], "tweenType": "Close" }],
        "children": [{ "name": "Panel", "rect": {}, "components": [)" +
                       parts + tween("TweenRotation", "0.3") + R"(, "tweenType": "Close" },
            { "type": "Quillmark.UI.TweenParallel", "mTweens": ["@Panel:Quillmark.UI.TweenScale",
                                                                "@Panel:Quillmark.UI.TweenAlpha"] }] }] })"}},
          TELLS);
    const auto reacts = [] { return Proxy::Instance()->system->Enabled(); };
    for (const float speed : {0.f, 0.1f, 10.f})
    {
        SCOPED_TRACE(speed);
        // Movements must take the same number of frames whether the game stands still, crawls or
        // races. The longest tween lasts 0.3 seconds, so it is still running after one frame and
        // has ended after four.
        Time::Scale = speed;
        const int32_t page = Open(1);
        Run(1);
        EXPECT_FALSE(reacts());
        Run(3);
        EXPECT_TRUE(reacts());
        Pages().ClosePage(page);
        Run(1);
        EXPECT_TRUE(Pages().HavePage(page));
        Run(3);
        EXPECT_FALSE(Pages().HavePage(page));
        EXPECT_TRUE(reacts());
    }
    // The scale is global and would otherwise stay at 10 for the tests that follow.
    Time::Scale = 1;
}

TEST_F(Screens, ReactOnceTheLastHasMovedIn)
{
    const auto page = [](const char *aSeconds)
    {
        return R"({ "components": [{ "type": "Quillmark.UI.UILuaPage" },
            { "type": "Quillmark.UI.TweenPage", "autoPlay": true, "tweenObjs": ["@"] },
            { "type": "Quillmark.UI.TweenScale", "duration": )" +
               std::string(aSeconds) + " }] }";
    };
    Begin({{"Bag", page("0.15")}, {"City", page("0.45")}}, R"lua(
        classes.City = {}
        classes.Bag = { DoShow = function(self, page)
            hear(Engine.EventSystem.Current() ~= nil)
            leave(page)
        end })lua");
    // City opens after Bag has begun to close, before that, or with Bag staying open. City's
    // movement is the last to end in each case.
    for (const char *leave : {"pages:ClosePage(page.Id) pages:OpenPage(2)",
                              "pages:OpenPage(2) pages:ClosePage(page.Id)", "pages:OpenPage(2)"})
    {
        SCOPED_TRACE(leave);
        // Bag's DoShow looks up the global leave when it is called, so a new definition is enough
        // for each round.
        Run("function leave(page) " + std::string(leave) + " end");
        Open(1);
        EXPECT_EQ(Heard(), "true ");
        // Bag's 0.15 seconds are over in the second frame, City's 0.45 in the fifth. The input
        // must therefore still be off after frames 1, 2 and 3, although Bag is through, and on
        // after frame 6.
        for (const bool reacts : {false, false, false, true})
        {
            Run(reacts ? 3 : 1);
            EXPECT_EQ(Proxy::Instance()->system->Enabled(), reacts);
        }
        Pages().Shutdown();
    }
}

TEST_F(Screens, LetThePlayerWriteWhereTheyBegin)
{
    // The field is kept in a global, so a second DoShow finds the same one. Without Clear that
    // show would add a second handler, and "ended" would be heard twice. Activate is called while
    // the page still moves in and the input is off, and has to hold until the movement is over.
    Begin({{"Bag", MovingPage()}}, R"lua(
        classes.Bag = { DoShow = function(self, page)
            field = field or page.Transform:Find("Panel").Owner:Add(Engine.InputField)
            field.OnEndEdit:Clear()
            field.OnEndEdit:Add(function() hear("ended") end)
            field:Activate()
        end })lua");
    // Five frames outlast the movement. Asks both sides, the field and the event system, since
    // either could have lost track of the other.
    const auto writes = []
    {
        Run(5);
        Run("hear(field.IsWriting, Engine.EventSystem.Current().Selected == field.Owner)");
        return Heard();
    };
    const int32_t bag = Open(1);
    for (int i = 0; i < 2; ++i)
    {
        EXPECT_EQ(writes(), "true true ") << "after the page has moved in";
        Pages().HidePage(bag);
        EXPECT_EQ(Heard(), "ended ");
        Pages().ShowPage(bag, nullptr);
    }
    // Makes the next DoShow add a field to the new page instead of taking up the first page's.
    // Activating the new field ends the writing in the old one, hence the single "ended".
    Run("field = nil");
    Open(1);
    EXPECT_EQ(Heard(), "ended ");
    Pages().ClosePage(bag);
    EXPECT_EQ(writes(), "true true ") << "in the next page, before which this one leaves";
}

TEST_F(Screens, LeaveThePlayerHisWordsAsTheyMoveOut)
{
    Begin({{"Bag", MovingPage()}, {"City", Page()}}, R"lua(
        classes.Bag, classes.City = {}, {}
        function fieldOf(id) return pages:GetPage(id).Owner:Add(Engine.InputField) end)lua");
    const auto reacts = [] { return Proxy::Instance()->system->Enabled(); };
    Run("city = fieldOf(pages:OpenPage(2)) bag = pages:OpenPage(1)");
    Run(5);
    // Bag needs 0.25 seconds to move out, so the input is off when City's field is activated and
    // when the text arrives in the next frame. Typed words must reach the field nevertheless.
    Run("pages:ClosePage(bag) city:Activate()");
    Input::Tell(Stroke{.Text = "Ahoy"});
    Run(1);
    EXPECT_FALSE(reacts());
    Run("hear(city.Text)");
    EXPECT_EQ(Heard(), "Ahoy ");
    Run(5);
    Run("hear(city.IsWriting)");
    EXPECT_EQ(Heard(), "true ");

    // All pages close for a battle, and this one had plans of its own.
    Run("bag = pages:OpenPage(1)");
    Run(5);
    // The handler runs within ClosePage, as "ended" comes before "leaves", and hides the very page
    // that is being closed. The input must come back even so.
    Run("fieldOf(bag):Activate() pages:GetPage(bag).Owner:Get(Engine.InputField).OnEndEdit:Add(function()"
        " hear('ended') pages:HidePage(bag) end) pages:ClosePage(bag) hear('leaves')");
    Run(5);
    EXPECT_EQ(Heard(), "ended leaves ");
    EXPECT_TRUE(reacts());
}

TEST_F(Screens, ListenToTheLastWordOfTheirScripts)
{
    Begin({{"Bag", Page()}, {"City", Page()}, {"Part", SECTION}}, R"lua(
        classes.Bag = { DoShow = function(self, page) pages:HidePage(page.Id) end }
        classes.City = { Init = function(self, page) pages:HidePage(page.Id) end }
        classes.Part = {
            Init = function(self, section, page) self.page = page end,
            DoHide = function(self) pages:ShowPage(self.page) end,
            DoClose = function(self) pages:Shutdown() opened = pages:OpenPage(2) end })lua");
    // DoShow hides the page from within OpenPage, and this inner call has the last word: the page
    // exists, but counts as hidden. The same holds for the ShowPage below.
    const int32_t bag = Open(1);
    EXPECT_EQ(Pages().GetMainLayerPageCount(), 0) << "it has hidden itself";
    Pages().ShowPage(bag, nullptr);
    EXPECT_EQ(Pages().GetMainLayerPageCount(), 0);
    EXPECT_EQ(Pages().GetPage(bag)->State(), EUIState::HIDE);
    // City hides itself in Init, which comes before the page is shown, so here the showing wins.
    const int32_t city = Open(2);
    EXPECT_EQ(Pages().GetMainLayerPageCount(), 1) << "hidden, and shown after all";
    Pages().OpenSection(3, city, nullptr);
    // The section's DoHide asks for the page to be shown again while it is being hidden; the
    // hiding under way prevails.
    Pages().HidePage(city);
    EXPECT_EQ(Pages().GetMainLayerPageCount(), 0);

    Pages().ClosePage(city); // its section ends all pages, and opens another
    EXPECT_FALSE(Pages().HavePage(bag));
    // Set by the section's DoClose, which ran inside the ClosePage above. The outer close must not
    // take this new page along, although it lies in the layer that is being cleared.
    const auto opened = Lua().Globals().Get<int32_t>("opened");
    ASSERT_TRUE(Pages().HavePage(opened));
    EXPECT_EQ(Pages().GetPage(opened)->BelongLay()->GetLast(), opened);
}

TEST_F(Screens, OutliveARestartOutOfTheirScripts)
{
    Begin({{"Bag", MovingPage()}, {"Part", SECTION}}, R"lua(
        classes.Part = {}
        classes.Bag = { DoShow = function(self, page)
            if not restart or hasBegun then return end
            hasBegun = true
            restart()
            assert(page:GetComponentsNeed() == nil and page:GetAllSection() == nil)
            assert(page:GetGuideComponent() == nil and pages:ShowPage(page.Id))
            reset()
            assert(not pages:HavePage(page.Id))
        end })lua");
    // restart is still nil here, so DoShow returns at once and the page opens as usual. The rest
    // of the script waits for the second show.
    const int32_t bag = Open(1);
    Pages().OpenSection(2, bag, nullptr);
    Lua().Globals().Set("restart", Delegate<void()>([] { LuaGlobalState::Instance().Destroy(); }));
    Lua().Globals().Set("reset", Delegate<void()>([] { Pages().Reset(); }));
    // Now DoShow destroys the Lua state and resets the pages while it is itself running. In
    // between, calls on the page must answer nil instead of failing, and hasBegun keeps the body
    // from being entered twice.
    Pages().ShowPage(bag, nullptr);
    Run(2);
    EXPECT_TRUE(Pages().m_pageMap.empty());
    EXPECT_TRUE(Proxy::Instance()->system->Enabled());
    // Templates are given back over some frames, hence the wait; the one still held is the root's.
    EXPECT_TRUE(RunUntil([] { return Held() == 1; }));
}

// Lets every step of every class call act, which does one of many things to a drawn page, so calls
// interrupt each other in ways no one would write down. The depth counter ends the nesting at four
// acts. What OpenPage returns goes through a local first, because the call may itself add to open
// and so change the next free index. Drawing one past the end of open gives id 0, a page that
// doesn't exist.
TEST_F(Screens, SurviveScriptsThatOpenAndCloseWithinEachOther)
{
    // The draws are the same in each run, so a failure can be repeated: random goes from 1 to
    // 16807 and then to 282475249. The first act thus draws from an empty list, gets page 0, and
    // then 282475249 % 17 + 1 = 3, which opens a page.
    Begin({{"Bag", MovingPage()}, {"City", Page()}, {"Part", SECTION}, {"Words/Note.txt", "1"}}, R"lua(
        local random = 1
        local function any(limit)
            random = random * 16807 % 2147483647
            return random % limit + 1
        end
        local open, depth = {}, 0
        local function act() -- also when a movement ends
            if isQuiet or depth > 3 then return end
            depth = depth + 1
            local page = open[any(#open + 1)] or 0
            local what = any(17)
            if what <= 3 and #open < 30 then
                local opened = pages:OpenPage(any(2), nil, any(8)) -- which may open others
                open[#open + 1] = opened
            elseif what == 4 then pages:HidePage(page)
            elseif what == 5 then pages:ShowPage(page)
            elseif what == 6 then pages:RefreshPage(page, nil, any(8))
            elseif what == 7 then pages:OpenSection(3, page)
            elseif what == 8 then pages:CloseSection(any(3), page)
            elseif what == 9 then pages:HideSection(any(3), page)
            elseif what == 10 then pages:ShowSection(any(3), page)
            elseif what == 11 and any(20) == 1 then pages:Shutdown()
            elseif what == 12 then pages:ForceCloseByLay(any(8))
            elseif what == 13 then pages:ClosePageAfterTweenne(pages:GetPage(page))
            elseif what == 14 and pages:HavePage(page) then pages:GetPage(page).Owner:DestroyNow()
            elseif what == 15 and pages:HavePage(page) then
                assert(pages:GetPage(page):GetAssetTextAsset("Words/Note.txt"))
            elseif what == 16 and pages:HavePage(page) and pages:GetPage(page).uiTween then
                pages:GetPage(page).uiTween:SetOnFinished(act)
            else pages:ClosePage(page) end
            for i = #open, 1, -1 do if not pages:HavePage(open[i]) then table.remove(open, i) end end
            depth = depth - 1
        end
        for _, name in ipairs({ "Bag", "City", "Part" }) do
            classes[name] = { Init = act, DoShow = act, DoHide = act, DoClose = act, DoDestroy = act }
        end
        function round() act() end)lua");
    // Opens both pages and the section before the objects are counted, so that templates loaded
    // for the first time don't look like leftovers at the end.
    Run("pages:OpenPage(1) pages:OpenSection(3, pages:OpenPage(2)) pages:Shutdown()");
    Run(1);
    const size_t objects = Objects::Count(); // with all templates loaded
    for (int i = 0; i < 1000; ++i)
    {
        Run("round()");
        Run(1);
    }
    // Otherwise the restart below would have nothing to interrupt.
    EXPECT_FALSE(Pages().m_pageMap.empty());
    // act now returns at once, so no new movement begins during the 20 frames.
    Run("isQuiet = true");
    Run(20);
    EXPECT_TRUE(Proxy::Instance()->system->Enabled()) << "all movements have ended";
    std::map<std::string, std::pair<int32_t, int32_t>> top; // by layer: the highest order, and whose it is
    for (const auto &[id, page] : Pages().m_pageMap)
    {
        ASSERT_TRUE(page);
        auto &highest = top[page->BelongLay()->LayName()];
        // Pairs compare by order first and then by id, so the {0, 0} of a new entry gives way even
        // to a page with order 0.
        highest = std::max(highest, {page->UICanvas->Order, id});
    }
    // The page drawn highest in a layer must be the one that the layer itself takes for its last.
    for (const auto &[lay, highest] : top)
        EXPECT_EQ(highest.second, Pages().GetPage(highest.second)->BelongLay()->GetLast()) << lay;

    // Lua goes before the pages, which therefore have to be taken down without their scripts.
    LuaGlobalState::Instance().Destroy(); // a restart in the middle of it
    Pages().Reset();
    Run(1);
    EXPECT_TRUE(Pages().m_pageMap.empty());
    EXPECT_TRUE(Proxy::Instance()->system->Enabled());
    // Counts over all pages: what they loaded, such as Words/Note.txt, must have been given back.
    EXPECT_EQ(UILuaPage::assetCount, 0);
    EXPECT_TRUE(RunUntil([] { return Held() == 1; })) << "the root alone holds its template";
    EXPECT_EQ(Objects::Count(), objects);
}

TEST_F(Screens, KeepOutOfWhatTheDeviceCovers)
{
    Begin({},
          "eventManager = { SendEvent = function(self, event, about) hear(self == eventManager, event, about) end }");
    Proxy &proxy = *Proxy::Instance();
    EXPECT_EQ(proxy.GetLayRoot(int32_t(EUILay::EFFECT)), proxy.rootEffect.Get());
    EXPECT_EQ(proxy.GetLayRoot(int32_t(EUILay::UIROOT)), proxy.rootUI.Get());
    EXPECT_EQ(proxy.GetLayRoot(10), nullptr);
    proxy.ResetDanger();
    EXPECT_EQ(proxy.rootMain->SizeDelta(), Vector2());

    // SendEvent compares self with eventManager, so the leading "true" shows that it was called as
    // a method.
    proxy.FireLuaEvent(300003, "1.2");
    EXPECT_EQ(Heard(), "true 300003 1.2 ");
    // The listener is removed between two equal events, so one note is right and two would mean
    // that it still listens.
    Run(R"lua(
        local root, listener = Quillmark.UI.UIProxy.Instance, {}
        root:AddEvent(listener, 200001, function(note) hear(note.id, note.info) end)
        root:FireUIEvent(200001, "notch")
        root:RemoveEvent(listener)
        root:FireUIEvent(200001, "notch"))lua");
    EXPECT_EQ(Heard(), "200001 notch ");
}
