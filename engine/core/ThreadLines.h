#pragma once

#include "engine/core/Console.h"

namespace Engine
{
/// As `Console::OnLine`, but for lines that other threads than the main one write. They call it themselves.
extern std::atomic<void (*)(const std::string &aText, const std::string &aTrace, ELine aKind)> OnThreadLine;
}
