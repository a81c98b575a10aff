/*
 * Keeps a picture in memory, lets scripts read and write it, and copies it to the graphics card on
 * demand. Writes go through Change, which marks the pixels as old; Upload clears the mark and
 * sends the whole picture. The picture is held by a shared pointer, so that others can go on
 * reading what Share gave them: Change makes a copy first if anyone else holds it. Capture and
 * Load make new textures from what was drawn or from a file.
 */
#include "engine/render/PixelTexture.h"

#include "engine/assets/ScriptAssets.h"
#include "engine/core/Describe.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/render/Vertex.h"

#include <GLES3/gl3.h>
#include <algorithm>
#include <cstring>

namespace Engine
{
static PixelTexture *Make(int32_t aWidth, int32_t aHeight)
{
    return ScriptAssets::Make<PixelTexture>("pixels", Picture(aWidth, aHeight));
}

// The limit of 4096 for Load is also the default in the header, and the two should be changed
// together.
static const auto description =
    Describe<PixelTexture, Texture>("Engine.PixelTexture")
        .MadeBy<&Make>()
        .Members<&PixelTexture::Capture, &PixelTexture::Load, &PixelTexture::ToPng, &PixelTexture::HasColors,
                 &PixelTexture::PixelAt, &PixelTexture::SetPixel>()
        .Defaults<&PixelTexture::Capture>({nullptr})
        .Defaults<&PixelTexture::Load>({4096})
        .Derived<&PixelTexture::Pixels, &PixelTexture::SetPixels>();

// The base class comes first and reads the size before the picture is moved away.
PixelTexture::PixelTexture(std::string aName, Picture aPicture)
    : Texture(std::move(aName), aPicture.Width(), aPicture.Height()),
      mPicture(std::make_shared<Picture>(std::move(aPicture)))
{
    // Upload fills level 0 and no other.
    HasMipmaps = false;
}

PixelTexture *PixelTexture::Capture(const Rect &aPart, RenderTexture *aFrom)
{
    // What has been painted so far has to be on the target before its pixels are read.
    if (Renderer *renderer = Renderer::Current()) renderer->Painter().Flush();
    const Surface *surface = Surface::Current();
    const Vector2 size = aFrom ? Vector2(aFrom->Width(), aFrom->Height()) : Screen::Size();
    // The limit is applied before the conversion, as a float too large for int32_t has no defined
    // result. On a target 100 wide, a part from 90 to 130 gets the corner 90 and the width 10. One
    // from 250 to 300 gets the corner 99 and the width 1, so the part is not empty.
    const auto within = [](float aPlace, float aLeast, float aMost)
    { return aPlace >= aLeast ? int32_t(std::min(aPlace, aMost)) : int32_t(aLeast); }; // also if it is NaN
    const Vector2 to = aPart.Max();
    const glm::ivec2 corner(within(aPart.Position.x, 0, size.x - 1), within(aPart.Position.y, 0, size.y - 1));
    const glm::ivec2 part =
        glm::ivec2(within(to.x, float(corner.x + 1), size.x), within(to.y, float(corner.y + 1), size.y)) - corner;
    // With neither a texture nor a surface, the result is black and opaque but has the size asked
    // for.
    Picture picture = aFrom     ? aFrom->Read(corner, part)
                      : surface ? surface->Read(corner, part)
                                : Picture(part.x, part.y, Pixel(0, 0, 0, 255));
    // The screen counts as opaque. For a texture the colours are divided by alpha again: 64 at an
    // alpha of 128 becomes 64 * 255 / 128 = 127. A colour above its alpha would pass 255 and is
    // cut there; an alpha of 0 can't be divided by and is left alone.
    for (Pixel &pixel : picture.Pixels())
        if (!aFrom) pixel.a = 255;
        else if (pixel.a > 0 && pixel.a < 255) // what is drawn is multiplied by it
            pixel = Pixel(glm::min(glm::u32vec3(pixel) * 255u / uint32_t(pixel.a), 255u), pixel.a);
    return ScriptAssets::Make<PixelTexture>("capture", std::move(picture));
}

PixelTexture *PixelTexture::Load(const Bytes &aFile, int32_t aMost)
{
    const std::string name = "of " + std::to_string(aFile.size()) + " bytes";
    return ScriptAssets::Make<PixelTexture>("picture", Picture::Read(aFile, name, std::min(aMost, Picture::MOST)));
}

// Ask for the span anew for each round of changes: after Share, the next call moves on to a copy,
// and an older span still points to the picture that was given away.
std::span<Pixel> PixelTexture::Change()
{
    mIsOld = true;
    if (mPicture.use_count() > 1) mPicture = std::make_shared<Picture>(*mPicture);
    return mPicture->Pixels();
}

Bytes PixelTexture::Pixels() const
{
    const std::span<const Pixel> pixels = Content().Pixels();
    const auto *first = reinterpret_cast<const uint8_t *>(pixels.data());
    return {first, first + pixels.size_bytes()};
}

void PixelTexture::SetPixels(const Bytes &aPixels)
{
    const std::span<Pixel> pixels = Change();
    // A wrong length throws before a byte is written, and the copy below relies on both being
    // equally long.
    if (aPixels.size() != pixels.size_bytes())
        throw std::invalid_argument(std::to_string(aPixels.size()) + " bytes don't make " + std::to_string(Width()) +
                                    " x " + std::to_string(Height()) + " pixels of four each");
    std::memcpy(pixels.data(), aPixels.data(), aPixels.size());
}

Color PixelTexture::PixelAt(int32_t aX, int32_t aY) const
{
    if (!Has(aX, aY)) return {0, 0, 0, 0};
    const Vector4 color = Vector4(Content().At(aX, aY)) / 255.0f;
    return {color.r, color.g, color.b, color.a};
}

void PixelTexture::SetPixel(int32_t aX, int32_t aY, const Color &aColor)
{
    // Outside nothing happens, not even the mark for another upload. At a width of 10, the pixel
    // (3, 2) is number 23.
    if (Has(aX, aY)) Change()[size_t(aY * Width() + aX)] = ToPixel(aColor);
}

uint8_t PixelTexture::AlphaAt(int32_t aX, int32_t aY) { return Has(aX, aY) ? Content().At(aX, aY).a : 0; }

void PixelTexture::Upload()
{
    // The mark is set from the start, so the first call does upload.
    if (!std::exchange(mIsOld, false)) return;
    Changed();
    // The first time, storage is made without content; the loop below fills it, then and later.
    if (!std::exchange(mIsOnCard, true))
    {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, Width(), Height(), 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
        Occupy(int64_t(Content().Pixels().size_bytes()));
    }
    // Numbers go over in one piece straight from the picture. Colours need a multiplied copy, made
    // in strips: a height of 100 gives 32, 32, 32 and 4 rows. HasColors is looked at here, and
    // setting it doesn't mark the pixels as old.
    const int32_t most = HasColors ? 32 : Height(); // rows at a time, which stay in the processor's cache
    std::vector<Pixel> colors;
    for (int32_t y = 0; y < Height(); y += most)
    {
        const int32_t rows = std::min(most, Height() - y);
        const Pixel *pixels = &Content().At(0, y);
        if (HasColors)
        {
            colors.resize(size_t(rows * Width()));
            std::transform(pixels, pixels + colors.size(), colors.begin(), &Mipmaps::Multiply);
            pixels = colors.data();
        }
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, y, Width(), rows, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    }
}
}
