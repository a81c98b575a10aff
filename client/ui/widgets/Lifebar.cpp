/*
 * Gives a sectioned bar four pictures and soft gaps, whether a shader paints it or it paints
 * itself. FindPixels lays out sections and gaps in whole pixels. SendCuts draws that layout into
 * an alpha texture for the shader, while FindCuts hands on the same proportions, so that both ways
 * of painting agree. The bar owns the texture: it destroys the old one before it makes another,
 * and the last one in OnDestroy.
 */
#include "client/ui/widgets/Lifebar.h"

#include "client/assets/AssetMgr.h"
#include "client/core/EnvPath.h"
#include "engine/core/AsPart.h"
#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::Enviornment::EnvPath;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<Lifebar, SectionedBar>("Quillmark.Framework.UI.Lifebar")
        .Members<&Lifebar::mBloodSprite, &Lifebar::mFallSprite, &Lifebar::mShieldSprite, &Lifebar::mMagicShieldSprite,
                 &Lifebar::mMagicShieldValue, &Lifebar::mSectionSplitColor, &Lifebar::mSectionSplitHeight>()
        .Alias<&Lifebar::mMagicShieldValue>("MagicShieldValue")
        .Alias<&Lifebar::mSectionSplitColor>("SectionSplitColor")
        .Alias<&Lifebar::mSectionSplitHeight>("SectionSplitHeight")
        .Members<&Lifebar::SetMagicShieldValue, &Lifebar::SetValueInfo>();

// The order is life, fall, shield, while LifebarMesh takes the shield before the fall. All are
// floats, so the compiler won't notice a mix-up.
void Lifebar::SetValueInfo(float aLife, float aFall, float aShield, float aMagicShield)
{
    SetLifeVaule(aLife);
    SetFallVaule(aFall);
    SetShieldValue(aShield);
    SetMagicShieldValue(aMagicShield);
}

void Lifebar::OnFocus(bool aHasIt)
{
    if (aHasIt) Rebuild();
}

void Lifebar::OnDestroy()
{
    Destroy(mAlphaTexture);
    SectionedBar::OnDestroy();
}

// Null, for an empty path or a shader that was not found, leaves the bar to paint itself.
Material *Lifebar::MakeMaterial()
{
    const std::string &path = EnvPath::LifeBarShaderPath;
    Shader *shader = path.empty() ? nullptr : AssetMgr::GetAssetShader(path, nullptr);
    return shader ? Engine::Material::Of(shader) : nullptr;
}

void Lifebar::Send(Engine::Material &aMaterial)
{
    const std::pair<std::string, Sprite *> sprites[] = {{"_BloodTexture", mBloodSprite.Get()},
                                                        {"_FallTexture", mFallSprite.Get()},
                                                        {"_ShieldTexture", mShieldSprite.Get()},
                                                        {"_MagicShieldTexture", mMagicShieldSprite.Get()}};
    for (const auto &[name, sprite] : sprites)
    {
        aMaterial.Textures[name] = TextureOf(sprite);
        const Engine::Rect uvs = UvsOf(sprite); // for shaders that know pictures with many sprites
        // The size comes first and the position second: a shader multiplies by the one and adds
        // the other.
        aMaterial.Vectors[name + "_ST"] = {uvs.Size, uvs.Position};
    }
    aMaterial.Colors["_EmptyColor"] = mEmptyColor;
    aMaterial.Colors["_SectionSplitColor"] = mSectionSplitColor;
    aMaterial.Floats["_SectionHeight"] = mSectionSplitHeight;
}

std::optional<Lifebar::Pixels> Lifebar::FindPixels() const
{
    // Written as a negation so that a width that is not a number is refused as well.
    if (mSectionCount < 1 || mSectionCount > MOST_SECTIONS || !(mSectionSplitWidth >= 0)) return {};
    constexpr int32_t WIDTH = 1000; // or a few more, so that all sections are equal
    // The split width is in hundredths of the bar, so 1 makes 10 of the 1000 pixels.
    const auto split = int32_t(10 * std::min(mSectionSplitWidth, float(WIDTH)));
    const int32_t space = WIDTH - (mSectionCount - 1) * split, rest = space % mSectionCount;
    // Widens the texture until the sections divide evenly. Three sections with gaps of 10 leave
    // 980 pixels, 2 too many for equal parts; 1 more gives 981, so 327 for a section and 1001 in
    // all.
    const int32_t more = rest == 0 ? 0 : mSectionCount - rest, section = (space + more) / mSectionCount;
    if (section <= 0) return {};
    return Pixels{section, split, WIDTH + more};
}

std::optional<Lifebar::Cuts> Lifebar::FindCuts() const
{
    const std::optional<Pixels> pixels = FindPixels();
    if (!pixels) return {};
    // Divides by the widened total, not by 1000, to match the texture: 10 / 1001 in the example
    // above.
    return Cuts{.Sections = mSectionCount,
                .Width = float(pixels->Split) / float(pixels->All),
                .Height = AsPart(mSectionSplitHeight),
                .IsSoft = true,
                .Color = mSectionSplitColor};
}

void Lifebar::SendCuts(Engine::Material &aMaterial)
{
    Destroy(mAlphaTexture);
    mAlphaTexture = nullptr;
    if (const std::optional<Pixels> pixels = FindPixels())
    {
        Engine::Picture picture(pixels->All, 1, Pixel(255));
        const int32_t split = pixels->Split;
        const float half = float(split / 2);
        // Starts behind the first section and goes from gap to gap. The sections and gaps add up
        // to All exactly, so the last step lands on the end and no pixel is written beyond it.
        for (int32_t start = pixels->Section; start < pixels->All; start += split + pixels->Section)
            for (int32_t i = 0; i < split; ++i)
            {
                // Fades out towards the middle of the gap and back in. For 10 pixels the first has
                // 1/5 gone and an alpha of 204, the two in the middle have 0. Odd widths go above
                // 1 in the middle, and a single pixel divides by zero; the min below turns both
                // into 1.
                const float gone = float(i < split / 2 ? i + 1 : split - i) / half;
                picture.At(start + i, 0).a = uint8_t((1 - std::min(gone, 1.0f)) * 255 + 0.5f);
            }
        mAlphaTexture = New<PixelTexture>(aMaterial.Name(), std::move(picture));
        mAlphaTexture->HasColors = false;
        mAlphaTexture->HasMipmaps = false;
    }
    aMaterial.Textures["_AlphaTexture"] = mAlphaTexture.Get();
}

Lifebar::Look Lifebar::LookOf(EValue aValue) const
{
    const auto look = [](const Sprite *aSprite, const Engine::Color &aColor) -> Look {
        // The colour only stands in for a missing picture; a sprite gets the default colour
        // instead.
        return {aSprite, aSprite ? Engine::Color() : aColor};
    };
    switch (aValue)
    {
    case BLOOD: return look(mBloodSprite.Get(), {0.25f, 0.75f, 0.3f});
    case SHIELD: return look(mShieldSprite.Get(), {0.95f, 0.95f, 1});
    case MAGIC_SHIELD: return look(mMagicShieldSprite.Get(), {0.45f, 0.6f, 1});
    default: return look(mFallSprite.Get(), {1, 0.8f, 0.6f});
    }
}

// One rect is enough, as the gaps come from the alpha texture; its coordinates run over the whole
// bar from 0 to 1.
void Lifebar::FillForShader(UIMesh &aMesh, const Cuts &)
{
    const Engine::Rect &area = Rect().Rect();
    aMesh.AddRect(area.Position, area.Max(), {0, 0}, {1, 1}, ToPixel(Color()));
}
}
