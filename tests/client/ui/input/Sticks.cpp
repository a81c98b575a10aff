/*
 * These checks drive on-screen joysticks with fingers, keys and frames, then compare what reaches
 * the game's `TGame:joyStickFace` and what is drawn. The fixture builds a stick from a template,
 * puts a recording `TGame` into Lua, and reads back one physics step at a time as text such as "0
 * 1", or "nil nil" when the stick points nowhere. Input persists from one step to the next, so
 * each check lets go of its fingers and keys before it relies on a stick at rest.
 */
#include "client/lua/LuaGlobalState.h"
#include "client/ui/input/DynamicJoystick.h"
#include "client/ui/input/FloatingJoystick.h"
#include "engine/ui/Button.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
constexpr int32_t MOUSE = -1;

/// A stick on the left half of the desk, red with a green handle, and a game that notes what it hears of it.
class Sticks : public ScriptDesk
{
protected:
    // `aClass` is the component's name in the template, while T is the C++ type it is fetched as,
    // which may be a base such as Joystick. The transparent graphic lets the whole left half take
    // touches, since Base and Knob are no targets. Base is 80 wide, so the stick's radius is 40.
    // Scripts reach the component as the global `stick`.
    template <class T>
    T *AddStick(const std::string &aClass)
    {
        SceneObject *stick = AddFor("stick", R"({
            "name": "Stick", "rect": { "AnchorMin": [0, 0], "AnchorMax": [0.5, 1], "SizeDelta": [0, 0] },
            "components": [
                { "type": ")" + aClass + R"(", "Background": "@Base", "Handle": "@Base/Knob" },
                { "type": "TransparentGraphic" }],
            "children": [{
                "name": "Base",
                "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "AnchoredPosition": [60, 60], "SizeDelta": [80, 80] },
                "components": [{ "type": "Engine.Image", "Color": "#ff0000", "IsTarget": false }],
                "children": [{ "name": "Knob", "rect": { "SizeDelta": [20, 20] },
                               "components": [{ "type": "Engine.Image", "Color": "#00ff00", "IsTarget": false }] }] }] })",
                                    aClass);
        Listen();
        Pass(0.02);
        return stick->Get<T>();
    }
    static void Listen()
    {
        // `select("#", ...)` also counts trailing nils, so a stick at rest has to pass two nils
        // rather than no arguments at all.
        Run(R"lua(
            heard = {}
            TGame = {}
            function TGame:joyStickFace(...)
                assert(self == TGame and select("#", ...) == 2)
                local x, y = ...
                heard[#heard + 1] = tostring(x) .. " " .. tostring(y)
            end)lua");
    }
    /// What the game hears in one physics step.
    static std::string Face()
    {
        // The list is emptied first, so that the count below proves one call per step, even at
        // rest. It also means that just one stick may be alive when this is called.
        Run("heard = {}");
        Frame::Run(0.02);
        EXPECT_EQ(Lua().Globals().Get<LuaTable>("heard").Length(), 1);
        return Lua().Globals().Get<LuaTable>("heard").Get<std::string>(1);
    }
    static void Hold(EKey aKey) { Input::Tell(Stroke{.Key = aKey}); }
};
}

TEST_F(Sticks, TellTheGameWhereTheyPoint)
{
    for (const char *name : {"CorvaneJoyStick", "CorvaneJoyStick2"})
    {
        auto *stick = AddStick<Joystick>(name);
        EXPECT_EQ(Face(), "nil nil");
        Hold(EKey::RIGHT);
        Frame::Run(0.02);
        EXPECT_EQ(Face(), "nil nil") << "keys count only while it is held";
        Input::ReleaseKey(EKey::RIGHT);

        Press({100, 200});
        EXPECT_EQ(Face(), "nil nil") << "still in the middle";
        // Only the direction counts, not how far the thumb went: 20 up is half the radius and
        // still gives "0 1", and (10, -10) becomes (0.7071068, -0.7071068).
        for (const auto &[place, face] : {std::pair(Vector2(100, 220), "0 1"),
                                          {{100, 120}, "0 -1"},
                                          {{90, 200}, "-1 0"},
                                          {{110, 190}, "0.7071068 -0.7071068"}})
        {
            Release({100, 200});
            Press({100, 200});
            MoveTo(place);
            EXPECT_EQ(Face(), face);
        }
        MoveTo({140, 200});
        Hold(EKey('A'));
        Frame::Run(0.02);
        EXPECT_EQ(Face(), "-1 0") << "a key goes before the stick, along its axis";
        // The key replaces just the vertical part. The thumb still holds x at 1, so (1, 1) is
        // scaled to length 1, which is 0.7071068 on each axis.
        Hold(EKey::UP);
        Input::ReleaseKey(EKey('A'));
        Frame::Run(0.02);
        EXPECT_EQ(Face(), "0.7071068 0.7071068");
        Input::ReleaseKey(EKey::UP);
        Release({140, 200});
        EXPECT_EQ(Face(), "nil nil");
        DestroyNow(&stick->Owner());
    }
}

