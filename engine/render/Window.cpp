#include "engine/render/Surface.h"

#include "engine/scene/Frame.h"

#include <SDL.h>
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
        Check(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        mWindow = SDL_CreateWindow(aOptions.Title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                   aOptions.Width, aOptions.Height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
        Check(mWindow);
        mContext = SDL_GL_CreateContext(mWindow);
        Check(mContext);
        SDL_GL_SetSwapInterval(aOptions.VerticalSync);
        Frame::On(EPhase::INPUT, Bind(this, &Window::TellEvents));
    }

    ~Window() override
    {
        Frame::Off(EPhase::INPUT, Bind(this, &Window::TellEvents));
        Close();
    }

    bool IsWindow() const override { return true; }
    int32_t Width() const override { return Size().first; }
    int32_t Height() const override { return Size().second; }
    void Resize(int32_t aWidth, int32_t aHeight) override { SDL_SetWindowSize(mWindow, aWidth, aHeight); }
    void Present() override { SDL_GL_SwapWindow(mWindow); }

private:
    void Check(bool aDone)
    {
        if (aDone) return;
        const std::string reason = SDL_GetError();
        Close();
        throw std::runtime_error("no window can be opened: " + reason);
    }

    void Close()
    {
        if (mContext) SDL_GL_DeleteContext(mContext);
        if (mWindow) SDL_DestroyWindow(mWindow);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    std::pair<int32_t, int32_t> Size() const
    {
        std::pair<int, int> size;
        SDL_GetWindowSize(mWindow, &size.first, &size.second);
        return size;
    }

    void TellEvents()
    {
        for (SDL_Event event; SDL_PollEvent(&event);)
            if (event.type == SDL_QUIT) Application::Quit();

        const uint32_t state = SDL_GetWindowFlags(mWindow);
        if (bool(state & SDL_WINDOW_MINIMIZED) != mPaused) Application::Pause(mPaused = !mPaused);
        if (bool(state & SDL_WINDOW_INPUT_FOCUS) != mFocused) Application::Focus(mFocused = !mFocused);
    }

    SDL_Window *mWindow = nullptr;
    SDL_GLContext mContext = nullptr;
    bool mPaused = false;
    bool mFocused = false;
};
}

std::unique_ptr<Surface> Surface::OpenWindow(const Options &aOptions) { return std::make_unique<Window>(aOptions); }
}
