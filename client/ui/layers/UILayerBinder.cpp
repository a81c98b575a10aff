/*
 * Connects a screen to the Lua module that supplies its data: it asks the module's "new" for an
 * object, keeps the module's functions, and passes that object first when calling them. The Plugin
 * methods tell the module what happens to the screen, then the event binding and the source
 * binding on its root. The bindings fetch texts through the Get methods, and the module reports
 * changes through the Notify ones. Initialize fills mLuaScript and Clear empties it; while it is
 * empty, the module isn't called and texts come out empty.
 */
#include "client/ui/layers/UILayerBinder.h"

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "client/ui/layers/UIBindEvent.h"
#include "client/ui/layers/UIBindSource.h"
#include "client/ui/pages/LayerPlugins.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<UILayerBinder>("Quillmark.Framework.UI.UILayerBinder")
        .Members<&UILayerBinder::NotifyUpdateBindSource, &UILayerBinder::NotifyUpdateLanguage,
                 &UILayerBinder::GetEventBindObject, &UILayerBinder::GetBindData, &UILayerBinder::GetSvBindData,
                 &UILayerBinder::GetLocalizeBindData, &UILayerBinder::GetSvLocalizeBindData,
                 &UILayerBinder::CallBindFunc, &UILayerBinder::CallSvBindFunc, &UILayerBinder::CallName>();

static const LayerPlugins::Kind kind(
    [](ILayer &aLayer) -> LayerPlugins::Plugin
    {
        const SceneObject &root = aLayer.Root()->Owner();
        return root.Get<UIBindSource>() || root.Get<UIBindEvent>() ? std::make_shared<UILayerBinder>() : nullptr;
    });

void UILayerBinder::Initialize(const std::string &aLuaPath)
{
    constexpr std::string_view ENDING = ".lua", MODULE = "_Binder.lua";
    mModule = aLuaPath;
    // The search goes on after the text just put in, since that ends in ".lua" too and would be
    // found again without end. "UI/BagPage.lua" has it at 10, so the next search starts at 10 + 11
    // = 21, the end of "UI/BagPage_Binder.lua".
    for (size_t at = 0; (at = mModule.find(ENDING, at)) != mModule.npos; at += MODULE.size())
        mModule.replace(at, ENDING.size(), MODULE);
    LuaTable module;
    if (mModule.empty() || !AssetMgr::Instance || !AssetMgr::Instance->LuaExist(mModule)) return;
    LuaGlobalState::Instance().TryRequireAsLuaTable(mModule, module);
    // The module gets a shared pointer to this binder, so a shared_ptr must own it by now; the
    // plugin's factory makes one.
    Guard([&] { return CallName("new"); },
          [&] { mLuaScript = module.Get<LuaIntegration::FuncUILayerBinder>("new")(shared_from_this()); });
    if (!mLuaScript)
        return Log::Warn(mModule + " gives no table whose \"new\" makes another one: the screen has no data");

    // Taken only once there is an object, so without one mSetBindDataFunc stays empty and
    // TakesData says no.
    const auto take = [&](const char *aName, auto &aFunction)
    { aFunction = module.Get<std::remove_reference_t<decltype(aFunction)>>(aName); };
    take("setLuaLayer", mSetLuaLayer);
    take("getBindData", mGetBindDataFunc);
    take("setBindData", mSetBindDataFunc);
    take("getSvBindData", mGetSvBindDataFunc);
    take("getLocalizeBindData", mGetLocalizeBindDataFunc);
    take("getSvLocalizeBindData", mGetSvLocalizeBindDataFunc);
    take("callBindFunc", mCallBindFunc);
    take("callSvBindFunc", mCallSvBindFunc);
    take("enter", mEnterFunc);
    take("hide", mHideFunc);
    take("destroy", mDestroyFunc);
    take("recyle", mRecyleFunc);
    take("showChanges", mShowChangesFunc);
}

void UILayerBinder::InitLuaLayer(const LuaTable &aLuaLayer) const
{
    if (mLuaScript) Guard([&] { return CallName("setLuaLayer"); }, [&] { mSetLuaLayer(mLuaScript, aLuaLayer); });
}

void UILayerBinder::ShowChanges() const
{
    if (mLuaScript && mShowChangesFunc)
        Guard([&] { return CallName("showChanges"); }, [&] { mShowChangesFunc(mLuaScript); });
}

// Keeps mModule, mLayer and both bindings, so that log lines can still name the module and
// PluginReuse can start again from the same screen.
void UILayerBinder::Clear()
{
    mEnterFunc = mHideFunc = mDestroyFunc = mRecyleFunc = mShowChangesFunc = nullptr;
    mSetLuaLayer = nullptr;
    mGetBindDataFunc = nullptr;
    mSetBindDataFunc = nullptr;
    mGetSvBindDataFunc = nullptr;
    mGetLocalizeBindDataFunc = nullptr;
    mGetSvLocalizeBindDataFunc = nullptr;
    mCallBindFunc = nullptr;
    mCallSvBindFunc = nullptr;
    mLuaScript = {};
}