TEST_F(Sticks, PointNowhereWhileTheyAreOnlyTouched)
{
    mCanvas->Mode = Canvas::EMode::CAMERA;
    AddStick<Joystick>("CorvaneJoyStick");
    // As directions are brought to length 1, the smallest rounding error in a touch would come out
    // as a full push. Near 10000 neighbouring floats lie about 0.001 apart, so an error shows
    // there that stays hidden near 7.
    for (const float far : {7.f, 10000.f}) // pages may be kept away from the world
    {
        mCanvas->Camera = AddCamera({far, far, -10});
        mCanvas->Camera->FieldOfView = 50;
        mCanvas->Distance = 10;
        Pass(0.02);
        for (int i = 0; i < 40; ++i)
        {
            const Vector2 place(60 + 3.1f * float(i), 340 - 7.3f * float(i));
            Press(place);
            EXPECT_EQ(Face(), "nil nil") << far << ": " << place.x;
            MoveTo(place + Vector2(0, 10));
            EXPECT_EQ(Face(), "0 1") << far << ": " << place.x;
            Release(place);
        }
    }
}

TEST_F(Sticks, FollowOneThumbAmongOtherFingers)
{
    int clicks = 0;
    AddImage({300, 0}, {100, 100}, {0, 0, 1, 1})->Owner().Add<Button>()->OnClick.Add([&] { ++clicks; });
    for (const char *name : {"CorvaneJoyStick", "CorvaneJoyStick2"})
    {
        auto *stick = AddStick<Joystick>(name);
        // Finger 7 is on the button and finger 8 joins later on the stick itself. Neither may
        // steer it, and their release may not end the thumb's hold. The thumb goes from (100, 200)
        // to (220, 320), which is (120, 120) and so an even diagonal. Finger 7 clicks once a
        // round: 2 sticks by 3 thumbs make the 6 clicks at the end.
        for (const int32_t thumb : {MOUSE, 0, 5})
        {
            Press({350, 50}, 7); // the first on the screen
            Press({100, 200}, thumb);
            Press({150, 300}, 8);
            MoveTo({220, 320}, thumb); // off the stick's rect
            MoveTo({20, 20}, 8);
            Release({350, 50}, 7);
            Release({20, 20}, 8);
            EXPECT_EQ(Face(), "0.7071068 0.7071068");
            Release({220, 320}, thumb);
            EXPECT_EQ(Face(), "nil nil");

            Press({100, 200}, thumb);
            Hold(EKey::RIGHT);
            Frame::Run(0.02);
            EXPECT_EQ(Face(), "1 0");
            Input::LetGo(); // somebody calls the player
            Frame::Run(0.02);
            EXPECT_EQ(Face(), "nil nil");
            EXPECT_TRUE(!Input::IsDown(0) && !Input::IsKeyDown(EKey::RIGHT) && Input::Fingers().empty());

            Press({100, 200}, thumb);
            MoveTo({140, 200}, thumb);
            EXPECT_EQ(Face(), "1 0");
            stick->Owner().SetActive(false); // its page is hidden
            // No frame runs between hiding and this line, so the stick has to tell the game of its
            // rest while it is being switched off.
            Run("assert(heard[#heard] == 'nil nil', heard[#heard])");
            stick->Owner().SetActive(true);
            Release({140, 200}, thumb);
        }
        DestroyNow(&stick->Owner());
    }
    EXPECT_EQ(clicks, 6);
}

