#pragma once

#include "client/console/commands/CommandLine.h"
#include "client/console/commands/LogView.h"

namespace Quillmark::RuntimeConsoleLite
{
/// What is seen of the console while it is open, as large whichever way a phone is held.
class ConsoleScreen : public Engine::Component
{
public:
    /// The part of the screen that nothing covers: no keyboard, and no edge of a phone.
    Engine::Ref<Engine::SceneObject> Room;
    /// Goes where a keyboard leaves little of that.
    Engine::Ref<Engine::SceneObject> Top;
    Engine::Ref<LogView> Log;
    Engine::Ref<CommandLine> Line;

    void Open();
    void Close();

    void OnUpdate() override;

private:
    void Fit() const;
};
}
