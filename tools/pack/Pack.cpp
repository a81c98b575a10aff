#include "tools/pack/Pack.h"

#include "engine/assets/Archive.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"

#include <lua.hpp>
#include <nlohmann/json.hpp>

using namespace Engine;

namespace
{
using Content = std::map<std::string, Bytes>;

Content ReadContent(const std::filesystem::path &aFolder)
{
    Content content;
    using Iterator = std::filesystem::recursive_directory_iterator;
    for (Iterator file(aFolder, std::filesystem::directory_options::follow_directory_symlink); file != Iterator();
         ++file)
    {
        const std::string name = file->path().lexically_relative(aFolder);
        if (file->path().filename().string().starts_with('.') || name == "art")
            file.disable_recursion_pending();
        else if (!file->is_directory())
            content[name] = Files::Read(file->path());
    }
    if (content.empty()) throw std::runtime_error("there is nothing to pack in " + aFolder.string());
    return content;
}

/// What is wrong with a source and where, to stand behind the file's name; or nothing.
std::string FaultInLua(const Bytes &aSource)
{
    const std::unique_ptr<lua_State, void (*)(lua_State *)> state(luaL_newstate(), lua_close);
    const auto *text = reinterpret_cast<const char *>(aSource.data());
    return luaL_loadbuffer(state.get(), text, aSource.size(), "=") == LUA_OK ? "" : lua_tostring(state.get(), -1);
}

std::string FaultInTemplate(const Bytes &aSource)
{
    try
    {
        ParseJson({reinterpret_cast<const char *>(aSource.data()), aSource.size()});
        return {};
    }
    catch (const JsonError &error)
    {
        return std::string(": ").append(error.what());
    }
}

void Check(const Content &aContent, const std::filesystem::path &aFolder)
{
    std::string faults;
    for (const auto &[name, source] : aContent)
    {
        const std::string fault = name.ends_with(".lua")      ? FaultInLua(source)
                                  : name.ends_with(".objtpl") ? FaultInTemplate(source)
                                                              : "";
        if (!fault.empty()) faults += (aFolder / name).string() + fault + "\n";
    }
    if (faults.empty()) return;
    faults.pop_back();
    throw std::runtime_error(faults);
}

bool Holds(const std::filesystem::path &aArchive, const Content &aContent)
{
    try
    {
        const Archive archive(aArchive);
        return archive.Names().size() == aContent.size() &&
               std::ranges::all_of(aContent, [&](const auto &aFile)
                                   { return archive.Has(aFile.first) && archive.Read(aFile.first) == aFile.second; });
    }
    catch (const std::runtime_error &) // missing or damaged: to be made anew
    {
        return false;
    }
}
}

Packed Pack(const std::filesystem::path &aContent, const std::filesystem::path &aPackage)
{
    const Content content = ReadContent(aContent);
    const std::filesystem::path archive = aPackage / Archive::CONTENT;
    if (Holds(archive, content)) return {content.size(), false};
    Check(content, aContent);
    Archive::Write(archive, content);
    return {content.size(), true};
}
