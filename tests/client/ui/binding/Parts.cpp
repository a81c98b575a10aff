/*
 * Builds small scenes from templates and checks how named widgets reach scripts as tables, and
 * what is cleared from them when a row serves again. Scripts fill rows through helper.CreatePart,
 * or clear one with helper.ClearLuaItemListner, and add listeners that write into the global
 * heard; the tests then raise events, run frames and compare that string. Listeners of earlier
 * fills must be gone, while a running bar goes on for the same entry and ends with it. Where a
 * call would be wrong, Lua's error is often the listener.
 */
#include "client/lua/LuaGlobalState.h"
#include "client/ui/binding/BhPartable.h"
#include "client/ui/binding/LuaPart.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::UI::BhPartable;
using Quillmark::UI::LuaPart;

namespace
{
// The row's widgets lie on its child Text, but "page" points out of the row to the list itself, so
// the copies of the row share that one part.
constexpr const char *LIST =
    R"({ "name": "List", "rect": {}, "components": [{ "type": "Engine.Button" }, { "type": "Quillmark.UI.LuaPart",
        "luaParts": [{ "PartName": "close", "ObjPart": "@", "PartType": "Button" }] }],
    "children": [{ "name": "Row", "rect": { "AnchoredPosition": [3, 4] },
    "components": [{ "type": "Quillmark.UI.LuaPart", "luaParts": [
        { "PartName": "text", "ObjPart": "@Row/Text", "PartType": "Text" },
        { "PartName": "node", "ObjPart": "@Row/Text", "PartType": "SceneNode" },
        { "PartName": "press", "ObjPart": "@Row/Text", "PartType": "Button" },
        { "PartName": "on", "ObjPart": "@Row/Text", "PartType": "Toggle" },
        { "PartName": "bar", "ObjPart": "@Row/Text", "PartType": "ProgressBarHorizontal" },
        { "PartName": "page", "ObjPart": "@", "PartType": "LuaPart" }] }],
    "children": [{ "name": "Text", "rect": {}, "components": [
        { "type": "Engine.Label" }, { "type": "Engine.Button" }, { "type": "Engine.Toggle" },
        { "type": "ProgressBarHorizontal" }] }] },
    { "name": "Frame" }] })";

class Parts : public testing::Test
{
protected:
    Parts()
    {
        // Gives empty bytes for each script asked for, so the Lua state starts without any files.
        LuaGlobalState::LoadLua = [](const std::string &) { return Bytes(); };
        LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"});
        mList = SceneObject::Copy(*ReadTemplate(LIST, "list"));
        Lua().Globals().Set("list", mList);
        Run("row, helper, parent = list.Transform:Find('Row').Owner, Quillmark.UI.UIHelper, list.Transform");
    }
    ~Parts() override
    {
        // The objects go before the Lua state, since their listeners hold functions that live in
        // it.
        Scene::EndAll();
        Objects::Sweep();
        LuaGlobalState::Instance().Destroy();
    }

    static LuaEnvironment &Lua() { return *LuaGlobalState::Instance().LuaEnv(); }
    static void Run(const std::string &aScript) { Lua().Run(aScript, "test"); }
    /// The active ones.
    std::string Children() const
    {
        std::string names;
        for (const Transform *child : mList->Transform().Children())
            if (child->Owner().Active()) names += child->Name() + " ";
        return names;
    }

    SceneObject *mList;
};
}

