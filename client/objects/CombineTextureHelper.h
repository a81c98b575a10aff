#pragma once

#include "engine/render/PixelTexture.h"

namespace Quillmark::Tools::CombineTexture
{
struct CombineTextureDefine
{
    enum TextureFlipType : int32_t
    {
        Normal,
        Horizontal,
        Vertical,
        HorizontalVertical,
    };
};

/// Makes pictures of others, such as a captain's portrait in a frame. Whoever asks for a texture also ends it.
class CombineTextureHelper
{
public:
    using Texture = Engine::PixelTexture;
    using FlipType = CombineTextureDefine::TextureFlipType;

    /// A texture from a PNG or JPEG file. A single clear pixel if there is none.
    static Texture *LoadTexture(const std::string &aPath);
    static Texture *LoadTextureWithFlipType(const std::string &aPath, FlipType aFlipType);
    /// A copy with left and right exchanged, or with top and bottom.
    static Texture *FlipHorizontalTexture(const Texture &aTexture);
    static Texture *FlipVeticalTexture(const Texture &aTexture);
    /// A new picture, with the second in the middle of the first. None if that is too small for it.
    static Texture *CombineTexture(const Texture &aBackgroundTex, const Texture &aForegroundTex);

    /// Writes the texture as "PATH/NAME.png". Missing folders are made; what fails is thrown.
    static void SaveTexture(const Texture &aTex, const std::string &aPath, const std::string &aFileName);
    /// "sail_2": under which name a flipped picture is kept.
    static std::string GetFlipTextureName(const std::string &aTextureName, FlipType aFlipType)
    {
        return aTextureName + "_" + std::to_string(aFlipType);
    }
};
}
