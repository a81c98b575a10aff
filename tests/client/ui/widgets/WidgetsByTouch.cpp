/*
 * Plays touches on a canvas and checks which widgets hear them. The fixture builds red buttons
 * that append their names to one shared string, and a check takes that string and empties it, so
 * an expectation covers just what happened since the last one. Scripts run in the fixture's own
 * Lua environment and reach the widgets through its globals. The tests cover panes that pass
 * clicks on, dragging, a script's callback on a slider, an undrawn blocker, clear pixels and a
 * listener with delegates.
 */
#include "client/ui/widgets/Draggable.h"
#include "client/ui/widgets/EventTriggerListener.h"
#include "client/ui/widgets/ImageAlphaHit.h"
#include "client/ui/widgets/QuillSlider.h"
#include "client/ui/widgets/TouchPenetrate.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasScaler.h"
#include "tests/engine/ui/Desk.h"

using namespace Engine;
using Quillmark::Tools::Draggable;

namespace
{
// The mouse's pointers are negative, so they can't collide with the fingers, which count from 0.
constexpr int32_t MOUSE = -1, FINGER = 0, RIGHT = -2;

class Touches : public Desk
{
protected:
    void Run(const std::string &aScript) { mLua.Run(aScript, "test"); }
    Button *AddButton(const std::string &aName, Vector2 aPosition, Vector2 aSize)
    {
        // The name is captured by copy because the handler outlives this call.
        auto *button = AddImage(aPosition, aSize, {1, 0, 0, 1})->Owner().Add<Button>();
        button->OnClick.Add([=, this] { mHeard += aName + " "; });
        return button;
    }
    /// Pressed, moved there and let go.
    void Pull(Vector2 aFrom, Vector2 aTo, int32_t aPointer)
    {
        Press(aFrom, aPointer);
        MoveTo((aFrom + aTo) * 0.5f, aPointer);
        MoveTo(aTo, aPointer);
        Release(aTo, aPointer);
    }
    std::string Heard() { return std::exchange(mHeard, ""); }

    std::string mHeard;
    LuaEnvironment mLua;
};
}

TEST_F(Touches, GoThroughToWhatIsBelow)
{
    // What is added later lies on top, so without a pane high would hide low within its 80 by 80.
    AddButton("low", {0, 0}, {90, 90});
    AddButton("high", {0, 0}, {80, 80});
    const auto addPane = [this](Vector2 aSize)
    {
        Image *pane = AddImage({0, 0}, aSize, {1, 1, 1, 0.5f});
        AddImage({0, 0}, {20, 20}, {}, &pane->Transform()); // a picture on it
        return pane->Owner().Add<TouchPenetrate>();
    };
    TouchPenetrate *lower = addPane({70, 70});
    lower->Owner().Add<Button>()->OnClick.Add([this] { mHeard += "pane "; });
    const auto click = [this](Vector2 aPoint, int32_t aPointer)
    {
        Press(aPoint, aPointer);
        Release(aPoint, aPointer);
        return Heard();
    };
    // With PenetrateOneLayer off a click reaches everything below, topmost first, and the pane's
    // own button is heard last.
    EXPECT_EQ(click({50, 50}, MOUSE), "high low pane ");
    // (10, 10) lies on the pane's child picture of 20 by 20, which must not swallow the click.
    EXPECT_EQ(click({10, 10}, FINGER), "high low pane ");
    TouchPenetrate *upper = addPane({60, 60});
    EXPECT_EQ(click({10, 10}, FINGER), "high low pane ") << "each once, through both panes";
    lower->PenetrateOneLayer = true;
    // (65, 65) is within the lower pane's 70 but beyond the upper one's 60, so a single pane takes
    // part, and its one layer is high.
    EXPECT_EQ(click({65, 65}, MOUSE), "high pane ");
    upper->PenetrateOneLayer = true;
    EXPECT_EQ(click({10, 10}, MOUSE), "high pane ");

    upper->PenetrateOneLayer = lower->PenetrateOneLayer = false;
    // The pane goes while its own click is being handled. That click must still reach everyone,
    // and the next finds only the upper pane, which has no button to write a name.
    lower->Owner().Get<Button>()->OnClick.Add([&] { DestroyNow(&lower->Owner()); });
    EXPECT_EQ(click({10, 10}, MOUSE), "high low pane ");
    EXPECT_EQ(click({10, 10}, MOUSE), "high low ");
}

