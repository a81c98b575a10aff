/*
 * These checks bind widgets of a page to functions of its Lua script and compare which functions
 * are called, in what order and with what arguments. Widgets are pressed at fixed places, and the
 * script's functions pass their names and arguments to `hear`, whose text is then read back.
 * Buttons, toggles, long presses, items of a scrolled list and a page that closes in mid-touch are
 * covered. The last check needs no page: it looks for faults in the template alone.
 */
#include "client/ui/layers/UIBindEvent.h"

#include "BoundPage.h"
#include "client/ui/layers/UILayerBinder.h"
#include "engine/scene/Template.h"
#include "tests/support/Console.h"

#include <nlohmann/json.hpp>

using namespace Engine;
using namespace Quillmark::Framework::UI;

namespace
{
/// Each is 200 x 200.
std::string Widget(const std::string &aName, int32_t aX, const std::string &aClass)
{
    return R"({ "name": ")" + aName + R"(", "rect": { "AnchoredPosition": [)" + std::to_string(aX) +
           R"(, 0], "SizeDelta": [200, 200] }, "components": [{ "type": "Engine.Image" }, { "type": ")" + aClass +
           R"(" }] })";
}
// Widgets are 200 wide, so those at -300, 0 and 300 don't touch. OUTSIDE lies above them all, as
// they end at 100.
constexpr Vector2 LEFT(-300, 0), MIDDLE(0, 0), RIGHT(300, 0), OUTSIDE(0, 300);

/// A page whose functions write down how they are called.
constexpr const char *SCRIPT = R"lua(
    classes.Harbour = setmetatable({ Init = function(self) page = self end }, { __index = function(_, name)
        if name:find("^on") then return function(_, ...) hear(name, ...) end end
    end })
)lua";
}

TEST_F(BoundPage, TellsWhatIsPressed)
{
    // Bindings come in a short form, ["@Sail", "onSail"], with an optional argument, and in a long
    // form with an event type. SCRIPT answers to any name that starts with "on", so `onNothing`
    // would be heard if it were called; without a HandleType it is not. "none" doesn't start that
    // way and is therefore missing from the script.
    Begin(R"({ "type": "Quillmark.Framework.UI.UIBindEvent", "mEvent2CommonBindInfoArr": [
              ["@Sail", "onSail"], ["@Sail", ["onTrade", "-1"]],
              { "BindObject": "@Sound", "EventType": "LAYER_TOGGLE_TRUE", "HandleInfoArr": ["onSound"] },
              { "BindObject": "@Sail", "EventType": "LAYER_BUTTON_CLICK", "HandleInfoArr": [
                  { "HandleId": "onNothing" }, { "HandleType": "OPEN_ENTRANCE", "HandleId": "none" },
                  { "HandleType": "OPEN_LAYERFUNCTION", "HandleId": "onLast" }] },
              { "BindObject": "@Anchor", "EventType": "LAYER_BUTTON_EXTEND_CLICK", "HandleInfoArr": ["onClick"] },
              { "BindObject": "@Anchor", "EventType": "LAYER_BUTTON_EXTEND_DOWN", "HandleInfoArr": ["onDown"] },
              { "BindObject": "@Anchor", "EventType": "LAYER_BUTTON_EXTEND_UP", "HandleInfoArr": ["onUp"] },
              { "BindObject": "@Anchor", "EventType": "LAYER_BUTTON_EXTEND_LONG_DOWN", "HandleInfoArr": ["onLong"] },
              { "BindObject": "@Anchor", "EventType": "LAYER_BUTTON_EXTEND_LONG_DOWN_END", "HandleInfoArr": ["onLongEnd"] }] })",
          Widget("Sail", -300, "QuillButton") + "," + Widget("Sound", 0, "QuillToggle") + "," +
              Widget("Anchor", 300, "UIButtonExtension"),
          SCRIPT);
    Run("open()");
    {
        const ExpectedLine line("Harbour_Binder.lua's callBindFunc: the screen's script has no function \"none\"");
        Click(LEFT);
        EXPECT_EQ(Heard(), "onSail  onTrade -1 onLast  ") << "the others are called all the same";
    }
    Click(MIDDLE);
    EXPECT_EQ(Heard(), "onSound  ");
    // The second click switches the toggle off, and only LAYER_TOGGLE_TRUE is bound.
    Click(MIDDLE);
    EXPECT_EQ(Heard(), "") << "only what it is bound for";

    Click(RIGHT);
    EXPECT_EQ(Heard(), "onDown  onUp  onClick  ");
    // The finger is let go on the button and then away from it: after a long press both end alike,
    // with `onUp` before `onLongEnd`. The short click afterwards shows that nothing of the long
    // press is left over.
    for (const Vector2 end : {RIGHT, OUTSIDE})
    {
        Press(RIGHT);
        Run(17); // 1.7 s
        Release(end);
        EXPECT_EQ(Heard(), "onDown  onLong  onUp  onLongEnd  ") << "a long press is no click";
        Click(RIGHT);
        EXPECT_EQ(Heard(), "onDown  onUp  onClick  ");
    }
    const auto *events = SceneObject::Find("UIBaseRoot/Main/Harbour")->Get<UIBindEvent>();
    std::string bound;
    // Each object is listed once, in the order of its first binding, though Sail is bound three
    // times and Anchor five times.
    for (const Ref<SceneObject> &object : events->LayerBinder->GetEventBindObject()) bound += object->Name() + " ";
    EXPECT_EQ(bound, "Sail Sound Anchor ");
}

