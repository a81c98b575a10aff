#include "engine/render/Surface.h"

#include "engine/core/Console.h"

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
        if (aOptions.Kind == EKind::WINDOW) throw;
        Console::Info(std::string("Drawing off screen, since ") + error.what());
        return OpenOffScreen(aOptions);
    }
}

Picture Surface::Read() const
{
    Picture picture(Width(), Height());
    glReadPixels(0, 0, Width(), Height(), GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixels().data());
    return picture;
}
}
