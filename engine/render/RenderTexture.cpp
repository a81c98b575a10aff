#include "engine/render/RenderTexture.h"

#include "engine/core/Describe.h"

#include <GLES3/gl3.h>

namespace Engine
{
static RenderTexture *Make(int32_t aWidth, int32_t aHeight) { return New<RenderTexture>("target", aWidth, aHeight); }

static const auto description = Describe<RenderTexture, Texture>("Engine.RenderTexture").MadeBy<&Make>();

RenderTexture::RenderTexture(std::string aName, int32_t aWidth, int32_t aHeight)
    : Texture(std::move(aName), aWidth, aHeight)
{
    Picture::CheckSize(aWidth, aHeight);
}

RenderTexture::~RenderTexture()
{
    if (!mFrame) return;
    glDeleteFramebuffers(1, &mFrame);
    glDeleteRenderbuffers(1, &mMasks);
}

void RenderTexture::Upload()
{
    // Empty, since it may be shown before anything is drawn on it.
    if (std::exchange(mIsNew, false))
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, Width(), Height(), 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     Picture(Width(), Height()).Pixels().data());
}

void RenderTexture::Target()
{
    Changed();
    if (!mFrame)
    {
        Use(false);
        glGenFramebuffers(1, &mFrame);
        glBindFramebuffer(GL_FRAMEBUFFER, mFrame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, Number(), 0);
        glGenRenderbuffers(1, &mMasks);
        glBindRenderbuffer(GL_RENDERBUFFER, mMasks);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, Width(), Height());
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, mMasks);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, mFrame);
    glViewport(0, 0, Width(), Height());
}

Picture RenderTexture::Read()
{
    Target();
    return Picture::FromTarget(Width(), Height());
}
}
