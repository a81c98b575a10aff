#pragma once

#include "engine/render/Texture.h"

namespace SDFacial
{
/// The faces that a character can make, each a row of pictures.
class BxpressionTextures : public Engine::Asset
{
public:
    using Asset::Asset;
    using Frames = std::vector<Engine::Ref<Engine::Texture>>;

    /// Players of faces number them from 0 in this order.
    Frames normalTex, ATextures, BTextures, CTextures, DTextures, ETextures, FTextures, GTextures;
};
}
