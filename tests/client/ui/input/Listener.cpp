/*
 * Plays a person at a desk with Lua listeners on it and checks which functions are called, in
 * which order and with what. A test names an object as a Lua global, a script hangs functions on
 * it through UIEventListener, and presses, moves and strokes make them note words, which Heard()
 * hands over and empties. Buttons, tabs, controls, text fields and things in the world are tried,
 * the last also for whether the picture agrees with what gets pressed. The random run at the end
 * has no expectations and only has to get through.
 */
#include "client/ui/input/UIEventListener.h"

#include "client/ui/widgets/QuillToggleGroup.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/ui/InputField.h"
#include "tests/engine/ui/Desk.h"
#include "tests/support/Console.h"

#include <random>

using namespace Engine;
using Quillmark::Lua::UIEventListener;

namespace
{
/// A desk with scripts that listen to what is on it.
class Listeners : public Desk
{
protected:
    Listeners()
    {
        Run(R"lua(
            heard = ""
            function hear(...)
                for _, word in ipairs({...}) do heard = heard .. tostring(word) .. " " end
            end
            Listener = Quillmark.Lua.UIEventListener)lua");
    }

    void Run(const std::string &aScript) { mLua.Run(aScript, "test"); }
    std::string Heard()
    {
        LuaTable globals = mLua.Globals();
        const auto heard = globals.Get<std::string>("heard");
        globals.Set("heard", "");
        return heard;
    }
    void Name(const char *aName, Object *aObject) { mLua.Globals().Set(aName, aObject); }

    // As a member of the derived class it goes before the desk beneath it, so a test whose scripts
    // should hear of the end has to end the application itself.
    LuaEnvironment mLua;
};
}

TEST_F(Listeners, HearWhatThePlayerDoes)
{
    Name("card", &AddImage({10, 10}, {100, 100}, {})->Owner());
    // Click and the position function hear the same tap under different rules: the limit in time
    // and a long press hold back the first, not the second.
    Run(R"lua(
        for _, kind in ipairs({ "Click", "LongPress", "PointDown", "PointUp" }) do
            Listener["SetOn" .. kind .. "LuaEvent"](card, function(object) hear(kind, object == card) end)
        end
        Listener.SetOnHoverLuaEvent(card, function(_, isOver) hear(isOver and "in" or "out") end)
        Listener.SetOnClickPositonLuaEvent(card, function(_, event) hear(event.Position.x) end))lua");
    for (int i = 0; i < 10; ++i) Frame::Run(0.1);

    Press({50, 50});
    Release({50, 50});
    EXPECT_EQ(Heard(), "in PointDown true PointUp true Click true 50.0 ");
    Click({50, 50});
    EXPECT_EQ(Heard(), "PointDown true PointUp true 50.0 ") << "clicks come at most twice a second";
    // A second goes by, so the missing Click below comes from the length of the press and not from
    // the limit.
    for (int i = 0; i < 10; ++i) Frame::Run(0.1);
    Press({50, 50});
    for (int i = 0; i < 3; ++i) Frame::Run(0.1);
    Release({50, 50});
    EXPECT_EQ(Heard(), "PointDown true LongPress true PointUp true 50.0 ") << "a long press is no click";

    Press({50, 50});
    // Hiding the card drops the press: neither PointUp nor LongPress follows, and once shown again
    // it is merely hovered anew.
    Run("card.Active = false");
    Release({50, 50});
    Run("card.Active = true");
    for (int i = 0; i < 3; ++i) Frame::Run(0.1);
    EXPECT_EQ(Heard(), "PointDown true in ") << "nobody presses it any more";

    // The move to 80 gives BeginDrag and Drag. Hiding the card ends the drag, and the moves to 70
    // and 60 give no further Drag.
    Run("for _, step in ipairs({ 'BeginDrag', 'Drag', 'EndDrag' }) do Listener['SetOn' .. step .. 'LuaEvent'](card, "
        "function() hear(step) end) end");
    Press({50, 50});
    MoveTo({80, 50});
    Run("card.Active = false");
    MoveTo({70, 50});
    Run("card.Active = true");
    MoveTo({60, 50});
    Release({60, 50});
    EXPECT_EQ(Heard(), "PointDown true BeginDrag Drag EndDrag in ") << "what was hidden has let go";

    // bEnable holds back clicks but not presses; ClearListener leaves nothing, not even the end of
    // the hover when the pointer goes away.
    Run("Listener.Get(card).bEnable = false");
    Click({50, 50});
    EXPECT_EQ(Heard(), "PointDown true PointUp true ");
    Run("Listener.ClearListener(card)");
    Click({50, 50});
    MoveTo({300, 300});
    EXPECT_EQ(Heard(), "");
}

