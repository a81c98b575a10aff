#include "client/world/sprites/SpriteStatic.h"

#include "client/assets/AssetMgr.h"
#include "client/core/EnvPath.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::Framework::SpriteAsset
{
static const auto description =
    Describe<SpriteStatic, SpriteAssetBase>("Quillmark.Framework.SpriteAsset.SpriteStatic")
        .Members<&SpriteStatic::mSprites, &SpriteStatic::mOutlineWidth, &SpriteStatic::mOutlineTreshold,
                 &SpriteStatic::mMaterial, &SpriteStatic::GetDefaultSprite, &SpriteStatic::ToggleOutline,
                 &SpriteStatic::ToggleGray, &SpriteStatic::SetMaterial>();

void SpriteStatic::OnCreate()
{
    SetSpriteDir(mSectionIndex);
    LeaveOthersMaterial();
}

void SpriteStatic::LeaveOthersMaterial()
{
    if (!mMaterial || std::exchange(mIsMaterialOwn, true)) return;
    const Kept<Material> others = std::exchange(mMaterial, Keep(Material::Copy(*mMaterial)));
    const SpriteRenderer *renderer = ShownRenderer();
    const Image *image = ShownImage();
    const Material *shown = renderer ? renderer->Material() : image ? image->Material() : nullptr;
    if (shown == others.Get()) SetMaterial(mMaterial.Get());
}

void SpriteStatic::SetSpriteDir(int32_t aSectionIndex)
{
    mSectionIndex = aSectionIndex;
    if (!mSprites.empty()) UpdateRender(GetDefaultSprite(), false);
}

bool SpriteStatic::MakeMaterial(const std::string &aPath)
{
    const Material *material = AssetMgr::GetAssetMaterial(aPath, nullptr);
    if (!material) return false;
    mMaterial = Keep(Material::Copy(*material));
    mIsMaterialOwn = true;
    SetMaterial(mMaterial.Get());
    return true;
}

void SpriteStatic::ToggleOutline(bool aEnable)
{
    LeaveOthersMaterial();
    if (!mMaterial)
    {
        if (!MakeMaterial(Enviornment::EnvPath::SpriteOutlineMatPath)) return;
        mMaterial->Floats["_OutlineWidth"] = mOutlineWidth;
        mMaterial->Floats["_Threshold"] = mOutlineTreshold;
    }
    mMaterial->Floats["_Outline"] = aEnable ? 1 : 0;
}

void SpriteStatic::ToggleGray(bool aEnable)
{
    LeaveOthersMaterial();
    if (!mMaterial && !MakeMaterial(Enviornment::EnvPath::SpriteGrayMatPath)) return;
    mMaterial->SetKeyword("TOGGLE_ENABLE_UI_GRAY", aEnable);
}

void SpriteStatic::SetMaterial(Material *aNewMaterial)
{
    if (SpriteRenderer *renderer = ShownRenderer()) renderer->SetMaterial(aNewMaterial);
    if (Image *image = ShownImage()) image->SetMaterial(aNewMaterial);
}
}

namespace Quillmark::Public
{
static const auto description =
    Describe<SpriteStatic, Framework::SpriteAsset::SpriteStatic>("Quillmark.Public.SpriteStatic");
}