TEST_F(BoundPage, TellsWhichItemIsPressed)
{
    // The binding names the list, a widget inside its items, and the function with its argument.
    // The function gets the group's index, the item's index and then that argument. `Init` is
    // replaced here and fills the list while the page opens, so items that already exist have to
    // be bound too.
    Begin(
        R"({ "type": "Quillmark.Framework.UI.UIBindEvent", "mEvent2ScrollViewBindInfoArr": [["@Ships", "Sail", ["onSail", "now"]]] })",
        R"({ "name": "Ships", "rect": { "SizeDelta": [300, 400] },
        "components": [{ "type": "Engine.Image" }, { "type": "Quillmark.Framework.UI.LayoutScrollRect", "Content": "@Ships/Content", "IsHorizontal": false }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "Pivot": [0, 1], "SizeDelta": [0, 0] },
            "components": [{ "type": "Engine.VerticalGroup" }], "children": [
                { "name": "Group", "rect": { "SizeDelta": [300, 200] }, "components": [{ "type": "Engine.VerticalGroup" }], "children": [
                    { "name": "Ship", "rect": { "SizeDelta": [300, 200] }, "children": [)" +
            Widget("Sail", 0, "QuillButton") + "] }] }] }] }",
        SCRIPT + std::string(R"lua(
              function show(count)
                  list:Refit({ list:CreateGroupInfo(0, count, false) })
                  list:Refresh(false, false, nil, nil, 0, 0, true)
              end
              classes.Harbour.Init = function(self, own)
                  list = own.Transform:Find("Ships").Owner:Get(Quillmark.Framework.UI.LayoutScrollRect)
                  show(1)
              end
          )lua"));
    Run("open()");
    Click({0, 100});
    EXPECT_EQ(Heard(), "onSail 0 0 now ") << "though the list was filled before";
    // Ships are 200 high in a list of 400, so two fit. With item 7 scrolled to the top, y 100 hits
    // 7 and y -100 hits 8. Items are reused while scrolling, so the index has to be the current
    // one and not that of the first filling.
    Run("show(20) list:ScrollTo(0, 7, 0, 0)");
    Click({0, 100});
    Click({0, -100});
    EXPECT_EQ(Heard(), "onSail 0 7 now onSail 0 8 now ") << "as the items are used now";
}

TEST_F(BoundPage, HearsNothingAfterItsEnd)
{
    Begin(R"({ "type": "Quillmark.Framework.UI.UIBindEvent", "mEvent2CommonBindInfoArr": [
              ["@Leave", "leave"], ["@Sail", "sail"]] })",
          Widget("Leave", -300, "QuillButton") + "," + Widget("Map", 0, "Quillmark.Lua.UIEventListener") + "," +
              Widget("Sail", 300, "QuillButton"),
          R"lua(
              classes.Harbour = {}
              for _, step in ipairs({ "sail", "DoClose", "DoDestroy" }) do
                  classes.Harbour[step] = function() hear(step) end
              end
              function classes.Harbour:Init(own)
                  local map = own.Transform:Find("Map").Owner:Get(Quillmark.Lua.UIEventListener)
                  map.onBeginDrag = function() hear("drag") end
                  map.onEndDrag = function(_, event) hear("until", event.Position.x) end
              end
              function classes.Harbour:leave() hear("leave") pages:ClosePage(1) end
          )lua");
    using enum PointerChange::EKind;
    // Unlike `Press` and `Release`, this runs no frame, so that several fingers can act within the
    // same one.
    const auto tell = [](PointerChange::EKind aKind, int32_t aFinger, Vector2 aPoint) {
        Input::Tell({aKind, aFinger, PlaceOf(aPoint)});
    };
    Run("open()");
    tell(PRESSED, 1, MIDDLE);
    tell(MOVED, 1, {80, 0});
    Run();
    // Both buttons are pressed before either is released. Finger 0 is let go first, and its click
    // closes the page, so the click on Sail comes too late in the same frame.
    for (const auto kind : {PRESSED, RELEASED})
    {
        tell(kind, 0, LEFT);
        tell(kind, 2, RIGHT); // in the frame in which the page closes
    }
    tell(RELEASED, 1, {80, 0});
    Run();
    // `sail` is missing, but the drag that had begun still gets its end, before `DoClose`. Its x
    // is 135 + 80 / 4 = 155.
    EXPECT_EQ(Heard(), "drag leave until 155.0 DoClose DoDestroy ");
}

TEST(UIBindEvent, TellsThePackerWhatCantWork)
{
    // Each entry is one binding with the fault expected for it, where an empty text means none. A
    // lone "@" stands for the object that holds the bindings, here Top, which has no button. Sail
    // has a plain button, so bindings to a toggle or an extended button must fail.
    for (
        const auto &[entry, fault] :
        {std::pair(R"(["@Sail", "go"])", ""),
         std::pair(R"(["@", "go"])", "EventType: Bind Button Click Failed! Can't find Button in Object Top!"),
         std::pair(R"({ "BindObject": "@Sail", "EventType": "LAYER_TOGGLE_TRUE", "HandleInfoArr": ["go"] })",
                   "Can't find Toggle in Object Sail!"),
         std::pair(R"({ "BindObject": "@Sail", "EventType": "LAYER_BUTTON_EXTEND_UP", "HandleInfoArr": ["go"] })",
                   "Can't find ButtonExt in Object Sail!"),
         std::pair(R"({ "BindObject": "@Sail", "HandleInfoArr": ["go"] })", "EventType: nothing happens then"),
         std::pair(
             R"({ "BindObject": "@Sail", "EventType": "LAYER_BUTTON_CLICK", "HandleInfoArr": [{ "HandleId": "go" }] })",
             "nothing is called"),
         std::pair(R"({ "EventType": "LAYER_BUTTON_CLICK", "HandleInfoArr": ["go"] })", "BindObject: there is none")})
    {
        const std::vector<JsonError> faults = FaultsInTemplate(ParseJson(
            R"({ "name": "Top", "components": [{ "type": "Quillmark.Framework.UI.UIBindEvent", "mEvent2CommonBindInfoArr": [)" +
            std::string(entry) + R"(] }], "children": [)" + Widget("Sail", 0, "Engine.Button") + "] }"));
        std::string all;
        for (const JsonError &one : faults) all += one.what();
        // This line decides the case without a fault, because the search below finds an empty text
        // in any string. With a fault, the search also makes sure that it is the right one.
        EXPECT_EQ(all.empty(), !*fault) << all;
        EXPECT_NE(all.find(fault), std::string::npos) << all;
    }
}
