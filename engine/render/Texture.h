#pragma once

#include "engine/assets/Asset.h"
#include "engine/core/Task.h"
#include "engine/render/Mipmaps.h"

namespace Engine
{
/// A picture as the graphics card holds it.
class Texture : public Asset
{
public:
    /// What there is beyond its edges.
    enum class EWrap : int32_t
    {
        CLAMP, // the colours of the edge
        REPEAT,
        MIRROR,
    };

    Texture(std::string aName, Mipmaps aPixels);
    /// Its pixels are still worked out: whoever needs them before waits. If that fails it is clear, with a line in the
    /// console.
    Texture(std::string aName, const glm::ivec2 &aSize, std::shared_ptr<Task<Mipmaps>> aPixels);
    ~Texture() override;

    int32_t Width() const { return mWidth; }
    int32_t Height() const { return mHeight; }
    /// Has six sides, and shaders read it by a direction.
    bool IsCube() const { return mIsCube; }

    EWrap Wrap = EWrap::CLAMP;
    /// Neighbouring pixels mix where it is drawn larger; otherwise each is a rect.
    bool IsSmooth = true;
    /// Meshes show it from afar by smaller copies. What stands on screens makes them itself where it needs some.
    bool HasMipmaps = true;

    /// Other pixels in place of all, in any size.
    void Set(Mipmaps aPixels);

    /// Makes it the one that is drawn with, in one of the card's places for textures. Below 0.7 of its size it needs
    /// mipmaps. The pixels go to the card only now, so that textures can be loaded where nothing is drawn.
    void Use(bool aWithMipmaps, int32_t aPlace = 0);

    /// How opaque it is there, from 0 to 255; outside, not at all. The first call fetches that from the card.
    virtual uint8_t AlphaAt(int32_t aX, int32_t aY);

    /// OpenGL's number for it, once it has been used.
    uint32_t Number() const { return mNumber; }

    /// What others have made of it for good: it ends with the texture.
    std::vector<Ref<Asset>> Parts;

protected:
    void OnEnd() override;
    Texture(std::string aName, int32_t aWidth, int32_t aHeight, bool aIsCube = false);

    void Resize(int32_t aWidth, int32_t aHeight);
    /// What was made of its pixels, such as mipmaps, doesn't fit any more.
    void Changed();
    /// The card keeps so many bytes for it from now on, in place of those before.
    void Occupy(int64_t aBytes);
    /// The texture is bound: what the card doesn't know yet is to be given to it.
    virtual void Upload() {}
    /// The card can mix its pixels.
    virtual bool CanBeSmooth() const { return true; }

private:
    /// How the card reads the texture.
    struct Reading
    {
        EWrap Wrap;
        bool IsSmooth, HasMipmaps;

        bool operator==(const Reading &) const = default;
    };
    void Bind();
    /// None once the card has them.
    const Mipmaps *Pixels();
    void Read(const Reading &aReading);

    int32_t mWidth, mHeight;
    bool mIsCube;
    std::optional<Mipmaps> mPixels; // until the card has them
    std::shared_ptr<Task<Mipmaps>> mPixelsToCome;
    std::vector<uint8_t> mAlpha; // once `AlphaAt` has fetched it from the card
    uint32_t mNumber = 0;
    int64_t mBytes = 0; // on the card
    bool mMipmapsFit = false;
    std::optional<Reading> mReading;
};
}
