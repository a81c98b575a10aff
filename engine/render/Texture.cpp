/*
 * Carries pixels from main memory, or from a task that still works them out, to the graphics card.
 * `Set` or a constructor only stores them; `Use` uploads them when the texture is first drawn
 * with, and then lets go of its copy. `AlphaAt` reads from whichever side has them. `Changed`
 * marks what was derived from old pixels as outdated, and `Occupy` keeps the shared count of
 * textures and bytes right.
 */
#include "engine/render/Texture.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/render/FrameBinding.h"
#include "engine/render/FrameCost.h"

#include <GLES3/gl3.h>

namespace Engine
{
static const auto wraps = Describe<Texture::EWrap>("Engine.Texture.EWrap")
                              .Members<Texture::EWrap::CLAMP, Texture::EWrap::REPEAT, Texture::EWrap::MIRROR>();
static const auto description = Describe<Texture, Asset>("Engine.Texture")
                                    .Property<&Texture::Width>()
                                    .Property<&Texture::Height>()
                                    .Members<&Texture::Wrap, &Texture::IsSmooth, &Texture::HasMipmaps>();

static GLenum KindOf(const Texture &aTexture) { return aTexture.IsCube() ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D; }

Texture::Texture(std::string aName, Mipmaps aPixels) : Texture(std::move(aName), 0, 0) { Set(std::move(aPixels)); }

Texture::Texture(std::string aName, const glm::ivec2 &aSize, std::shared_ptr<Task<Mipmaps>> aPixels)
    : Texture(std::move(aName), aSize.x, aSize.y)
{
    mPixelsToCome = std::move(aPixels);
}

Texture::Texture(std::string aName, int32_t aWidth, int32_t aHeight, bool aIsCube)
    : Asset(std::move(aName)), mWidth(aWidth), mHeight(aHeight), mIsCube(aIsCube)
{
}

void Texture::Set(Mipmaps aPixels)
{
    // The size is read before the pixels are moved away.
    Resize(aPixels.Levels().front().Width(), aPixels.Levels().front().Height());
    mPixels = std::move(aPixels);
    // A task that is still running must not replace these pixels later.
    mPixelsToCome.reset();
    Changed();
}

Texture::~Texture()
{
    if (mNumber) glDeleteTextures(1, &mNumber);
    Occupy(0);
}

void Texture::OnEnd()
{
    Asset::OnEnd();
    // The list is emptied before its parts are destroyed, so nothing that happens meanwhile can
    // change the list being walked.
    for (const Ref<Asset> &part : std::exchange(Parts, {})) DestroyNow(part);
}

void Texture::Resize(int32_t aWidth, int32_t aHeight)
{
    mWidth = aWidth;
    mHeight = aHeight;
}

void Texture::Changed()
{
    mMipmapsFit = false;
    mAlpha.clear();
}

void Texture::Occupy(int64_t aBytes)
{
    FrameCost::Load &all = FrameCost::Now.Textures;
    // The count changes only between none and some: from 0 to 4096 bytes adds one texture, from
    // 4096 to 8192 none, back to 0 takes one away. This must come before the next line, which
    // overwrites `mBytes`.
    all.Count += int32_t(aBytes > 0) - int32_t(mBytes > 0);
    all.Bytes += aBytes - std::exchange(mBytes, aBytes);
}

void Texture::Bind()
{
    if (!mNumber) glGenTextures(1, &mNumber);
    glBindTexture(KindOf(*this), mNumber);
}

// Waits for the task if there is one, and lets go of it first, so a failure is met only once.
// After a failure a blank picture of the announced size takes the place of the pixels.
const Mipmaps *Texture::Pixels()
{
    if (const auto task = std::exchange(mPixelsToCome, nullptr))
        if (!Guard(ToText(), [&] { mPixels = std::move(task->Result()); })) mPixels = Picture(mWidth, mHeight);
    return mPixels ? &*mPixels : nullptr;
}

void Texture::Read(const Reading &aReading)
{
    // The card keeps these settings with the texture, so they are sent only when they differ. The
    // texture must be bound.
    if (mReading == aReading) return;
    mReading = aReading;
    const GLenum kind = KindOf(*this);
    // In the order of `EWrap`, whose value is the index.
    constexpr GLint WRAPS[] = {GL_CLAMP_TO_EDGE, GL_REPEAT, GL_MIRRORED_REPEAT};
    const GLint wrap = mIsCube ? GL_CLAMP_TO_EDGE : WRAPS[size_t(aReading.Wrap)];
    glTexParameteri(kind, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(kind, GL_TEXTURE_WRAP_T, wrap);
    const GLint filter = aReading.IsSmooth ? GL_LINEAR : GL_NEAREST;
    // Mipmaps serve only for drawing smaller, so enlarging takes the plain filter.
    glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(kind, GL_TEXTURE_MIN_FILTER,
                    !aReading.HasMipmaps ? filter
                    : aReading.IsSmooth  ? GL_LINEAR_MIPMAP_LINEAR
                                         : GL_NEAREST_MIPMAP_NEAREST);
}

void Texture::Use(bool aWithMipmaps, int32_t aPlace)
{
    // Comes first, since binding acts on the active place.
    glActiveTexture(GL_TEXTURE0 + GLenum(aPlace));
    const Mipmaps *pixels = Pixels();
    // New pixels get a new texture, whose number may differ from the last. `mReading` is forgotten
    // with the old one, or `Read` would take the settings as already sent.
    if (pixels && mNumber) // the card's memory for it can't change its size
    {
        glDeleteTextures(1, &mNumber);
        mNumber = 0;
        mReading.reset();
    }
    Bind();
    if (pixels)
    {
        // The card would be slower at making mipmaps, and the game would stop short in the midst of a movement.
        const std::vector<Picture> &levels = pixels->Levels();
        glTexStorage2D(GL_TEXTURE_2D, GLsizei(levels.size()), GL_RGBA8, mWidth, mHeight);
        // Adds up all levels: 4 x 4 pixels with copies down to 1 x 1 take 64 + 16 + 4 = 84 bytes.
        int64_t bytes = 0;
        for (GLint level = 0; level < std::ssize(levels); ++level)
        {
            const Picture &picture = levels[size_t(level)];
            bytes += int64_t(picture.Pixels().size_bytes());
            glTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, picture.Width(), picture.Height(), GL_RGBA, GL_UNSIGNED_BYTE,
                            picture.Pixels().data());
        }
        if (glGetError() != GL_NO_ERROR)
            Console::Error("the graphics card can't take " + ToText() + " of " + std::to_string(mWidth) + " x " +
                           std::to_string(mHeight) + " pixels");
        Occupy(bytes);
        // `pixels` and `levels` point into this and must not be used any more.
        mPixels.reset();
        mMipmapsFit = true;
    }
    else Upload();
    // The flag is touched only if mipmaps are asked for, so a use without them leaves the work for
    // later. After that they are made once for each change.
    if (aWithMipmaps && !std::exchange(mMipmapsFit, true)) glGenerateMipmap(KindOf(*this));
    Read({Wrap, IsSmooth && CanBeSmooth(), aWithMipmaps});
}

uint8_t Texture::AlphaAt(int32_t aX, int32_t aY)
{
    if (aX < 0 || aY < 0 || aX >= mWidth || aY >= mHeight || mIsCube) return 0;
    // Pixels not yet uploaded are newer than what the card has, so they are asked first. This may
    // wait for the task.
    if (const Mipmaps *pixels = Pixels()) return pixels->Levels().front().At(aX, aY).a;
    if (!mNumber) return 0; // the card hasn't got it yet
    // Fetched whole and kept until `Changed` clears it, since reading back from the card is slow.
    if (mAlpha.empty())
    {
        const FrameBinding frame(FrameBinding::EUse::READ, mNumber, GL_TEXTURE_2D);
        const Picture pixels = Picture::FromTarget(mWidth, mHeight);
        mAlpha.reserve(pixels.Pixels().size());
        for (const Pixel &pixel : pixels.Pixels()) mAlpha.push_back(pixel.a);
    }
    // Row after row: in a texture 10 wide, (3, 2) is at 2 * 10 + 3 = 23. The check at the top
    // keeps this in range.
    return mAlpha[size_t(aY) * size_t(mWidth) + size_t(aX)];
}
}
