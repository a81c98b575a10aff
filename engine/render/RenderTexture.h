#pragma once

#include "engine/core/TypeOf.h"
#include "engine/render/Texture.h"

namespace Engine
{
/// What can be drawn on.
struct TargetForm
{
    enum class EFormat : int32_t
    {
        USUAL, // red, green, blue and alpha from 0 to 1
        HALF,  // the same, also far above 1 and below 0
        ONE,   // red alone
        TWO,   // red and green
        DEPTH, // no colours: how far away things are, from 0 to 1 as red
    };

    int32_t Width = 1, Height = 1;
    EFormat Format = EFormat::USUAL;
    /// Solid things cover others, and masks work.
    bool HasDepth = true;
    /// Edges are smoother with 4.
    int32_t Samples = 1;
    /// Six sides, as `CubeTexture` has them.
    bool IsCube = false;
    bool HasMipmaps = false;
    bool IsSmooth = true;
    Texture::EWrap Wrap = Texture::EWrap::CLAMP;

    /// Whether this graphics card can draw on such.
    static bool IsSupported(EFormat aFormat);

    bool operator==(const TargetForm &) const = default;
};

/// A texture that is drawn on, by cameras or by passes of their own.
class RenderTexture : public Texture
{
public:
    RenderTexture(std::string aName, const TargetForm &aForm);
    RenderTexture(std::string aName, int32_t aWidth, int32_t aHeight)
        : RenderTexture(std::move(aName), {.Width = aWidth, .Height = aHeight})
    {
    }
    ~RenderTexture() override;

    /// As it was made.
    const TargetForm &Form() const { return mForm; }

    /// What is drawn from now on goes there: of a cube, to that side.
    void Target(int32_t aSide = 0);
    Picture Read(int32_t aSide = 0);

protected:
    void Upload() override;
    bool CanBeSmooth() const override { return mForm.Format != TargetForm::EFormat::DEPTH; }

private:
    void MakeFrame();
    uint32_t SideOf(int32_t aSide) const;

    TargetForm mForm;
    bool mIsNew = true;
    uint32_t mFrame = 0, mMasks = 0;
    uint32_t mSamples = 0; // drawn on in its place, where a pixel has several
    bool mIsUnmixed = false;
};
}

template <>
inline constexpr bool Engine::IS_VALUE<Engine::TargetForm> = true;
