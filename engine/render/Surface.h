#pragma once

#include "engine/render/Picture.h"

namespace Engine
{
/// What the game is drawn on, with the OpenGL ES context that belongs to it: a window, or memory where there is no
/// display. A program has one at most; without one it runs and draws nothing.
class Surface
{
public:
    enum class EKind
    {
        ANY, // a window if there is a display
        WINDOW,
        OFF_SCREEN,
    };

    struct Options
    {
        std::string Title = "Vesper";
        int32_t Width = 1280;
        int32_t Height = 720;
        EKind Kind = EKind::ANY;
        /// `Present` waits until the screen is ready for the next picture.
        bool VerticalSync = true;
    };

    /// Throws `std::runtime_error` that says what is missing if there is none of that kind.
    static std::unique_ptr<Surface> Open(const Options &aOptions);
    /// None where nothing is drawn.
    static Surface *Current();
    virtual ~Surface();
    Surface(const Surface &) = delete;

    /// Whether a player sees it, and can close it.
    virtual bool IsWindow() const { return false; }

    /// In pixels. The player may resize a window.
    virtual int32_t Width() const = 0;
    virtual int32_t Height() const = 0;
    virtual void Resize(int32_t aWidth, int32_t aHeight) = 0;
    /// A window takes the whole screen, in that resolution or the one nearest to it that the screen has.
    virtual void FillScreen(int32_t aWidth, int32_t aHeight) { Resize(aWidth, aHeight); }

    /// What is drawn from now on goes there.
    void Target() const;
    /// OpenGL's number for it.
    uint32_t Frame() const { return mFrame; }
    /// What has been drawn since the last `Present`.
    Picture Read() const { return Read({}, {Width(), Height()}); }
    Picture Read(const glm::ivec2 &aCorner, const glm::ivec2 &aSize) const;
    /// Shows what has been drawn.
    virtual void Present() = 0;

protected:
    Surface();
    uint32_t mFrame = 0; // OpenGL's number of its framebuffer

private:
    static std::unique_ptr<Surface> OpenWindow(const Options &aOptions);
    static std::unique_ptr<Surface> OpenOffScreen(const Options &aOptions);
};
}
