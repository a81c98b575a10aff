/*
 * Opens an SDL window with an OpenGL ES 3.0 context and passes what SDL reports on to `Input` and
 * `Application`. Attributes are set before the window is made, the context after it, and
 * `mDevice`, whose functions lead back into the window, is handed to `Input` last. A poll empties
 * SDL's event queue, translating one event after another, and then compares the window's flags
 * with the pause and focus states that were last told. Rows are turned over on the way in and out,
 * as SDL counts them from the top and the engine from the bottom.
 */
#include "engine/input/Input.h"
#include "engine/render/Surface.h"
#include "engine/scene/Frame.h"

#include <SDL.h>
#include <algorithm>
#include <cstdlib>

namespace Engine
{
namespace
{
class Window : public Surface
{
public:
    explicit Window(const Options &aOptions)
    {
        // Without a hint SDL would also take drivers that show nothing.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, std::getenv("WAYLAND_DISPLAY") ? "x11,wayland" : "x11");
        SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");               // input methods show what there is to choose from
        SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"); // long drafts come in one piece
        Check(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
        SDL_StopTextInput(); // it is on at first, and input methods would take the game's keys
        // These attributes count only for windows and contexts made after them, so they have to
        // stay above `SDL_CreateWindow`.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8); // `Mask` of the UI counts in it
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);  // for what is solid: the usual 16 are coarse far away
        mWindow = SDL_CreateWindow(aOptions.Title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                   aOptions.Width, aOptions.Height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
        Check(mWindow);
        mContext = SDL_GL_CreateContext(mWindow);
        Check(mContext);
        // Acts on the current context, which `SDL_GL_CreateContext` has just made this one. A
        // driver that refuses the interval doesn't keep the window from opening.
        SDL_GL_SetSwapInterval(aOptions.VerticalSync);
        SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER); // without, there are no game pads
        // Last, because a constructor that throws runs no destructor, and it is the destructor
        // that takes the device back: a failed `Check` must leave nothing registered.
        Input::SetDevice(&mDevice);
    }

    ~Window() override
    {
        // Before `Close`, so that no call through the device reaches a window that is half gone.
        Input::SetDevice(nullptr);
        Close();
    }

    bool IsWindow() const override { return true; }
    int32_t Width() const override { return Size().first; }
    int32_t Height() const override { return Size().second; }
    void Resize(int32_t aWidth, int32_t aHeight) override { SDL_SetWindowSize(mWindow, aWidth, aHeight); }
    void FillScreen(int32_t aWidth, int32_t aHeight) override
    {
        SDL_SetWindowFullscreen(mWindow, 0); // a window that fills the screen can't change its resolution
        Resize(aWidth, aHeight);
        SDL_SetWindowFullscreen(mWindow, SDL_WINDOW_FULLSCREEN);
    }
    // While minimised it waits up to 15 ms in place of the swap, so an idle loop makes some 66
    // rounds a second. With a null event SDL leaves what arrives in the queue, where the next poll
    // finds it.
    void Present() override
    {
        // Nothing holds back the frames of a window that isn't shown: they would take all that the processor has.
        if (mPaused) SDL_WaitEventTimeout(nullptr, 15);
        else SDL_GL_SwapWindow(mWindow);
    }

private:
    // Serves the constructor. It has to call `Close` itself, as no destructor runs after the
    // throw, and copies the reason first, since SDL calls made while closing may replace the
    // message.
    void Check(bool aDone)
    {
        if (aDone) return;
        const std::string reason = SDL_GetError();
        Close();
        throw std::runtime_error("no window can be opened: " + reason);
    }

    // Copes with a half finished construction, as handles that were not made yet are still null.
    // The context goes before its window, and both before the video subsystem.
    void Close()
    {
        if (mContext) SDL_GL_DeleteContext(mContext);
        if (mWindow) SDL_DestroyWindow(mWindow);
        SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER);
    }

    // Asks SDL each time, so no resize event has to be followed. Neither side is below 1, so
    // callers may divide by them.
    std::pair<int32_t, int32_t> Size() const
    {
        std::pair<int, int> size;
        SDL_GetWindowSize(mWindow, &size.first, &size.second);
        return {std::max(size.first, 1), std::max(size.second, 1)}; // some have none while they are minimised
    }

    // Pause and focus are read from the flags once the queue is empty: a window that is minimised
    // and restored between two polls causes no call. Both states begin as false, so the first poll
    // that finds the focus tells of it.
    void TellEvents()
    {
        for (SDL_Event event; SDL_PollEvent(&event);) Tell(event);

        const uint32_t state = SDL_GetWindowFlags(mWindow);
        if (bool(state & SDL_WINDOW_MINIMIZED) != mPaused)
        {
            Application::Pause(mPaused = !mPaused);
            if (mPaused) Input::LetGo();
        }
        if (bool(state & SDL_WINDOW_INPUT_FOCUS) != mFocused) Application::Focus(mFocused = !mFocused);
    }

