#pragma once

#include <string_view>

namespace Engine
{
class LuaEnvironment;
}

namespace Quillmark::Framework::LuaIntegration
{
/// Lets scripts `require` the modules of the native support library. One that can't be found is logged when a script
/// asks for it, and gives that script nothing.
void AddNativeModules(Engine::LuaEnvironment &aEnvironment);
bool HasNativeModule(std::string_view aName);
}
