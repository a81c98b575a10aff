/*
 * Builds each path from the one above it whenever it is asked for, so the app's folder is read at
 * the call and not at program start.
 */
#include "client/modulegen/LuaModuleGenConfig.h"

#include "engine/core/Folders.h"

namespace Quillmark::Lua
{
using std::filesystem::path;

path LuaModuleGenConfig::LUAEDITORROOTPATH() { return Engine::Folders::App / "Scripts-Public" / "Lua"; }
path LuaModuleGenConfig::MODULEGENROOTPATH() { return LUAEDITORROOTPATH() / "ModuleGen"; }

path LuaModuleGenConfig::TEMPLATEPATH() { return MODULEGENROOTPATH() / "LuaModuleTemplate"; }
// With the app in /app, this is
// /app/Scripts-Public/Lua/ModuleGen/LuaModuleTemplate/PageTemplate.txt.
path LuaModuleGenConfig::PAGETEMPLATENAME() { return TEMPLATEPATH() / "PageTemplate.txt"; }
path LuaModuleGenConfig::SECTIONTEMPATELNAME() { return TEMPLATEPATH() / "SectionTemplate.txt"; }
path LuaModuleGenConfig::LOGICTEMPLATENAME() { return TEMPLATEPATH() / "LogicTemplate.txt"; }
path LuaModuleGenConfig::DATATEMPLATENAME() { return TEMPLATEPATH() / "DataTemplate.txt"; }
path LuaModuleGenConfig::SERVICETEMPLATENAME() { return TEMPLATEPATH() / "ServiceTemplate.txt"; }

// Stands beside the templates' folder, so what is made doesn't mix with them.
path LuaModuleGenConfig::OUTPUTPATH() { return MODULEGENROOTPATH() / "Output"; }
}
