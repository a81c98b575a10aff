#pragma once

#include "client/lua/Callbacks.h"
#include "engine/lua/LuaTable.h"

namespace Engine
{
class Transform;
}

namespace Quillmark::Framework::UI
{
/// A screen, as its plug-ins see it.
class ILayer
{
public:
    virtual ~ILayer() = default;
    /// Of its script's file: "UI/BagPage.lua".
    virtual std::string LuaPath() const = 0;
    /// Of its template.
    virtual std::string AssetPath() const = 0;
    /// The script's object.
    virtual Engine::LuaTable LuaLayer() const = 0;
    virtual Engine::Transform *Root() const = 0;
    /// Hands over the asset, or none. It stays loaded as long as the screen is open.
    virtual void LoadAsset(const std::string &aPath, const LuaIntegration::ActionObject &aCallback) = 0;
};

/// Goes along with a screen: who has the screen sets it, and tells what happens to it.
class ILayerPlugin
{
public:
    virtual ~ILayerPlugin() = default;
    virtual ILayer *Layer() const { return mLayer; }
    virtual void SetLayer(ILayer *aLayer) { mLayer = aLayer; }
    virtual void PluginAwake() {}
    virtual void PluginReuse() {}
    virtual void PluginRecycle() {}
    virtual void PluginEnter() {}
    virtual void PluginHide() {}
    virtual void PluginDestroy() {}

protected:
    ILayer *mLayer = nullptr;
};
}
