#pragma once

#include "client/ui/pages/ILayerPlugin.h"

#include <memory>
#include <vector>

namespace Quillmark::Framework::UI
{
/// The plug-ins of one screen. Each kind of them says for which screens it makes one:
///
///   static const LayerPlugins::Kind kind([](ILayer &aLayer) { ... });
class LayerPlugins
{
public:
    using Plugin = std::shared_ptr<ILayerPlugin>;
    /// Gives none for a screen that has no need of it.
    using Maker = Plugin (*)(ILayer &aLayer);
    struct Kind
    {
        explicit Kind(Maker aMaker);
    };

    /// Makes those that the screen needs. From then on, `Tell` tells them what happens to it.
    void Awake(ILayer &aLayer);
    void Tell(void (ILayerPlugin::*aHook)()) const;
    void Clear() { mPlugins.clear(); }

private:
    std::vector<Plugin> mPlugins;
};
}