    // Pointers are told apart by number: -1 is the cursor and the left button, -2 the right
    // button, -3 the middle one, and fingers have 0 or more, as the mask clears the sign.
    void Tell(const SDL_Event &aEvent) const
    {
        using enum PointerChange::EKind;
        switch (aEvent.type)
        {
        case SDL_QUIT: return Application::Quit();
        case SDL_APP_LOWMEMORY: return Application::LowMemory();
        case SDL_MOUSEMOTION:
            // SDL also makes mouse events out of touches. The finger events below tell of those
            // already, and taking both would press twice.
            if (aEvent.motion.which == SDL_TOUCH_MOUSEID) break;
            if (Input::IsCursorLocked()) return Input::MoveMouse({aEvent.motion.xrel, -aEvent.motion.yrel});
            return Input::Tell({MOVED, -1, PixelAt(aEvent.motion.x, aEvent.motion.y)});
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
        {
            const int32_t button = aEvent.button.button == SDL_BUTTON_RIGHT    ? 1
                                   : aEvent.button.button == SDL_BUTTON_MIDDLE ? 2
                                                                               : 0;
            // Side buttons have numbers above `SDL_BUTTON_RIGHT`. Without this test they would
            // pass as the left one, as `button` is 0 for them too.
            if (aEvent.button.which != SDL_TOUCH_MOUSEID && aEvent.button.button <= SDL_BUTTON_RIGHT)
                Input::Tell(
                    {aEvent.type == SDL_MOUSEBUTTONDOWN ? PRESSED : RELEASED, -1 - button,
                     Input::IsCursorLocked() ? Input::MousePosition() : PixelAt(aEvent.button.x, aEvent.button.y)});
            break;
        }
        case SDL_MOUSEWHEEL: return Input::TurnWheel({aEvent.wheel.preciseX, aEvent.wheel.preciseY});
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            if (aEvent.tfinger.touchId == SDL_MOUSE_TOUCHID) break; // the mouse, which SDL tells of twice
            // SDL gives a finger's place as fractions from the top left. In a window of 800 by
            // 600, (0.25, 0.2) becomes (200, 480).
            Input::Tell({aEvent.type == SDL_FINGERDOWN ? PRESSED
                         : aEvent.type == SDL_FINGERUP ? RELEASED
                                                       : MOVED,
                         int32_t(aEvent.tfinger.fingerId & INT32_MAX),
                         {aEvent.tfinger.x * float(Width()), (1 - aEvent.tfinger.y) * float(Height())}});
            break;
        // `PassInputMethod` changes only the type, so the text is still found in `aEvent.text`.
        case PLAIN_TEXT:
        case SDL_TEXTINPUT: return Input::Tell(Stroke{.Text = aEvent.text.text});
        case SDL_TEXTEDITING: return Input::Tell(Stroke{.Text = aEvent.edit.text, .IsDraft = true});
        case SDL_TEXTEDITING_EXT:
        {
            // SDL allocates this text and leaves it to the receiver of the event. It is freed on
            // return, after `Tell` is through with it.
            const std::unique_ptr<char, void (*)(void *)> text(aEvent.editExt.text, SDL_free);
            return Input::Tell(Stroke{.Text = text.get(), .IsDraft = true});
        }
        case SDL_KEYDOWN:
            // Repeats of a held key come through as further strokes. The GUI key, Command on a
            // Mac, counts as Control.
            return Input::Tell(Stroke{.Key = ToKey(aEvent.key.keysym.sym),
                                      .Shift = (aEvent.key.keysym.mod & KMOD_SHIFT) != 0,
                                      .Control = (aEvent.key.keysym.mod & (KMOD_CTRL | KMOD_GUI)) != 0});
        case SDL_KEYUP: return Input::ReleaseKey(ToKey(aEvent.key.keysym.sym));
        // Pads that are there from the start are announced like this too. Here `which` is a device
        // index, but on removal it is an instance id, hence the lookup there.
        case SDL_CONTROLLERDEVICEADDED: SDL_GameControllerOpen(aEvent.cdevice.which); break;
        case SDL_CONTROLLERDEVICEREMOVED:
            return SDL_GameControllerClose(SDL_GameControllerFromInstanceID(aEvent.cdevice.which));
        case SDL_CONTROLLERBUTTONDOWN: return Input::Tell(Stroke{.Key = ToKey(aEvent.cbutton)});
        case SDL_CONTROLLERBUTTONUP: return Input::ReleaseKey(ToKey(aEvent.cbutton));
        case SDL_CONTROLLERAXISMOTION: return TellStick(aEvent.caxis);
        default: break;
        }
    }

    /// SDL counts the rows from the top.
    Vector2 PixelAt(int32_t aX, int32_t aY) const { return {aX, Height() - 1 - aY}; }

    // Letters become capitals: 'c' is 99 and gives 67, 'C'. Other codes from 1 to 127 are taken as
    // they are, so `EKey` must agree with ASCII there.
    static EKey ToKey(SDL_Keycode aKey)
    {
        if (aKey >= 'a' && aKey <= 'z') return EKey(aKey - 'a' + 'A');
        if (aKey > 0 && aKey < 128) return EKey(aKey);
        switch (aKey)
        {
        case SDLK_LEFT: return EKey::LEFT;
        case SDLK_RIGHT: return EKey::RIGHT;
        case SDLK_UP: return EKey::UP;
        case SDLK_DOWN: return EKey::DOWN;
        case SDLK_HOME: return EKey::HOME;
        case SDLK_END: return EKey::END;
        case SDLK_KP_ENTER: return EKey::ENTER;
        case SDLK_AC_BACK: return EKey::ESCAPE;
        default: return EKey::NONE;
        }
    }

