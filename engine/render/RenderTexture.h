#pragma once

#include "engine/core/Maths.h"
#include "engine/render/Texture.h"

namespace Engine
{
class Material;
class Surface;

/// Size and kind of what can be drawn on.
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
    /// Edges are smoother with 4, which are the most.
    int32_t Samples = 1;
    /// Six sides, as `CubeTexture` has them. A camera with such a target looks all around itself.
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

    // At any time. Where nothing is drawn, they do nothing.
    void Clear(const Color &aColor);
    /// Puts a picture over all of it, in place of what is there, as a material draws it, or a single pass of its
    /// shader.
    void Fill(Texture *aPicture, Material *aMaterial, int32_t aPass);
    /// The same on several that are equally large. The second one gets what the shader calls
    /// `layout(location = 1) out vec4`, and so on.
    static void FillAll(const std::vector<Ref<RenderTexture>> &aTargets, Texture *aPicture, Material *aMaterial,
                        int32_t aPass);

    /// What is drawn from now on goes there. Cubes take their sides from others: the check throws for them.
    void Target();
    void CheckTarget() const;
    /// The same for several at once, as outputs of a shader, by OpenGL's number of a frame: 0 makes one.
    static void TargetAll(std::span<RenderTexture *const> aAll, uint32_t &aFrame);
    Picture Read() { return Read({}, {Width(), Height()}); }
    Picture Read(const glm::ivec2 &aCorner, const glm::ivec2 &aSize);

    /// Copies the other one, stretched to its own size; of a cube, to that side.
    void Take(RenderTexture &aOther, int32_t aSide = 0);
    void Take(const Surface &aSurface);

protected:
    void Upload() override;
    bool CanBeSmooth() const override { return mForm.Format != TargetForm::EFormat::DEPTH; }

private:
    void MakeFrame();
    int64_t Bytes() const; // on the card
    uint32_t SideOf(int32_t aSide) const;
    void TakeFrame(int32_t aWidth, int32_t aHeight, int32_t aSide);

    TargetForm mForm;
    bool mIsNew = true;
    uint32_t mFrame = 0, mMasks = 0;
    uint32_t mSamples = 0;   // drawn on in its place, where a pixel has several
    bool mIsUnmixed = false; // samples have been drawn that the texture hasn't got yet
};
}

template <>
inline constexpr bool Engine::IS_VALUE<Engine::TargetForm> = true;
