#pragma once

#include "engine/assets/Asset.h"
#include "engine/render/Mipmaps.h"

namespace Engine
{
/// A picture as the graphics card holds it.
class Texture : public Asset
{
public:
    Texture(std::string aName, Mipmaps aPixels);
    ~Texture() override;

    int32_t Width() const { return mWidth; }
    int32_t Height() const { return mHeight; }

    /// Other pixels in place of all, in any size.
    void Set(Mipmaps aPixels);

    /// Makes it the one that is drawn with, in one of the card's places for textures. Below 0.7 of its size it needs
    /// mipmaps. The pixels go to the card only now, so that textures can be loaded where nothing is drawn.
    void Use(bool aWithMipmaps, int32_t aPlace = 0);

    /// How opaque it is there, from 0 to 255; outside, not at all. The first call fetches that from the card.
    uint8_t AlphaAt(int32_t aX, int32_t aY);

protected:
    Texture(std::string aName, int32_t aWidth, int32_t aHeight);

    void Resize(int32_t aWidth, int32_t aHeight);
    /// What was made of its pixels, such as mipmaps, doesn't fit any more.
    void Changed();
    /// The texture is bound: what the card doesn't know yet is to be given to it.
    virtual void Upload() {}
    uint32_t Number() const { return mNumber; }

private:
    void Bind();

    int32_t mWidth, mHeight;
    std::optional<Mipmaps> mPixels; // until it is first used
    std::vector<uint8_t> mAlpha;    // once somebody has asked
    uint32_t mNumber = 0;
    bool mHasMipmaps = false;
};
}
