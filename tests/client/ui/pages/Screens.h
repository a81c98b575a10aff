#pragma once

#include "client/ui/pages/UIItemManager.h"
#include "client/ui/pages/UIProxy.h"
#include "tests/client/assets/Shop.h"

#include "engine/lua/LuaEnvironment.h"

/// A game's screens: their root with its layers, pages from templates, and scripts that write down what they hear.
class Screens : public Shop
{
protected:
    using Manager = Quillmark::UI::UIItemManager;
    using Proxy = Quillmark::UI::UIProxy;

    Screens();
    ~Screens() override;

    /// Each page is a template of the folder "UI/Objtpls" and a Lua class of the same name. Keys count from 1.
    /// What has an ending is another file.
    void Begin(const Content &aPages, const std::string &aScripts);

    static Engine::LuaEnvironment &Lua();
    static void Run(const std::string &aScript) { Lua().Run(aScript, "test"); }
    using Shop::Run;
    /// What the scripts wrote down by `hear` since the last call.
    static std::string Heard();

    static Manager &Pages() { return Manager::Instance(); }
    static int32_t Open(int32_t aKey, int32_t aLay = 1) { return Pages().OpenPage(aKey, nullptr, aLay); }
};
