/*
 * Keeps a copy of a template below the widget. `Load` gives up the former copy and asks for a new
 * one, which is named, set to show on a canvas and put at the widget's origin in its own size
 * before `OnLoaded` lets the derived class go on.
 */
#include "client/world/sprites/UISprite.h"

#include "client/assets/instances/AssetManager.h"
#include "client/world/sprites/SpriteUtils.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Templates = ResourceManager::AssetManager;

namespace Quillmark::Framework::SpriteAsset
{
static const auto description =
    Describe<UISprite, Component>("Quillmark.Framework.SpriteAsset.UISprite").Members<&UISprite::mCopy>();

void UISprite::Load(const std::string &aPath)
{
    // If a script has moved it elsewhere, it is still the other widget's.
    const Ref<SceneObject> copied = std::exchange(mCopy, nullptr);
    // A copy in the manager's list is left alone; one that is not there goes at once.
    if (!Templates::instance()->instanceAssetRef.contains(copied)) DestroyNow(copied);
    if (aPath.empty()) return;
    // The widget may be gone before the copy arrives, so it is held by a `Ref` and checked; the
    // copy then goes back to the manager.
    const auto take = [self = Ref(this)](SceneObject *aCopy)
    {
        if (!self) return Templates::instance()->DestroyObj(aCopy);
        self->mCopy = aCopy;
        aCopy->SetName(self->Name() + "_view");
        SpriteUtils::GenerateSpriteImage(aCopy);
        aCopy->Transform().SetLocalPosition({});
        aCopy->Transform().SetLocalScale(Vector3(1));
        self->OnLoaded(*aCopy);
    };
    Templates::instance()->AsyncLoadObj(aPath, &Transform(), take);
}

void UISprite::OnDestroy()
{
    if (mCopy) Destroy(mCopy); // the manager of copies notices that by itself
}
}
