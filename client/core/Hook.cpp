/*
 * Writes the one console line for a hook without a function.
 */
#include "client/core/Hook.h"

#include "engine/core/Console.h"

void Quillmark::ReportUnserved(const char *aName)
{
    Engine::Console::Info(std::string(aName) + " is not in this build: left out");
}
