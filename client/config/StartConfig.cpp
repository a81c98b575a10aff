/*
 * Gives the Lua sources to run first, as a newly built list.
 */
#include "client/config/StartConfig.h"

namespace Quillmark::Framework::Config
{
std::vector<std::string> StartConfig::LuaRequired() { return {"Init.lua"}; }
}
