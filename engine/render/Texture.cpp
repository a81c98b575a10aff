#include "engine/render/Texture.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"

#include <GLES3/gl3.h>

namespace Engine
{
static const auto description =
    Describe<Texture, Asset>("Engine.Texture").Property<&Texture::Width>().Property<&Texture::Height>();

Texture::Texture(std::string aName, Mipmaps aPixels) : Texture(std::move(aName), 0, 0) { Set(std::move(aPixels)); }

Texture::Texture(std::string aName, int32_t aWidth, int32_t aHeight)
    : Asset(std::move(aName)), mWidth(aWidth), mHeight(aHeight)
{
}

void Texture::Set(Mipmaps aPixels)
{
    Resize(aPixels.Levels().front().Width(), aPixels.Levels().front().Height());
    mPixels = std::move(aPixels);
    Changed();
}

Texture::~Texture()
{
    if (mNumber) glDeleteTextures(1, &mNumber);
}

void Texture::Resize(int32_t aWidth, int32_t aHeight)
{
    mWidth = aWidth;
    mHeight = aHeight;
}

void Texture::Changed()
{
    mHasMipmaps = false;
    mAlpha.clear();
}

void Texture::Bind()
{
    if (mNumber)
    {
        glBindTexture(GL_TEXTURE_2D, mNumber);
        return;
    }
    glGenTextures(1, &mNumber);
    glBindTexture(GL_TEXTURE_2D, mNumber);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

void Texture::Use(bool aWithMipmaps, int32_t aPlace)
{
    glActiveTexture(GL_TEXTURE0 + GLenum(aPlace));
    if (mPixels && mNumber) // it has the size of those before
    {
        glDeleteTextures(1, &mNumber);
        mNumber = 0;
    }
    Bind();
    if (mPixels)
    {
        // The card would be slower at making mipmaps, and the game would stop short in the midst of a movement.
        const std::vector<Picture> &levels = mPixels->Levels();
        glTexStorage2D(GL_TEXTURE_2D, GLsizei(levels.size()), GL_RGBA8, mWidth, mHeight);
        for (GLint level = 0; level < std::ssize(levels); ++level)
        {
            const Picture &picture = levels[size_t(level)];
            glTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, picture.Width(), picture.Height(), GL_RGBA, GL_UNSIGNED_BYTE,
                            picture.Pixels().data());
        }
        if (glGetError() != GL_NO_ERROR)
            Console::Error("the graphics card can't take " + ToText() + " of " + std::to_string(mWidth) + " x " +
                           std::to_string(mHeight) + " pixels");
        mPixels.reset();
        mHasMipmaps = true;
    }
    else Upload();
    if (aWithMipmaps && !std::exchange(mHasMipmaps, true)) glGenerateMipmap(GL_TEXTURE_2D);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, aWithMipmaps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
}

uint8_t Texture::AlphaAt(int32_t aX, int32_t aY)
{
    if (aX < 0 || aY < 0 || aX >= mWidth || aY >= mHeight) return 0;
    if (mPixels) return mPixels->Levels().front().At(aX, aY).a;
    if (!mNumber) return 0; // it was never drawn on
    if (mAlpha.empty())
    {
        GLint before = 0;
        GLuint frame = 0;
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
        glGenFramebuffers(1, &frame);
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, mNumber, 0);
        const Picture pixels = Picture::FromTarget(mWidth, mHeight);
        glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
        glDeleteFramebuffers(1, &frame);
        mAlpha.reserve(pixels.Pixels().size());
        for (const Pixel &pixel : pixels.Pixels()) mAlpha.push_back(pixel.a);
    }
    return mAlpha[size_t(aY) * size_t(mWidth) + size_t(aX)];
}
}
