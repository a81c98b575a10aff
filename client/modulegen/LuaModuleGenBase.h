#pragma once

#include <filesystem>
#include <string>

namespace Quillmark::Lua
{
/// Makes one of a module's files from its template.
class LuaModuleGenBase
{
public:
    virtual ~LuaModuleGenBase() = default;

    /// Throws `std::invalid_argument` for a name that can't be part of a file's, and what `LuaModuleGenHelper` throws.
    virtual bool AutoGen(const std::string &aModuleName);
    virtual std::filesystem::path TemplatePath() const = 0;
    /// The file that is written.
    virtual std::filesystem::path OutPath() const = 0;

    std::filesystem::path OutDirectory() const;
    const std::string &ModuleName() const { return mModuleName; }

protected:
    std::filesystem::path File(const std::string &aName) const;
    std::string LowerName() const;

private:
    std::string mModuleName;
};
}