    static EKey ToKey(const SDL_ControllerButtonEvent &aButton)
    {
        if (aButton.button > SDL_CONTROLLER_BUTTON_DPAD_RIGHT) return EKey::NONE;
        return EKey(int32_t(EKey::JOYSTICK_A) + aButton.button); // SDL has the same order
    }

    // Values run from -32768 to 32767, so the division can fall just below -1, which the bound
    // mends. SDL counts down as positive: a stick pushed fully up gives -1 and is told as 1.
    static void TellStick(const SDL_ControllerAxisEvent &aAxis)
    {
        if (aAxis.axis >= Input::STICKS.size()) return;
        const bool isUpsideDown = aAxis.axis == SDL_CONTROLLER_AXIS_LEFTY || aAxis.axis == SDL_CONTROLLER_AXIS_RIGHTY;
        const float place = std::max(float(aAxis.value) / SDL_JOYSTICK_AXIS_MAX, -1.0f);
        Input::MoveStick(Input::STICKS[aAxis.axis], isUpsideDown ? -place : place); // SDL has the same order
    }

    void LockCursor(bool aLocked) const
    {
        SDL_SetRelativeMouseMode(SDL_bool(aLocked));
        if (aLocked) return;
        const auto place = glm::ivec2(Input::MousePosition()); // SDL has moved the real one meanwhile
        // The reverse of `PixelAt`: in a window 600 high, y 590 is SDL's row 9.
        SDL_WarpMouseInWindow(mWindow, place.x, Height() - 1 - place.y);
    }

    // Undoes both modes first, so calls in any order leave at most one watch. With drafts or a
    // screen keyboard text input stays on; otherwise the watch turns it on for single keys.
    static void SetTyping(bool aTyping, bool aWithDrafts)
    {
        SDL_DelEventWatch(&Window::PassInputMethod, nullptr);
        SDL_StopTextInput();
        if (!aTyping) return;
        if (aWithDrafts || SDL_HasScreenKeyboardSupport()) SDL_StartTextInput();
        else SDL_AddEventWatch(&Window::PassInputMethod, nullptr);
    }

    /// While SDL tells of text, it offers each key to the input method. So it does that only between a key and the text
    /// of that key, which gets another type, as SDL drops what it no longer tells of.
    static int PassInputMethod(void *, SDL_Event *aEvent)
    {
        // Keys without a character, such as the arrows, carry this mask in their code, and no text
        // follows them.
        const bool mayGiveText = aEvent->type == SDL_KEYDOWN && !(aEvent->key.keysym.sym & SDLK_SCANCODE_MASK);
        // A watch sees the event before it is queued, so it enters the queue under the new type
        // and outlasts the disabling below.
        if (aEvent->type == SDL_TEXTINPUT) aEvent->type = PLAIN_TEXT;
        SDL_EventState(SDL_TEXTINPUT, mayGiveText ? SDL_ENABLE : SDL_DISABLE);
        return 0;
    }

    void SetDraftPlace(const Rect &aCaret) const
    {
        const auto from = glm::ivec2(aCaret.Position), to = glm::ivec2(aCaret.Max());
        // SDL wants the upper edge: at a height of 600, a caret from y 100 to 120 begins at row
        // 480 and is 20 high.
        const SDL_Rect place{from.x, Height() - to.y, to.x - from.x, to.y - from.y};
        SDL_SetTextInputRect(&place);
    }

    static std::string Clipboard()
    {
        const std::unique_ptr<char, void (*)(void *)> text(SDL_GetClipboardText(), SDL_free);
        return text ? text.get() : "";
    }

    // The first type that SDL leaves to programs. Another user event would need another number.
    static constexpr uint32_t PLAIN_TEXT = SDL_USEREVENT;

    // Some of these functions hold `this`, so the window must not move in memory while the device
    // is set.
    const Input::Device mDevice{.Poll = [this] { TellEvents(); },
                                .SetTyping = &Window::SetTyping,
                                .SetDraftPlace = [this](const Rect &aCaret) { SetDraftPlace(aCaret); },
                                .LockCursor = [this](bool aLocked) { LockCursor(aLocked); },
                                .Clipboard = &Window::Clipboard,
                                .SetClipboard = [](const std::string &aText) { SDL_SetClipboardText(aText.c_str()); },
                                .HasTouch = [] { return SDL_GetNumTouchDevices() > 0; }};
    SDL_Window *mWindow = nullptr;
    SDL_GLContext mContext = nullptr;
    bool mPaused = false;
    bool mFocused = false;
};
}

std::unique_ptr<Surface> Surface::OpenWindow(const Options &aOptions) { return std::make_unique<Window>(aOptions); }
}