TEST_F(Listeners, HearOfButtonsAndTabs)
{
    for (int i = 0; i < 2; ++i)
        Name(i ? "second" : "first", AddImage({10 + i * 100, 10}, {80, 80}, {})->Owner().Add<QuillToggle>());
    Name("button", AddImage({10, 150}, {80, 80}, {})->Owner().Add<QuillButton>());
    // The group is inactive while m_toggles is filled, so it wakes up with first already in it;
    // second joins by RegisterToggle and gets index 1.
    Run(R"lua(
        Listener.SetLuaButtonClick(button, function(object) hear(object == button.Owner) end)
        tabs = Engine.SceneObject("Tabs")
        tabs.Active = false
        group = tabs:Add(QuillToggleGroup)
        group.m_toggles = { first } -- as a template does
        tabs.Active = true
        group:RegisterToggle(second)
        group:RegisterActiveToggleChange(function(index) hear("tab", index) end)
        group:SetActiveToggleIndex(0))lua");
    EXPECT_EQ(Heard(), "tab 0 ");
    Click({50, 190});
    EXPECT_EQ(Heard(), "true ");
    Click({50, 50});
    EXPECT_EQ(Heard(), "") << "a tab can't be switched off";
    Click({150, 50});
    EXPECT_EQ(Heard(), "tab 1 ");
    // With a function registered for index 0, pressing that tab calls the function instead of
    // switching, and second stays on.
    Run(R"lua(assert(second.isOn and not first.isOn)
        group:ResigterToggleUnActive(0, function(index) hear("closed", index) end))lua");
    Click({50, 50});
    EXPECT_EQ(Heard(), "closed 0 ");
    Run("assert(second.isOn) button.playSound = false Listener.ClearButtonCB(button)");

    Run("group:RemoveToggle(first)");
    // Set up before the click that writes the line. A removed tab can still be pressed, but that
    // is logged and changes no tab.
    const ExpectedLine line("does nothing: it is not among the m_toggles of its group");
    Click({50, 50});
}

