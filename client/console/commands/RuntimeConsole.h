#pragma once

#include "client/console/commands/CommandLine.h"
#include "client/console/commands/LogView.h"
#include "engine/ui/CanvasScaler.h"

namespace Quillmark::RuntimeConsoleLite
{
/// The developer's console: the log, and a line for commands, over all that the game shows. The key ` opens and closes
/// it. It belongs to the app and stays when the game restarts.
class RuntimeConsole : public Engine::Component
{
public:
    /// Begins to keep the log, if the app has the template "Console". Without it there is no console.
    static void Init();

    static bool Visible();
    /// Does nothing while there is no console.
    static void SetVisible(bool aVisible);

    // Its parts.
    Engine::Ref<Engine::CanvasScaler> Screen;
    /// The part of the screen that nothing covers: no keyboard, and no edge of a phone.
    Engine::Ref<Engine::SceneObject> Room;
    /// Goes where a keyboard leaves little of that.
    Engine::Ref<Engine::SceneObject> Top;
    Engine::Ref<LogView> Log;
    Engine::Ref<CommandLine> Line;

    void Close() { SetVisible(false); }

    void OnUpdate() override;

private:
    void Fit() const;

    static inline Engine::Ref<RuntimeConsole> sInstance;
};
}
