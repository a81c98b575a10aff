#pragma once

#include "client/world/sprites/SpriteAssetBase.h"

namespace Quillmark::Framework::SpriteAsset
{
/// A figure with a single picture, whichever way it faces. It can have an outline, or be grey.
class SpriteStatic : public SpriteAssetBase
{
public:
    /// The first one shows.
    std::vector<Engine::Ref<Engine::Sprite>> mSprites;
    /// In pixels of the picture; and how opaque it has to be to have an outline. Both count from the first outline on.
    float mOutlineWidth = 0;
    float mOutlineTreshold = 0.5f;
    /// For its outline and its grey. A copy of a figure begins with that of the other one.
    Engine::Kept<Engine::Material> mMaterial;

    /// None if it has no sprites.
    Engine::Sprite *GetDefaultSprite() const { return mSprites.empty() ? nullptr : mSprites.front().Get(); }
    void SetSpriteDir(int32_t aSectionIndex) override;

    /// Both go by a material of its own, which the first call makes.
    void ToggleOutline(bool aEnable);
    void ToggleGray(bool aEnable);
    void SetMaterial(Engine::Material *aNewMaterial);

    void OnCreate() override;

private:
    /// Whether it has one of its own now.
    bool MakeMaterial(const std::string &aPath);
    void LeaveOthersMaterial();

    bool mIsMaterialOwn = false;
};
}

namespace Quillmark::Public
{
/// The name that templates and scripts may use.
class SpriteStatic : public Framework::SpriteAsset::SpriteStatic
{
};
}