TEST_F(Parts, AreTablesOfWidgets)
{
    // sceneNode is in the table without being listed in the template. Init makes a new table
    // around the same widgets, so a widget that a script has kept stays valid while the table it
    // came from is out of date.
    Run(R"lua(
        local widgets = row:Get(Quillmark.UI.LuaPart).TableParts
        widgets.text.Text = "Ada"
        assert(widgets.sceneNode == row and widgets.node.Name == "Text")
        local part = row:Get(Quillmark.UI.LuaPart)
        assert(part:GetpartItem("text").ObjComponent == widgets.text)
        part:Init()
        assert(part.TableParts ~= widgets and part.TableParts.text == widgets.text))lua");
    EXPECT_EQ(mList->GetBelow<Label>()->Text(), "Ada");
    // Asking for a name that isn't listed gives null and this line. A listed part whose type isn't
    // known is logged too, when the object is made.
    const ExpectedLine line("控件未找到，请确认控件是否在 LuaPart 的名单中 :none");
    EXPECT_EQ(mList->GetBelow<LuaPart>()->GetpartItem("none"), nullptr);
    const ExpectedLine odd("the part \"odd\" is nil: Buoy (Engine.SceneObject) has no Whatever");
    SceneObject::Copy(*ReadTemplate(R"({ "name": "Buoy", "components": [{ "type": "Quillmark.UI.LuaPart",
        "luaParts": [{ "PartName": "odd", "ObjPart": "@", "PartType": "Whatever" }] }] })",
                                    "buoy"));

    const SceneObject *horn = SceneObject::Copy(*ReadTemplate(R"({ "name": "Horn", "components": [
        { "type": "UIButtonExtension" }, { "type": "ProgressBarHorizontal" }, { "type": "Engine.VerticalGroup" },
        { "type": "Quillmark.UI.LuaPart", "luaParts": [
            { "PartName": "press", "ObjPart": "@", "PartType": "UIButtonExtension" },
            { "PartName": "rows", "ObjPart": "@", "PartType": "VerticalLayoutGroup" },
            { "PartName": "bar", "ObjPart": "@", "PartType": "ProgressBarHorizontal" }] }] })",
                                                              "horn"));
    Lua().Globals().Set("horn", horn->Get<LuaPart>());
    // Press would raise an error if its listener were still there. Two of the parts are disabled,
    // which must not keep the button from being cleared.
    Run(R"lua(
        horn.TableParts.press.onClick:Add(error)
        horn.TableParts.bar.Enabled, horn.TableParts.rows.Enabled = false, false
        helper.ClearLuaItemListner(horn)
        horn.TableParts.press:Press())lua");

    // A type's name in a template needn't be that of the class: SpriteGraphic stands for Image,
    // and InlineText finds a SpriteText. A name that isn't known gives null.
    EXPECT_EQ(BhPartable::GetTypeByName("Dropdown"), &ClassOf<Dropdown>());
    EXPECT_EQ(BhPartable::GetTypeByName("TweenScale"), nullptr);
    EXPECT_NE(BhPartable::GetTypeByName("QuillToggleGroup"), nullptr);
    EXPECT_EQ(BhPartable::GetTypeByName("SpriteGraphic"), &ClassOf<Image>());
    EXPECT_NE(
        BhPartable::GetObjByTypeName(
            *SceneObject::Copy(*ReadTemplate(R"({ "components": [{ "type": "SpriteText" }] })", "chat")), "InlineText"),
        nullptr);
    EXPECT_TRUE(BhPartable::IsTypeNeedClear("AnimationCurveCfg"));
    EXPECT_FALSE(BhPartable::IsTypeNeedClear("Text"));
}

