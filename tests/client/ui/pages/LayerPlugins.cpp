/*
 * Registers a plug-in that joins only the layer whose Lua path is "Harbour.lua", then opens two
 * pages and compares what it has written into one shared string.
 */
#include "client/ui/pages/LayerPlugins.h"

#include "tests/client/ui/pages/Screens.h"
#include "tests/support/Console.h"

using namespace Quillmark::Framework::UI;

namespace
{
std::string told;

/// Goes along with the page "Harbour" alone.
class Listener : public ILayerPlugin
{
public:
    void PluginAwake() override { told += mLayer->LuaPath() + " awake on " + mLayer->Root()->Name() + " "; }
    void PluginEnter() override
    {
        told += "enter ";
        // Thrown after the note, so "enter " stays on record; hiding and destroying must still
        // reach the plug-in.
        throw std::runtime_error("a plug-in's own trouble");
    }
    void PluginHide() override { told += "hide "; }
    void PluginDestroy() override { told += mLayer->LuaLayer().Get<std::string>("name") + " destroy "; }
};

const LayerPlugins::Kind kind([](ILayer &aLayer) -> LayerPlugins::Plugin
                              { return aLayer.LuaPath() == "Harbour.lua" ? std::make_shared<Listener>() : nullptr; });
}

TEST_F(Screens, TakePluginsAlong)
{
    const std::string page = R"({ "components": [{ "type": "Quillmark.UI.UILuaPage" }] })";
    // Keys follow the names in alphabetical order, not this list: City is 1, Harbour 2. City gets
    // a null plug-in, so opening it leaves the string empty.
    Begin({{"Harbour", page}, {"City", page}}, "classes = { Harbour = { name = 'harbour' }, City = {} }");
    Open(1);
    EXPECT_EQ(std::exchange(told, ""), "");
    const ExpectedLine trouble("a plug-in's own trouble");
    const int32_t harbour = Open(2);
    EXPECT_EQ(std::exchange(told, ""), "Harbour.lua awake on Harbour enter ");
    Pages().HidePage(harbour);
    Pages().ClosePage(harbour);
    EXPECT_EQ(std::exchange(told, ""), "hide harbour destroy ");
}
