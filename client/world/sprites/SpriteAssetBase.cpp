/*
 * Passes a figure's look on to the component that draws it, and turns a direction into one of 16
 * sections. Setters of the look go through ShownRenderer and ShownImage, of which mRenderType lets
 * at most one give a component; where there is none, they do nothing. The base's SetRenderType
 * stores only the kind, so color and sprite aren't carried over to the other component.
 * SetDirection decides whether the section changes and hands it to the virtual SetSpriteDir, where
 * derived classes choose their pictures.
 */
#include "client/world/sprites/SpriteAssetBase.h"

#include "client/core/Log.h"
#include "client/objects/MathUtil.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::SpriteAsset
{
using ERenderType = SpriteAssetBase::ERenderType;
static const auto renderTypes = Describe<ERenderType>("Quillmark.Framework.SpriteAsset.SpriteAssetBase.ERenderType")
                                    .Members<ERenderType::IMAGE_RENDER, ERenderType::SPRITE_RENDER>();

/// For scripts, whose numbers may be of no type.
static int32_t SpriteIndexOf(int32_t aDirType, int32_t aSectionIndex)
{
    return ConvertSectionIndex2SpriteIndex(ESpriteDirType(aDirType), aSectionIndex);
}

static const auto description =
    Describe<SpriteAssetBase, Component>("Quillmark.Framework.SpriteAsset.SpriteAssetBase")
        .Members<&SpriteAssetBase::mRenderType, &SpriteAssetBase::DirAngleOffset, &SpriteAssetBase::mSectionIndex>()
        .Members<&SpriteAssetBase::SetRenderType, &SpriteAssetBase::SetSortingLayer, &SpriteAssetBase::SetSortingOrder,
                 &SpriteAssetBase::SetSpriteDir, &SpriteAssetBase::SetRenderVisible, &SpriteAssetBase::UpdateRender>()
        .Defaults<&SpriteAssetBase::UpdateRender>({false})
        .Method<&SpriteIndexOf>("ConvertSectionIndex2SpriteIndex")
        .Derived<&SpriteAssetBase::SpriteRender>()
        .Derived<&SpriteAssetBase::Position, &SpriteAssetBase::SetPosition>()
        .Derived<&SpriteAssetBase::Scale, &SpriteAssetBase::SetScale>()
        .Derived<&SpriteAssetBase::Visible, &SpriteAssetBase::SetVisible>()
        .Derived<&SpriteAssetBase::Color, &SpriteAssetBase::SetColor>()
        .Derived<&SpriteAssetBase::Transparency, &SpriteAssetBase::SetTransparency>()
        .Derived<&SpriteAssetBase::Direction, &SpriteAssetBase::SetDirection>();

Image *SpriteAssetBase::ImageRender()
{
    // Looked up anew on each call until one is found, so an image that is added later still
    // counts.
    if (!mImageRender) mImageRender = Owner().Get<Image>();
    return mImageRender.Get();
}

SpriteRenderer *SpriteAssetBase::SpriteRender()
{
    if (!mSpriteRender) mSpriteRender = Owner().Get<SpriteRenderer>();
    return mSpriteRender.Get();
}

Color SpriteAssetBase::Color()
{
    if (const SpriteRenderer *renderer = ShownRenderer()) return renderer->Color;
    if (const Image *image = ShownImage()) return image->Color();
    return {};
}

void SpriteAssetBase::SetColor(const Engine::Color &aColor)
{
    if (SpriteRenderer *renderer = ShownRenderer()) renderer->Color = aColor;
    if (Image *image = ShownImage()) image->SetColor(aColor);
}

void SpriteAssetBase::SetTransparency(float aTransparency)
{
    // The type needs its namespace here, since the member function Color hides it. Red, green and
    // blue are kept; a transparency of 0.25 gives an alpha of 0.75, and one of 1.5 is clamped to
    // an alpha of 0.
    const Engine::Color color = Color();
    SetColor({color.r, color.g, color.b, std::clamp(1 - aTransparency, 0.0f, 1.0f)});
}

void SpriteAssetBase::SetSortingLayer(const std::string &aName)
{
    if (SpriteRenderer *renderer = ShownRenderer()) renderer->SetSortingLayer(aName);
}

void SpriteAssetBase::SetSortingOrder(int32_t aSortingOrder)
{
    if (SpriteRenderer *renderer = ShownRenderer()) renderer->Order = aSortingOrder;
}

void SpriteAssetBase::SetDirection(const Vector2 &aDirection)
{
    constexpr float SECTIONS_PER_DEGREE = 1 / 22.5f;
    const float length = glm::length(aDirection);
    // NaN or infinity must not get further, for casting them to a section number would be
    // undefined.
    if (!std::isfinite(length)) return Log::Warn(CallName("SetDirection") + " wants a direction of finite length");
    const Vector2 way = length > 1e-5f ? aDirection / length : Vector2(0);
    const float angle = MathUtil::VectorAngle({0, -1}, way);
    const auto sectionAt = [](float aAngle) { return int32_t(aAngle * SECTIONS_PER_DEGREE); };
    const int32_t section = sectionAt(angle);
    // Direction() keeps its old value here too, as it does wherever the section stays.
    if (section == mSectionIndex) return;

    // To the next section it turns only when it is well inside.
    const auto isBeside = [&](uint32_t aSteps) { return uint32_t(section) == (uint32_t(mSectionIndex) + aSteps) % 16; };
    // Going up, the angle less the offset must still lie in the new section. From section 0 with
    // an offset of 11.25, 30 degrees gives 18.75, still section 0, so it stays; 35 gives 23.75,
    // section 1, so it turns. Below 0 the angle wraps: from section 15, 5 degrees becomes 353.75,
    // and it stays.
    const float back = angle - DirAngleOffset;
    if (isBeside(1) && sectionAt(back <= 0 ? back + 360 : back) != section) return;
    // Fifteen steps up are one step down. From section 1, 15 degrees plus 11.25 is 26.25, still
    // section 1, so it stays; 10 degrees gives 21.25 and it turns. Jumps of two sections or more
    // pass both checks and turn at once.
    if (isBeside(15) && sectionAt(std::fmod(angle + DirAngleOffset, 360.0f)) != section) return;
    mDirection = way;
    SetSpriteDir(section);
}

void SpriteAssetBase::SetRenderVisible(bool aVisible)
{
    const auto show = [&](Component *aRenderer)
    {
        if (aRenderer && aRenderer->Enabled() != aVisible) aRenderer->SetEnabled(aVisible);
    };
    show(ShownRenderer());
    show(ShownImage());
}

void SpriteAssetBase::UpdateRender(Sprite *aSprite, bool aMirror)
{
    if (SpriteRenderer *renderer = ShownRenderer())
    {
        renderer->Sprite = aSprite;
        renderer->FlipX = aMirror;
    }
    Image *image = ShownImage();
    if (!image) return;
    image->SetSprite(aSprite);
    // With no sprite there is no pivot or size to take, so the image keeps those that it had.
    if (!aSprite) return;
    image->Rect().SetPivot(aSprite->Pivot);
    image->SetNativeSize();
}
}