TEST_F(Parts, FillListsAndServeAgain)
{
    // Each fill adds a listener to press, so one left over from an earlier fill would be heard as
    // a second "!".
    Run(R"lua(
        heard = ""
        function fill(count)
            helper.CreatePart(row, parent, count, function(index, widgets, part)
                heard = heard .. index
                widgets.text.Text = "row " .. index
                widgets.press.OnClick:Add(function() heard = heard .. "!" end)
                widgets.on.IsOn = true
            end)
        end
        fill(3))lua");
    // The name Row is missing, as the template itself isn't shown; the numbered rows come after
    // Frame.
    EXPECT_EQ(Children(), "Frame 1 2 3 ") << "what is no part stays as it is";
    // The template's place of 3, 4 isn't kept by its copies.
    EXPECT_EQ(mList->Transform().Find("2")->LocalPosition(), Vector3());
    Run("fill(2)");
    EXPECT_EQ(Children(), "Frame 1 2 ");
    Run("fill(4)");
    EXPECT_EQ(Children(), "Frame 1 2 3 4 ");
    // 123 from the first fill, 12 from the second and 1234 from the third: rows that were there
    // before are filled again as well.
    EXPECT_EQ(Lua().Globals().Get<std::string>("heard"), "123121234");

    Run("heard = ''");
    mList->Transform().Find("1/Text")->Owner().Get<Button>()->OnClick.Raise();
    EXPECT_EQ(Lua().Globals().Get<std::string>("heard"), "!") << "listeners of earlier fills are gone";

    // heard is emptied after fill(4), so the numbers of that fill don't count. The bar takes 0.2 s
    // and has hardly begun when its row is filled again for the same entry.
    Run(R"lua(
        local widgets = parent:Find("4").Owner:Get(Quillmark.UI.LuaPart).TableParts
        widgets.page.TableParts.close.OnClick:Add(function() heard = heard .. " closed" end)
        widgets.bar:PlayProgressAnimation(0, 0.5, 0.2, false, nil, function() heard = heard .. " grown" end)
        fill(4)
        heard = "")lua");
    Frame::Run(0.5);
    mList->Get<Button>()->OnClick.Raise();
    EXPECT_EQ(Lua().Globals().Get<std::string>("heard"), " grown closed")
        << "the same entry's bar goes on, and the page's own button hears";
    // fill(0) puts entry 1 away while the parent is hidden, so the later fill(1) shows another
    // entry in the same row. The bar started for the old one must not get to its end, where it
    // would call error.
    Run(R"lua(
        parent:Find("1").Owner:Get(Quillmark.UI.LuaPart).TableParts.bar:PlayProgressAnimation(0, 1, 0.2, true, nil, error)
        parent.Owner.Active = false
        fill(0)
        parent.Owner.Active = true
        fill(1))lua");
    Frame::Run(0.5); // the new entry has the number of one that has gone
    Run(R"lua(
        local row = parent:Find("1").Owner
        row:Get(Quillmark.UI.LuaPart).TableParts.bar:PlayProgressAnimation(0, 1, 0.2, true, nil, error)
        row.Active = false -- by a script, as that entry has gone
        fill(1))lua");
    Frame::Run(0.5);
    for (const int next : {7, 8}) // entries of a row that all this is in
    {
        // The list now acts as a row of an outer list. If it shows 7 again, its inner row 1 keeps
        // its entry and the bar ends with "grown". If it shows 8, row 1 stands for something else
        // though its own number is the same, and the bar is stopped.
        mList->Get<LuaPart>()->ShowEntry(7);
        Run(R"lua(
            fill(1)
            heard = ""
            parent:Find("1").Owner:Get(Quillmark.UI.LuaPart).TableParts.bar:PlayProgressAnimation(
                0, 1, 0.2, true, nil, function() heard = heard .. "grown" end))lua");
        mList->Get<LuaPart>()->ShowEntry(next);
        Run("fill(1)");
        Frame::Run(0.5);
        EXPECT_EQ(Lua().Globals().Get<std::string>("heard"), next == 7 ? "1grown" : "1");
    }
    Run(R"lua(
        parent:Find("1").Owner:Get(Quillmark.UI.LuaPart).TableParts.bar:PlayProgressAnimation(0, 1, 0.2, true, nil, error))lua");
    // The loop left the list at 8 and it is given 8 again below, so the number can't tell the two
    // entries apart. PutAway has to end the old one, or the bar would run on into error.
    LuaPart::PutAway(*mList); // that row's entry has gone, and the next one has its number
    mList->SetActive(true);
    mList->Get<LuaPart>()->ShowEntry(8);
    Run("fill(1)");
    Frame::Run(0.5);
    Run("fill(0)");
    EXPECT_EQ(Children(), "Frame ");
    {
        // The object is refused before the fill function is called, which would raise an error.
        const ExpectedLine line("\"Frame\" has no LuaPart");
        Run("helper.CreatePart(parent:Find('Frame').Owner, row.Transform, 1, function() error('filled') end)");
    }
    // The copy is active although the row it is made from isn't shown, and a missing row gives
    // nil.
    Run(R"lua(
        assert(helper.CreateTempObj(row, parent).sceneNode.Active)
        assert(helper.CreateTempObj(nil, parent) == nil))lua");
}