TEST_F(Listeners, HearWhatControlsAreSetTo)
{
    // Each entry is pasted behind the word type in the JSON below, so it starts with a type name
    // and leaves the closing brace to that text.
    constexpr const char *PARTS[] = {
        R"("Engine.Slider", "Handle": "@Part")",
        R"("Engine.Scrollbar", "Handle": "@Part", "Size": 0)",
        R"("Engine.ScrollRect", "Content": "@Part", "IsVertical": false)",
        R"("Engine.Dropdown", "Template": "@Part", "Value": 2, "Options": [{ "Text": "a" }, { "Text": "b" }, { "Text": "c" }])",
        R"("QuillToggle")",
        R"("QuillButton")"};
    const auto click = [this] { Click({50, 10}); };
    // Goes from aWay before the middle of the control, 50, to as far behind it; a negative way
    // runs from right to left.
    const auto drag = [this](float aWay)
    {
        Press({50 - aWay, 10});
        MoveTo({50, 10});
        MoveTo({50 + aWay, 10});
        Release({50 + aWay, 10});
    };
    struct Case
    {
        int Part, Kind;
        std::function<void()> Act;
        const char *Heard;
    };
    // On a control 100 wide, drag(25) touches 25, 50 and 75: the slider already answers the press,
    // the scrollbar just the moves. The scrolled content is 50 wider than its view, so the last 25
    // of the way make 0.5, while the first move only begins the drag. In the dropdown, y 50 is the
    // middle of three options between 20 and 80, index 1. Kinds 0, 18 and -1 give no calls.
    const Case cases[] = {
        {5, 1,
         [&]
         {
             click();
             Input::Tell(Stroke{.Key = EKey::ENTER});
             Frame::Run(0.1);
         },
         "1 "},
        {4, 5, click, "true "},
        {0, 6, [&] { drag(25); }, "0.25 0.5 0.75 "},
        {1, 7, [&] { drag(25); }, "0.5 0.75 "},
        {3, 8,
         [&]
         {
             click();
             Click({50, 50});
         },
         "2 1 "},
        {2, 16, [&] { drag(-25); }, "0.0 0.5 "},
        {5, 0, click, ""},
        {5, 18, click, ""},
        {5, -1, click, ""},
    };
    for (const auto &[part, kind, act, heard] : cases)
    {
        // The cases count on these sizes: a control of 100 by 20 in the corner and a Part of 150
        // by 60 from y 20 on. A dropdown's Part starts hidden, as it is the template of its list.
        SceneObject *control =
            Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 20] },
            "components": [{ "type": "Engine.Image" }, { "type": )" +
                std::string(PARTS[part]) + R"( }],
            "children": [{ "name": "Part", "active": )" +
                (part == 3 ? "false" : "true") + R"(,
                "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [150, 60], "AnchoredPosition": [0, 20] },
                "components": [{ "type": "Engine.VerticalGroup" }],
                "children": [{ "name": "Option", "rect": { "SizeDelta": [100, 20] },
                    "components": [{ "type": "Engine.Image" }, { "type": "Engine.Toggle" }] }] }] })");
        Name("control", control);
        mLua.Globals().Set("kind", kind);
        // A button hands over no value, so its kind is heard instead; a scroll view gives a pair,
        // of which x is kept.
        Run(R"lua(
            Listener.SetLuaEvent(control, function(object, value)
                if kind == 16 then value = value.x + 0 end
                hear(object == control and (value or kind))
            end, kind))lua");
        act();
        EXPECT_EQ(Heard(), heard) << kind;
        DestroyNow(control);
        Frame::Run(0.02);
    }
}

TEST_F(Listeners, HearWhatIsWritten)
{
    Name("field", &AddImage({0, 0}, {100, 20}, {})->Owner().Add<InputField>()->Owner());
    Run(R"lua(
        Listener.SetOnInputFieldChangedLuaEvent(field, function(_, text) plain = text end)
        Listener.SetOnGlyphInputFieldChangedLuaEvent(field, function(_, text) glyphs = text end))lua");
    // This click puts the cursor into the field; the later one, beyond its height of 20, leaves it
    // before the texts are compared.
    Click({50, 10});
    Input::Tell(Stroke{.Text = "ahoi"});
    Frame::Run(0.1);
    Click({50, 50});
    Run("assert(plain == 'ahoi' and glyphs == 'ahoi')");
}

