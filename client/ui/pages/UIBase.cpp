/*
 * Holds the assets loaded for a page or section, and lists all such screens that live. The getters
 * pass the page itself as the holder, and baseAddAssetRef keeps one reference per asset while
 * counting every load. Closing or destroying the page gives the references back and takes its
 * loads off the shared count.
 */
#include "client/ui/pages/UIBase.h"

#include "client/assets/AssetMgr.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

using namespace Engine;
using Quillmark::AssetManager::AssetReference;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::UIAnimationCurve::AnimationCurveData;

namespace Quillmark::Pool
{
static const auto description =
    Describe<UIBase, GoMask>("Quillmark.Pool.UIBase")
        .Members<&UIBase::GetAssetTextAsset, &UIBase::GetAssetTexture, &UIBase::GetAssetShader,
                 &UIBase::GetAssetMaterial, &UIBase::GetAssetSprite, &UIBase::GetAssetSpriteAltas,
                 &UIBase::GetAssetFont, &UIBase::GetAssetAnimationCurveData, &UIBase::GetAssetSkeletonDataAsset,
                 &UIBase::GetAssetRuntimeAnimatorController, &UIBase::GetRedDotList, &UIBase::assetCount>();

// Both are shared by all pages: assetCount is a sum, so each page must take off exactly the loads
// that it has added.
std::vector<Ref<UIBase>> UIBase::uiBaseList;
int32_t UIBase::assetCount = 0;

TextAsset *UIBase::GetAssetTextAsset(const std::string &aPath) { return AssetMgr::GetAssetTextAsset(aPath, this); }
Texture *UIBase::GetAssetTexture(const std::string &aPath) { return AssetMgr::GetAssetTexture(aPath, this); }
Shader *UIBase::GetAssetShader(const std::string &aPath) { return AssetMgr::GetAssetShader(aPath, this); }
Material *UIBase::GetAssetMaterial(const std::string &aPath) { return AssetMgr::GetAssetMaterial(aPath, this); }
Sprite *UIBase::GetAssetSprite(const std::string &aPath) { return AssetMgr::GetAssetSprite(aPath, this); }
SpriteAtlas *UIBase::GetAssetSpriteAltas(const std::string &aPath)
{
    return AssetMgr::GetAssetSpriteAltas(aPath, this);
}
Font *UIBase::GetAssetFont(const std::string &aPath) { return AssetMgr::GetAssetFont(aPath, this); }
AnimationCurveData *UIBase::GetAssetAnimationCurveData(const std::string &aPath)
{
    return AssetMgr::GetAssetAnimationCurveData(aPath, this);
}
SkeletonData *UIBase::GetAssetSkeletonDataAsset(const std::string &aPath)
{
    return AssetMgr::GetAssetSkeletonDataAsset(aPath, this);
}
AnimatorController *UIBase::GetAssetRuntimeAnimatorController(const std::string &aPath)
{
    return AssetMgr::GetAssetRuntimeAnimatorController(aPath, this);
}

LuaTable UIBase::GetRedDotList() const
{
    const Class *type = Class::Named("RedDot");
    const auto markers = type ? Owner().GetAllBelow(*type, true) : std::vector<Component *>();
    // Without markers the result is an empty handle, not a table without entries.
    if (markers.empty()) return {};
    LuaTable table = LuaGlobalState::NewTable();
    // Three markers get the keys 0, 1 and 2; Lua's ipairs starts at 1 and would miss the first.
    for (size_t i = 0; i < markers.size(); ++i) table.Set(int32_t(i), Ref<Object>(markers[i]));
    return table;
}

void UIBase::Register()
{
    // Register runs again with every added asset, so the search keeps a page from being listed
    // twice.
    if (std::ranges::find(uiBaseList, Ref(this)) == uiBaseList.end()) uiBaseList.push_back(this);
}

void UIBase::OnCreate() { Register(); }

void UIBase::baseAddAssetRef(const Reference &aReference)
{
    Register();                                          // a page that was cleared at the game's end may live on
    mPageAssetRefs[aReference->AssetKey()] = aReference; // the asset's earlier reference gives itself back
    // Loading the same asset twice leaves one entry in the map but makes mLoads 2, and assetCount
    // grows by 2 as well.
    ++mLoads;
    ++assetCount;
}

void UIBase::baseClearAssetRefs()
{
    // The exchange empties the map before anything is given back. A second call therefore finds no
    // references and takes 0 off the count.
    for (const auto &[asset, reference] : std::exchange(mPageAssetRefs, {})) AssetReference::Pool->Restore(reference);
    assetCount -= std::exchange(mLoads, 0);
}

void UIBase::OnClose()
{
    // This may run twice, on closing and again on destruction; the second time there is nothing
    // left to give back or erase.
    baseClearAssetRefs();
    std::erase(uiBaseList, Ref(this));
}

// The qualified call bypasses overrides in derived classes, so only this class's own cleanup runs
// here.
void UIBase::OnDestroy() { UIBase::OnClose(); } // it may end with its scene, without having been closed
}
