#pragma once

#include "engine/render/Sprite.h"
#include "engine/ui/Graphic.h"

#include <array>

namespace Quillmark::Framework::UI
{
/// The base of life bars: what is left of a life, its shields, and what has just fallen off lie one after the other
/// along a rect, which is cut into equal sections. Shields that don't fit behind the life lie over its end.
///
/// Where a bar has a material of its own, that one's shader paints it all. Others are plain triangles, and all that
/// stand on a canvas are drawn together.
class SectionedBar : public Engine::Graphic
{
public:
    /// What is written to a field is seen after `Rebuild`. The values are parts of the rect's width.
    float mAlpha = 1;
    float mBloodValue = 0.4f, mShieldValue = 0.2f, mFallValue = 0.15f;
    Engine::Color mEmptyColor{0, 0, 0, 0};
    int32_t mSectionCount = 10;
    /// Of what is between two sections, in parts of a hundred.
    float mSectionSplitWidth = 1;

    /// From 0 to 1. Steps of less than a hundredth wait for the next one.
    float Transparency() const { return 1 - mAlpha; }
    void SetTransparency(float aValue);

    /// These are seen at once. Values stay within 0 and 1.
    void SetLifeVaule(float aValue) { SetValue(BLOOD, mBloodValue, aValue); }
    void SetFallVaule(float aValue) { SetValue(FALL, mFallValue, aValue); }
    void SetShieldValue(float aValue) { SetValue(SHIELD, mShieldValue, aValue); }
    void SetSectionCount(int32_t aCount);
    void SetSectionSplitWidth(float aWidth);
    /// Shows all fields as they are now.
    void Rebuild();

    void SetMaterial(Engine::Material *aMaterial) override;

    void OnCreate() override;
    void OnDestroy() override;
    void OnAnimated() override { Rebuild(); }

protected:
    /// In the order in which they lie on the bar.
    enum EValue
    {
        BLOOD,
        SHIELD,
        MAGIC_SHIELD,
        FALL,
        VALUES
    };
    struct Look
    {
        const Engine::Sprite *Picture; // as wide as the whole bar
        Engine::Color Color;
    };
    /// How the bar is cut. All lengths are parts of its own.
    struct Cuts
    {
        int32_t Sections = 1;
        float Width = 0;
        /// From its top.
        float Height = 1;
        /// Fades towards its middle.
        bool IsSoft = false;
        Engine::Color Color{0, 0, 0, 0};

        bool operator==(const Cuts &) const = default;
    };
    /// More can't be told apart.
    static constexpr int32_t MOST_SECTIONS = 1000;

    void SetValue(EValue aValue, float &aField, float aNew);
    /// A second shield, for bars that have one.
    virtual float MagicShield() const { return 0; }

    /// None if it is to be painted without one.
    virtual Engine::Material *MakeMaterial() = 0;
    /// All but the values and the alpha.
    virtual void Send(Engine::Material &aMaterial) = 0;
    /// None if there is no room for the sections.
    virtual std::optional<Cuts> FindCuts() const = 0;
    virtual void SendCuts(Engine::Material &) {}
    virtual Look LookOf(EValue aValue) const = 0;
    /// Where a picture is in its texture, from 0 to 1.
    static Engine::Rect UvsOf(const Engine::Sprite *aPicture);
    /// For shaders: without a picture, all is white.
    Engine::Texture *TextureOf(const Engine::Sprite *aPicture);
    /// For a shader that paints it.
    virtual void FillForShader(Engine::UIMesh &aMesh, const Cuts &aCuts) = 0;

    void Fill(Engine::UIMesh &aMesh) override;
    Engine::Texture *Picture() const override;
    std::span<Layer> Layers() override { return {mLayers.data(), mLayerCount}; }

private:
    void Paint(Engine::UIMesh &aMesh, const Cuts &aCuts);
    /// Where to add what has that picture and lies over all that is there, such as the mesh that has the first one.
    Engine::UIMesh &Top(Engine::UIMesh &aMesh, const Engine::Texture *aFirst, Engine::Texture *aPicture);
    bool IsShaded() const { return mOwn && ShownMaterial() == mOwn.Get(); }

    Engine::Ref<Engine::Material> mOwn;
    Engine::Ref<Engine::Texture> mWhite;
    // What is seen; fields may say other things already.
    std::array<float, VALUES> mShown{};
    float mShownAlpha = 1;
    std::optional<Cuts> mCuts = Cuts{.Sections = 0};
    std::vector<Layer> mLayers; // more than are shown now, so that they keep their memory
    size_t mLayerCount = 0;
};
}