// The module comes first, so that the bindings can ask it for data when they awake. Scripts run in
// several of these steps and may end the screen, hence mLayer is looked at again after them.
void UILayerBinder::PluginAwake()
{
    if (!mLayer) return Log::Warn("Plugin init err, Layer is null!");
    Initialize(mLayer->LuaPath());
    if (!mLayer) return; // the module has closed the screen
    const SceneObject &root = mLayer->Root()->Owner();
    mBindEvent = root.Get<UIBindEvent>();
    mBindSource = root.Get<UIBindSource>();
    const auto awake = [this](auto &aBinding)
    {
        if (!aBinding || IsOver()) return;
        // Set before the hook runs, as the binding reaches the module through it.
        aBinding->LayerBinder = shared_from_this();
        aBinding->OnBinderAwake();
    };
    awake(mBindEvent);
    awake(mBindSource);
    if (mLayer) InitLuaLayer(mLayer->LuaLayer());
}

// aHook points to a virtual method, so the same call reaches the override of either binding. A
// binding that the screen doesn't have is skipped.
void UILayerBinder::Tell(const char *aName, const LuaIntegration::ActionTable &aFunction, void (ILayerBinder::*aHook)())
{
    if (mLuaScript) Guard([&] { return CallName(aName); }, [&] { aFunction(mLuaScript); });
    if (mBindEvent) (*mBindEvent.*aHook)();
    if (mBindSource) (*mBindSource.*aHook)();
}

void UILayerBinder::PluginEnter() { Tell("enter", mEnterFunc, &ILayerBinder::OnBinderEnter); }
void UILayerBinder::PluginHide() { Tell("hide", mHideFunc, &ILayerBinder::OnBinderHide); }

// Tell needs mLuaScript, so the module hears "destroy" before Clear. With mLayer gone, IsOver is
// true from here on.
void UILayerBinder::PluginDestroy()
{
    Tell("destroy", mDestroyFunc, &ILayerBinder::OnBinderDestroy);
    mLayer = nullptr;
    Clear(); // the module's object may hold this one
}

// Unlike on destroy, mLayer stays: PluginReuse reads the script's path from it.
void UILayerBinder::PluginRecycle()
{
    Tell("recyle", mRecyleFunc, &ILayerBinder::OnBinderRecyle);
    Clear();
}

// Makes a new object of the module. Clearing first ensures that no old callbacks are left if the
// module gives none this time. Here setLuaLayer is called before the bindings' hooks, while
// PluginAwake calls it after them.
void UILayerBinder::PluginReuse()
{
    Clear();
    if (!mLayer) return;
    Initialize(mLayer->LuaPath());
    if (mLayer) InitLuaLayer(mLayer->LuaLayer());
    if (mBindEvent) mBindEvent->OnBinderReuse();
    if (mBindSource) mBindSource->OnBinderReuse();
}

void UILayerBinder::NotifyUpdateBindSource(int32_t aSourceId, const std::string &aData, EBindType aBindType) const
{
    if (mBindSource) mBindSource->UpdateBindSource(aSourceId, aData, aBindType);
}

void UILayerBinder::NotifyUpdateLanguage() const
{
    if (mBindSource) mBindSource->UpdateLanguage();
}

std::vector<Ref<SceneObject>> UILayerBinder::GetEventBindObject() const
{
    return mBindEvent ? mBindEvent->BoundObjects() : std::vector<Ref<SceneObject>>();
}

// A call may let go of the module; what isn't there is not called, and gives nothing.

std::string UILayerBinder::GetBindData(int32_t aSourceId, EBindType aBindType) const
{
    return mLuaScript ? mGetBindDataFunc(mLuaScript, aSourceId, int32_t(aBindType)) : "";
}

void UILayerBinder::SetBindData(int32_t aSourceId, EBindType aBindType, const std::string &aText) const
{
    if (mLuaScript) mSetBindDataFunc(mLuaScript, aSourceId, int32_t(aBindType), aText);
}

// The module takes the source before the place in the list: group 1, item 2, view 3 and source 40
// arrive as (self, 40, 1, 2, 3, bindType).
std::string UILayerBinder::GetSvBindData(int32_t aGroupId, int32_t aItemId, int32_t aViewId, int32_t aSourceId,
                                         EBindType aBindType) const
{
    return mLuaScript ? mGetSvBindDataFunc(mLuaScript, aSourceId, aGroupId, aItemId, aViewId, int32_t(aBindType)) : "";
}

std::string UILayerBinder::GetLocalizeBindData(int32_t aLocalizationId, const LuaTable &aSourceIds) const
{
    return mLuaScript ? mGetLocalizeBindDataFunc(mLuaScript, aSourceIds, aLocalizationId) : "";
}

std::string UILayerBinder::GetSvLocalizeBindData(int32_t aGroupId, int32_t aItemId, int32_t aViewId,
                                                 int32_t aLocalizationId, const LuaTable &aSourceIds) const
{
    return mLuaScript ? mGetSvLocalizeBindDataFunc(mLuaScript, aSourceIds, aLocalizationId, aGroupId, aItemId, aViewId)
                      : "";
}

void UILayerBinder::CallBindFunc(int32_t aFuncId, const std::string &aParams, int32_t aSwitchConfId) const
{
    if (mLuaScript) mCallBindFunc(mLuaScript, aSwitchConfId, aFuncId, aParams);
}

// The module gets the switch node and the function first, then group and item, and the params
// last.
void UILayerBinder::CallSvBindFunc(int32_t aGroupId, int32_t aItemId, int32_t aFuncId, const std::string &aParams,
                                   int32_t aSwitchConfId) const
{
    if (mLuaScript) mCallSvBindFunc(mLuaScript, aSwitchConfId, aFuncId, aGroupId, aItemId, aParams);
}
}