TEST_F(Listeners, HearOfThingsInTheWorld)
{
    const std::pair<const char *, Pixel> colors[] = {{"red", RED}, {"green", GREEN}, {"blue", BLUE}};
    for (const auto &[name, color] : colors) Name(name, ToSprite(Picture(40, 40, color)));
    Name("page", &AddImage({150, 0}, {50, 100}, {1, 1, 1})->Owner());
    // The screen is 200 by 100, so x = -60 stands at pixel 40 and near covers 20 to 60. In the
    // same way far covers 40 to 80, high 70 to 110, hidden 130 to 170, and the page lies from 150
    // to 200. allowClickingSuccession lifts the limit in time, for the clicks below follow each
    // other quickly.
    Run(R"lua(
        camera = Engine.SceneObject("Camera")
        camera:Add(Engine.Camera).Height = 100 -- a unit is a pixel, from the middle of the screen
        camera:Add(Engine.ColliderRaycaster)
        function make(name, sprite, x, z, order)
            local object = Engine.SceneObject(name)
            object.Transform.Position = Engine.Vector3(x, 0, z)
            object:Add(Engine.BoxCollider).Size = Engine.Vector3(40, 40, 1)
            local look = object:Add(Engine.SpriteRenderer)
            look.Sprite, look.Order = sprite, order
            Listener.SetOnClickLuaEvent(object, function(it) hear(it.Name) end)
            Listener.Get(object).allowClickingSuccession = true
            return object
        end
        near = make("near", red, -60, 5, 0)
        far = make("far", green, -40, 9, 0)
        high = make("high", blue, -10, 20, 1)
        hidden = make("hidden", red, 50, 5, 0)
        Listener.SetOnClickLuaEvent(page, function(it) hear("page") end)
        Listener.Get(page).allowClickingSuccession = true
        Listener.SetOnEndDragLuaEvent(near, function(_, event) hear("to", event.Hit and event.Hit.Name) end))lua");

    // What is seen is what is pressed.
    const std::tuple<float, const char *, Pixel> cases[] = {
        {30, "near ", RED},  {55, "near ", RED}, {65, "far ", GREEN},   {75, "high ", BLUE},
        {95, "high ", BLUE}, {120, "", BLACK},   {140, "hidden ", RED}, {160, "page ", WHITE}};
    // At 55 near wins over far by its smaller z, 5 against 9; at 75 high wins over far by its
    // Order, though its z is 20. At 160 the page lies before hidden.
    for (const auto &[x, name, color] : cases)
    {
        EXPECT_EQ(Draw().At(int32_t(x), 50), color) << x;
        Click({x, 50});
        EXPECT_EQ(Heard(), name) << x;
        EXPECT_EQ(EventSystem::Current()->IsOverUI(-1), x > 150) << x;
    }

    // event.Hit is what lies under the pointer when the drag ends. Released over high, near gets
    // no click.
    Press({30, 50});
    MoveTo({60, 50});
    MoveTo({90, 50});
    Release({90, 50});
    EXPECT_EQ(Heard(), "to high ");
    Run("Listener.Get(near).onClickPosition = function(_, event) hear(event.IsDragging and 'dragged' or 'clicked') "
        "end");
    // This release is still on near, so its click comes in spite of the drag, and IsDragging tells
    // it from a plain one.
    Press({30, 50});
    MoveTo({50, 50});
    Release({50, 50});
    Click({30, 50});
    EXPECT_EQ(Heard(), "near dragged to near near clicked ") << "whoever moves a map by it can tell";
    Run("Listener.Get(near).onClickPosition = nil");
    // Solid things cover what is behind them, however that is drawn: a wall before "high" and half of "near".
    Run(R"lua(
        wall = Engine.Mesh("wall")
        wall.Points = { Engine.Vector3(-20, -20, 0), Engine.Vector3(-20, 20, 0), Engine.Vector3(20, 20, 0),
                        Engine.Vector3(20, -20, 0) }
        wall:SetTriangles({ 0, 1, 2, 2, 3, 0 })
        solid = Engine.SceneObject("solid")
        solid.Transform.Position = Engine.Vector3(-30, 0, 7)
        solid:Add(Engine.BoxCollider).Size = Engine.Vector3(40, 40, 1)
        solid:Add(Engine.MeshRenderer).Mesh = wall
        Listener.SetOnClickLuaEvent(solid, function(it) hear(it.Name) end)
        Listener.Get(solid).allowClickingSuccession = true)lua");
    const std::tuple<float, const char *, Pixel> covered[] = {
        {55, "near ", RED}, {65, "solid ", WHITE}, {85, "solid ", WHITE}, {95, "high ", BLUE}};
    // The wall covers 50 to 90 at z 7. It is behind near at 5, so 55 stays red, and before far at
    // 9 and high at 20, whose Order does not help it here. 95 lies beyond its edge.
    for (const auto &[x, name, color] : covered)
    {
        EXPECT_EQ(Draw().At(int32_t(x), 50), color) << x;
        Click({x, 50});
        EXPECT_EQ(Heard(), name) << x;
    }

    // So it is with screens in the world.
    Run(R"lua(
        sign = Engine.SceneObject("sign")
        sign:Add(Engine.Canvas).Mode = Engine.Canvas.EMode.WORLD
        sign:Add(Engine.GraphicRaycaster)
        picture = Engine.SceneObject("picture", sign.Transform)
        picture:Add(Engine.Image).Color = Engine.Color(0, 1, 0)
        picture.Transform.SizeDelta = Engine.Vector2(8, 8)
        Listener.SetOnClickLuaEvent(picture, function(it) hear(it.Name) end)
        Listener.Get(picture).allowClickingSuccession = true)lua");
    // The picture is centred on pixel 70, 60, where the wall stands at z 7: at 9 it is hidden
    // behind the wall, at 6 it is in front.
    for (const auto &[distance, name, color] : {std::tuple(9.0f, "solid ", WHITE), {6.0f, "picture ", GREEN}})
    {
        SceneObject::Find("sign")->Transform().SetPosition({-30, 10, distance});
        EXPECT_EQ(Draw().At(70, 60), color) << distance;
        Click({70, 60});
        EXPECT_EQ(Heard(), name) << distance;
    }

    Run("camera:Get(Engine.ColliderRaycaster).Layers = 0");
    Click({30, 50});
    EXPECT_EQ(Heard(), "");
    Run("wall:Destroy()");
}

