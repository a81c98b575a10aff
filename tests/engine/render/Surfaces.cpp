/*
 * Opens surfaces with and without a display and checks that SDL's events arrive as the engine's
 * input. A test picks the video driver first, since that decides what can be opened, then pushes
 * made-up events and runs a frame, which takes them in; after that it asks Input. Events of one
 * frame are seen together, which is why several tests push a whole series before the frame.
 */
#include "engine/input/Input.h"
#include "engine/render/Surface.h"
#include "engine/scene/Frame.h"

#include <SDL.h>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{
// Overwrites the variable for the whole process, so each test sets the driver it needs before it
// opens its window.
void UseVideoDriver(const char *aName) { setenv("SDL_VIDEODRIVER", aName, true); }
}

TEST(Surfaces, OpenAWindowWhereThereIsADisplay)
{
    Surface::Open({.Kind = Surface::EKind::OFF_SCREEN}); // keeps Mesa's driver loaded, which leaks when it is unloaded
    UseVideoDriver("offscreen");                         // a display that nobody sees
    auto surface = Surface::Open({.Width = 64, .Height = 48, .Kind = Surface::EKind::WINDOW});
    EXPECT_EQ(surface->Read().Width(), 64);
    surface->Present();
    SDL_Event event{.type = SDL_QUIT};
    SDL_PushEvent(&event);
    Frame::Run(0.01);
    EXPECT_TRUE(Application::IsQuitting());
}

