#include "engine/render/Texture.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"

#include <GLES3/gl3.h>

namespace Engine
{
static const auto description =
    Describe<Texture, Asset>("Engine.Texture").Property<&Texture::Width>().Property<&Texture::Height>();

Texture::Texture(std::string aName, Picture aPicture)
    : Asset(std::move(aName)), mWidth(aPicture.Width()), mHeight(aPicture.Height()), mPicture(std::move(aPicture))
{
    // Filtering and mipmaps mix neighbours. With colours multiplied by alpha, transparent ones add no colour: no
    // fringes.
    for (Pixel &pixel : mPicture->Pixels())
        pixel = Pixel((glm::u32vec4(pixel) * glm::u32vec4(pixel.a, pixel.a, pixel.a, 255) + 127u) / 255u);
}

Texture::~Texture()
{
    if (mNumber) glDeleteTextures(1, &mNumber);
}

void Texture::Use(bool aWithMipmaps)
{
    if (mPicture)
    {
        glGenTextures(1, &mNumber);
        glBindTexture(GL_TEXTURE_2D, mNumber);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, mWidth, mHeight, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     mPicture->Pixels().data());
        if (glGetError() != GL_NO_ERROR)
            Console::Error("the graphics card can't take " + ToText() + " of " + std::to_string(mWidth) + " x " +
                           std::to_string(mHeight) + " pixels");
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        mPicture.reset();
    }
    glBindTexture(GL_TEXTURE_2D, mNumber);
    if (aWithMipmaps && !std::exchange(mHasMipmaps, true)) glGenerateMipmap(GL_TEXTURE_2D);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, aWithMipmaps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
}
}
