/*
 * Adds up the time that exactly three touches last while the console is hidden, and shows it once
 * that exceeds RECO_TIME. One finger more or less starts the count anew.
 */
#include "client/console/commands/ConsoleRecognizer.h"

#include "client/console/commands/RuntimeConsole.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"

using namespace Engine;

namespace Quillmark::RuntimeConsoleLite
{
static const auto description = Describe<ConsoleRecognizer, Component>("Quillmark.RuntimeConsoleLite.ConsoleRecognizer")
                                    .Members<&ConsoleRecognizer::RECO_TIME, &ConsoleRecognizer::pressTime>();

void ConsoleRecognizer::OnUpdate()
{
    if (RuntimeConsole::Visible()) return;
    pressTime = Input::TouchCount() == 3 ? pressTime + Time::UnscaledDelta() : 0; // also where the game stands still
    if (pressTime <= RECO_TIME) return;
    // Otherwise the console would open again at once after it is closed.
    pressTime = 0;
    RuntimeConsole::SetVisible(true);
}
}