TEST_F(Touches, MoveThingsThatStayUnderThem)
{
    Button *button = AddButton("ball", {0, 0}, {10, 10});
    // The pixels are compared with RED exactly, so no tint may change the button while it is held.
    button->Transition = Selectable::ETransition::NONE;
    // With the pivot in the middle, the button's place is its centre, which is the pixel that
    // expectAt looks at.
    button->Rect().SetPivot({0.5f, 0.5f});
    button->Owner().Add<Draggable>();
    auto *scaler = mCanvas->Owner().Add<CanvasScaler>();
    scaler->Mode = CanvasScaler::EMode::PIXELS;
    Camera *camera = AddCamera({7, 3, -10});
    camera->FieldOfView = 50;
    Vector2 place(5, 5);
    const auto expectAt = [&](Vector2 aPoint)
    {
        // The next pull must start on the button, so its last place is kept.
        place = aPoint;
        const Picture picture = Draw();
        EXPECT_EQ(picture.At(int(aPoint.x), int(aPoint.y)), RED);
        // A pixel in the other half of the screen shows that no second button was left behind.
        EXPECT_EQ(picture.At(int(aPoint.x) < 100 ? 150 : 50, 50), BLACK);
        // A pull ends on the button it began on, yet it must not count as a click.
        EXPECT_EQ(Heard(), "");
    };
    for (const auto &[mode, factor] : {std::pair(Canvas::EMode::SCREEN, 1.f),
                                       {Canvas::EMode::SCREEN, 2.f},
                                       {Canvas::EMode::CAMERA, 1.f},
                                       {Canvas::EMode::CAMERA, 1.5f}})
    {
        mCanvas->Mode = mode;
        mCanvas->Camera = camera;
        scaler->Factor = factor;
        Draw(); // the canvas takes its size
        // Local zero is the canvas's middle, (100, 50) on this screen of 200 by 100.
        button->Transform().SetLocalPosition({});
        place = {100, 50};
        for (const int32_t pointer : {MOUSE, FINGER})
        {
            Pull(place, {40, 70}, pointer);
            expectAt({40, 70});
            Pull(place, {170, 20}, pointer);
            expectAt({170, 20});
            Pull(place, {500, 30}, pointer);
            expectAt({199, 30}); // at the edge
        }
    }

    Press(place, FINGER);
    MoveTo({100, 50}, FINGER);
    Press({100, 50}, 1); // another finger moves nothing
    MoveTo({150, 80}, 1);
    expectAt({100, 50});
    // The button vanishes while a finger drags it, so it may miss the release. The click
    // afterwards must work as if no drag were pending.
    button->Owner().SetActive(false); // in the middle of it
    Release({100, 50}, FINGER);
    Release({150, 80}, 1);
    button->Owner().SetActive(true);
    Click({100, 50});
    EXPECT_EQ(Heard(), "ball ");
}

TEST_F(Touches, TellScriptsThatASliderWasLetGo)
{
    SceneObject *object = Add(R"({ "name": "Music", "rect": { "SizeDelta": [100, 20] }, "components": [
        { "type": "Engine.Image" }, { "type": "Engine.QuillSlider", "Most": 100 }] })");
    mLua.Globals().Set("slider", object->Get<QuillSlider>());
    Run(R"lua(
        told = ""
        slider.onPointerUpFunc = function()
            told = told .. string.format("%.0f ", slider.Value)
            slider.onPointerUpFunc = function() told = told .. "last" slider.Owner:DestroyNow() end
        end)lua");
    // The slider spans x from 50 to 150, so letting go at 100 gives 50 of 100.
    Pull({60, 50}, {100, 50}, FINGER);
    // (140, 90) is far below the slider, but it was pressed there and still hears the release. By
    // now the script has put in its second function, which destroys the slider from within its own
    // call.
    Pull({60, 50}, {140, 90}, MOUSE);
    Run("assert(told == '50 last', told)");
}

