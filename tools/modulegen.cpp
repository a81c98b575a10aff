#include "client/modulegen/LuaModuleGenConfig.h"
#include "client/modulegen/LuaModuleGenMain.h"
#include "engine/core/Folders.h"

#include <CLI/CLI.hpp>
#include <iostream>

using namespace Quillmark::Lua;

int main(int aCount, char **aArguments)
{
    LuaModuleGenOption option;
    CLI::App app("Writes the first Lua files of a new game module: all five, or those that are named.",
                 "tools/new-module");
    app.add_option("NAME", option.ModuleName, "what the module is called, such as Bag")->required();
    app.add_flag("--page", option.GenPage, "a screen of its own");
    app.add_flag("--section", option.GenSection, "a part that pages open inside themselves");
    app.add_flag("--logic", option.GenLogic, "what may happen, and what follows from it");
    app.add_flag("--data", option.GenData, "what the player's device knows");
    app.add_flag("--service", option.GenService, "the requests to the server");
    // Holds Scripts-Public with the templates. tools/new-module gives it, so the help is silent about it.
    app.add_option("--folder", Engine::Folders::App)->required()->group("");
    CLI11_PARSE(app, aCount, aArguments);

    const bool isAny = option.GenPage || option.GenSection || option.GenLogic || option.GenData || option.GenService;
    if (!isAny) option = {option.ModuleName, true, true, true, true, true};
    try
    {
        LuaModuleGenMain::GenMain(option);
        const std::filesystem::path folder = LuaModuleGenConfig::OUTPUTPATH() / option.ModuleName;
        std::cout << "The module is in " << folder.string()
                  << "\nMove it to content/Lua, where the game's scripts are.\n";
        return 0;
    }
    catch (const std::exception &error)
    {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
