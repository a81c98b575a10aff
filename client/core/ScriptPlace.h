#pragma once

#include <string>

namespace Quillmark::Framework
{
/// Where the running script is, to end a message with: " (Game/Ship.lua:12)". Empty if none runs.
std::string ScriptPlace();
}
