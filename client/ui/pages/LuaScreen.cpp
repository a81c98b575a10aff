/*
 * Ties a page or section to its Lua object, its plug-ins and its named widgets. MakeLuaObject
 * creates the object, WakePlugins then makes the plug-ins, and Release drops both. Widgets are
 * found by name through two parallel lists that may differ in length, so lookups stop at the
 * shorter one.
 */
#include "client/ui/pages/LuaScreen.h"

#include "client/assets/AssetMgr.h"
#include "client/lua/LuaGlobalState.h"
#include "client/lua/LuaUtil.h"
#include "client/ui/binding/LuaPart.h"
#include "client/ui/pages/UIBase.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetLoadPriority;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::AssetReferencePtr;
using Quillmark::Framework::LuaIntegration::ActionObject;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::UI
{
namespace
{
SceneObject *ObjectOf(const Ref<Object> &aWidget)
{
    // A dynamic_cast of null gives null, so an empty or ended reference yields no object.
    if (auto *component = dynamic_cast<Component *>(aWidget.Get())) return &component->Owner();
    return dynamic_cast<SceneObject *>(aWidget.Get());
}
}

bool LuaScreen::MakeLuaObject(const std::string &aScriptPath)
{
    mScriptPath = aScriptPath;
    if (keyList.size() != valueList.size())
        Console::Warn("the template of " + aScriptPath + " names " + std::to_string(keyList.size()) +
                      " widgets in its keyList, but has " + std::to_string(valueList.size()) + " in its valueList");
    // If the script throws, mTable keeps what it had, which on a new screen is nothing, and the
    // result is false.
    Guard([&] { return Screen().Name() + "'s script"; }, [&] { mTable = Lua::LuaUtil::CreateLuaClass(aScriptPath); });
    return bool(mTable);
}

bool LuaScreen::AreScriptsThere() { return LuaGlobalState::Instance().LuaEnv(); }

void LuaScreen::Release()
{
    mPlugins.Clear();
    mTable = mTabWidgets = {};
}

void LuaScreen::WakePlugins()
{
    if (mTable) mPlugins.Awake(*this); // the script may have closed the screen at once
}

std::string LuaScreen::LuaPath() const
{
    // Script names are dotted: "UI.BagPage" becomes "UI/BagPage.lua".
    std::string path = mScriptPath;
    std::ranges::replace(path, '.', '/');
    return path + ".lua";
}

std::string LuaScreen::AssetPath() const
{
    // A screen without a template reference goes by its script's name instead.
    const auto &reference = Screen().AssetRef;
    return reference ? reference->LoadAssetKey() : mScriptPath;
}

Transform *LuaScreen::Root() const { return &Screen().Transform(); }

void LuaScreen::LoadAsset(const std::string &aPath, const ActionObject &aCallback)
{
    const auto hand = [screen = Ref(&Screen()), aCallback](const AssetReferencePtr &aReference)
    {
        // The screen may end while the asset loads; then the reference is given up and the
        // callback is not run.
        if (!screen) return aReference->Dispose();
        Object *asset = aReference->Asset();
        // The screen takes the reference before the callback runs, so the asset is already held
        // when a script uses it. If loading failed, the callback gets null.
        if (asset) screen->baseAddAssetRef(aReference);
        aCallback(asset);
    };
    AssetMgr::Instance->LoadAssetAsync(aPath, hand, AssetLoadPriority::Normal);
}

LuaTable LuaScreen::GetComponentsNeed()
{
    mTabWidgets = LuaGlobalState::NewTable(keyList.size());
    for (size_t i = 0; i < std::min(keyList.size(), valueList.size()); ++i) mTabWidgets.Set(keyList[i], valueList[i]);
    return mTabWidgets;
}

Ref<Object> LuaScreen::Find(const std::string &aName) const
{
    const size_t index = size_t(std::ranges::find(keyList, aName) - keyList.begin());
    if (index == keyList.size())
        Console::Warn(std::string("控件未找到，请确认控件是否在 ") + mKind + " 的名单中 :" + aName +
                      Console::ScriptPlace());
    // With three names but two values, the third name is found at index 2 and still gives none,
    // without a warning here; an unknown name has index 3 and gives none as well.
    return index < std::min(keyList.size(), valueList.size()) ? valueList[index] : nullptr;
}

SceneObject *LuaScreen::GetWidget(const std::string &aPath) const { return ObjectOf(Find(aPath)); }

SceneObject *LuaScreen::GetPartWidget(const std::string &aPartName, const std::string &aPath) const
{
    const SceneObject *object = ObjectOf(Find(aPartName));
    const auto *part = object ? object->Get<LuaPart>() : nullptr;
    const LuaPart::Item item = part ? part->GetpartItem(aPath) : nullptr;
    return item ? item->ObjPart.Get() : nullptr;
}
}
