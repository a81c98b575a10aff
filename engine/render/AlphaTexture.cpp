#include "engine/render/AlphaTexture.h"

#include "engine/core/Describe.h"

#include <GLES3/gl3.h>
#include <cstring>

namespace Engine
{
static const auto description = Describe<AlphaTexture, Texture>("Engine.AlphaTexture");

AlphaTexture::AlphaTexture(std::string aName, int32_t aWidth, int32_t aHeight)
    : Texture(std::move(aName), aWidth, aHeight)
{
    Reset(aWidth, aHeight);
}

void AlphaTexture::Reset(int32_t aWidth, int32_t aHeight)
{
    Resize(aWidth, aHeight);
    mPixels.assign(size_t(aWidth) * size_t(aHeight), 0);
    mIsNew = true;
}

void AlphaTexture::Write(int32_t aX, int32_t aY, int32_t aWidth, int32_t aHeight, const uint8_t *aRows,
                         int32_t aRowLength)
{
    for (int32_t row = 0; row < aHeight; ++row)
        std::memcpy(&mPixels[size_t(aY + aHeight - 1 - row) * size_t(Width()) + size_t(aX)], aRows + row * aRowLength,
                    size_t(aWidth));
    if (mFirstNew == mEndOfNew) mFirstNew = mEndOfNew = aY;
    mFirstNew = std::min(mFirstNew, aY);
    mEndOfNew = std::max(mEndOfNew, aY + aHeight);
}

void AlphaTexture::Upload()
{
    if (!mIsNew && mFirstNew == mEndOfNew) return;
    Changed();
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    if (std::exchange(mIsNew, false))
    {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, Width(), Height(), 0, GL_RED, GL_UNSIGNED_BYTE, mPixels.data());
        Occupy(int64_t(mPixels.size()));
        for (GLenum channel : {GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A})
            glTexParameteri(GL_TEXTURE_2D, channel, GL_RED);
    }
    else
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, mFirstNew, Width(), mEndOfNew - mFirstNew, GL_RED, GL_UNSIGNED_BYTE,
                        &mPixels[size_t(mFirstNew) * size_t(Width())]);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    mFirstNew = mEndOfNew = 0;
}
}
