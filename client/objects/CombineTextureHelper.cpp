/*
 * Loads pictures, mirrors them, lays one over the middle of another and saves them as PNG. Loading
 * and flipping both end in `Flipped`, which rearranges the pixels and makes the new texture. Flips
 * and combinations work on copies, so the textures passed in stay as they are.
 */
#include "client/objects/CombineTextureHelper.h"

#include "client/core/Log.h"
#include "client/files/FileUtils.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::FileUtils;
using Quillmark::Framework::Log;

namespace Quillmark::Tools::CombineTexture
{
using Define = CombineTextureDefine;
using Helper = CombineTextureHelper;

static const auto types =
    Describe<Helper::FlipType>("Quillmark.Tools.CombineTexture.CombineTextureDefine.TextureFlipType")
        .Members<Define::Normal, Define::Horizontal, Define::Vertical, Define::HorizontalVertical>();
static const auto description =
    Describe<Helper>("Quillmark.Tools.CombineTexture.CombineTextureHelper")
        .Members<&Helper::LoadTexture, &Helper::LoadTextureWithFlipType, &Helper::FlipHorizontalTexture,
                 &Helper::FlipVeticalTexture, &Helper::CombineTexture, &Helper::SaveTexture,
                 &Helper::GetFlipTextureName>();

static Picture Read(const std::string &aPath)
{
    constexpr int32_t MOST = 4096; // pixels, across and up: portraits come from other players
    if (FileUtils::IsFileExist(aPath, false)) try
        {
            return Picture::Read(Files::Read(aPath), aPath, MOST);
        }
        catch (const std::exception &error)
        {
            Log::Warn(error.what());
        }
    // Reached for a missing file, and after the warning for an unreadable one. Callers get a tiny
    // picture to go on with instead of an exception.
    return {1, 1};
}

static PixelTexture *Flipped(const std::string &aName, Picture aPicture, bool aLeftRight, bool aUpDown)
{
    const auto width = size_t(aPicture.Width());
    const std::span<Pixel> pixels = aPicture.Pixels();
    if (aUpDown) std::ranges::reverse(pixels); // which also exchanges left and right
    // Rows are turned if just one direction is asked for. With rows 1 2 and 3 4, up-down alone has
    // made 4 3 and 2 1 above, and this gives 3 4 and 1 2. For both directions the first step is
    // enough.
    if (aUpDown != aLeftRight)
        for (size_t row = 0; row < pixels.size(); row += width) std::ranges::reverse(pixels.subspan(row, width));
    return New<PixelTexture>(aName, std::move(aPicture));
}

PixelTexture *Helper::LoadTexture(const std::string &aPath) { return LoadTextureWithFlipType(aPath, Define::Normal); }

PixelTexture *Helper::LoadTextureWithFlipType(const std::string &aPath, FlipType aFlipType)
{
    // Each direction is tested as a bit of its own, so a combined type has to contain both bits.
    return Flipped(aPath, Read(aPath), aFlipType & Define::Horizontal, aFlipType & Define::Vertical);
}

PixelTexture *Helper::FlipHorizontalTexture(const Texture &aTexture)
{
    return Flipped(aTexture.Name(), aTexture.Content(), true, false);
}

PixelTexture *Helper::FlipVeticalTexture(const Texture &aTexture)
{
    return Flipped(aTexture.Name(), aTexture.Content(), false, true);
}

PixelTexture *Helper::CombineTexture(const Texture &aBackgroundTex, const Texture &aForegroundTex)
{
    const Picture &front = aForegroundTex.Content();
    // The room left around the foreground; if negative, it doesn't fit and the result is null.
    // Half goes to the left and below: 100 over 41 leaves 59, so 29 on the left and 30 on the
    // right.
    const int32_t left = aBackgroundTex.Width() - front.Width(), below = aBackgroundTex.Height() - front.Height();
    if (left < 0 || below < 0)
    {
        Log::Fatal("Texture " + aBackgroundTex.Name() + " " + aForegroundTex.Name() + " size not match.");
        return nullptr;
    }
    Picture picture = aBackgroundTex.Content();
    for (int32_t y = 0; y < front.Height(); ++y)
        for (int32_t x = 0; x < front.Width(); ++x)
        {
            Pixel &pixel = picture.At(left / 2 + x, below / 2 + y);
            // Widened because the sums below reach 255 * 255 + 127 = 65152.
            const glm::u32vec4 over(front.At(x, y));
            // Mixes by the foreground's alpha, and 127 rounds to the nearest. 201 with alpha 128
            // over 100 gives (12700 + 25728 + 127) / 255 = 151, where plain division would give
            // 150.
            pixel = (glm::u32vec4(pixel) * (255 - over.a) + over * over.a + 127u) / 255u;
        }
    return New<PixelTexture>(aBackgroundTex.Name(), std::move(picture));
}

void Helper::SaveTexture(const Texture &aTex, const std::string &aPath, const std::string &aFileName)
{
    // The name comes without its extension, which is added below. If it is refused, nothing is
    // written and the caller isn't told, except by the log.
    if (!FileUtils::IsFileName(aFileName)) return Log::Warn("a picture can't be saved as \"" + aFileName + "\"");
    Files::Write(aPath + "/" + aFileName + ".png", aTex.ToPng());
}
}
