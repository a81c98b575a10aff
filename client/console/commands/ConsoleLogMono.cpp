/*
 * Listens to the console's lines from creation to destruction, and ends the log history once
 * exceptions repeat.
 */
#include "client/console/commands/ConsoleLogMono.h"

#include "client/console/commands/LogHistory.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::RuntimeConsoleLite
{
static const auto description = Describe<ConsoleLogMono, Component>("Quillmark.RuntimeConsoleLite.ConsoleLogMono")
                                    .Members<&ConsoleLogMono::logHistoryPoped>();

void ConsoleLogMono::OnCreate() { Console::OnLine += Bind(this, &ConsoleLogMono::OnLine); }
void ConsoleLogMono::OnDestroy() { Console::OnLine -= Bind(this, &ConsoleLogMono::OnLine); }

void ConsoleLogMono::OnLine(const std::string &, const std::string &, ELine aKind)
{
    // Other kinds leave the flag alone. The first exception finds false and sets it; each later
    // one finds true and calls End.
    if (aKind == ELine::EXCEPTION && std::exchange(logHistoryPoped, true)) LogHistory::End();
}
}
