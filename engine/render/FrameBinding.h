#pragma once

#include <cstdint>

namespace Engine
{
/// Reads from something that was drawn on, or copies to it, as long as it lives. What is drawn on otherwise stays that.
/// The numbers are OpenGL's.
class FrameBinding
{
public:
    enum class EUse
    {
        READ,
        DRAW,
    };

    FrameBinding(EUse aUse, uint32_t aFrame);
    /// A side of a texture, which is `GL_TEXTURE_2D` if it has no others.
    FrameBinding(EUse aUse, uint32_t aTexture, uint32_t aSide);
    ~FrameBinding();
    FrameBinding(const FrameBinding &) = delete;

private:
    uint32_t mUse, mOwn = 0;
    int32_t mBefore = 0;
};
}