TEST_F(Touches, StopAtWhatIsNotSeen)
{
    AddButton("button", {0, 0}, {200, 100});
    Add(R"({ "name": "Pane", "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [50, 50] },
        "components": [{ "type": "Quillmark.UI.NonDrawRaycast" }] })");
    mLua.Globals().Set("pane", SceneObject::Find("Canvas/Pane"));
    // The pane lies over the button here, yet the button's colour shows.
    EXPECT_EQ(Draw().At(25, 25), RED);
    const auto expectAt = [this](Vector2 aPoint, const char *aHeard)
    {
        Click(aPoint);
        EXPECT_EQ(Heard(), aHeard);
    };
    expectAt({25, 25}, "");
    expectAt({75, 25}, "button ");
    // The size changes while the pane is inactive, and the next change comes while it is active:
    // both must move the border of what it blocks.
    Run("pane.Active = false pane.Transform.SizeDelta = Engine.Vector2(100, 50) pane.Active = true");
    expectAt({75, 25}, "");
    Run("pane.Transform.SizeDelta = Engine.Vector2(50, 50)");
    expectAt({75, 25}, "button ");
    Run("pane:Get(TransparentGraphic).IsTarget = false");
    expectAt({25, 25}, "button ");

    Run(R"lua(
        assert(CanvasTools.GetFuncName(pane:Get(Quillmark.UI.NonDrawRaycast), "Fill") == "TransparentGraphic.Fill")
        assert(CanvasTools.GetFuncName(Engine.Vector2(0, 0)) == "Vector2" and CanvasTools.GetFuncName({}) == "LuaTable")
        assert(CanvasTools.GetFuncName(nil, "Fill") == "<null>" and CanvasTools.GetFuncName(1, "a") == "number.a"))lua");
}

TEST_F(Touches, GoThroughHolesInPictures)
{
    AddButton("low", {0, 0}, {100, 100});
    Picture picture(3, 1, RED);
    picture.At(1, 0) = CLEAR;
    Sprite *sprite = ToSprite(picture);
    // If the sprite's part were ignored, a click at 25 of 100 would fall on the picture's first
    // pixel, which is red, and high would hear it.
    sprite->Rect = {{1, 0}, {2, 1}}; // its left half is clear
    Button *high = AddButton("high", {0, 0}, {100, 100});
    high->Owner().Get<Image>()->SetSprite(sprite);
    auto *holes = high->Owner().Add<ImageAlphaHit>();
    const auto expectLeft = [this](const char *aHeard)
    {
        Click({25, 50});
        EXPECT_EQ(Heard(), aHeard);
        Click({75, 50});
        EXPECT_EQ(Heard(), "high ");
    };
    expectLeft("low ");
    // Disabling the component changes nothing; the holes last until it is destroyed.
    holes->SetEnabled(false);
    expectLeft("low ");
    DestroyNow(holes);
    expectLeft("high ");
}

TEST_F(Touches, AreHeardByTheClientsOwnCode)
{
    SceneObject &object = AddImage({0, 0}, {50, 50}, {})->Owner();
    EventTriggerListener &listener = EventTriggerListener::GetListener(object);
    EXPECT_EQ(&EventTriggerListener::GetListener(object), &listener);
    const auto hear = [&](const char *aWhat)
    {
        // aWhat is copied, since it ends with the call to hear, while the delegate lives on in the
        // listener.
        return EventTriggerListener::UIDelegate(
            [&, aWhat](SceneObject *aObject)
            {
                mHeard += aWhat;
                EXPECT_EQ(aObject, &object);
            });
    };
    listener.onPointerEnter += hear("enter ");
    listener.onPointerExit += hear("exit ");
    listener.onPointerDown += hear("down ");
    listener.onPointerUp += hear("up ");
    listener.onPointerClick += hear("click ");
    for (const int32_t pointer : {MOUSE, FINGER, RIGHT})
    {
        Press({25, 25}, pointer);
        Release({25, 25}, pointer);
        // Moving off brings the exit, and lets the next round begin with an enter again.
        MoveTo({90, 90});
        EXPECT_EQ(Heard(), pointer == RIGHT ? "" : "enter down up click exit ");
    }
}
