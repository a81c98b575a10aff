#pragma once

#include "client/console/commands/ConsoleScreen.h"

namespace Quillmark::RuntimeConsoleLite
{
/// The developer's console: the log, and a line for commands, over all that the game shows. The key ` opens and closes
/// it. It belongs to the app and stays when the game restarts.
class RuntimeConsole : public Engine::Component
{
public:
    /// Begins to keep the log, if the app has the template "Console". Without that, there is no console.
    static void Init();

    static bool Visible();
    /// Does nothing while there is no console.
    static void SetVisible(bool aVisible);

    void OnUpdate() override;

private:
    static inline Engine::Ref<RuntimeConsole> sInstance;

    Engine::Ref<ConsoleScreen> mScreen; // made when somebody first opens it
};
}
