/*
 * Shows one picture through a `SpriteRenderer` or an `Image`, and changes its look by a material.
 * `ToggleOutline` and `ToggleGray` both go through `LookOf`, which loads a material asset into
 * `mLook` only once and puts it on whatever shows the figure. After that, changes are made to the
 * material that `Look` returns.
 */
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
                 &SpriteStatic::mLook, &SpriteStatic::GetDefaultSprite, &SpriteStatic::ToggleOutline,
                 &SpriteStatic::ToggleGray, &SpriteStatic::SetMaterial>()
        .Derived<&SpriteStatic::Look, &SpriteStatic::SetLook>("mMaterial");

void SpriteStatic::SetSpriteDir(int32_t aSectionIndex)
{
    mSectionIndex = aSectionIndex;
    // The direction is only remembered: the picture is the first sprite for every section.
    if (!mSprites.empty()) UpdateRender(GetDefaultSprite(), false);
}

Material *SpriteStatic::Look()
{
    if (!mLook) return nullptr;
    // An image comes first: the renderer is only asked for where there is no image.
    Image *image = ShownImage();
    return image ? &Material::Own(mLook, *this, image) : &Material::Own(mLook, *this, ShownRenderer());
}

Material *SpriteStatic::LookOf(const std::string &aPath)
{
    if (!mLook)
    {
        mLook = AssetMgr::GetAssetMaterial(aPath, nullptr);
        if (mLook) SetMaterial(mLook.Get());
    }
    return Look();
}

void SpriteStatic::ToggleOutline(bool aEnable)
{
    // Has to be read before `LookOf`, which fills `mLook`.
    const bool isFirst = !mLook;
    Material *material = LookOf(Enviornment::EnvPath::SpriteOutlineMatPath);
    if (!material) return;
    if (isFirst)
    {
        material->Floats["_OutlineWidth"] = mOutlineWidth;
        material->Floats["_Threshold"] = mOutlineTreshold;
    }
    material->Floats["_Outline"] = aEnable ? 1 : 0;
}

void SpriteStatic::ToggleGray(bool aEnable)
{
    if (Material *material = LookOf(Enviornment::EnvPath::SpriteGrayMatPath))
        material->SetKeyword("TOGGLE_ENABLE_UI_GRAY", aEnable);
}

void SpriteStatic::SetMaterial(Material *aNewMaterial)
{
    // Sets it on what shows the figure now and leaves `mLook` alone, so `Look` does not return a
    // material that was only given here.
    if (SpriteRenderer *renderer = ShownRenderer()) renderer->SetMaterial(aNewMaterial);
    if (Image *image = ShownImage()) image->SetMaterial(aNewMaterial);
}
}

namespace Quillmark::Public
{
static const auto description =
    Describe<SpriteStatic, Framework::SpriteAsset::SpriteStatic>("Quillmark.Public.SpriteStatic");
}
