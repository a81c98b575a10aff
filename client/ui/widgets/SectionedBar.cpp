/*
 * Draws a bar of life, shields and recent loss, either through a material of its own, whose shader
 * gets the values as floats, or as coloured quads. Setters and Rebuild copy the fields to mShown
 * and mShownAlpha, which are what gets drawn. Fill then asks the derived class for the cuts and
 * hands over to FillForShader or Paint. Paint lays the parts from left to right, FindKnots and
 * AddCut take the gaps out of them, and Top picks the mesh that keeps the order of drawing.
 */
#include "client/ui/widgets/SectionedBar.h"

#include "client/core/Log.h"
#include "engine/core/AsPart.h"
#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Quillmark::Framework::UI
{
static const auto description =
    Describe<SectionedBar, Graphic>("Quillmark.Framework.UI.SectionedBar")
        .Members<&SectionedBar::mAlpha, &SectionedBar::mBloodValue, &SectionedBar::mShieldValue,
                 &SectionedBar::mFallValue, &SectionedBar::mEmptyColor, &SectionedBar::mSectionCount,
                 &SectionedBar::mSectionSplitWidth>()
        .Alias<&SectionedBar::mBloodValue>("BloodValue")
        .Alias<&SectionedBar::mShieldValue>("ShieldValue")
        .Alias<&SectionedBar::mFallValue>("FallValue")
        .Alias<&SectionedBar::mEmptyColor>("EmptyColor")
        .Alias<&SectionedBar::mSectionCount>("SectionCount")
        .Alias<&SectionedBar::mSectionSplitWidth>("SectionSplitWidth")
        .Derived<&SectionedBar::Transparency, &SectionedBar::SetTransparency>()
        .Members<&SectionedBar::SetLifeVaule, &SectionedBar::SetFallVaule, &SectionedBar::SetShieldValue,
                 &SectionedBar::SetSectionCount, &SectionedBar::SetSectionSplitWidth, &SectionedBar::Rebuild>();

namespace
{
/// How much of the bar is left at a place along it; from one to the next, that changes evenly.
struct Knot
{
    // Rest is 1 where the bar is whole and 0 where it is cut right through. Two knots at the same
    // place make a sharp edge.
    float At, Rest;
};

/// Cuts that would be thinner than a pixel are fainter instead: as wide as whole pixels, they look the same wherever
/// they lie.
void FindKnots(std::vector<Knot> &aKnots, int32_t aSections, float aWidth, bool aIsSoft, float aPixel)
{
    constexpr float UNSEEN = 0.01f, SMOOTH = 2.9f; // pixels that a soft one needs
    // A soft cut takes away half of what a hard one of its width does, hence the different
    // factors. A soft one of 1 pixel becomes a flat one of 1 pixel with depth 0.5.
    const float pixels = aWidth / aPixel, depth = std::min(1.0f, aIsSoft ? pixels / 2 : pixels * 2);
    const bool isSmooth = aIsSoft && pixels > SMOOTH;
    const float whole = aIsSoft ? 1 : std::max(1.0f, std::round(pixels));
    // Sections and the gaps between them fill the bar exactly. Ten sections with a width of 0.01
    // give a step of 0.101: each section takes 0.091, and 10 * 0.091 + 9 * 0.01 = 1.
    const float half = isSmooth ? aWidth / 2 : whole * aPixel / 2, step = (1 + aWidth) / float(aSections);
    aKnots.assign({{0, 1}});
    // Cuts that are too faint, or so wide that neighbours would touch, are left out altogether.
    // Just the two end knots remain then, which Paint takes for an uncut bar.
    for (int32_t i = 1; i < aSections && depth > UNSEEN && half < step / 2; ++i)
    {
        const float middle = float(i) * step - aWidth / 2, from = middle - half, to = middle + half;
        if (isSmooth) aKnots.insert(aKnots.end(), {{from, 1}, {middle, 1 - depth}, {to, 1}});
        else aKnots.insert(aKnots.end(), {{from, 1}, {from, 1 - depth}, {to, 1 - depth}, {to, 1}});
    }
    aKnots.push_back({1, 1});
}

/// A part of the bar from its left to its right, and from its bottom to its top: as parts of all.
struct Stretch
{
    Vector2 Min, Max;
};

/// Puts pictures as wide as the bar on parts of it.
class Brush
{
public:
    Brush(const Rect &aArea, const Rect &aUvs, const Color &aColor) : mArea(aArea), mUvs(aUvs), mColor(aColor) {}

    /// With so much left of it at its left and at its right.
    Quad operator()(const Stretch &aStretch, float aLeft = 1, float aRight = 1) const
    {
        const auto tint = [this](float aRest) { return ToPixel({mColor.r, mColor.g, mColor.b, mColor.a * aRest}); };
        const auto corner = [this](float aX, float aY, Pixel aColor)
        {
            // The same fraction is used for the place and for the picture, so a stretch from 0.25
            // to 0.5 shows that quarter of the picture instead of squeezing all of it in.
            const Vector2 place(aX, aY);
            return Vertex{Vector3(mArea.Position + place * mArea.Size, 0), aColor, mUvs.Position + place * mUvs.Size};
        };
        const Pixel left = tint(aLeft), right = aLeft == aRight ? left : tint(aRight);
        const auto &[min, max] = aStretch;
        return {corner(min.x, min.y, left), corner(min.x, max.y, left), corner(max.x, max.y, right),
                corner(max.x, min.y, right)};
    }

private:
    Rect mArea, mUvs;
    Color mColor;
};

/// A stretch without what is cut out of it, or only that.
void AddCut(std::vector<Quad> &aQuads, const Brush &aBrush, const Stretch &aStretch, const std::vector<Knot> &aKnots,
            bool aIsRest)
{
    for (size_t i = 0; i + 1 < aKnots.size(); ++i)
    {
        const Knot &from = aKnots[i], &to = aKnots[i + 1];
        const float left = std::max(from.At, aStretch.Min.x), right = std::min(to.At, aStretch.Max.x);
        // Also skips two knots at the same place, for which the division below would be by 0.
        if (left >= right) continue;
        const auto at = [&](float aPlace)
        {
            const float rest = std::lerp(from.Rest, to.Rest, (aPlace - from.At) / (to.At - from.At));
            return aIsRest ? rest : 1 - rest;
        };
        const float first = at(left), last = at(right);
        if (first > 0 || last > 0)
            aQuads.push_back(aBrush({{left, aStretch.Min.y}, {right, aStretch.Max.y}}, first, last));
    }
}

// Indexed by EValue, so the order must be the same.
constexpr const char *VALUE_NAMES[] = {"_BloodValue", "_ShieldValue", "_MagicShieldValue", "_FallValue"};
}

void SectionedBar::OnCreate()
{
    Graphic::OnCreate();
    mOwn = MakeMaterial();
    if (mOwn)
    {
        mOwn->SetName(Name() + "_Material");
        SetMaterial(mOwn.Get());
    }
    // Comes after the material is made, as it is what first sends the values to it.
    Rebuild();
}

void SectionedBar::OnDestroy()
{
    Destroy(mOwn);
    Destroy(mWhite);
    Graphic::OnDestroy();
}

void SectionedBar::SetMaterial(Engine::Material *aMaterial)
{
    Graphic::SetMaterial(aMaterial);
    MarkMesh(); // its shader may paint everything, or nothing
}

void SectionedBar::Rebuild()
{
    // The fields are taken as they are, without limits; Paint limits them when it reads them.
    mShown = {mBloodValue, mShieldValue, MagicShield(), mFallValue};
    mShownAlpha = mAlpha;
    if (mOwn)
    {
        for (size_t i = 0; i < VALUES; ++i) mOwn->Floats[VALUE_NAMES[i]] = mShown[i];
        mOwn->Floats["_Alpha"] = mAlpha;
        Send(*mOwn);
    }
    // Cuts aren't sent here: the mesh has to be filled anew for that, as Fill is what finds them.
    MarkMesh();
}

void SectionedBar::SetValue(EValue aValue, float &aField, float aNew)
{
    aField = AsPart(aNew);
    // Stores the new value and compares the old one in one go, so that setting the same value
    // again costs no new mesh.
    if (std::exchange(mShown[aValue], aField) == aField) return;
    // The material is kept up to date even while another one is shown. Its shader reads the value
    // from there, so a shaded bar needs no new mesh.
    if (mOwn) mOwn->Floats[VALUE_NAMES[aValue]] = aField;
    if (!IsShaded()) MarkMesh();
}

void SectionedBar::SetTransparency(float aValue)
{
    mAlpha = 1 - AsPart(aValue);
    // Compares with what is shown and not with the last value set, so small steps add up: from 0,
    // a transparency of 0.005 waits, and 0.015 is then shown.
    if (std::abs(mShownAlpha - mAlpha) <= 0.01f) return;
    mShownAlpha = mAlpha;
    if (mOwn) mOwn->Floats["_Alpha"] = mAlpha;
    if (!IsShaded()) MarkMesh();
}

void SectionedBar::SetSectionCount(int32_t aCount)
{
    mSectionCount = aCount;
    // Needed for a shaded bar too, since Fill sends changed cuts to the material.
    MarkMesh();
}

void SectionedBar::SetSectionSplitWidth(float aWidth)
{
    mSectionSplitWidth = aWidth;
    MarkMesh();
}

Texture *SectionedBar::Picture() const
{
    if (IsShaded()) return nullptr;
    // The first picture in the order of the values becomes that of the main mesh; parts with
    // another one go to layers.
    for (int i = 0; i < VALUES; ++i)
        if (const Sprite *sprite = LookOf(EValue(i)).Picture; sprite && sprite->Texture) return sprite->Texture.Get();
    return nullptr;
}

Rect SectionedBar::UvsOf(const Sprite *aPicture)
{
    const Texture *texture = aPicture ? aPicture->Texture.Get() : nullptr;
    // Parts without a picture still need valid coordinates, so they get the whole range.
    if (!texture) return {{0, 0}, {1, 1}};
    const Vector2 size(texture->Width(), texture->Height());
    return {aPicture->Rect.Position / size, aPicture->Rect.Size / size};
}

Texture *SectionedBar::TextureOf(const Sprite *aPicture)
{
    if (aPicture && aPicture->Texture) return aPicture->Texture.Get();
    // A single white pixel, made when first needed and kept until OnDestroy.
    if (!mWhite) mWhite = New<Texture>("white", Engine::Picture(1, 1, Pixel(255)));
    return mWhite.Get();
}

UIMesh &SectionedBar::Top(UIMesh &aMesh, const Texture *aFirst, Texture *aPicture)
{
    // The main mesh lies below the layers, so nothing may be added to it once there is one.
    if (mLayerCount == 0 && aPicture == aFirst) return aMesh;
    // Looks at the topmost layer alone, to keep the order: pictures A, B, A with A as the first
    // one give the main mesh and two layers. Reusing the main mesh for the last would put it below
    // B.
    if (mLayerCount == 0 || mLayers[mLayerCount - 1].Picture.Get() != aPicture)
    {
        if (mLayerCount == mLayers.size()) mLayers.emplace_back();
        mLayers[mLayerCount].Mesh.Clear();
        mLayers[mLayerCount++].Picture = aPicture;
    }
    return mLayers[mLayerCount - 1].Mesh;
}

void SectionedBar::Fill(UIMesh &aMesh)
{
    // Reset before anything can return, so that an empty rect shows no layers from last time.
    mLayerCount = 0;
    const std::optional<Cuts> cuts = FindCuts();
    // Comparing with the last cuts limits the warning and the sending to changes, instead of
    // repeating them with each new mesh.
    if (mCuts != cuts)
    {
        mCuts = cuts;
        if (!cuts)
            Log::Warn("The SectionSplitWidth[" + Value(mSectionSplitWidth).ToText() + "] & SectionCount[" +
                      std::to_string(mSectionCount) + "] invalid !");
        if (mOwn) SendCuts(*mOwn);
    }
    const Vector2 &size = Rect().Size();
    // Paint divides by the width, so an empty rect has to end here.
    if (size.x <= 0 || size.y <= 0) return;
    if (IsShaded()) FillForShader(aMesh, cuts.value_or(Cuts()));
    else Paint(aMesh, cuts.value_or(Cuts()));
}

void SectionedBar::Paint(UIMesh &aMesh, const Cuts &aCuts)
{
    // Shared by all bars to keep their memory, so one call must be done with them before another
    // begins.
    static std::vector<Knot> knots;
    static std::vector<Quad> quads;
    const Engine::Rect &area = Rect().Rect();
    FindKnots(knots, aCuts.Sections, aCuts.Width, aCuts.IsSoft,
              1 / (area.Size.x * Engine::Canvas::PixelsPerUnitAt(Owner())));
    const bool isCut = knots.size() > 2;
    const float bottom = 1 - aCuts.Height; // of the cuts
    Engine::Color tint = Color();
    tint.a *= AsPart(mShownAlpha);

    const Texture *first = Picture();
    float place = 0;
    const auto add = [&](float aEnd, const Look &aLook)
    {
        // Moves on even if the part turns out to be invisible, so that the next one begins where
        // this one ends.
        const float start = std::exchange(place, std::max(place, aEnd));
        if (start >= place || aLook.Color.a <= 0) return;
        const Brush brush(area, UvsOf(aLook.Picture), aLook.Color * tint);
        quads.clear();
        // Under an opaque cut colour the parts can stay whole, as that colour is painted over them
        // at the end.
        if (isCut && aCuts.Color.a < 1)
        {
            if (bottom > 0) quads.push_back(brush({{start, 0}, {place, bottom}}));
            AddCut(quads, brush, {{start, bottom}, {place, 1}}, knots, true);
        }
        else quads.push_back(brush({{start, 0}, {place, 1}}));
        Top(aMesh, first, aLook.Picture ? aLook.Picture->Texture.Get() : nullptr).AddQuads(quads);
    };
    const float shields = AsPart(mShown[SHIELD]) + AsPart(mShown[MAGIC_SHIELD]);
    // Life gives way to the shields: with life 0.9 and a shield of 0.2 it ends at 0.8, the shield
    // fills the rest, and nothing is left for the fall.
    float end = std::min(AsPart(mShown[BLOOD]), std::max(0.0f, 1 - shields));
    add(end, LookOf(BLOOD));
    for (const EValue value : {SHIELD, MAGIC_SHIELD, FALL})
        add(end = std::min(end + AsPart(mShown[value]), 1.0f), LookOf(value));
    add(1, {nullptr, mEmptyColor});

    // Without a colour the cuts stay open, and what is behind the bar shows through.
    if (!isCut || aCuts.Color.a <= 0) return;
    quads.clear();
    // Takes the cuts themselves along the whole bar, and comes last so that they lie over the
    // parts.
    AddCut(quads, Brush(area, UvsOf(nullptr), aCuts.Color * tint), {{0, bottom}, {1, 1}}, knots, false);
    Top(aMesh, first, nullptr).AddQuads(quads);
}
}