TEST(Surfaces, TellWhatThePlayerDoes)
{
    Surface::Open({.Kind = Surface::EKind::OFF_SCREEN});
    UseVideoDriver("offscreen");
    const auto surface = Surface::Open({.Width = 64, .Height = 48, .Kind = Surface::EKind::WINDOW});
    Frame::Run(0.01);
    const auto next = [](std::initializer_list<SDL_Event> aEvents)
    {
        // SDL copies the event into its queue, so the loop's own variable may go.
        for (SDL_Event event : aEvents) SDL_PushEvent(&event);
        Frame::Run(0.01);
    };
    const auto make = [](uint32_t aType, auto aFill)
    {
        SDL_Event event{};
        event.type = aType;
        aFill(event);
        return event;
    };
    const auto right = [&](uint32_t aType, int32_t aX, int32_t aY)
    {
        return make(aType,
                    [&](SDL_Event &aEvent)
                    {
                        aEvent.button.button = SDL_BUTTON_RIGHT;
                        aEvent.button.x = aX;
                        aEvent.button.y = aY;
                    });
    };
    const auto key = [&](uint32_t aType, SDL_Keycode aKey)
    { return make(aType, [&](SDL_Event &aEvent) { aEvent.key.keysym.sym = aKey; }); };
    // SDL gives fingers as fractions of the window with y downwards: (0.25, 0.25) of 64 by 48
    // becomes x 16 and y 48 - 12 = 36.
    const auto finger = [&](uint32_t aType, SDL_FingerID aId, float aX, float aY)
    {
        return make(aType,
                    [&](SDL_Event &aEvent)
                    {
                        aEvent.tfinger.fingerId = aId;
                        aEvent.tfinger.x = aX;
                        aEvent.tfinger.y = aY;
                    });
    };

    int warnings = 0;
    Application::OnLowMemory = [&] { ++warnings; };
    next({make(SDL_APP_LOWMEMORY, [](SDL_Event &) {})});
    EXPECT_EQ(warnings, 1);
    Application::OnLowMemory = nullptr;

    next({right(SDL_MOUSEBUTTONDOWN, 3, 0)});
    EXPECT_EQ(Input::MousePosition(), Vector2(3, 47)); // the topmost row of pixels
    EXPECT_TRUE(Input::WentDown(1));
    // SDL counts rows from the top and Input from the bottom, so row 47 is height 0.
    next({right(SDL_MOUSEBUTTONUP, 3, 47)});
    EXPECT_EQ(Input::MousePosition(), Vector2(3, 0));
    EXPECT_TRUE(Input::WentUp(1) && !Input::IsDown(1));
    next({make(SDL_MOUSEWHEEL, [](SDL_Event &aEvent) { aEvent.wheel.preciseY = -0.5f; })});
    EXPECT_EQ(Input::Wheel(), Vector2(0, -0.5f));

    // Held keys are repeated; a quick player lets go and presses again within a frame.
    next({key(SDL_KEYDOWN, SDLK_AC_BACK)});
    EXPECT_TRUE(Input::WentKeyDown(EKey::ESCAPE));
    next({key(SDL_KEYDOWN, SDLK_AC_BACK)});
    EXPECT_TRUE(Input::IsKeyDown(EKey::ESCAPE) && !Input::WentKeyDown(EKey::ESCAPE));
    next({key(SDL_KEYUP, SDLK_AC_BACK), key(SDL_KEYDOWN, SDLK_AC_BACK)});
    EXPECT_TRUE(Input::IsKeyDown(EKey::ESCAPE) && Input::WentKeyDown(EKey::ESCAPE));
    // Pressed and released within one frame, the key isn't down at the end but still counts as
    // having gone down.
    next({key(SDL_KEYUP, SDLK_AC_BACK), key(SDL_KEYDOWN, SDLK_a), key(SDL_KEYUP, SDLK_a)});
    EXPECT_TRUE(!Input::IsKeyDown(EKey('A')) && Input::WentKeyDown(EKey('A')));

    next({finger(SDL_FINGERDOWN, 7, 0.25f, 0.25f), finger(SDL_FINGERDOWN, 8, 0.5f, 0.5f)});
    EXPECT_EQ(Input::MousePosition(), Vector2(16, 36));
    // Finger 8 moves by a quarter of 64, 16 pixels. Finger 7 leaves, so 8 takes over the mouse's
    // place, and button 0 stays down as long as a finger is there.
    next({finger(SDL_FINGERMOTION, 8, 0.75f, 0.5f), finger(SDL_FINGERUP, 7, 0.25f, 0.25f)});
    ASSERT_EQ(Input::FingerCount(), 1);
    EXPECT_EQ(Input::Fingers()[0].Move, Vector2(16, 0));
    EXPECT_EQ(Input::MousePosition(), Input::Fingers()[0].Position) << "it is the first now";
    EXPECT_TRUE(Input::IsDown(0));
    next({finger(SDL_FINGERUP, 8, 0.75f, 0.5f)});
    EXPECT_TRUE(Input::WentUp(0) && Input::Fingers().empty());
    // Whoever only looks once a frame sees the shortest tap too.
    next({finger(SDL_FINGERDOWN, 9, 0.5f, 0.5f), finger(SDL_FINGERUP, 9, 0.5f, 0.5f)});
    ASSERT_EQ(Input::FingerCount(), 1);
    EXPECT_TRUE(Input::Fingers()[0].JustDown && Input::WentDown(0) && Input::IsDown(0));
    // The release of the short tap is put off to this frame, so the one before could show the
    // finger as down.
    next({});
    EXPECT_TRUE(Input::Fingers().empty() && Input::WentUp(0) && !Input::IsDown(0));
    // Down, up and down again in one frame must end as held, also a frame later.
    next({finger(SDL_FINGERDOWN, 9, 0.5f, 0.5f), finger(SDL_FINGERUP, 9, 0.5f, 0.5f),
          finger(SDL_FINGERDOWN, 9, 0.5f, 0.5f)});
    next({});
    EXPECT_TRUE(Input::IsDown(0));

    Input::MultiTouch = false;
    // Finger 9 is still down, so the new finger 10 is ignored and only the release of 9 counts. In
    // the next frame the release of 10 means nothing, as it was never taken in, but its new touch
    // and its motion do: 2 changes.
    next({finger(SDL_FINGERDOWN, 10, 0, 0), finger(SDL_FINGERUP, 9, 0.5f, 0.5f), finger(SDL_FINGERMOTION, 10, 0, 0)});
    EXPECT_EQ(Input::Changes().size(), 1u);
    next({finger(SDL_FINGERUP, 10, 0, 0), finger(SDL_FINGERDOWN, 10, 0, 0), finger(SDL_FINGERMOTION, 10, 0, 0)});
    EXPECT_EQ(Input::Changes().size(), 2u);
    next({finger(SDL_FINGERUP, 10, 0, 0)});
    // Input is shared by the whole program, so the setting is put back for other tests.
    Input::MultiTouch = true;
}

