/*
 * Puts small Lua modules in the place of a page's binder module and records what the page calls on
 * them. Opening makes an instance with new, hands it the layer and enters it; the labels then show
 * what its data functions return, clicks go to callBindFunc, and the module can push a new value
 * back through its binder. The tests share the bindings and children below, and go on to modules
 * that fail, a page that closes while it is being filled, and a Lua state that ends before its
 * page.
 */
#include "client/ui/layers/UILayerBinder.h"

#include "BoundPage.h"
#include "client/lua/LuaGlobalState.h"
#include "client/ui/layers/UIBindSource.h"
#include "tests/support/Console.h"

using namespace Engine;
using namespace Quillmark::Framework::UI;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
/// Sources 3 and 4, the text 9 and the function 7, in numbers.
constexpr const char *BINDINGS = R"({ "type": "Quillmark.Framework.UI.UIBindSource", "TextDataSourceInfoArr": [
        ["@Name", 3], { "BindComponent": "@Toll", "LocalizationId": 9, "SourceIdArr": [3, 4] }, { "BindComponent": "@Title", "LocalizationId": 8 }] },
    { "type": "Quillmark.Framework.UI.UIBindEvent", "mEvent2CommonBindInfoArr": [{ "BindObject": "@Sail", "EventType": "LAYER_BUTTON_CLICK",
        "HandleInfoArr": [{ "HandleType": "OPEN_FUNCTION", "HandleId": 7, "Params": "far", "SwitchNodeId": 2 }] }] })";
// The labels start with a dash, so one that was never touched can be told from one that was
// emptied.
constexpr const char *CHILDREN =
    R"({ "name": "Name", "rect": {}, "components": [{ "type": "Engine.Label", "Text": "-" }] },
    { "name": "Toll", "rect": {}, "components": [{ "type": "Engine.Label", "Text": "-" }] },
    { "name": "Title", "rect": {}, "components": [{ "type": "Engine.Label", "Text": "-" }] },
    { "name": "Sail", "rect": { "SizeDelta": [200, 200] }, "components": [{ "type": "Engine.Image" }, { "type": "QuillButton" }] })";
constexpr const char *SCRIPT = "classes.Harbour = { name = 'harbour' }";
constexpr Vector2 ON_SAIL(0, 0);
}

TEST_F(BoundPage, DrivesItsModule)
{
    // What new returns has no __index, so the functions have to be found in Module and be given
    // the instance as self. __gc stands in the metatable before setmetatable is called, as Lua
    // needs it there to call it on collection.
    Begin(BINDINGS, CHILDREN, SCRIPT, R"lua(
        local Module = {}
        function Module.new(binder)
            hear("new")
            return setmetatable({ binder = binder }, { __gc = function() hear("gone") end })
        end
        function Module:setLuaLayer(layer) hear("layer", layer.name) end
        function Module:getBindData(source, kind) return "data" .. source .. kind end
        function Module:getLocalizeBindData(sources, text) return "text" .. text .. table.concat(sources or { "none" }, "+") end
        function Module:callBindFunc(node, id, params)
            hear("call", node, id, params)
            self.binder:NotifyUpdateBindSource(3, "new", 0)
        end
        for _, name in ipairs({ "enter", "hide", "destroy" }) do Module[name] = function() hear(name) end end
        return Module
    )lua");
    Run("id = open()");
    EXPECT_EQ(Heard(), "new layer harbour enter ");
    // The parts are joined without a gap: source 3 and kind 0 make data30, text 9 with sources 3
    // and 4 makes text93+4, and Title, which has no sources, gets nil for them and so none.
    EXPECT_EQ(Say("'Name', 'Toll', 'Title'"), "data30 text93+4 text8none ");
    // The click passes on SwitchNodeId, HandleId and Params, in this order, and the module answers
    // by pushing new for source 3.
    Click(ON_SAIL);
    EXPECT_EQ(Heard(), "call 2 7 far ");
    EXPECT_EQ(Say("'Name'"), "new ");
    // A pushed value lasts until the next enter, which asks the module again and brings data30
    // back.
    Run("pages:HidePage(id) pages:ShowPage(id)");
    EXPECT_EQ(Heard(), "hide enter ");
    EXPECT_EQ(Say("'Name'"), "data30 ");
    // own is dropped as well, since a reference from the test's own Lua could keep the module
    // alive and gone would not be heard.
    Run("pages:ClosePage(id) own = nil");
    Run(2);
    EXPECT_EQ(Heard(), "destroy ");
    LuaGlobalState::Instance().LuaEnv()->CollectGarbage();
    EXPECT_EQ(Heard(), "gone ") << "nobody keeps the module of a page that has closed";
}

