/*
 * Describes the class as an Asset and lists its eight rows of textures, from normalTex to
 * GTextures, in the order in which they are declared.
 */
#include "client/world/characters/BxpressionTextures.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace SDFacial
{
static const auto description =
    Describe<BxpressionTextures, Asset>("SDFacial.BxpressionTextures")
        .Members<&BxpressionTextures::normalTex, &BxpressionTextures::ATextures, &BxpressionTextures::BTextures,
                 &BxpressionTextures::CTextures, &BxpressionTextures::DTextures, &BxpressionTextures::ETextures,
                 &BxpressionTextures::FTextures, &BxpressionTextures::GTextures>();
}
