/*
 * Keeps the picture that a movie shows and brings it to the graphics card. `Take` and `Clear`
 * replace it and set a mark, and the next `Upload` transfers it and removes the mark. Without the
 * mark, `Upload` does nothing.
 */
#include "engine/video/MovieTexture.h"

#include "engine/core/Describe.h"

#include <GLES3/gl3.h>

namespace Engine
{
static const auto description = Describe<MovieTexture, Texture>("Engine.MovieTexture");

MovieTexture::MovieTexture() : Texture("movie", 1, 1) { HasMipmaps = false; }

void MovieTexture::Take(MovieQueue &aQueue, double aTime)
{
    if (aQueue.Take(aTime, mPicture)) Show();
}

void MovieTexture::Clear()
{
    mPicture = {};
    Show();
}

void MovieTexture::Show()
{
    // At least one pixel, for which `Upload` has a transparent one.
    Resize(std::max(mPicture.Width, 1), std::max(mPicture.Height, 1));
    mIsOld = true;
}

Vector2 MovieTexture::Size() const { return {float(mPicture.Width) * mPicture.Stretch, mPicture.Height}; }

uint8_t MovieTexture::AlphaAt(int32_t aX, int32_t aY)
{
    return aX >= 0 && aY >= 0 && aX < mPicture.Width && aY < mPicture.Height ? 255 : 0;
}

void MovieTexture::Upload()
{
    if (!std::exchange(mIsOld, false)) return;
    Changed();
    constexpr uint8_t NOTHING[4] = {};
    const bool isEmpty = mPicture.Pixels.empty();
    const void *pixels = isEmpty ? NOTHING : mPicture.Pixels.data();
    const glm::ivec2 size(Width(), Height());
    glPixelStorei(GL_UNPACK_ROW_LENGTH, mPicture.RowLength);
    // New storage is made only for a new size; otherwise the pixels are replaced in place.
    if (std::exchange(mOnCard, size) != size)
    {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, size.x, size.y, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
        Occupy(int64_t(size.x) * size.y * 4);
    }
    else glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, size.x, size.y, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    // This setting belongs to the context and would distort later uploads.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    // The fourth byte of a pixel means nothing, so alpha reads as one, or as zero without a
    // picture.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, isEmpty ? GL_ZERO : GL_ONE);
}
}