TEST_F(BoundPage, GetsAlongWithFaultyModules)
{
    Begin(BINDINGS, CHILDREN, SCRIPT, "");
    std::string module;
    // Any script that is loaded from here on is the text in module, which is read at the time of
    // loading; a case only has to assign it before the page opens.
    LuaGlobalState::LoadLua = [&](const std::string &) { return Bytes(module.begin(), module.end()); };
    constexpr const char *NONE = "Harbour_Binder.lua gives no table whose \"new\" makes another one";
    // Line has to come in the console, and Next as a second one where it is set. Texts is what the
    // three labels show, so three spaces mean that all of them are empty.
    struct Case
    {
        const char *Module, *Line, *Texts, *Next = nullptr;
    };
    // A failing part leaves the others working: with enter throwing and setLuaLayer no function,
    // Name still shows its 7. In the last case a table can't be shown, so Name stays empty, while
    // true is written out for the other two.
    for (const Case &one :
         {Case{"", NONE, "   "}, Case{"return {}", NONE, "   "}, Case{"return { new = function() end }", NONE, "   "},
          Case{"return 5", "to return a table!", "   ", NONE},
          Case{"error('on the rocks')", "on the rocks", "   ", NONE},
          Case{"return { new = function() error('adrift') end }", "Binder.lua's new: Harbour_Binder.lua:1: adrift",
               "   ", NONE},
          Case{"return { new = function() return {} end, setLuaLayer = 3, getBindData = function() return 7 end, "
               "enter = function() error('aground') end }",
               "Binder.lua's enter: Harbour_Binder.lua:1: aground", "7   "},
          Case{"return { new = function() return {} end, getBindData = function() return {} end, "
               "getLocalizeBindData = function() return true end }",
               "the data of Name (Engine.Label): a Lua function gave a table in place of a string", " true true "}})
    {
        module = one.Module;
        const ExpectedLine line(one.Line);
        const auto next = one.Next ? std::make_unique<ExpectedLine>(one.Next) : nullptr;
        Run("id = open()");
        EXPECT_EQ(Say("'Name', 'Toll', 'Title'"), one.Texts) << module;
        Click(ON_SAIL);
        Run("pages:ClosePage(id)");
    }
}

TEST_F(BoundPage, MayCloseWhileItIsFilled)
{
    // The first question closes the page from within. Toll would be next and has sources, so asked
    // again would be heard if the filling went on.
    Begin(BINDINGS, CHILDREN, SCRIPT, R"lua(
        return {
            new = function() return {} end,
            getBindData = function() hear("asked") pages:ClosePage(1) end,
            getLocalizeBindData = function(_, sources) if sources then hear("asked again") end end,
            destroy = function() hear("destroyed") end,
        }
    )lua");
    Run("open()");
    EXPECT_EQ(Heard(), "asked destroyed ");
    Run(2);
    EXPECT_EQ(SceneObject::Find("UIBaseRoot/Main/Harbour"), nullptr);
}

TEST_F(BoundPage, OutlivesTheGamesScripts)
{
    // 8 is the number under which the bindings name the text of Title.
    Begin(BINDINGS, CHILDREN, "classes.Harbour, texts[8] = {}, 'Home'");
    Run("open()");
    const auto *source = SceneObject::Find("UIBaseRoot/Main/Harbour")->Get<UIBindSource>();
    // Shares the binder, so it can still be called whatever becomes of the page. With the Lua
    // state gone, each call below has to do without its module.
    const std::shared_ptr<UILayerBinder> binder = source->LayerBinder;
    LuaGlobalState::Instance().Destroy();
    Click(ON_SAIL);
    binder->PluginHide();
    binder->PluginEnter();
    binder->NotifyUpdateLanguage();
    LuaGlobalState::Instance().Init({}); // the game begins anew, while the page still stands
    Click(ON_SAIL);
    binder->PluginEnter();
}
