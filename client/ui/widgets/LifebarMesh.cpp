/*
 * Paints a sectioned bar with one sprite in several colours and cuts it sharply. With a material,
 * Send hands over the colours and FillForShader builds the sections and gaps as rects of their
 * own; otherwise LookOf names the sprite and colour for each value. FindCuts checks the layout
 * beforehand, and FillForShader relies on that.
 */
#include "client/ui/widgets/LifebarMesh.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<LifebarMesh, SectionedBar>("Quillmark.Framework.UI.LifebarMesh")
        .Members<&LifebarMesh::mSpriteAsset, &LifebarMesh::mMaterialTemplete, &LifebarMesh::mBloodColor,
                 &LifebarMesh::mShieldColor, &LifebarMesh::mFallColor>()
        .Alias<&LifebarMesh::mBloodColor>("BloodColor")
        .Alias<&LifebarMesh::mShieldColor>("ShieldColor")
        .Alias<&LifebarMesh::mFallColor>("FallColor")
        .Members<&LifebarMesh::SetValueInfo, &LifebarMesh::Mapping>();

void LifebarMesh::SetValueInfo(float aLife, float aShield, float aFall)
{
    constexpr float ROUNDING = 1e-5f;
    // Only warns: the values are set all the same. The tolerance lets sums pass that exceed 1 by
    // rounding alone.
    if (aLife + aShield + aFall > 1 + ROUNDING) Log::Warn("The all value can't bigger than 1.");
    SetLifeVaule(aLife);
    SetShieldValue(aShield);
    SetFallVaule(aFall);
}

Material *LifebarMesh::MakeMaterial()
{
    // Send writes this bar's colours into the material, so bars that shared the template would
    // overwrite each other's.
    return mMaterialTemplete ? Engine::Material::Copy(*mMaterialTemplete) : nullptr;
}

void LifebarMesh::Send(Engine::Material &aMaterial)
{
    aMaterial.Textures["_Texture"] = TextureOf(mSpriteAsset.Get());
    aMaterial.Colors["_BloodColor"] = mBloodColor;
    aMaterial.Colors["_ShieldColor"] = mShieldColor;
    aMaterial.Colors["_FallColor"] = mFallColor;
    aMaterial.Colors["_EmptyColor"] = mEmptyColor;
}

std::optional<LifebarMesh::Cuts> LifebarMesh::FindCuts() const
{
    if (mSectionCount < 1 || mSectionCount > MOST_SECTIONS) return {};
    const float width = mSectionSplitWidth / 100;
    // The gaps must leave something for the sections: 5 sections with a split width of 5 lose 4 *
    // 0.05 = 0.2, but with 25 nothing would be left. A width that is not a number fails here too.
    const bool hasRoom = width >= 0 && width * float(mSectionCount - 1) < 1;
    if (!hasRoom) return {};
    return Cuts{.Sections = mSectionCount, .Width = width};
}

LifebarMesh::Look LifebarMesh::LookOf(EValue aValue) const
{
    // Whatever is neither blood nor fall, a magic shield included, has the shield's colour.
    const Engine::Color &color = aValue == BLOOD ? mBloodColor : aValue == FALL ? mFallColor : mShieldColor;
    return {mSpriteAsset.Get(), color};
}

void LifebarMesh::FillForShader(UIMesh &aMesh, const Cuts &aCuts)
{
    const Engine::Rect &area = Rect().Rect();
    const Engine::Rect uvs = UvsOf(mSpriteAsset.Get());
    // Shaders of life bars have their textures upside down.
    const auto add = [&](float aLeft, float aRight, Pixel aColor)
    {
        const Vector2 left(aLeft, 0), right(aRight, 1);
        aMesh.AddRect(area.Position + left * area.Size, area.Position + right * area.Size,
                      uvs.Position + Vector2(aLeft, 1) * uvs.Size, uvs.Position + Vector2(aRight, 0) * uvs.Size,
                      aColor);
    };
    // Shares what the gaps leave: 4 sections with gaps of 0.04 are 0.22 wide each, so the second
    // runs from 0.26 to 0.48.
    const float section = (1 - aCuts.Width * float(aCuts.Sections - 1)) / float(aCuts.Sections);
    for (int32_t i = 0; i < aCuts.Sections; ++i)
    {
        const float left = float(i) * (section + aCuts.Width), right = left + section;
        add(left, right, ToPixel(Color()));
        // No gap follows the last section, which ends at the right edge.
        if (i + 1 < aCuts.Sections) add(right, right + aCuts.Width, Pixel(0));
    }
}
}
