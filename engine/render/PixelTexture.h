#pragma once

#include "engine/core/Maths.h"
#include "engine/render/Texture.h"

namespace Engine
{
class RenderTexture;

/// A texture whose pixels the game sets itself, as often as it likes: fog over a map, a photo, a player's portrait.
/// What has changed goes to the graphics card when it is next drawn.
class PixelTexture : public Texture
{
public:
    PixelTexture(std::string aName, Picture aPicture);

    /// What has been drawn there on the screen, or on a texture. Parts beyond its edges are left out.
    static PixelTexture *Capture(const Rect &aPart, RenderTexture *aFrom);
    /// From a PNG or JPEG. Throws `std::runtime_error` that says what is wrong with it, also if it is wider or higher
    /// than that: a small file can hold a picture that fills the memory.
    static PixelTexture *Load(const Bytes &aFile, int32_t aMost = 4096);
    Bytes ToPng() const { return Content().ToPng(); }

    /// Otherwise they are numbers, which shaders get as they are: colours are multiplied by their alpha.
    bool HasColors = true;

    const Picture &Content() const { return *mPicture; }
    /// The same for work beside the frames: it stays as it is, whatever becomes of the texture.
    std::shared_ptr<const Picture> Share() const { return mPicture; }
    /// To write to before anything is drawn.
    std::span<Pixel> Change();

    /// Row after row from the bottom up, with a byte each for red, green, blue and alpha.
    Bytes Pixels() const;
    void SetPixels(const Bytes &aPixels);
    /// Outside there are none.
    Color PixelAt(int32_t aX, int32_t aY) const;
    void SetPixel(int32_t aX, int32_t aY, const Color &aColor);

    uint8_t AlphaAt(int32_t aX, int32_t aY) override;

protected:
    void Upload() override;

private:
    bool Has(int32_t aX, int32_t aY) const { return aX >= 0 && aY >= 0 && aX < Width() && aY < Height(); }

    std::shared_ptr<Picture> mPicture;
    bool mIsOnCard = false, mIsOld = true;
};
}
