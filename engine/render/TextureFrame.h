#pragma once

#include <cstdint>

namespace Engine
{
/// Reads from a texture, or copies to it, as long as it lives. What is drawn on otherwise stays that.
class TextureFrame
{
public:
    enum class EUse
    {
        READ,
        DRAW,
    };

    /// OpenGL's numbers for a texture and its side, which is `GL_TEXTURE_2D` if it has no others.
    TextureFrame(EUse aUse, uint32_t aTexture, uint32_t aSide);
    ~TextureFrame();
    TextureFrame(const TextureFrame &) = delete;

private:
    uint32_t mUse, mFrame = 0;
    int32_t mBefore = 0;
};
}