TEST_F(Sticks, ComeUnderTheThumb)
{
    auto *stick = AddStick<FloatingJoystick>("FloatingJoystick");
    // Base reaches 40 from its middle, so 38 is still red and 42 is already background. On black,
    // a colour's channel equals its opacity times 255, about 127.5 at one half. At the handle only
    // green is measured, so red showing through it doesn't matter.
    const auto expect = [&](Vector2 aMiddle, float aAlpha)
    {
        const Picture picture = Draw();
        const auto at = [&](float aX) { return picture.At(int(aMiddle.x + aX), int(aMiddle.y)); };
        EXPECT_NEAR(at(0).g, aAlpha * 255, 1);
        EXPECT_NEAR(at(38).r, aAlpha * 255, 1);
        EXPECT_EQ(at(42), BLACK);
    };
    expect({60, 60}, 1); // as its template has it, until it is first let go
    Press({120, 300}, 0);
    expect({120, 300}, 1);
    Release({120, 300}, 0);
    expect({60, 60}, 0.5f);
    Press({120, 300}, 0);
    // Disabling ends the hold as letting go would: the stick goes home, half faded. Enabling it
    // again must not take up the old finger, so the move below leaves it at rest until a new
    // press.
    stick->SetEnabled(false); // it won't hear of the thumb any more
    expect({60, 60}, 0.5f);
    stick->SetEnabled(true);
    MoveTo({180, 300}, 0);
    EXPECT_TRUE(!stick->isPress && stick->Horizontal() == 0);
    Release({180, 300}, 0);
    Press({120, 300}, 0);
    expect({120, 300}, 1);
}

TEST_F(Sticks, ShowUnderTheThumbAndFollowIt)
{
    auto *stick = AddStick<DynamicJoystick>("DynamicJoystick");
    // A negative threshold is stored without its sign. It counts in radii, so 2 means 80 units
    // here.
    Run("stick.MoveThreshold = -2 assert(stick.MoveThreshold == 2 and stick.moveThreshold == 2)");
    EXPECT_EQ(Draw().At(60, 60), BLACK);
    Press({120, 300}, 0);
    EXPECT_EQ(Draw().At(120, 300), GREEN);
    MoveTo({120, 220}, 0); // two radii
    EXPECT_EQ(Draw().At(120, 338), RED);
    EXPECT_EQ(Draw().At(120, 260), GREEN) << "the handle goes as far as the edge";
    // 100 from the middle is 2.5 radii, half a radius over the threshold, so Base moves 20 down to
    // y 280. Its upper rim is then red at 318, and the handle sits 40 lower at 240.
    MoveTo({120, 200}, 0); // pulls it along
    EXPECT_EQ(Draw().At(120, 338), BLACK);
    EXPECT_EQ(Draw().At(120, 318), RED);
    EXPECT_EQ(Draw().At(120, 240), GREEN);
    stick->Owner().SetActive(false);
    stick->Owner().SetActive(true);
    EXPECT_EQ(Draw().At(120, 318), BLACK);
    Release({120, 200}, 0);
    Press({60, 100}, 0);
    EXPECT_GT(Draw().At(60, 100).g, 100);
}

TEST_F(Sticks, OutliveTheirGameAndMayEndInIt)
{
    auto *stick = AddStick<FloatingJoystick>("CorvaneJoyStick");
    Press({100, 200}, 0);
    MoveTo({100, 220}, 0);
    EXPECT_EQ(Face(), "0 1");
    Run("TGame = nil");
    Pass(0.1);
    LuaGlobalState::Instance().Destroy();
    Pass(0.1);
    LuaGlobalState::Instance().Init(std::vector<std::string>());
    // The new Lua state has neither `heard` nor `TGame`, so both are set up again. The thumb was
    // down all the while and still points up.
    Listen();
    EXPECT_EQ(Face(), "0 1");

    {
        const ExpectedLine line("no wind");
        Run("function TGame:joyStickFace() error('no wind') end");
        Frame::Run(0.02);
    }
    // The game destroys the stick from within the stick's own call. `stick` must not be used after
    // that; the Lua object can still be printed, but reading its Name raises an error. The last
    // release then finds no stick.
    Lua().Globals().Set("object", &stick->Owner());
    Run("function TGame:joyStickFace() object:DestroyNow() end");
    Frame::Run(0.02);
    Run("assert(tostring(object) and not pcall(function() return object.Name end))");
    Release({100, 220}, 0);
}
