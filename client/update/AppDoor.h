#pragma once

#include "client/core/Hook.h"

namespace Quillmark::Game
{
/// What the update needs of the app around it, which serves it.
struct AppDoor
{
    /// Starts the game: for the first time, or anew with other resources.
    static inline Hook<void()> InitGame{"VesperApp.Init"}, RestartGame{"VesperApp.RestartGame"};
};
}
