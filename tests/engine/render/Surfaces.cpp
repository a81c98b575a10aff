#include "engine/core/Console.h"
#include "engine/render/Surface.h"
#include "engine/scene/Frame.h"

#include <SDL.h>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{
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

TEST(Surfaces, DrawOffScreenWhereThereIsNone)
{
    UseVideoDriver("none");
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