TEST_F(Parts, AreClearedWithTheirParts)
{
    // The part "row" of Offer points back to the LuaPart that holds Offer, so clearing must not
    // follow that circle for ever. Offer is also the template from which the ItemNode makes its
    // item.
    SceneObject *row = SceneObject::Copy(*ReadTemplate(R"({ "name": "Row", "rect": {}, "components": [
        { "type": "Quillmark.UI.LuaPart", "luaParts": [
            { "PartName": "offer", "ObjPart": "@Offer", "PartType": "LuaPart" },
            { "PartName": "look", "ObjPart": "@", "PartType": "ItemNode" }] },
        { "type": "Quillmark.UI.ItemNode", "mItemTemplates": ["@Offer"] }],
        "children": [{ "name": "Offer", "rect": {}, "components": [
            { "type": "QuillButton" }, { "type": "Quillmark.Lua.UIEventListener" }, { "type": "TouchMove" },
            { "type": "ProgressBarHorizontal" },
            { "type": "Quillmark.UI.LuaPart", "luaParts": [
                { "PartName": "row", "ObjPart": "@", "PartType": "LuaPart" },
                { "PartName": "buy", "ObjPart": "@Offer", "PartType": "QuillButton" },
                { "PartName": "ear", "ObjPart": "@Offer", "PartType": "UIEventListener" },
                { "PartName": "strip", "ObjPart": "@Offer", "PartType": "TouchMove" },
                { "PartName": "bar", "ObjPart": "@Offer", "PartType": "ProgressBarHorizontal" }] }] }] })",
                                                       "row"));
    Lua().Globals().Set("part", row->Get<LuaPart>());
    // Each fill clears first and then serves two offers, the one in the template and the one that
    // CreateItemByIndex gives. Entry 1 sets all the listeners and the bar, while 2 and 3 add one
    // listener each, so anything else heard later is left from entry 1.
    Run(R"lua(
        heard = ""
        local function fill(entry)
            helper.ClearLuaItemListner(part)
            local function note(word) return function() heard = heard .. word .. entry .. " " end end
            for _, offer in ipairs({ part.TableParts.offer.TableParts, part.TableParts.look:CreateItemByIndex(0) }) do
                offer.buy.onClick:Add(note("bought"))
                if entry > 1 then goto next end
                offer.ear.onClick = note("clicked")
                offer.ear.onBeginDrag = note("dragged")
                offer.strip:SetMoveEndListener(note("slid"))
                offer.bar:PlayProgressAnimation(0, 0.5, 0.2, false, nil, note("filled"))
                ::next::
            end
        end
        fill(1) fill(2) fill(3))lua");
    // Longer than the bars' 0.2 s. They were started by the first fill, and the row has been
    // cleared twice since.
    Frame::Run(0.5);
    PointerEvent event;
    EXPECT_EQ(Lua().Globals().Get<std::string>("heard"), "filled1 filled1 ") << "what runs goes on";
    Run("heard = ''");
    // Each child gets a click and the start of a drag, so a listener left from the first fill
    // would write clicked1 or dragged1.
    for (Transform *offer : row->Transform().Children())
    {
        offer->Owner().Tell<&IPointerClick::OnPointerClick>(event);
        offer->Owner().Tell<&IBeginDrag::OnBeginDrag>(event);
    }
    EXPECT_EQ(Lua().Globals().Get<std::string>("heard"), "bought3 bought3 ");
}

TEST_F(Parts, OfPanelsKeepWhatRunsAndIsLocked)
{
    // A part that hasn't shown an entry counts as a panel, and clearing its listeners leaves its
    // running tween and locked tab alone. After ShowEntry it is a row, and the same call takes the
    // lock away.
    SceneObject *panel = SceneObject::Copy(*ReadTemplate(R"({ "name": "Panel", "rect": {}, "components": [
        { "type": "TweenValue", "duration": 0.2, "to": 5 }, { "type": "QuillToggleGroup", "m_toggles": ["@Tab"] },
        { "type": "Quillmark.UI.LuaPart", "luaParts": [
            { "PartName": "number", "ObjPart": "@", "PartType": "TweenValue" },
            { "PartName": "tabs", "ObjPart": "@", "PartType": "QuillToggleGroup" }] }],
        "children": [{ "name": "Tab", "rect": {}, "components": [{ "type": "QuillToggle" }] }] })",
                                                         "panel"));
    Lua().Globals().Set("part", panel->Get<LuaPart>());
    // ResigterToggleUnActive locks tab 0: choosing it calls the function and leaves the active
    // index at -1. The tween and the lock are both set before the clearing, which must spare them
    // here.
    Run(R"lua(
        tabs, refused, shown = part.TableParts.tabs, 0, 0
        tabs:ResigterToggleUnActive(0, function() refused = refused + 1 end)
        part.TableParts.number:SetGetter(function(value) shown = value end)
        part.TableParts.number:Play(true, "", true)
        helper.ClearLuaItemListner(part))lua");
    // 0.3 s in all, past the tween's 0.2, so shown has reached 5.
    for (int i = 0; i < 3; ++i) Frame::Run(0.1);
    Run("tabs:SetActiveToggleIndex(0) assert(shown == 5 and refused == 1 and tabs:GetCurrentActiveIndex() == -1)");

    panel->Get<LuaPart>()->ShowEntry(1); // as a row
    Run("helper.ClearLuaItemListner(part) tabs:SetActiveToggleIndex(0) assert(refused == 1 and "
        "tabs:GetCurrentActiveIndex() == 0) part.TableParts.number:Toggle()");
    // Toggle has just set the number going again. Halfway through its 0.2 s shown would have left
    // 5 if the tween still reported to the script of the entry before.
    panel->Get<LuaPart>()->ShowEntry(2);
    Frame::Run(0.1);
    Run("assert(shown == 5, 'it runs on for the next entry')");
}

