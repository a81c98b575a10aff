/*
 * Makes textures that can be drawn on, keeps their content readable and copies pictures into them.
 * Target binds a frame that MakeFrame builds at first use; with several samples, that frame draws
 * on a separate buffer, which Upload later mixes into the texture itself. TargetAll and TakeFrame
 * go around that frame and write straight to the textures. Fill, FillAll and Clear hand their work
 * to the current renderer. FrameCost counts a texture from MakeFrame to the destructor.
 */
#include "engine/render/RenderTexture.h"

#include "engine/assets/ScriptAssets.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/render/FrameBinding.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"

#include <GLES3/gl3.h>
#include <map>

namespace Engine
{
using EFormat = TargetForm::EFormat;

static RenderTexture *Make(int32_t aWidth, int32_t aHeight)
{
    return ScriptAssets::Make<RenderTexture>("target", aWidth, aHeight);
}
static RenderTexture *MakeAs(const TargetForm &aForm) { return ScriptAssets::Make<RenderTexture>("target", aForm); }

static constexpr Color NOTHING{0, 0, 0, 0};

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
static const auto description = Describe<RenderTexture, Texture>("Engine.RenderTexture")
                                    .MadeBy<&Make, &MakeAs>()
                                    .Property<&RenderTexture::Form>()
                                    .Members<&RenderTexture::Fill, &RenderTexture::FillAll, &RenderTexture::Clear>()
                                    .Defaults<&RenderTexture::Fill>({nullptr, -1})
                                    .Defaults<&RenderTexture::FillAll>({nullptr, -1})
                                    .Defaults<&RenderTexture::Clear>({Value::From(TypeOf<Color>(), &NOTHING)});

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

constexpr int32_t MOST_SAMPLES = 4; // every card can do as many

GLuint MakeBuffer(const TargetForm &aForm, GLenum aStored)
{
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    if (aForm.Samples > 1)
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, std::min(aForm.Samples, MOST_SAMPLES), aStored, aForm.Width,
                                         aForm.Height);
    else glRenderbufferStorage(GL_RENDERBUFFER, aStored, aForm.Width, aForm.Height);
    return buffer;
}
}

bool TargetForm::IsSupported(EFormat aFormat)
{
    static std::map<EFormat, bool> known;
    // This answer isn't stored, so each format can still be tried once a card is there.
    if (Screen::CardName().empty()) return aFormat == EFormat::USUAL; // nothing is drawn
    // Tries each format once, on a texture of 4 by 4 pixels; later calls read the map. The frame
    // bound before is bound again, but texture unit 0 stays active and without a 2D texture.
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
    if (aForm.IsCube && (aForm.Width != aForm.Height || aForm.Format == EFormat::DEPTH))
        throw std::invalid_argument("the sides of a cube are squares with colours");
    HasMipmaps = aForm.HasMipmaps && aForm.Format != EFormat::DEPTH;
    IsSmooth = aForm.IsSmooth;
    Wrap = aForm.Wrap;
}

