/*
 * Drives the making of one file: it checks the module's name, reads the template, puts the name in
 * and writes the result. Derived classes supply the template's and the output's path.
 */
#include "client/modulegen/LuaModuleGenBase.h"

#include "client/modulegen/LuaModuleGenConfig.h"
#include "client/modulegen/LuaModuleGenHelper.h"
#include "engine/core/LowerCase.h"

#include <algorithm>
#include <stdexcept>

namespace Quillmark::Lua
{
namespace
{
void Check(const std::string &aModuleName)
{
    // A separator would lead to another folder. The cast matters where `char` is signed: bytes of
    // UTF-8 letters would be negative there, and so be refused as control characters.
    const auto isForbidden = [](char aByte) { return aByte == '/' || aByte == '\\' || uint8_t(aByte) < ' '; };
    if (aModuleName.empty() || aModuleName == "." || aModuleName == ".." ||
        std::ranges::any_of(aModuleName, isForbidden))
        throw std::invalid_argument("no module can be called \"" + aModuleName + "\": its files are named after it");
}
}

bool LuaModuleGenBase::AutoGen(const std::string &aModuleName)
{
    Check(aModuleName);
    // Must come before the paths are asked for, since `OutDirectory` and the name helpers read it.
    mModuleName = aModuleName;
    const std::string text = LuaModuleGenHelper::FindContent(TemplatePath());
    return LuaModuleGenHelper::GenOutput(LuaModuleGenHelper::GenModuleContent(text, mModuleName), OutDirectory(),
                                         OutPath());
}

std::filesystem::path LuaModuleGenBase::OutDirectory() const { return LuaModuleGenConfig::OUTPUTPATH() / mModuleName; }

std::filesystem::path LuaModuleGenBase::File(const std::string &aName) const
{
    return OutDirectory() / (aName + LuaModuleGenConfig::OUTPUTFILESUFFIX);
}

std::string LuaModuleGenBase::LowerName() const { return Engine::ToLower(mModuleName); }
}
