#pragma once

#include "client/ui/layers/BindingKinds.h"
#include "client/ui/layers/ILayerBinder.h"
#include "client/ui/pages/ILayerPlugin.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::Framework::UI
{
class UIBindEvent;
class UIBindSource;

/// Goes along with a screen that has a `UIBindSource` or a `UIBindEvent` on top: these show what its binder module
/// knows of, and tell it what players press. The module lies beside the screen's script: "UI/BagPage_Binder.lua".
///
/// Its functions, of which only `new` has to be there:
///
///   new(binder)                                                         gives the object that the others get first
///   setLuaLayer(self, layer)                                            the script's object
///   getBindData(self, source, bindType)                                 what a source shows, as a text
///   getSvBindData(self, source, group, item, view, bindType)            the same in the item of a list
///   getLocalizeBindData(self, sources, text)                            a text in the player's language
///   getSvLocalizeBindData(self, sources, text, group, item, view)
///   setBindData(self, source, bindType, text)                           the text of its input field has changed
///   callBindFunc(self, switchNode, function, params)                    something was pressed
///   callSvBindFunc(self, switchNode, function, group, item, params)
///   enter(self), hide(self), recyle(self), destroy(self)                what happens to the screen
///   showChanges(self)                                                   each frame of a screen with bound data
class UILayerBinder : public ILayerPlugin, public std::enable_shared_from_this<UILayerBinder>
{
public:
    void PluginAwake() override;
    void PluginReuse() override;
    void PluginRecycle() override;
    void PluginEnter() override;
    void PluginHide() override;
    void PluginDestroy() override;

    /// Of the screen's script. Without a module, all data is empty, and nobody hears of presses.
    void Initialize(const std::string &aLuaPath);
    void InitLuaLayer(const Engine::LuaTable &aLuaLayer) const;
    /// The module may tell what has changed.
    void ShowChanges() const;
    /// Lets go of the module.
    void Clear();
    /// The screen has ended.
    bool IsOver() const { return !mLayer; }
    /// "UI/BagPage_Binder.lua's enter", for log lines.
    std::string CallName(const std::string &aFunction) const { return mModule + "'s " + aFunction; }

    // For the module:
    /// Shows what a source has by now.
    void NotifyUpdateBindSource(int32_t aSourceId, const std::string &aData, EBindType aBindType) const;
    /// Asks for all localized texts again, and fills the items of lists.
    void NotifyUpdateLanguage() const;
    /// The objects of the screen itself whose events it is told, in the template's order.
    std::vector<Engine::Ref<Engine::SceneObject>> GetEventBindObject() const;

    // From the module:
    std::string GetBindData(int32_t aSourceId, EBindType aBindType) const;
    bool TakesData() const { return bool(mSetBindDataFunc); } // modules of older games don't
    void SetBindData(int32_t aSourceId, EBindType aBindType, const std::string &aText) const;
    std::string GetSvBindData(int32_t aGroupId, int32_t aItemId, int32_t aViewId, int32_t aSourceId,
                              EBindType aBindType) const;
    std::string GetLocalizeBindData(int32_t aLocalizationId, const Engine::LuaTable &aSourceIds) const;
    std::string GetSvLocalizeBindData(int32_t aGroupId, int32_t aItemId, int32_t aViewId, int32_t aLocalizationId,
                                      const Engine::LuaTable &aSourceIds) const;
    void CallBindFunc(int32_t aFuncId, const std::string &aParams, int32_t aSwitchConfId) const;
    void CallSvBindFunc(int32_t aGroupId, int32_t aItemId, int32_t aFuncId, const std::string &aParams,
                        int32_t aSwitchConfId) const;

private:
    /// The module, and then both kinds of bindings.
    void Tell(const char *aName, const LuaIntegration::ActionTable &aFunction, void (ILayerBinder::*aHook)());

    LuaIntegration::ActionTable mEnterFunc, mHideFunc, mDestroyFunc, mRecyleFunc, mShowChangesFunc;
    LuaIntegration::ActionTable2 mSetLuaLayer;
    LuaIntegration::FuncStringTableInt2 mGetBindDataFunc;
    LuaIntegration::ActionTableInt2String mSetBindDataFunc;
    LuaIntegration::FuncStringTableInt5 mGetSvBindDataFunc;
    LuaIntegration::FuncStringTable2Int mGetLocalizeBindDataFunc;
    LuaIntegration::FuncStringTable2Int4 mGetSvLocalizeBindDataFunc;
    LuaIntegration::ActionTableInt2String mCallBindFunc;
    LuaIntegration::ActionTableInt4String mCallSvBindFunc;
    std::string mModule; // its path
    Engine::Ref<UIBindSource> mBindSource;
    Engine::Ref<UIBindEvent> mBindEvent;
    /// The module's object. It closes with the game's scripts.
    Engine::LuaTable mLuaScript;
};
}

namespace Quillmark::Framework::LuaIntegration
{
/// Makes the object of a binder module.
using FuncUILayerBinder = Callback<Engine::LuaTable(const std::shared_ptr<UI::UILayerBinder> &aInteraction)>;
}