RenderTexture::~RenderTexture()
{
    // Without a frame, nothing was counted and no buffer was made, even if the texture was written
    // to by TargetAll or TakeFrame.
    if (!mFrame) return;
    --FrameCost::Now.RenderTextures.Count;
    FrameCost::Now.RenderTextures.Bytes -= Bytes();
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
        // By default, OpenGL expects rows to begin at multiples of 4 bytes: 5 pixels of one byte
        // take 8. The zeros go up in strips, which keeps their memory small: a height of 70 takes
        // 32, 32 and 6 rows.
        const int32_t row = (Width() * layout.Bytes + 3) / 4 * 4, most = std::min(Height(), 32);
        const std::vector<uint8_t> nothing(size_t(row * most));
        for (int32_t side = 0; side < (IsCube() ? 6 : 1); ++side)
        {
            glTexImage2D(SideOf(side), 0, GLint(layout.Stored), Width(), Height(), 0, layout.Channels, layout.Kind,
                         nullptr);
            for (int32_t y = 0; y < Height(); y += most)
                glTexSubImage2D(SideOf(side), 0, 0, y, Width(), std::min(most, Height() - y), layout.Channels,
                                layout.Kind, nothing.data());
        }
    }
    if (mIsUnmixed)
    {
        GLint drawnOn = 0;
        // Has to be asked before the bindings below change it.
        glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &drawnOn);
        mIsUnmixed = uint32_t(drawnOn) == mFrame; // more may be drawn, and has to be mixed then
        const FrameBinding to(FrameBinding::EUse::DRAW, Number(), GL_TEXTURE_2D);
        const FrameBinding from(FrameBinding::EUse::READ, mFrame);
        // From a source with several samples, OpenGL ES copies only between equal rectangles, so
        // nothing can be scaled here.
        glBlitFramebuffer(0, 0, Width(), Height(), 0, 0, Width(), Height(), GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
}

int64_t RenderTexture::Bytes() const
{
    // Adds what is read, with all six sides of a cube, to the buffers for samples and masks where
    // they exist. For 256 by 256 pixels of 4 bytes with 4 samples and depth, that is 4 + 4 * (4 +
    // 4) = 36 bytes a pixel, 2359296 in all. Mipmaps aren't counted.
    const int64_t color = LayoutOf(mForm.Format).Bytes, samples = mSamples ? std::min(mForm.Samples, MOST_SAMPLES) : 1;
    const int64_t read = color * (IsCube() ? 6 : 1), drawnOn = samples * ((mSamples ? color : 0) + (mMasks ? 4 : 0));
    return int64_t(Width()) * Height() * (read + drawnOn);
}

void RenderTexture::MakeFrame()
{
    // The texture needs its storage before it is attached, or the frame is incomplete.
    Use(false);
    glGenFramebuffers(1, &mFrame);
    glBindFramebuffer(GL_FRAMEBUFFER, mFrame);
    const Layout &layout = LayoutOf(mForm.Format);
    const GLenum place = PlaceOf(mForm.Format);
    // A depth target gets no samples, even if its form asks for them: the texture itself is
    // attached.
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
    // A failure only goes to the log. mFrame stays set, so the check isn't repeated at the next
    // Target.
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        Console::Error("the graphics card can't draw on " + ToText() + ", as it doesn't support its format");
    // Follows the making of the buffers, as Bytes looks at them; the destructor takes off the same
    // sum.
    FrameCost::Now.RenderTextures.Add(uint64_t(Bytes()));
}

void RenderTexture::CheckTarget() const
{
    if (IsCube()) throw std::invalid_argument("only cameras draw on the sides of a cube");
}

void RenderTexture::Target()
{
    CheckTarget();
    Changed();
    ++FrameCost::Now.TargetSwitches;
    if (!mFrame) MakeFrame();
    glBindFramebuffer(GL_FRAMEBUFFER, mFrame);
    glViewport(0, 0, Width(), Height());
    // Comes after MakeFrame, which makes mSamples. Without samples, drawing goes right to the
    // texture and there is nothing to mix.
    mIsUnmixed = mSamples;
}

