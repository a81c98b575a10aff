#pragma once

#include "client/world/sprites/SpriteAssetBase.h"

namespace Quillmark::Framework::SpriteAsset
{
/// A figure with a single picture, whichever way it faces. It can have an outline, or be grey.
class SpriteStatic : public SpriteAssetBase
{
public:
    /// The sprites, of which the first one shows.
    std::vector<Engine::Ref<Engine::Sprite>> mSprites;
    /// The outline's width in pixels of the picture; and how opaque a pixel has to be to get one. Both count from the
    /// first outline on.
    float mOutlineWidth = 0;
    float mOutlineTreshold = 0.5f;
    /// The material for outline and grey: none before either is wanted.
    Engine::Kept<Engine::Material> mLook;

    /// The first sprite, or none.
    Engine::Sprite *GetDefaultSprite() const { return mSprites.empty() ? nullptr : mSprites.front().Get(); }
    void SetSpriteDir(int32_t aSectionIndex) override;

    void ToggleOutline(bool aEnable);
    void ToggleGray(bool aEnable);
    void SetMaterial(Engine::Material *aNewMaterial);
    /// The material, to change more of it, such as "_OutlineColor". Scripts know it as `mMaterial`.
    Engine::Material *Look();
    void SetLook(Engine::Material *aLook) { mLook = aLook; }

    void OnCreate() override { SetSpriteDir(mSectionIndex); }

private:
    /// Made from that asset at first; none if there is no such asset.
    Engine::Material *LookOf(const std::string &aPath);
};
}

namespace Quillmark::Public
{
/// The name that templates and scripts may use.
class SpriteStatic : public Framework::SpriteAsset::SpriteStatic
{
};
}
