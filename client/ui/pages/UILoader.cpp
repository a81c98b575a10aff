/*
 * Turns a configuration row into a live screen: it reads the row through the scripts, loads the
 * template, copies it below its parent and fills in the fields that come from the row. The
 * reference to the loaded asset goes with the screen in `AssetRef` and is given back by `UnLoad`,
 * so each screen made here has to end there.
 */
#include "client/ui/pages/UILoader.h"

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"

using namespace Engine;
using Quillmark::AssetManager::AssetReference;
using Quillmark::Framework::Log;
using Quillmark::Framework::AssetManager::AssetLoadPriority;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace Quillmark::UI
{
LuaTable UILoader::Get(const char *aTable, int32_t aKey)
{
    // Fetched on first use and kept, until `Cleanup` drops it.
    if (mGet.IsGone()) mGet = LuaGlobalState::Globals().Get<decltype(mGet)>("Meta.Get");
    const LuaTable row = mGet(aTable, aKey);
    if (!row)
        Log::Fatal("can't find ui config, please check ui_config , key:" + std::to_string(aKey) +
                   Console::ScriptPlace());
    return row;
}

template <class T>
T *UILoader::Make(const std::string &aFile, const std::string &aShownPath, const std::string &aName,
                  Engine::Transform &aParent, const char *aKind)
{
    const auto reference = AssetMgr::Instance->LoadAssetSync(aFile, AssetLoadPriority::Normal);
    const auto *original = dynamic_cast<SceneObject *>(reference->Asset());
    if (!original)
    {
        Log::Fatal("Load Page " + aShownPath + " Error " + std::string(NameOf(reference->Errno())) +
                   Console::ScriptPlace());
        // Each way out that fails gives the reference back; on success the screen keeps it.
        AssetReference::Pool->Restore(reference);
        return nullptr;
    }
    SceneObject &copy = *SceneObject::Copy(*original, &aParent);
    copy.SetName(aName);
    auto *screen = copy.Get<T>();
    if (!screen)
    {
        Log::Fatal(std::string("can't find ") + aKind + " component, please add");
        Destroy(&copy);
        AssetReference::Pool->Restore(reference);
        return nullptr;
    }
    screen->AssetRef = reference;
    // The camera of the screens sees their layer alone.
    for (Canvas *canvas : copy.GetAllBelow<Canvas>(true)) canvas->Owner().SetLayer(aParent.Owner().Layer());
    // Set separately, as the loop reaches just the objects that have a canvas.
    copy.SetLayer(aParent.Owner().Layer());
    return screen;
}

UIPageBase *UILoader::LoadPage(int32_t aKey, UILay *aLay)
{
    // Without a layer the row stays empty, so nothing is looked up or logged.
    const LuaTable row = aLay ? Get("uiPageConfig", aKey) : LuaTable();
    if (!row) return nullptr;
    const auto path = row.Get<std::string>("res_path");
    auto *page = Make<UIPageBase>(FOLDER + path + Ext, path, row.Get<std::string>("name"), aLay->LayRoot(), "UIPage");
    if (!page) return nullptr;
    // The column works the other way round: 0 sets `HideCover`, another number clears it.
    page->HideCover = row.Get<int32_t>("hide_cover") == 0;
    page->SetBelongLay(aLay);
    page->ScriptPath = row.Get<std::string>("lua_class_path");
    page->ScheduleType = row.Get<int32_t>("schedule_tag");
    return page;
}

UISectionBase *UILoader::LoadSection(int32_t aKey, UIPageBase *aPage)
{
    const LuaTable row = aPage ? Get("uiSectionConfig", aKey) : LuaTable();
    if (!row) return nullptr;
    auto path = row.Get<std::string>("res_path");
    // Rows may give the full path or a short one: "shop/item" becomes
    // "Assets/GameResources/ui/objtpls/shop/item.objtpl".
    if (!path.starts_with(FOLDER)) path = FOLDER + path;
    if (!path.ends_with(Ext)) path += Ext;
    auto *section = Make<UISectionBase>(path, path, row.Get<std::string>("name"), aPage->UISectionRoot(), "UISection");
    if (!section) return nullptr;
    section->Transform().SetLocalPosition({});
    section->Transform().SetLocalAngles({});
    section->Transform().SetLocalScale({1, 1, 1});
    section->ScriptPath = row.Get<std::string>("lua_class_path");
    section->CoverPage = row.Get<int32_t>("cover_page") > 0;
    return section;
}

void UILoader::UnLoad(Pool::UIBase &aScreen)
{
    Destroy(&aScreen.Owner());
    // The screen lasts until the frame ends, so its field is emptied and doesn't keep a reference
    // that has gone back to the pool.
    AssetReference::Pool->Restore(std::exchange(aScreen.AssetRef, nullptr));
}
}