TEST(Surfaces, TellOfGamePadsAndOfALockedMouse)
{
    Surface::Open({.Kind = Surface::EKind::OFF_SCREEN});
    UseVideoDriver("offscreen");
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1"); // such a window is never in front
    const auto surface = Surface::Open({.Width = 64, .Height = 48, .Kind = Surface::EKind::WINDOW});
    const int pad = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                              SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(pad, 0) << SDL_GetError();
    SDL_Joystick *hand = SDL_JoystickOpen(pad);
    Frame::Run(0.01);

    SDL_JoystickSetVirtualAxis(hand, SDL_CONTROLLER_AXIS_LEFTX, INT16_MIN);
    // A tenth of the way down. SDL's y grows downwards and Input's upwards, so the stick's own
    // axis says -0.1, while "Vertical" treats so small a push as none.
    SDL_JoystickSetVirtualAxis(hand, SDL_CONTROLLER_AXIS_LEFTY, INT16_MAX / 10);
    SDL_JoystickSetVirtualAxis(hand, SDL_CONTROLLER_AXIS_RIGHTY, INT16_MIN);
    SDL_JoystickSetVirtualButton(hand, SDL_CONTROLLER_BUTTON_A, 1);
    SDL_JoystickSetVirtualButton(hand, SDL_CONTROLLER_BUTTON_DPAD_RIGHT, 1);
    Frame::Run(0.01);
    EXPECT_EQ(Input::Axis("JoyStick LS_h"), -1);
    EXPECT_EQ(Input::Axis("Horizontal"), -1);
    EXPECT_NEAR(Input::Axis("JoyStick LS_v"), -0.1f, 1e-3f);
    EXPECT_EQ(Input::Axis("Vertical"), 0) << "nobody touches it";
    EXPECT_NEAR(Input::Axis("JoyStick RS_v"), 1, 1e-3f);
    EXPECT_TRUE(Input::WentKeyDown(EKey::JOYSTICK_A) && Input::IsKeyDown(EKey::JOYSTICK_RIGHT));
    EXPECT_THROW(Input::Axis("JoyStick"), std::invalid_argument);

    // Nothing is released first: losing the pad must itself bring its axes to 0 and its buttons
    // up.
    SDL_JoystickDetachVirtual(pad); // its batteries are empty
    Frame::Run(0.01);
    EXPECT_EQ(Input::Axis("Horizontal"), 0);
    EXPECT_FALSE(Input::IsKeyDown(EKey::JOYSTICK_A));
    SDL_JoystickClose(hand);

    const auto move = [](int32_t aX, int32_t aY, int32_t aWayX, int32_t aWayY)
    {
        SDL_Event event{.motion = {SDL_MOUSEMOTION, 0, 0, 0, 0, aX, aY, aWayX, aWayY}};
        SDL_PushEvent(&event);
        Frame::Run(0.01);
    };
    move(10, 10, 0, 0);
    // Twenty pixels make 1 on the axis. While the cursor is locked, the way counts and not the
    // place: 400 / 20 = 20 and, turned upwards, 200 / 20 = 10. The position stays at (30, 47 - 10)
    // and is still there after unlocking.
    move(30, 10, 20, 0);
    EXPECT_EQ(Input::Axis("Mouse X"), 1);
    Input::LockCursor(true);
    move(63, 0, 400, -200); // it would be far outside
    EXPECT_EQ(Vector2(Input::Axis("Mouse X"), Input::Axis("Mouse Y")), Vector2(20, 10));
    EXPECT_EQ(Input::MousePosition(), Vector2(30, 37));
    Input::LockCursor(false);
    Frame::Run(0.01);
    EXPECT_EQ(Input::Axis("Mouse X"), 0);
    EXPECT_EQ(Input::MousePosition(), Vector2(30, 37));
}

TEST(Surfaces, DrawOffScreenWhereThereIsNone)
{
    UseVideoDriver("none");
    // No kind is asked for, so without a usable driver the surface is opened off screen. Whoever
    // insists on a window, as below, gets an exception instead.
    const auto surface = Surface::Open({.Width = 64, .Height = 48});
    EXPECT_EQ(surface->Read().Height(), 48);
    try
    {
        Surface::Open({.Kind = Surface::EKind::WINDOW});
        ADD_FAILURE() << "a window without a display";
    }
    catch (const std::runtime_error &error)
    {
        EXPECT_NE(std::string(error.what()).find("no window can be opened: none"), std::string::npos) << error.what();
    }
}
