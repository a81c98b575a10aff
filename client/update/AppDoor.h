#pragma once

#include "client/core/Hook.h"
#include "engine/render/Camera.h"
#include "engine/ui/EventSystem.h"

namespace Quillmark::Game
{
/// What the update needs of the app around it, which serves it.
struct AppDoor
{
    /// Of the screens.
    static inline Hook<Engine::Camera *()> ScreenCamera{"UIProxy.uiCamera"};
    static inline Hook<Engine::EventSystem *()> ScreenEvents{"UIProxy.system"};
    /// Starts the game: for the first time, or anew with other resources.
    static inline Hook<void()> InitGame{"VesperApp.Init"}, RestartGame{"VesperApp.RestartGame"};
};
}
