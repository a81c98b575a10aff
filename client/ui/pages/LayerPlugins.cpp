/*
 * Keeps one list of makers for the whole program and, for each screen, the plug-ins that those
 * makers return.
 */
#include "client/ui/pages/LayerPlugins.h"

#include "engine/core/Console.h"

namespace Quillmark::Framework::UI
{
static std::vector<LayerPlugins::Maker> &Makers()
{
    // Created on first use, so a static Kind in another source file can register before main,
    // whatever the initialization order.
    static std::vector<LayerPlugins::Maker> makers;
    return makers;
}

LayerPlugins::Kind::Kind(Maker aMaker) { Makers().push_back(aMaker); }

void LayerPlugins::Awake(ILayer &aLayer)
{
    for (const Maker make : Makers())
        if (const Plugin plugin = make(aLayer))
        {
            plugin->SetLayer(&aLayer);
            mPlugins.push_back(plugin);
        }
    Tell(&ILayerPlugin::PluginAwake);
}

void LayerPlugins::Tell(void (ILayerPlugin::*aHook)()) const
{
    for (const Plugin &plugin : std::vector(mPlugins)) // what they do may end the screen
        Engine::Guard([&] { return "a plug-in of " + plugin->Layer()->AssetPath(); }, [&] { (*plugin.*aHook)(); });
}
}
