#pragma once

#include "client/ui/pages/LayerPlugins.h"
#include "engine/core/Console.h"
#include "engine/lua/LuaTable.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::Pool
{
class UIBase;
}

namespace Quillmark::UI
{
/// What scripted pages and sections have in common: the script's object, which hears of all that happens to them, and
/// the widgets that their template names for it. Their plug-ins hear of it too, each time after the script.
class LuaScreen : public Framework::UI::ILayer
{
public:
    /// The widgets' names, and in the same order what they are: objects or components.
    std::vector<std::string> keyList;
    std::vector<Engine::Ref<Engine::Object>> valueList;

    /// All widgets by their names, in a new table.
    Engine::LuaTable GetComponentsNeed();
    /// The object of a widget; none, with a warning, if there is no such widget.
    Engine::SceneObject *GetWidget(const std::string &aPath) const;
    /// The same of a widget inside another one, which is a `LuaPart`.
    Engine::SceneObject *GetPartWidget(const std::string &aPartName, const std::string &aPath) const;
    const Engine::LuaTable &GetLuaTable() const { return mTable; }

    std::string LuaPath() const override;
    std::string AssetPath() const override;
    Engine::LuaTable LuaLayer() const override { return mTable; }
    Engine::Transform *Root() const override;
    void LoadAsset(const std::string &aPath, const Framework::LuaIntegration::ActionObject &aCallback) override;

protected:
    /// The kind is for warnings.
    explicit LuaScreen(const char *aKind) : mKind(aKind) {}

    /// Has the scripts make an object of that class. False if they can't, which is logged.
    bool MakeLuaObject(const std::string &aScriptPath);
    void Release();
    /// The page or section that it is.
    virtual Pool::UIBase &Screen() const = 0;

    void WakePlugins();
    void TellPlugins(void (Framework::UI::ILayerPlugin::*aHook)()) const { mPlugins.Tell(aHook); }

    /// Calls a function of the script's object, if it has one. What goes wrong there is logged, and stops nobody. Once
    /// the game has ended, nothing is called, even if one of its scripts has ended it and still runs.
    template <class... Args>
    void Tell(const char *aFunction, const Args &...aArgs) const
    {
        if (!AreScriptsThere()) return;
        const Engine::LuaTable table = mTable; // the call may end the screen
        Engine::Guard([&] { return mScriptPath + "'s " + aFunction; },
                      [&] {
                          table.Get<Engine::Delegate<void(const Engine::LuaTable &, const Args &...)>>(aFunction)(
                              table, aArgs...);
                      });
    }

private:
    static bool AreScriptsThere();
    Engine::Ref<Engine::Object> Find(const std::string &aName) const;

    const char *mKind;
    std::string mScriptPath;
    Engine::LuaTable mTable, mTabWidgets;
    Framework::UI::LayerPlugins mPlugins;
};
}
