/*
 * Pairs each kind of module file with its template and its output name, while the base class does
 * the work through these two overrides. Page and section files keep the module's name as it is
 * written, the others use it in lower case.
 */
#pragma once

#include "client/modulegen/LuaModuleGenBase.h"
#include "client/modulegen/LuaModuleGenConfig.h"

namespace Quillmark::Lua
{
class LuaModuleGenPage : public LuaModuleGenBase
{
public:
    std::filesystem::path TemplatePath() const override { return LuaModuleGenConfig::PAGETEMPLATENAME(); }
    /* Built from the name that `AutoGen` stores, so it is of use only after that. A module "Shop"
       gets Shop/ShopPage.lua in the output folder. */
    std::filesystem::path OutPath() const override { return File(ModuleName() + "Page"); }
};

class LuaModuleGenSection : public LuaModuleGenBase
{
public:
    std::filesystem::path TemplatePath() const override { return LuaModuleGenConfig::SECTIONTEMPATELNAME(); }
    std::filesystem::path OutPath() const override { return File(ModuleName() + "Section"); }
};

class LuaModuleGenLogic : public LuaModuleGenBase
{
public:
    std::filesystem::path TemplatePath() const override { return LuaModuleGenConfig::LOGICTEMPLATENAME(); }
    /* For "Shop" this is Shop/shoplogic.lua: the folder keeps the capital, the file doesn't. */
    std::filesystem::path OutPath() const override { return File(LowerName() + "logic"); }
};

class LuaModuleGenData : public LuaModuleGenBase
{
public:
    std::filesystem::path TemplatePath() const override { return LuaModuleGenConfig::DATATEMPLATENAME(); }
    std::filesystem::path OutPath() const override { return File(LowerName() + "data"); }
};

class LuaModuleGenService : public LuaModuleGenBase
{
public:
    std::filesystem::path TemplatePath() const override { return LuaModuleGenConfig::SERVICETEMPLATENAME(); }
    std::filesystem::path OutPath() const override { return File(LowerName() + "service"); }
};
}
