#pragma once

#include "client/assets/AssetClasses.h"
#include "client/assets/IAssetHolder.h"
#include "client/assets/instances/GoMask.h"
#include "engine/lua/LuaTable.h"

#include <unordered_map>

namespace Quillmark::Pool
{
/// The base of pages and sections: what scripts load through one stays loaded until it closes.
class UIBase : public GoMask, public Framework::AssetManager::IAssetHolder
{
public:
    using Reference = AssetManager::AssetReferencePtr;

    /// Of the template that it was made from.
    Reference AssetRef;

    // The asset or none, which is logged. Paths may leave out "Assets/GameResources/".
    Engine::TextAsset *GetAssetTextAsset(const std::string &aPath);
    Engine::Texture *GetAssetTexture(const std::string &aPath);
    Engine::Shader *GetAssetShader(const std::string &aPath);
    Engine::Material *GetAssetMaterial(const std::string &aPath);
    Engine::Sprite *GetAssetSprite(const std::string &aPath);
    Engine::SpriteAtlas *GetAssetSpriteAltas(const std::string &aPath);
    Engine::Font *GetAssetFont(const std::string &aPath);
    UIAnimationCurve::AnimationCurveData *GetAssetAnimationCurveData(const std::string &aPath);
    Engine::SkeletonData *GetAssetSkeletonDataAsset(const std::string &aPath);
    Engine::AnimatorController *GetAssetRuntimeAnimatorController(const std::string &aPath);

    /// All markers of news on it, as a table from 0; none if there are none.
    Engine::LuaTable GetRedDotList() const;

    void baseAddAssetRef(const Reference &aReference) override;
    void baseClearAssetRefs();

    /// All that live, and how many loads they hold.
    static std::vector<Engine::Ref<UIBase>> uiBaseList;
    static int32_t assetCount;

    using GoMask::OnCreate;
    void OnCreate() override;
    void OnDestroy() override;

protected:
    virtual void OnClose();

private:
    void Register();

    std::unordered_map<std::string, Reference> mPageAssetRefs; // by asset: one is enough, however often it is loaded
    int32_t mLoads = 0;
};
}
