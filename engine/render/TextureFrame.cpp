/*
 * Wraps a texture in a framebuffer of its own, bound for reading or drawing only, and binds the
 * former one again at its end. Nested ones must therefore end in reverse order.
 */
#include "engine/render/TextureFrame.h"

#include <GLES3/gl3.h>

namespace Engine
{
TextureFrame::TextureFrame(EUse aUse, uint32_t aTexture, uint32_t aSide)
    : mUse(aUse == EUse::READ ? GL_READ_FRAMEBUFFER : GL_DRAW_FRAMEBUFFER)
{
    glGetIntegerv(aUse == EUse::READ ? GL_READ_FRAMEBUFFER_BINDING : GL_DRAW_FRAMEBUFFER_BINDING, &mBefore);
    glGenFramebuffers(1, &mFrame);
    glBindFramebuffer(mUse, mFrame);
    glFramebufferTexture2D(mUse, GL_COLOR_ATTACHMENT0, aSide, aTexture, 0);
}

TextureFrame::~TextureFrame()
{
    glBindFramebuffer(mUse, uint32_t(mBefore));
    glDeleteFramebuffers(1, &mFrame);
}
}
