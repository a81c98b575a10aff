/*
 * Loads a sprite by path for an image and lets only the latest request through. Show disowns the
 * previous request before it starts another, and Answer looks at Owner before it touches the
 * image.
 */
#include "client/ui/layers/LoadedSprite.h"

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "client/world/sprites/SpriteOf.h"

using namespace Engine;
using namespace Quillmark::Framework::AssetManager;

namespace Quillmark::Framework::UI
{
void LoadedSprite::Cancel()
{
    // The callback still holds the request, so clearing Owner there is what stops a late answer.
    if (mLatest) std::exchange(mLatest, nullptr)->Owner = nullptr;
}

void LoadedSprite::Show(Image &aImage, const std::string &aPath, bool aHasNativeSize)
{
    Cancel();
    aImage.SetEnabled(false);
    // The image is off by now and stays off. The former asset remains in mShown.
    if (aPath.empty() || !AssetMgr::Instance || !AssetMgr::Instance->AssetExist(aPath)) return;
    mLatest = std::make_shared<Request>(this, &aImage, AssetMgr::FormatPath(aPath), aHasNativeSize);
    const auto answer = [request = mLatest](const AssetReferencePtr &aReference) { request->Answer(aReference); };
    AssetMgr::Instance->LoadAssetAsync(mLatest->Key, answer, AssetLoadPriority::Normal);
}

void LoadedSprite::Request::Answer(const AssetReferencePtr &aReference) const
{
    // What isn't kept gives itself back.
    Object *asset = aReference->Asset();
    if (aReference->Errno() == LoadErrno::AssetMgrResetting) return; // the game begins anew
    if (!asset) return Log::Fatal("加载失败 " + Key + " failed. err:" + NameOf(aReference->Errno()));
    if (!Owner || !Image) return;
    Sprite *sprite = SpriteAsset::SpriteOf(asset, {0, 0});
    if (!sprite) return Log::Fatal("类型转换失败 " + Key + " failed.");
    Image->SetSprite(sprite);
    if (HasNativeSize) Image->SetNativeSize();
    Image->SetEnabled(true);
    // Replaces the former asset only now that the image has its new sprite.
    Owner->mShown = aReference;
}
}