// The caller keeps aFrame, 0 at first, and passes it again so that one frame serves many calls.
// There must be at least one target, and the first one's size sets the viewport. Depth and samples
// aren't used here, whatever the forms say.
void RenderTexture::TargetAll(std::span<RenderTexture *const> aAll, uint32_t &aFrame)
{
    constexpr GLenum PLACES[] = {GL_COLOR_ATTACHMENT0, GL_COLOR_ATTACHMENT1, GL_COLOR_ATTACHMENT2,
                                 GL_COLOR_ATTACHMENT3};
    if (aAll.size() > std::size(PLACES)) throw std::invalid_argument("a shader draws on four textures at most");
    for (RenderTexture *target : aAll)
    {
        target->CheckTarget();
        target->Use(false);
        target->Changed();
    }
    if (!aFrame) glGenFramebuffers(1, &aFrame);
    glBindFramebuffer(GL_FRAMEBUFFER, aFrame);
    // Runs over all four places, since the frame may still hold textures of an earlier call: after
    // three targets, a call with one takes off those at places 1 and 2.
    for (size_t i = 0; i < std::size(PLACES); ++i)
        glFramebufferTexture2D(GL_FRAMEBUFFER, PLACES[i], GL_TEXTURE_2D, i < aAll.size() ? aAll[i]->Number() : 0, 0);
    glDrawBuffers(GLsizei(aAll.size()), PLACES);
    glViewport(0, 0, aAll.front()->Width(), aAll.front()->Height());
}

Picture RenderTexture::Read(const glm::ivec2 &aCorner, const glm::ivec2 &aSize)
{
    if (IsCube() || mForm.Format == EFormat::DEPTH)
        throw std::invalid_argument("only shaders can read cubes, and how far things are");
    Use(false);
    const FrameBinding frame(FrameBinding::EUse::READ, Number(), GL_TEXTURE_2D);
    return Picture::FromTarget(aSize.x, aSize.y, aCorner.x, aCorner.y);
}

// The caller has to bind the source for reading first, as both Take methods do. The picture is
// stretched to the size of this texture.
void RenderTexture::TakeFrame(int32_t aWidth, int32_t aHeight, int32_t aSide)
{
    Use(false);
    Changed();
    const FrameBinding to(FrameBinding::EUse::DRAW, Number(), SideOf(aSide));
    // The card has the topmost row of a cube's sides first.
    const int32_t bottom = IsCube() ? Height() : 0;
    // For a cube, the lower and upper edge of the destination are swapped, from 128 to 0 at a
    // height of 128, which turns the picture over.
    glBlitFramebuffer(0, 0, aWidth, aHeight, 0, bottom, Width(), Height() - bottom, GL_COLOR_BUFFER_BIT,
                      IsSmooth ? GL_LINEAR : GL_NEAREST);
}

void RenderTexture::Take(RenderTexture &aOther, int32_t aSide)
{
    // A texture can't be copied onto itself, and a cube has no single picture to take; both are
    // passed over without an error.
    if (&aOther == this || aOther.IsCube()) return;
    aOther.Use(false);
    const FrameBinding from(FrameBinding::EUse::READ, aOther.Number(), GL_TEXTURE_2D);
    TakeFrame(aOther.Width(), aOther.Height(), aSide);
}

void RenderTexture::Take(const Surface &aSurface)
{
    const FrameBinding from(FrameBinding::EUse::READ, aSurface.Frame());
    TakeFrame(aSurface.Width(), aSurface.Height(), 0);
}

// Without the upper limit, 300 would wrap round to 44 and pick another pass; so it becomes 254.
static uint8_t ToPass(int32_t aPass) { return aPass < 0 ? Paint::ALL_PASSES : uint8_t(std::min(aPass, 254)); }

void RenderTexture::Fill(Texture *aPicture, Material *aMaterial, int32_t aPass)
{
    // Without a current renderer, nothing happens and no error is raised; the same holds for
    // FillAll and Clear.
    if (Renderer *renderer = Renderer::Current()) renderer->Fill(this, aPicture, aMaterial, ToPass(aPass));
}

void RenderTexture::FillAll(const std::vector<Ref<RenderTexture>> &aTargets, Texture *aPicture, Material *aMaterial,
                            int32_t aPass)
{
    if (Renderer *renderer = Renderer::Current()) renderer->Fill(aTargets, aPicture, aMaterial, ToPass(aPass));
}

void RenderTexture::Clear(const Color &aColor)
{
    if (Renderer *renderer = Renderer::Current()) renderer->Clear(this, aColor);
}
}
