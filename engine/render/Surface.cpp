#include "engine/render/Surface.h"

#include "engine/core/Console.h"
#include "engine/render/FrameBinding.h"
#include "engine/render/Screen.h"

#include <GLES3/gl3.h>

namespace Engine
{
std::unique_ptr<Surface> Surface::Open(const Options &aOptions)
{
    if (aOptions.Kind == EKind::OFF_SCREEN) return OpenOffScreen(aOptions);
    try
    {
        return OpenWindow(aOptions);
    }
    catch (const std::runtime_error &error)
    {
        // Only a caller who insisted on a window gets the error; for `ANY` it becomes a line in
        // the console.
        if (aOptions.Kind == EKind::WINDOW) throw;
        Console::Info(std::string("Drawing off screen, since ") + error.what());
        return OpenOffScreen(aOptions);
    }
}

// Doesn't own the surface: whoever holds the pointer from `Open` does.
static Surface *current = nullptr;

Surface *Surface::Current() { return current; }
Surface::Surface() { current = this; }
Surface::~Surface() { current = nullptr; }

Vector2 Screen::Size() { return current ? Vector2(current->Width(), current->Height()) : Vector2(1280, 720); }

bool Screen::IsWindow() { return current && current->IsWindow(); }

std::string Screen::CardName()
{
    // OpenGL may give null here, from which no string can be made.
    const GLubyte *name = current ? glGetString(GL_RENDERER) : nullptr;
    return name ? reinterpret_cast<const char *>(name) : "";
}

void Surface::Target() const
{
    glBindFramebuffer(GL_FRAMEBUFFER, mFrame);
    // The viewport doesn't follow the framebuffer, so it is set along with it.
    glViewport(0, 0, Width(), Height());
}

Picture Surface::Read(const glm::ivec2 &aCorner, const glm::ivec2 &aSize) const
{
    const FrameBinding binding(FrameBinding::EUse::READ, mFrame);
    return Picture::FromTarget(aSize.x, aSize.y, aCorner.x, aCorner.y);
}
}
