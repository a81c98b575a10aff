/*
 * Draws into a framebuffer of its own, through an EGL context that is current without any window
 * or EGL surface. The constructor makes the context current on the calling thread and leaves the
 * framebuffer bound. Its two renderbuffers have no storage until Resize gives them some, so
 * OpenOffScreen calls that before it hands the surface out.
 */
#include "engine/render/Surface.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>

namespace Engine
{
namespace
{
class OffScreen : public Surface
{
public:
    OffScreen()
    {
        mDisplay = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (!eglInitialize(mDisplay, nullptr, nullptr))
            throw std::runtime_error("can't draw off screen: there is no EGL driver that works without a display, as "
                                     "Mesa's does (on Debian: libegl-mesa0 and libgl1-mesa-dri)");
        eglBindAPI(EGL_OPENGL_ES_API);
        constexpr EGLint VERSION[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        mContext = eglCreateContext(mDisplay, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, VERSION);
        if (!eglMakeCurrent(mDisplay, EGL_NO_SURFACE, EGL_NO_SURFACE, mContext))
            throw std::runtime_error("can't draw off screen: the EGL driver has no OpenGL ES 3");

        glGenFramebuffers(1, &mFrame);
        glBindFramebuffer(GL_FRAMEBUFFER, mFrame);
        // Depth and stencil share one renderbuffer, so a single attachment serves both.
        for (auto [buffer, use] : {std::pair(&mPixels, GL_COLOR_ATTACHMENT0), {&mMasks, GL_DEPTH_STENCIL_ATTACHMENT}})
        {
            glGenRenderbuffers(1, buffer);
            glBindRenderbuffer(GL_RENDERBUFFER, *buffer);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GLenum(use), GL_RENDERBUFFER, *buffer);
        }
    }

    ~OffScreen() override
    {
        // The display is left as it is: the whole process shares it.
        eglMakeCurrent(mDisplay, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglDestroyContext(mDisplay, mContext);
    }

    int32_t Width() const override { return mWidth; }
    int32_t Height() const override { return mHeight; }

    // New storage drops what was drawn but leaves the attachments as they are, so nothing is
    // attached again. The size is noted only once OpenGL has taken both buffers: after a failure,
    // Width and Height still give the old one.
    void Resize(int32_t aWidth, int32_t aHeight) override
    {
        glBindRenderbuffer(GL_RENDERBUFFER, mPixels);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_RGB8, aWidth, aHeight);
        glBindRenderbuffer(GL_RENDERBUFFER, mMasks);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, aWidth, aHeight);
        if (glGetError() != GL_NO_ERROR)
            throw std::runtime_error("can't draw off screen at " + std::to_string(aWidth) + " x " +
                                     std::to_string(aHeight) + " pixels");
        mWidth = aWidth;
        mHeight = aHeight;
    }

    // There is nothing to swap, so this only waits until all the drawing is done.
    void Present() override { glFinish(); }

private:
    EGLDisplay mDisplay;
    EGLContext mContext;
    GLuint mPixels = 0, mMasks = 0;
    int32_t mWidth = 0;
    int32_t mHeight = 0;
};
}

std::unique_ptr<Surface> Surface::OpenOffScreen(const Options &aOptions)
{
    auto surface = std::make_unique<OffScreen>();
    surface->Resize(aOptions.Width, aOptions.Height);
    return surface;
}
}
