/*
 * Finds the innermost place in a script file from the script's stack trace; off the main thread
 * the text is empty.
 */
#include "client/core/ScriptPlace.h"

#include "engine/core/Console.h"
#include "engine/core/MainThread.h"

#include <sstream>

using namespace Engine;

std::string Quillmark::Framework::ScriptPlace()
{
    std::istringstream trace(MainThread::IsCurrent() && Console::ScriptTrace ? Console::ScriptTrace() : "");
    // The sample line gives " (Game/Ship.lua:12)"; places in brackets, such as "[C]", are passed
    // over.
    for (std::string line; std::getline(trace, line);) // "\tGame/Ship.lua:12: in function 'Sail'"
        if (const size_t end = line.find(": in "); end != line.npos && line.starts_with('\t') && line[1] != '[')
            return " (" + line.substr(1, end - 1) + ")";
    return {};
}