TEST_F(Parts, HearOnlyTheLastFill)
{
    // The button brings a listener from the template, and the scroll view is tied to its
    // scrollbar. Clearing has to tell both from the listeners that scripts have added.
    SceneObject *row = SceneObject::Copy(*ReadTemplate(R"({ "name": "Row", "rect": {}, "components": [
        { "type": "Engine.InputField" }, { "type": "Engine.Dropdown" }, { "type": "Engine.Scrollbar" },
        { "type": "Engine.Slider" }, { "type": "Engine.ScrollRect", "Content": "@Content", "VerticalScrollbar": "@" },
        { "type": "Engine.Button", "OnClick": [{ "Target": "@:Engine.InputField", "Method": "ShowText", "Argument": "!" }] },
        { "type": "TweenValue" }, { "type": "UIButtonDragable", "MoveItem": "@Content" },
        { "type": "QuillToggleGroup", "m_toggles": ["@Content"] },
        { "type": "Quillmark.UI.LuaPart", "luaParts": [
            { "PartName": "field", "ObjPart": "@", "PartType": "InputField" },
            { "PartName": "choice", "ObjPart": "@", "PartType": "Dropdown" },
            { "PartName": "bar", "ObjPart": "@", "PartType": "Scrollbar" },
            { "PartName": "slider", "ObjPart": "@", "PartType": "Slider" },
            { "PartName": "view", "ObjPart": "@", "PartType": "ScrollRect" },
            { "PartName": "button", "ObjPart": "@", "PartType": "Button" },
            { "PartName": "number", "ObjPart": "@", "PartType": "TweenValue" },
            { "PartName": "picked", "ObjPart": "@", "PartType": "UIButtonDragable" },
            { "PartName": "tabs", "ObjPart": "@", "PartType": "QuillToggleGroup" },
            { "PartName": "tab", "ObjPart": "@Content", "PartType": "QuillToggle" }] }],
        "children": [{ "name": "Content", "rect": { "SizeDelta": [0, 200] }, "components": [{ "type": "QuillToggle" }] }] })",
                                                       "row"));
    Frame::Run(0.02);
    Lua().Globals().Set("part", row->Get<LuaPart>());
    // Filled three times in all, so a listener left from an earlier fill would double its word.
    // Choosing the tab at the end makes "turned" the first word heard.
    Run(R"lua(
        function fill()
            helper.ClearLuaItemListner(part)
            local widgets = part.TableParts
            local function note(word) return function() heard = heard .. word .. " " end end
            widgets.field.OnChanged:Add(note("written"))
            widgets.field.OnEndEdit:Add(note("done"))
            widgets.choice.OnChanged:Add(note("chosen"))
            widgets.bar.OnChanged:Add(note("bar"))
            widgets.slider.OnChanged:Add(note("slid"))
            widgets.view.OnChanged:Add(note("moved"))
            widgets.button.OnClick:Add(note("pressed"))
            widgets.number:SetOnFinishedEx(note("counted"))
            widgets.picked:AddDragingListener(note("carried"))
            widgets.tabs:RegisterActiveToggleChange(note("turned"))
        end
        fill()
        heard = ""
        fill() fill()
        part.TableParts.tabs:SetActiveToggleIndex(0))lua");
    // The events are raised directly, in the order in which the words are expected. The scrollbar
    // and the view are left for later, when the bar's value is set.
    row->Get<InputField>()->OnChanged.Raise("");
    row->Get<InputField>()->OnEndEdit.Raise("");
    row->Get<Dropdown>()->OnChanged.Raise(1);
    row->Get<Slider>()->OnChanged.Raise(1);
    row->Get<Button>()->OnClick.Raise();
    EXPECT_EQ(row->Get<InputField>()->Text(), "!") << "the template's listeners stay";
    Run("part.TableParts.picked:SetMoveItemPos(Engine.Vector3()) part.TableParts.number:Play(true, '', true)");
    Frame::Run(1.5);
    const auto heard = [] { return Lua().Globals().Get<std::string>("heard"); };
    EXPECT_EQ(heard(), "turned written done chosen slid pressed carried counted ");

    // So do those by which widgets work together.
    Run("heard = '' part.TableParts.bar.Value = 0.25");
    // The view follows the bar by a link that no script has made. Had clearing removed it, the
    // view would not have come to 0.25.
    EXPECT_EQ(row->Get<ScrollRect>()->NormalizedPosition().y, 0.25f);
    Frame::Run(0.02);
    EXPECT_EQ(heard(), "bar moved ");

    // A tween's end may fill the row anew.
    Run(R"lua(
        heard = ""
        part.TableParts.number:SetOnFinished(fill)
        part.TableParts.number:ResetToBeginning()
        part.TableParts.number:Play(true, '', true))lua");
    Frame::Run(1.5);
    // The end of the run before this calls fill, which clears the tween's listeners and sets them
    // anew while that very end is being told. Over both runs "counted" must come once.
    Run("part.TableParts.number:PlayLogic(true, '', true)");
    Frame::Run(1.5);
    EXPECT_EQ(heard(), "counted ");
}

