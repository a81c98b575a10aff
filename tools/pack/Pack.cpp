#include "tools/pack/Pack.h"

#include "client/util/Encrypt.h"
#include "engine/coding/ZipWriter.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Library.h"
#include "native/Native.h"

#include <algorithm>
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
        if (file->path().filename().string().starts_with('.') || name == "art") file.disable_recursion_pending();
        else if (!file->is_directory()) content[name] = Files::Read(file->path());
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
        const std::string fault = name.ends_with(".lua")                                  ? FaultInLua(source)
                                  : name.ends_with(".objtpl") || name.ends_with(".scene") ? FaultInTemplate(source)
                                                                                          : "";
        if (!fault.empty()) faults += (aFolder / name).string() + fault + "\n";
    }
    if (faults.empty()) return;
    faults.pop_back();
    throw std::runtime_error(faults);
}

/// The archive as the client reads it.
Bytes MakeBundle(const Content &aContent)
{
    ZipWriter archive;
    for (const auto &[name, content] : aContent) archive.Add(name, content);
    const Bytes clear = archive.Finish();
    Encrypt::SetKey(Encrypt::EncryptKey);
    Bytes bundle(clear.size() + 16);
    if (Entry<decltype(Encrypt_File)>{"native", "Encrypt_File"}(clear.data(), int64_t(clear.size()), bundle.data()) < 0)
        throw std::runtime_error("the bundle can't be enciphered");
    return bundle;
}
}

Packed Pack(const std::filesystem::path &aContent, const std::filesystem::path &aPackage)
{
    const Content content = ReadContent(aContent);
    Check(content, aContent);
    const Bytes bundle = MakeBundle(content);
    const std::filesystem::path file = aPackage / "resources";
    if (std::filesystem::exists(file) && Files::Read(file) == bundle) return {content.size(), false};
    Files::Write(file, bundle);
    return {content.size(), true};
}
