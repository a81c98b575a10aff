/*
 * Asks the engine's console and hands its answer on unchanged.
 */
#pragma once

#include "engine/core/Console.h"

namespace Quillmark::Framework
{
inline std::string ScriptPlace() { return Engine::Console::ScriptPlace(); }
}