TEST_F(Listeners, StandWhateverScriptsDoMeanwhile)
{
    Camera *camera = AddCamera({100, 50, -10}); // sees the world where the screen has the same numbers
    camera->Height = 100;
    Name("camera", &camera->Owner());
    Name("canvas", &mCanvas->Owner());
    Name("sprite", ToSprite(Picture(20, 20, RED)));
    // Destroyed objects stay in the list, so later deeds reach for them too; from 60 on, a new one
    // takes a random place. Listeners call act() themselves, so one deed can set off another:
    // depth allows three within each other, and pcall sees to it that depth is counted down again
    // after an error.
    Run(R"lua(
        camera:Add(Engine.ColliderRaycaster)
        local kinds = { Engine.Canvas, Engine.GraphicRaycaster, Engine.CanvasGroup, Engine.Image, Engine.Label,
                        Engine.RectMask, Engine.Mask, Engine.Button, Engine.Toggle, Engine.Slider, Engine.Scrollbar,
                        Engine.InputField, Engine.ScrollRect, Engine.VerticalGroup, Engine.GridGroup,
                        Engine.ContentFitter, Engine.SpriteRenderer, Engine.BoxCollider, Engine.SphereCollider,
                        QuillButton, Engine.Camera, Engine.EventSystem }
        local objects, random, depth = {}, math.random, 0
        local function any() return objects[random(#objects)] end
        local function anyParent() return (random(3) == 1 and any() or canvas).Transform end
        local function anyPart()
            local parts = any().Components
            return parts[random(#parts)]
        end
        local deeds = {
            function()
                local object = Engine.SceneObject("Thing", random(4) > 1 and anyParent() or nil)
                objects[#objects < 60 and #objects + 1 or random(60)] = object
                object.Transform.Position = Engine.Vector3(random(-100, 200), random(-50, 100), random(0, 9))
                object:MakeRect().SizeDelta = Engine.Vector2(random(0, 100), random(0, 100))
                for _ = 1, 3 do object:Add(kinds[random(#kinds)]) end
                Listener.SetLuaEvent(object, function() act() end, random(17))
            end,
            function() any().Active = random(3) > 1 end,
            function() anyPart().Enabled = random(3) > 1 end,
            function() any().Transform:SetParent(random(4) > 1 and anyParent() or nil) end,
            function() any().Transform.SiblingIndex = random(0, 5) end,
            function() any().Transform:Move(Engine.Vector3(random(-20, 20), random(-20, 20), 0)) end,
            function() any():Get(Engine.Canvas).Mode = random(0, 2) end,
            function() any():Get(Engine.SpriteRenderer).Sprite = sprite end,
            function() anyPart():Destroy() end,
            function() any():Destroy() end,
        }
        math.randomseed(1)
        function act()
            depth = depth + 1
            if depth < 4 then pcall(deeds[random(#deeds)]) end -- many make no sense, and say so
            depth = depth - 1
        end)lua");
    // The same seed gives the same numbers everywhere, and a plain remainder keeps it so, whereas
    // the standard distributions may differ between libraries.
    std::mt19937 random(1);
    const auto below = [&](int aEnd) { return int(random() % unsigned(aEnd)); };
    for (int i = 0; i < 2000; ++i)
    {
        Run("act() act()");
        // Kinds come in any order for pointers -2 to 1, so a release may come without a press.
        // Braces are evaluated from left to right, which fixes the order of the draws.
        Input::Tell({PointerChange::EKind(below(4)), below(4) - 2, {below(200), below(100)}});
        Frame::Run(0.02);
    }
    Application::End(); // while its scripts can hear of it
}
