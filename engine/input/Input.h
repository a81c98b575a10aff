#pragma once

#include "engine/core/Delegate.h"
#include "engine/core/Maths.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{
/// Letters and digits go by their characters: `EKey('A')`.
enum class EKey : int32_t
{
    NONE = 0,
    BACKSPACE = 8,
    TAB = 9,
    ENTER = 13,
    ESCAPE = 27, // a phone's back key too
    SPACE = 32,
    DELETE = 127,
    LEFT = 256,
    RIGHT,
    UP,
    DOWN,
    HOME,
    END,

    // Buttons of a game pad, by where they are on the usual one: A is the lowest of its four.
    JOYSTICK_A = 512,
    JOYSTICK_B,
    JOYSTICK_X,
    JOYSTICK_Y,
    JOYSTICK_BACK,
    JOYSTICK_GUIDE,
    JOYSTICK_START,
    JOYSTICK_LS, // the sticks themselves, pressed
    JOYSTICK_RS,
    JOYSTICK_LB, // above the triggers
    JOYSTICK_RB,
    JOYSTICK_UP,
    JOYSTICK_DOWN,
    JOYSTICK_LEFT,
    JOYSTICK_RIGHT,
};

/// What a finger or a mouse button did.
struct PointerChange
{
    enum class EKind : uint8_t
    {
        MOVED,
        PRESSED,
        RELEASED,
        LOST, // the system took the finger away: nothing was clicked
    };

    EKind Kind = EKind::MOVED;
    /// From 0 a finger, -1 the mouse with its left button, -2 with its right and -3 with its middle one.
    int32_t Pointer = -1;
    Vector2 Position{};
};

/// A key that went down, again and again while it is held; or text, however it was typed.
struct Stroke
{
    EKey Key = EKey::NONE;
    bool Shift = false, Control = false;
    std::string Text{};
    /// The text is only what an input method has so far, of which it will make the real one: Chinese is written so.
    /// Each draft replaces the one before, and an empty one is the end of it.
    bool IsDraft = false;
};

struct Finger
{
    int32_t Id = 0;
    Vector2 Position{};
    /// Since the last frame.
    Vector2 Move{};
    bool JustDown = false;
};

/// What the player's fingers, mouse, keys and game pad do. Places are pixels of the screen, from its lower left corner.
/// All stays the same during a frame.
class Input
{
public:
    /// The first finger's place too.
    static Vector2 MousePosition();
    static bool IsDown(int32_t aButton);
    static bool WentDown(int32_t aButton);
    static bool WentUp(int32_t aButton);
    /// Where that one presses the screen: a finger, or the mouse with its left button, -1. None if it doesn't.
    static std::optional<Vector2> PressedAt(int32_t aPointer);
    /// Turns of the wheel in this frame, up and to the right above 0.
    static Vector2 Wheel();

    static bool HasTouch();
    /// Without it, further fingers than the first count for nothing, from when they touch to when they leave.
    static bool MultiTouch;
    static const std::vector<Finger> &Fingers();
    static int32_t FingerCount() { return int32_t(Fingers().size()); }
    /// Also those that count for nothing.
    static int32_t TouchCount();

    /// Not while a text is written: its letters must not steer. A game pad's buttons still do.
    static bool IsKeyDown(EKey aKey);
    /// Not again while it is held.
    static bool WentKeyDown(EKey aKey);
    /// Where players steer, from -1 to 1: "Horizontal" to the right by the arrows, A and D, "Vertical" up by the
    /// arrows, S and W, and both by a game pad's left stick.
    ///
    /// The sticks as they are, to the right and up, never quite at rest: "JoyStick LS_h", "JoyStick LS_v" and "JoyStick
    /// RS_h", "JoyStick RS_v". The triggers, from 0 to 1: "JoyStick LT", "JoyStick RT".
    ///
    /// How far the mouse has moved in this frame, 1 for each 20 pixels: "Mouse X" to the right, "Mouse Y" up; and its
    /// wheel, "Mouse ScrollWheel". Throws for other names.
    static float Axis(std::string_view aName);

    /// Hides the cursor and keeps it where it is, however far the mouse moves: for cameras that are turned by it.
    static void LockCursor(bool aLocked);
    static bool IsCursorLocked();

    /// What happened since the last frame, in order.
    static const std::vector<PointerChange> &Changes();
    static const std::vector<Stroke> &Strokes();
    /// Told when all that is there for a frame, before anything else runs in it.
    static Delegate<void()> OnFrame;
    /// Told before that, only in frames in which fingers, the mouse or its wheel have done something: all on the screen
    /// is still as it was when the player did that.
    static Delegate<void()> OnPointers;

    /// A text was being written when this frame began: its keys were meant for that.
    static bool IsTyping();
    /// Keys are for a text: phones show their keyboard, and input methods compose drafts, if they may. Each call makes
    /// them forget the draft that they have.
    static void SetTyping(bool aTyping, bool aWithDrafts = true, bool aWithKeyboard = true);
    /// Where on the screen the draft goes on: the input method offers its choice of characters beside it.
    static void SetDraftPlace(const Rect &aCaret);
    /// How much of the screen a phone's keyboard covers from below, in pixels: 0 while it isn't there. None on machines
    /// that have no such thing.
    static std::optional<float> KeyboardHeight();
    static std::string Clipboard();
    static void SetClipboard(const std::string &aText);

    // For devices, and for tests: it counts from the next frame on.
    static void Tell(const PointerChange &aChange);
    static void Tell(Stroke aStroke);
    static void ReleaseKey(EKey aKey);
    static void TurnWheel(const Vector2 &aTurns);
    /// In pixels, while the cursor is locked.
    static void MoveMouse(const Vector2 &aWay);
    /// A game pad's sticks and triggers, by the names of their axes.
    static constexpr std::array<std::string_view, 6> STICKS{"JoyStick LS_h", "JoyStick LS_v", "JoyStick RS_h",
                                                            "JoyStick RS_v", "JoyStick LT",   "JoyStick RT"};
    /// One of them is there now. The pad's buttons are keys.
    static void MoveStick(std::string_view aAxis, float aPlace);
    /// The app goes to the background, and won't hear of it when fingers, buttons and keys come up: they do now.
    static void LetGo();

    /// The machine's side of it; where there is none, the program serves itself.
    struct Device
    {
        /// Tells what has happened.
        std::function<void()> Poll = [] {};
        std::function<void(bool aTyping, bool aWithDrafts)> SetTyping = [](bool, bool) {};
        std::function<void(const Rect &)> SetDraftPlace = [](const Rect &) {};
        std::function<void(bool aLocked)> LockCursor = [](bool) {};
        std::function<std::string()> Clipboard = [] { return std::string(); };
        std::function<void(const std::string &)> SetClipboard = [](const std::string &) {};
        std::function<bool()> HasTouch = [] { return false; };
        /// Of phones alone.
        std::function<float()> KeyboardHeight{};
    };
    /// None takes it away.
    static void SetDevice(const Device *aDevice);
};
}
