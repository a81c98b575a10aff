/*
 * Binds a framebuffer for reading or drawing and puts back what was bound there when it ends, so
 * nested ones have to end in reverse order.
 */
#include "engine/render/FrameBinding.h"

#include <GLES3/gl3.h>

namespace Engine
{
FrameBinding::FrameBinding(EUse aUse, uint32_t aFrame)
    : mUse(aUse == EUse::READ ? GL_READ_FRAMEBUFFER : GL_DRAW_FRAMEBUFFER)
{
    glGetIntegerv(aUse == EUse::READ ? GL_READ_FRAMEBUFFER_BINDING : GL_DRAW_FRAMEBUFFER_BINDING, &mBefore);
    glBindFramebuffer(mUse, aFrame);
}

FrameBinding::FrameBinding(EUse aUse, uint32_t aTexture, uint32_t aSide) : FrameBinding(aUse, 0)
{
    glGenFramebuffers(1, &mOwn);
    // The delegated constructor has saved the former binding by now.
    glBindFramebuffer(mUse, mOwn);
    glFramebufferTexture2D(mUse, GL_COLOR_ATTACHMENT0, aSide, aTexture, 0);
}

FrameBinding::~FrameBinding()
{
    glBindFramebuffer(mUse, uint32_t(mBefore));
    if (mOwn) glDeleteFramebuffers(1, &mOwn);
}
}
