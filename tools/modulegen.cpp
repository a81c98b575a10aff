#include "client/modulegen/LuaModuleGenConfig.h"
#include "client/modulegen/LuaModuleGenHelper.h"
#include "client/modulegen/LuaModuleGenMain.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/LowerCase.h"
#include "engine/lua/LuaEnvironment.h"

#include <CLI/CLI.hpp>
#include <iostream>

using namespace Engine;
using namespace Quillmark::Lua;
namespace fs = std::filesystem;

namespace
{
/// The page that shows messages, by whatever name: Lua/Framework/HostcodeToLuaFunction.lua opens it.
constexpr int32_t MESSAGE_PAGE = 4;

/// Puts a line at the end of the list, a new one if need be, and gives its number, the first free one but that. 0, with
/// nothing written, if the list is none that one can write to so.
int32_t AddLine(const fs::path &aList, const std::string &aName, const std::string &aLine, int32_t aKept)
{
    std::string text = fs::exists(aList) ? Files::ReadText(aList) : "return {}\n";
    const size_t end = text.rfind('}'), last = text.find_last_not_of(" \t\r\n", end - 1);
    if (end == text.npos || last == text.npos) return 0;
    const auto ask = [&](const std::string &aQuestion)
    {
        const std::string code = "local list = (function() " + text + "\nend)() return " + aQuestion;
        return LuaEnvironment().Run(code, aList.filename()).at(0);
    };
    try
    {
        const std::string isTaken = "list[number] or number == " + std::to_string(aKept);
        const int32_t number =
            ask("(function(number) while " + isTaken + " do number = number + 1 end return number end)(1)").ToInt32();
        const std::string key = "[" + std::to_string(number) + "]",
                          comma = text[last] == ',' || text[last] == '{' ? "" : ",";
        text = text.substr(0, last + 1) + comma + "\n    " + key + " = " + aLine + "\n" + text.substr(end);
        if (ask("list" + key + ".name").ToText() != aName) return 0;
        Files::Write(aList, text);
        return number;
    }
    catch (const LuaError &)
    {
        return 0;
    }
}

/// What has that place already, in any letter case, for the client tells none apart. Empty if nothing has.
fs::path Taken(const fs::path &aPlace)
{
    std::error_code none; // no folder, nothing in it
    for (const fs::directory_entry &entry : fs::directory_iterator(aPlace.parent_path(), none))
        if (ToLower(entry.path().filename()) == ToLower(aPlace.filename())) return entry.path();
    return {};
}

fs::path LookOf(const std::string &aScreen, const fs::path &aContent)
{
    return aContent / "Assets/GameResources/UI/Objtpls" / (aScreen + ".objtpl");
}

/// A page or section is a template, a script, and a line in a list that joins the two.
void AddScreen(const std::string &aModule, const std::string &aKind, const std::string &aOpener,
               const fs::path &aContent)
{
    const bool isPage = aKind == "Page";
    const std::string name = aModule + aKind, list = isPage ? "uiPageConfig.lua" : "uiSectionConfig.lua";
    const fs::path look = LookOf(name, aContent);
    const std::string text =
        LuaModuleGenHelper::FindContent(LuaModuleGenConfig::TEMPLATEPATH() / (aKind + "Template.objtpl"));
    Files::Write(look, LuaModuleGenHelper::GenModuleContent(text, aModule));

    const bool canLeave = isPage && text.find("@Panel/Close:") != text.npos; // a studio may have changed the template
    const std::string line = "{ name = \"" + name + "\", res_path = \"" + name + "\", lua_class_path = \"" + aModule +
                             "." + name + (canLeave ? "\", leave = \"Panel/Close\" }," : "\" },");
    const int32_t number = AddLine(aContent / "Lua/Config" / list, name, line, isPage ? MESSAGE_PAGE : 0);
    std::cout << "\n" << look.string() << " says what the " << name << " looks like.\n";
    if (!number) std::cout << "This has to go into " << list << ":\n    [NUMBER] = " << line << "\n";
    std::cout << "This opens it:\n    Quillmark.UI.UIItemManager.Ins:" << aOpener
              << (number ? std::to_string(number) : "NUMBER") << (isPage ? ")\n" : ", page.Id)\n");
}

/// Writes the module's files into the game, but over none that is there.
void Generate(const LuaModuleGenOption &aOption, const fs::path &aContent)
{
    const std::string &name = aOption.ModuleName;
    const auto isOfName = [](char aLetter) { return std::isalnum(uint8_t(aLetter)) || aLetter == '_'; };
    if (!std::ranges::all_of(name, isOfName))
        throw std::runtime_error("a module's name has only letters, digits and _, for scripts to call it by");
    const fs::path draft = LuaModuleGenConfig::OUTPUTPATH() / name, folder = aContent / "Lua" / name;
    fs::remove_all(draft);
    LuaModuleGenMain::GenMain(aOption);
    std::vector<fs::path> places;
    if (Taken(folder) != folder) places.push_back(folder); // a folder of exactly that name may get more files
    for (const auto &file : fs::directory_iterator(draft)) places.push_back(folder / file.path().filename());
    if (aOption.GenPage) places.push_back(LookOf(name + "Page", aContent));
    if (aOption.GenSection) places.push_back(LookOf(name + "Section", aContent));
    for (const fs::path &place : places)
        if (const fs::path taken = Taken(place); !taken.empty())
            throw std::runtime_error(taken.string() + " is there already");
    fs::create_directories(folder);
    for (const auto &file : fs::directory_iterator(draft))
        Files::Write(folder / file.path().filename(), Files::ReadText(file));
    fs::remove_all(draft);
    std::cout << "The module is in " << folder.string() << ".\n";
    if (aOption.GenPage) AddScreen(name, "Page", "OpenPage(", aContent);
    if (aOption.GenSection) AddScreen(name, "Section", "OpenSection(", aContent);
}
}

int main(int aCount, char **aArguments)
{
    LuaModuleGenOption option;
    fs::path content;
    CLI::App app("Writes the first files of a new game module: of all kinds, or of those that are named.",
                 "tools/new-module");
    app.add_option("NAME", option.ModuleName, "what the module is called, such as Bag")->required();
    app.add_flag("--page", option.GenPage, "a screen of its own");
    app.add_flag("--section", option.GenSection, "a part that pages open inside themselves");
    app.add_flag("--logic", option.GenLogic, "what may happen, and what follows from it");
    app.add_flag("--data", option.GenData, "what the player's device knows");
    app.add_flag("--service", option.GenService, "the requests to the server");
    app.add_option("--content", content, "the game's folder; otherwise content")->default_val("content");
    // Holds Scripts-Public with the templates. tools/new-module gives it, so the help is silent about it.
    app.add_option("--folder", Folders::App)->required()->group("");
    CLI11_PARSE(app, aCount, aArguments);

    const bool isAny = option.GenPage || option.GenSection || option.GenLogic || option.GenData || option.GenService;
    if (!isAny) option = {option.ModuleName, true, true, true, true, true};
    try
    {
        Generate(option, content);
        return 0;
    }
    catch (const std::exception &error)
    {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