TEST_F(Parts, LetBarsRunWhereOnlyWhatHoldsThemWasHidden)
{
    // The row itself stays active here and only its parent is hidden for a moment, unlike a row
    // that fill(0) puts away. So it keeps its entry, and the bar started before goes on to its
    // end.
    Run(R"lua(
        local function fill() helper.CreatePart(row, parent, 1, function(_, widgets) bar = widgets.bar end) end
        heard = ""
        fill()
        bar:PlayProgressAnimation(0, 0.5, 0.2, false, nil, function() heard = heard .. "grown " end)
        parent.Owner.Active = false
        parent.Owner.Active = true
        fill())lua");
    Frame::Run(0.5);
    // The second fill does nothing with the widgets, yet the bar started before it still gets to
    // its end and calls back.
    Run(R"lua(
        bar.Progress = 0
        bar:PlayProgressAnimation(0, 0.5, 0.2, true, nil, function() heard = heard .. "released" end, true)
        helper.CreatePart(row, parent, 1, function() end))lua");
    Frame::Run(0.5);
    Run("bar.Progress = 0.1 bar.ActiveProgressAnim = true"); // long after it was filled
    // 0.4 s in small frames. "released" was heard at the end of the earlier run and must not come
    // again.
    for (int i = 0; i < 20; ++i) Frame::Run(0.02);
    EXPECT_EQ(Lua().Globals().Get<std::string>("heard"), "grown released");
}

TEST_F(Parts, AreClearedThoughAScriptFails)
{
    // "tab" is listed before "press", so the failure comes while press has still to be cleared.
    Lua().Globals().Set("page", SceneObject::Copy(*ReadTemplate(R"({ "name": "Page", "rect": {}, "components": [
        { "type": "QuillToggleGroup", "m_toggles": ["@Tab"] }], "children": [{ "name": "Tab", "rect": {}, "components": [
            { "type": "QuillToggle" }, { "type": "QuillButton" }, { "type": "Quillmark.UI.LuaPart", "luaParts": [
                { "PartName": "tab", "ObjPart": "@Tab", "PartType": "QuillToggle" },
                { "PartName": "press", "ObjPart": "@Tab", "PartType": "QuillButton" }] }] }] })",
                                                                "page")));
    const ExpectedLine line("LuaPart.ClearItems on \"Tab\"");
    // Clearing the tab runs into the function that raises an error. It is logged and doesn't break
    // off the loop, and each round still removes the listener of the one before, so that 3 is
    // heard and not 123.
    Run(R"lua(
        local part = page.Transform:Find("Tab").Owner:Get(Quillmark.UI.LuaPart)
        part.TableParts.tab.isOn = true
        page:Get(QuillToggleGroup):ResigterToggleUnActive(0, function() error("refused") end)
        heard = ""
        for entry = 1, 3 do
            helper.ClearLuaItemListner(part)
            part.TableParts.press.onClick:Add(function() heard = heard .. entry end)
        end
        part.TableParts.press:Press())lua");
    EXPECT_EQ(Lua().Globals().Get<std::string>("heard"), "3");
}
