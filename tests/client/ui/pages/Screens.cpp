/*
 * Builds the small game in which page tests run: a packed root screen, the templates of the pages,
 * and one Lua chunk with the tables and functions that stand in for the game's scripts. The
 * constructor sets the hooks, Begin packs the content before it starts the shop, the scripts and
 * the UI, and the destructor takes the singletons down again. Those are shared by the whole
 * process, so two such fixtures must not live at once.
 */
#include "tests/client/ui/pages/Screens.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/instances/AssetManager.h"
#include "client/core/MainLoop.h"
#include "client/lua/LuaGlobalState.h"
#include "client/ui/pages/UILuaPage.h"
#include "engine/scene/Scene.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::UI::UILuaPage;

namespace
{
std::string Root()
{
    std::string layers, fields;
    for (const std::string &name : Quillmark::UI::UIProxy::LayerNames())
    {
        layers +=
            (layers.empty() ? "" : ",") + std::string(R"({ "name": ")") + name +
            R"(", "layer": 5, "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "Pivot": [0.5, 0], "SizeDelta": [0, 0] } })";
        // Each field brings its own leading comma because it follows the "system" field, while the
        // layers form a list of their own and get commas only between them.
        fields += ", \"root" + name + "\": \"@" + name + "\"";
    }
    return R"({ "name": "Root", "layer": 5, "rect": {}, "components": [
        { "type": "Engine.Canvas" }, { "type": "Engine.CanvasScaler", "Reference": [1080, 720] },
        { "type": "Engine.GraphicRaycaster" }, { "type": "Engine.EventSystem" },
        { "type": "Quillmark.UI.UIProxy", "rootUI": "@", "canvasScaler": "@", "system": "@")" +
           fields + R"( }], "children": [)" + layers + "] }";
}

// `hear` puts a blank after each word, so expected records end in one, and `ipairs` makes it stop
// at the first nil argument. CreateLuaClass gives nil for a path that is not in `classes`.
constexpr const char *SCRIPTS = R"lua(
    heard = ""
    function hear(...)
        for _, word in ipairs({...}) do heard = heard .. tostring(word) .. " " end
    end
    rows, classes = { uiPageConfig = {}, uiSectionConfig = {} }, {}
    Meta = { Get = function(name, key) return rows[name][key] end }
    CSUtil = { CreateLuaClass = function(path) return classes[path] and setmetatable({}, { __index = classes[path] }) end }
    pages = Quillmark.UI.UIItemManager.Ins
)lua";
}

Screens::Screens()
{
    Quillmark::Framework::MainLoop::Instance();
    AssetMgr::addAssetRef = &UILuaPage::addAssetRef;
}

Screens::~Screens()
{
    // The pages are shut down while the Lua state still exists, and the asset manager goes after
    // both.
    Pages().Shutdown();
    UILuaPage::clearAssetRefs();
    LuaGlobalState::Instance().Destroy();
    Pages().Reset(); // with what it knows of the scripts
    ResourceManager::AssetManager::DestroyInstance();
    AssetMgr::addAssetRef = nullptr;
}

void Screens::Begin(const Content &aPages, const std::string &aScripts)
{
    Content content;
    for (const auto &[name, text] : aPages)
        content[name.find('.') == std::string::npos ? "UI/Objtpls/" + name + ".objtpl" : name] = text;
    content["UI/Objtpls/UIBaseRoot.objtpl"] = Root();
    Pack(content);
    Shop::Begin();
    // Each entry gets a row in both tables, files with an ending too, so those count when keys are
    // worked out.
    std::string rows;
    for (const auto &[name, text] : aPages)
        rows +=
            "for _, kind in ipairs({ 'uiPageConfig', 'uiSectionConfig' }) do table.insert(rows[kind], { res_path = '" +
            name + "', name = '" + name + "', lua_class_path = '" + name + "' }) end\n";
    // The same chunk is returned whatever name is asked for. It is captured by copy because the
    // hook outlives this call, and SCRIPTS comes first because the other two parts use its tables.
    LuaGlobalState::LoadLua = [=](const std::string &) -> std::optional<Bytes>
    {
        const std::string all = SCRIPTS + rows + aScripts;
        return Bytes(all.begin(), all.end());
    };
    LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"});
    Quillmark::UI::QMUI::Init();
}

LuaEnvironment &Screens::Lua() { return *LuaGlobalState::Instance().LuaEnv(); }

std::string Screens::Heard()
{
    LuaTable globals = Lua().Globals();
    const auto heard = globals.Get<std::string>("heard");
    globals.Set("heard", "");
    return heard;
}
