#pragma once

#include "engine/core/Console.h"
#include "engine/scene/Component.h"

namespace Quillmark::RuntimeConsoleLite
{
/// Gives up the console's log at the second exception, for devices that can't spare its memory. The console's template
/// does without: its log has an end, and exceptions are what one looks for in it.
class ConsoleLogMono : public Engine::Component
{
public:
    /// Whether there was an exception.
    bool logHistoryPoped = false;

    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnLine(const std::string &aText, const std::string &aTrace, Engine::ELine aKind);
};
}
