/*
 * Gathers what devices and tests tell, and turns it once a frame into the state that the getters
 * read. The telling methods add to `coming`; Advance, called in the input phase, polls the device,
 * moves the batch to `now`, applies it to fingers, buttons and keys, and then calls the listeners.
 * The first finger also serves as button 0 and as the mouse's place, so that code written for a
 * mouse works by touch. What is told while listeners run waits for the next frame.
 */
#include "engine/input/Input.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/scene/Frame.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace Engine
{
static const auto keys =
    Describe<EKey>("Engine.EKey")
        .Members<EKey::BACKSPACE, EKey::TAB, EKey::ENTER, EKey::ESCAPE, EKey::SPACE, EKey::DELETE, EKey::LEFT,
                 EKey::RIGHT, EKey::UP, EKey::DOWN, EKey::HOME, EKey::END, EKey::JOYSTICK_A, EKey::JOYSTICK_B,
                 EKey::JOYSTICK_X, EKey::JOYSTICK_Y, EKey::JOYSTICK_BACK, EKey::JOYSTICK_GUIDE, EKey::JOYSTICK_START,
                 EKey::JOYSTICK_LS, EKey::JOYSTICK_RS, EKey::JOYSTICK_LB, EKey::JOYSTICK_RB, EKey::JOYSTICK_UP,
                 EKey::JOYSTICK_DOWN, EKey::JOYSTICK_LEFT, EKey::JOYSTICK_RIGHT>();
static const auto finger =
    Describe<Finger>("Engine.Finger").Members<&Finger::Id, &Finger::Position, &Finger::Move, &Finger::JustDown>();

/// For scripts that play the game by themselves: a finger presses there, and lets go.
static void Tap(const Vector2 &aPoint)
{
    // Both reach the same frame, yet the finger is seen down for that one: Follow puts its release
    // off to the next.
    Input::Tell({PointerChange::EKind::PRESSED, 0, aPoint});
    Input::Tell({PointerChange::EKind::RELEASED, 0, aPoint});
}
static const auto description =
    Describe<Input>("Engine.Input")
        .Members<&Input::MousePosition, &Input::IsDown, &Input::WentDown, &Input::WentUp, &Input::Wheel,
                 &Input::HasTouch, &Input::MultiTouch, &Input::Fingers, &Input::FingerCount, &Input::IsKeyDown,
                 &Input::WentKeyDown, &Input::Axis, &Input::LockCursor, &Input::IsCursorLocked, &Input::IsTyping,
                 &Input::Clipboard, &Input::SetClipboard>()
        .Method<&Tap>("Tap");

bool Input::MultiTouch = true;
Delegate<void()> Input::OnFrame, Input::OnPointers;

namespace
{
constexpr int32_t BUTTONS = 3;

// What lasts for one frame: Advance replaces it as a whole, while buttons, fingers and held keys
// outlive it.
struct State
{
    std::vector<PointerChange> Changes;
    std::vector<Stroke> Strokes;
    std::vector<std::pair<EKey, bool>> Keys; // whether it went down or up
    Vector2 Wheel{}, MouseWay{};
};

State coming, now;
// Places rather than changes, so they are copied each frame and not emptied: a stick that reports
// nothing new stays where it was.
std::array<float, Input::STICKS.size()> sticks{}, sticksToCome{};
const Input::Device *device = nullptr;
Vector2 mousePosition{};
std::optional<Vector2> mouseBefore; // where the mouse was last, whatever fingers do
bool isCursorLocked = false;
std::array<bool, BUTTONS> buttons{}, pressed{}, released{};
std::vector<Finger> fingers;
std::vector<PointerChange> shortTaps; // their ends wait for the next frame, so that who looks in each one sees them
std::set<int32_t> ignoredFingers;
std::set<EKey> keysDown, keysPressed;
bool hasTouched = false;
bool isTyping = false, wasTyping = false; // now, and when the frame began
std::string clipboard;

// The pointer leads into the vector, so it holds only until a finger is added or erased.
Finger *Find(int32_t aId)
{
    const auto finger = std::ranges::find(fingers, aId, &Finger::Id);
    return finger == fingers.end() ? nullptr : &*finger;
}

void Follow(const PointerChange &aChange)
{
    using enum PointerChange::EKind;
    if (aChange.Pointer < 0)
    {
        mousePosition = aChange.Position;
        // The first report has no place before it, and so counts as no movement rather than a leap
        // from the corner.
        now.MouseWay += mousePosition - mouseBefore.value_or(mousePosition);
        mouseBefore = mousePosition;
        // -1 becomes 0, -2 becomes 1 and -3 becomes 2; -4 would become 3 and is left out below.
        const auto button = size_t(-1 - aChange.Pointer);
        if (aChange.Kind == MOVED || button >= BUTTONS) return;
        buttons[button] = aChange.Kind == PRESSED;
        (buttons[button] ? pressed : released)[button] = true;
        return;
    }

    hasTouched = true;
    Finger *finger = Find(aChange.Pointer);
    const bool isEnd = aChange.Kind == RELEASED || aChange.Kind == LOST;
    // A finger that came in this very frame stays until the next one; Advance then follows this
    // end, once JustDown is cleared.
    if (isEnd && finger && finger->JustDown) return shortTaps.push_back(aChange);
    // Pressed again before its put-off end was followed: the finger is still in the list, and that
    // old end would lift it while it is down.
    if (aChange.Kind == PRESSED) std::erase_if(shortTaps, [&](auto &aTap) { return aTap.Pointer == aChange.Pointer; });
    if (aChange.Kind == PRESSED && !finger)
    {
        fingers.push_back({aChange.Pointer, aChange.Position, {}, true});
        if (fingers.size() == 1) buttons[0] = pressed[0] = true;
    }
    else if (finger)
    {
        // Adds up, as several moves may come in one frame: 3 and then 4 pixels make 7.
        finger->Move += aChange.Position - finger->Position;
        finger->Position = aChange.Position;
    }
    // Before the finger is erased, so that the last one leaves the mouse's place where it was
    // lifted.
    if (!fingers.empty()) mousePosition = fingers.front().Position;
    if (!isEnd) return;
    std::erase_if(fingers, [&](const Finger &aFinger) { return aFinger.Id == aChange.Pointer; });
    if (!fingers.empty()) mousePosition = fingers.front().Position; // another one is the first now
    else if (std::exchange(buttons[0], false)) released[0] = true;
}

// Decides at the press whether a finger counts, and keeps to that until its end, even if
// MultiTouch changes meanwhile. A press of a finger that is already followed isn't a further one.
bool IsIgnored(const PointerChange &aChange)
{
    using enum PointerChange::EKind;
    if (aChange.Pointer < 0) return false;
    if (aChange.Kind == PRESSED && !Input::MultiTouch && !fingers.empty() && !Find(aChange.Pointer))
        ignoredFingers.insert(aChange.Pointer);
    if (aChange.Kind == PRESSED || aChange.Kind == MOVED) return ignoredFingers.contains(aChange.Pointer);
    // The end of an ignored finger is swallowed as well, and its number is free for a later touch.
    return ignoredFingers.erase(aChange.Pointer) > 0;
}

void Advance()
{
    // Comes first, so that what the device tells now still belongs to this frame.
    if (device) device->Poll();
    now = std::exchange(coming, {});
    wasTyping = isTyping;
    sticks = sticksToCome;
    pressed = released = {};
    for (Finger &finger : fingers)
    {
        finger.Move = {};
        finger.JustDown = false;
    }
    // Before the new changes: a finger that ended last frame and is pressed again in this one must
    // be gone by then, to count as new.
    for (const PointerChange &tap : std::exchange(shortTaps, {})) Follow(tap);
    // The list is taken out and filled again without the ignored fingers, so that Changes()
    // doesn't show them.
    for (const PointerChange &change : std::exchange(now.Changes, {}))
    {
        if (IsIgnored(change)) continue;
        Follow(change);
        now.Changes.push_back(change);
    }
    keysPressed.clear();
    // In order, so a key that goes down and up within a frame is in keysPressed but no longer in
    // keysDown. Repeats of a held key fail to insert, and don't count as pressed again.
    for (const auto &[key, isDown] : now.Keys)
        if (!isDown) keysDown.erase(key);
        else if (keysDown.insert(key).second) keysPressed.insert(key);
    const auto call = [](auto &&aCall) { Guard("a listener of the input", aCall); };
    if (!now.Changes.empty() || now.Wheel != Vector2(0)) Input::OnPointers.Each(call);
    Input::OnFrame.Each(call);
}

bool IsOneOf(const std::array<bool, BUTTONS> &aButtons, int32_t aButton)
{
    return aButton >= 0 && aButton < BUTTONS && aButtons[size_t(aButton)];
}

size_t StickNamed(std::string_view aAxis)
{
    const auto stick = std::ranges::find(Input::STICKS, aAxis);
    if (stick == Input::STICKS.end()) throw std::invalid_argument("there is no axis \"" + std::string(aAxis) + "\"");
    return size_t(stick - Input::STICKS.begin());
}

// Both constants exist for what their initialisers do: they sign up with the frame and the game's
// end without anyone calling this code.
const bool registered = (Frame::On(EPhase::INPUT, &Advance), true);
const bool restored = []
{
    GameEnd::On(EGameEnd::SETTINGS, [] { Input::LockCursor(false); });
    GameEnd::Restore<&Input::MultiTouch>();
    return true;
}();
}

Vector2 Input::MousePosition() { return mousePosition; }
bool Input::IsDown(int32_t aButton) { return IsOneOf(buttons, aButton); }
bool Input::WentDown(int32_t aButton) { return IsOneOf(pressed, aButton); }
bool Input::WentUp(int32_t aButton) { return IsOneOf(released, aButton); }

std::optional<Vector2> Input::PressedAt(int32_t aPointer)
{
    if (const Finger *held = Find(aPointer)) return held->Position;
    // Button 0 is also down while a finger is, so -1 then gives the first finger's place.
    if (aPointer == -1 && IsDown(0)) return mousePosition;
    return {};
}

Vector2 Input::Wheel() { return now.Wheel; }

bool Input::HasTouch() { return hasTouched || (device && device->HasTouch()); }
const std::vector<Finger> &Input::Fingers() { return fingers; }
int32_t Input::TouchCount() { return FingerCount() + int32_t(ignoredFingers.size()); }

// Goes by isTyping as it is now, so keys fall silent as soon as a text takes them, while
// IsTyping() tells how the frame began.
bool Input::IsKeyDown(EKey aKey) { return keysDown.contains(aKey) && !(isTyping && aKey < EKey::JOYSTICK_A); }
bool Input::WentKeyDown(EKey aKey) { return keysPressed.contains(aKey); }

float Input::Axis(std::string_view aName)
{
    const auto steer = [](EKey aLess, char aLessToo, EKey aMore, char aMoreToo, float aStick)
    {
        const auto either = [](EKey aKey, char aLetter) { return IsKeyDown(aKey) || IsKeyDown(EKey(aLetter)); };
        constexpr float REST = 0.2f; // sticks that nobody touches are that far from their middle at most
        // Takes the rest zone off and stretches what remains, so that there is no jump at its
        // edge: 0.1 gives 0, 0.6 gives 0.4 / 0.8 = 0.5, and -1 still gives -1.
        const float tilt = std::copysign(std::max(std::abs(aStick) - REST, 0.0f) / (1 - REST), aStick);
        // An arrow and its letter count once together, and opposite keys cancel out. The clamp
        // keeps a key and a tilted stick from adding up beyond 1.
        return std::clamp(float(either(aMore, aMoreToo)) - float(either(aLess, aLessToo)) + tilt, -1.0f, 1.0f);
    };
    if (aName == "Horizontal") return steer(EKey::LEFT, 'A', EKey::RIGHT, 'D', sticks[0]);
    if (aName == "Vertical") return steer(EKey::DOWN, 'S', EKey::UP, 'W', sticks[1]);
    constexpr float PER_PIXEL = 0.05f;
    if (aName == "Mouse X") return now.MouseWay.x * PER_PIXEL;
    if (aName == "Mouse Y") return now.MouseWay.y * PER_PIXEL;
    if (aName == "Mouse ScrollWheel") return now.Wheel.y;
    return sticks[StickNamed(aName)];
}

bool Input::IsCursorLocked() { return isCursorLocked; }

void Input::LockCursor(bool aLocked)
{
    // The device hears of it only when it changes, so calling this each frame costs nothing there.
    if (std::exchange(isCursorLocked, aLocked) != aLocked && device) device->LockCursor(aLocked);
}

const std::vector<PointerChange> &Input::Changes() { return now.Changes; }
const std::vector<Stroke> &Input::Strokes() { return now.Strokes; }

bool Input::IsTyping() { return wasTyping; }

void Input::SetTyping(bool aTyping, bool aWithDrafts, bool aWithKeyboard)
{
    isTyping = aTyping;
    // Without the keyboard the device is told that nobody types, though isTyping still keeps
    // letters from steering.
    if (device) device->SetTyping(aTyping && aWithKeyboard, aWithDrafts);
}

void Input::SetDraftPlace(const Rect &aCaret)
{
    if (device) device->SetDraftPlace(aCaret);
}

std::optional<float> Input::KeyboardHeight()
{
    if (!device || !device->KeyboardHeight) return {};
    return device->KeyboardHeight();
}

std::string Input::Clipboard() { return device ? device->Clipboard() : clipboard; }

void Input::SetClipboard(const std::string &aText)
{
    if (device) device->SetClipboard(aText);
    else clipboard = aText;
}

void Input::Tell(const PointerChange &aChange) { coming.Changes.push_back(aChange); }
void Input::ReleaseKey(EKey aKey) { coming.Keys.emplace_back(aKey, false); }

void Input::Tell(Stroke aStroke)
{
    // Text without a key puts none down, since no release would follow it. The key is read before
    // the stroke is moved away.
    if (aStroke.Key != EKey::NONE) coming.Keys.emplace_back(aStroke.Key, true);
    coming.Strokes.push_back(std::move(aStroke));
}

void Input::TurnWheel(const Vector2 &aTurns) { coming.Wheel += aTurns; }
void Input::MoveMouse(const Vector2 &aWay) { coming.MouseWay += aWay; }
// An unknown axis throws here, in the caller, and not later in the frame.
void Input::MoveStick(std::string_view aAxis, float aPlace) { sticksToCome[StickNamed(aAxis)] = aPlace; }

void Input::LetGo()
{
    for (const auto &[id, position, move, isNew] : fingers) Tell({PointerChange::EKind::LOST, id, position});
    // While fingers are down, button 0 is the first one's and goes up with the last of them, so
    // the mouse's buttons begin at 1 then.
    for (int32_t i = fingers.empty() ? 0 : 1; i < BUTTONS; ++i)
        if (IsDown(i)) Tell({PointerChange::EKind::LOST, -1 - i, mousePosition});
    for (const EKey key : keysDown) ReleaseKey(key);
    sticksToCome = {};
}

// Only the pointer is kept: the device must live until another one, or none, takes its place.
void Input::SetDevice(const Device *aDevice) { device = aDevice; }
}
