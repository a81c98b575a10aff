#include "engine/render/RenderTexture.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/render/Screen.h"
#include "engine/render/TextureFrame.h"

#include <GLES3/gl3.h>
#include <map>

namespace Engine
{
using EFormat = TargetForm::EFormat;

static RenderTexture *Make(int32_t aWidth, int32_t aHeight) { return New<RenderTexture>("target", aWidth, aHeight); }
static RenderTexture *MakeAs(const TargetForm &aForm) { return New<RenderTexture>("target", aForm); }

static const auto formats = Describe<EFormat>("Engine.TargetForm.EFormat")
                                .Members<EFormat::USUAL, EFormat::HALF, EFormat::ONE, EFormat::TWO, EFormat::DEPTH>();
static const auto form =
    Describe<TargetForm>("Engine.TargetForm")
        .Constructor<>()
        .Constructor<int32_t, int32_t>()
        .Constructor<int32_t, int32_t, EFormat>()
        .Members<&TargetForm::Width, &TargetForm::Height, &TargetForm::Format, &TargetForm::HasDepth,
                 &TargetForm::Samples, &TargetForm::IsCube, &TargetForm::HasMipmaps, &TargetForm::IsSmooth,
                 &TargetForm::Wrap, &TargetForm::IsSupported>();
static const auto description =
    Describe<RenderTexture, Texture>("Engine.RenderTexture").MadeBy<&Make, &MakeAs>().Property<&RenderTexture::Form>();

namespace
{
/// What OpenGL calls them.
struct Layout
{
    GLenum Stored, Channels, Kind;
    int32_t Bytes; // of a pixel
};

const Layout &LayoutOf(EFormat aFormat)
{
    static constexpr Layout ALL[] = {{GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4},
                                     {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 8},
                                     {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1},
                                     {GL_RG8, GL_RG, GL_UNSIGNED_BYTE, 2},
                                     {GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8, 4}};
    return ALL[size_t(aFormat)];
}

GLenum PlaceOf(EFormat aFormat)
{
    return aFormat == EFormat::DEPTH ? GL_DEPTH_STENCIL_ATTACHMENT : GL_COLOR_ATTACHMENT0;
}

GLuint MakeBuffer(const TargetForm &aForm, GLenum aStored)
{
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    if (aForm.Samples > 1)
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, aForm.Samples, aStored, aForm.Width, aForm.Height);
    else glRenderbufferStorage(GL_RENDERBUFFER, aStored, aForm.Width, aForm.Height);
    return buffer;
}
}

bool TargetForm::IsSupported(EFormat aFormat)
{
    static std::map<EFormat, bool> known;
    if (Screen::CardName().empty()) return aFormat == EFormat::USUAL; // nothing is drawn
    const auto [found, isNew] = known.emplace(aFormat, false);
    if (!isNew) return found->second;

    const Layout &layout = LayoutOf(aFormat);
    GLint before = 0;
    GLuint frame = 0, texture = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenTextures(1, &texture);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, layout.Stored, 4, 4);
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, PlaceOf(aFormat), GL_TEXTURE_2D, texture, 0);
    found->second = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    glDeleteFramebuffers(1, &frame);
    glDeleteTextures(1, &texture);
    return found->second;
}

RenderTexture::RenderTexture(std::string aName, const TargetForm &aForm)
    : Texture(std::move(aName), aForm.Width, aForm.Height, aForm.IsCube), mForm(aForm)
{
    Picture::CheckSize(aForm.Width, aForm.Height);
    if (aForm.IsCube && (aForm.Width != aForm.Height || aForm.Samples > 1))
        throw std::invalid_argument("the sides of a cube are squares with one sample");
    HasMipmaps = aForm.HasMipmaps && aForm.Format != EFormat::DEPTH;
    IsSmooth = aForm.IsSmooth;
    Wrap = aForm.Wrap;
}

RenderTexture::~RenderTexture()
{
    if (!mFrame) return;
    glDeleteFramebuffers(1, &mFrame);
    glDeleteRenderbuffers(1, &mMasks);
    glDeleteRenderbuffers(1, &mSamples);
}

uint32_t RenderTexture::SideOf(int32_t aSide) const
{
    return IsCube() ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + uint32_t(std::clamp(aSide, 0, 5)) : GL_TEXTURE_2D;
}

void RenderTexture::Upload()
{
    if (std::exchange(mIsNew, false))
    {
        // Empty, since it may be shown before anything is drawn on it.
        const Layout &layout = LayoutOf(mForm.Format);
        const int32_t row = (Width() * layout.Bytes + 3) / 4 * 4;
        const std::vector<uint8_t> nothing(size_t(row) * size_t(Height()));
        for (int32_t side = 0; side < (IsCube() ? 6 : 1); ++side)
            glTexImage2D(SideOf(side), 0, GLint(layout.Stored), Width(), Height(), 0, layout.Channels, layout.Kind,
                         nothing.data());
    }
    if (std::exchange(mIsUnmixed, false))
    {
        const TextureFrame whole(TextureFrame::EUse::DRAW, Number(), GL_TEXTURE_2D);
        GLint before = 0;
        glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &before);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, mFrame);
        glBlitFramebuffer(0, 0, Width(), Height(), 0, 0, Width(), Height(), GL_COLOR_BUFFER_BIT, GL_NEAREST);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, GLuint(before));
    }
}

void RenderTexture::MakeFrame()
{
    Use(false);
    glGenFramebuffers(1, &mFrame);
    glBindFramebuffer(GL_FRAMEBUFFER, mFrame);
    const Layout &layout = LayoutOf(mForm.Format);
    const GLenum place = PlaceOf(mForm.Format);
    const bool hasSamples = mForm.Samples > 1 && place == GL_COLOR_ATTACHMENT0;
    if (hasSamples)
    {
        mSamples = MakeBuffer(mForm, layout.Stored);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, mSamples);
    }
    else glFramebufferTexture2D(GL_FRAMEBUFFER, place, SideOf(0), Number(), 0);
    if (mForm.HasDepth && place == GL_COLOR_ATTACHMENT0)
    {
        mMasks = MakeBuffer(mForm, GL_DEPTH24_STENCIL8);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, mMasks);
    }
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        Console::Error("the graphics card can't draw on " + ToText() + ", as it doesn't support its format");
}

void RenderTexture::Target(int32_t aSide)
{
    Changed();
    if (!mFrame) MakeFrame();
    glBindFramebuffer(GL_FRAMEBUFFER, mFrame);
    if (IsCube()) glFramebufferTexture2D(GL_FRAMEBUFFER, PlaceOf(mForm.Format), SideOf(aSide), Number(), 0);
    glViewport(0, 0, Width(), Height());
    mIsUnmixed = mSamples;
}

Picture RenderTexture::Read(int32_t aSide)
{
    if (mForm.Format == EFormat::DEPTH) throw std::invalid_argument("only shaders can read how far things are");
    Use(false);
    const TextureFrame frame(TextureFrame::EUse::READ, Number(), SideOf(aSide));
    return Picture::FromTarget(Width(), Height());
}
}
