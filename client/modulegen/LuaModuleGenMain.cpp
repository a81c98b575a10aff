/*
 * Runs the chosen generators one after another, each a temporary for a single file, so they share
 * nothing but the module's name. Files made before a failure stay.
 */
#include "client/modulegen/LuaModuleGenMain.h"

#include "client/modulegen/LuaModuleGenerators.h"

namespace Quillmark::Lua
{
void LuaModuleGenMain::GenMain(const LuaModuleGenOption &aOption)
{
    if (aOption.GenPage) LuaModuleGenPage().AutoGen(aOption.ModuleName);
    if (aOption.GenLogic) LuaModuleGenLogic().AutoGen(aOption.ModuleName);
    if (aOption.GenData) LuaModuleGenData().AutoGen(aOption.ModuleName);
    if (aOption.GenService) LuaModuleGenService().AutoGen(aOption.ModuleName);
    if (aOption.GenSection) LuaModuleGenSection().AutoGen(aOption.ModuleName);
}
}
