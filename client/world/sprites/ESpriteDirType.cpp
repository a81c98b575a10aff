/*
 * Maps a sixteenth of the circle to the index of a picture by joining neighbouring sixteenths into
 * equal groups.
 */
#include "client/world/sprites/ESpriteDirType.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::Framework::SpriteAsset
{
static const auto description = Describe<ESpriteDirType>("Quillmark.Framework.SpriteAsset.ESpriteDirType")
                                    .Members<ESpriteDirType::NONE, ESpriteDirType::FOUR_DIR,
                                             ESpriteDirType::FOUR_DIR_OBLIQUE, ESpriteDirType::EIGHT_DIR>();

int32_t ConvertSectionIndex2SpriteIndex(ESpriteDirType aDirType, int32_t aSectionIndex)
{
    // The shift centres the first group on straight down. For four ways, 14, 15, 0 and 1 give 0, 2
    // to 5 give 1, and 13 gives 3. Anything outside 0 to 15 gives 0 as well.
    const auto share = [&](int32_t aShift, int32_t aSections)
    { return aSectionIndex < 0 || aSectionIndex > 15 - aShift ? 0 : (aSectionIndex + aShift) / aSections; };
    switch (aDirType)
    {
    case ESpriteDirType::FOUR_DIR: return share(2, 4);
    case ESpriteDirType::FOUR_DIR_OBLIQUE: return share(0, 4);
    case ESpriteDirType::EIGHT_DIR: return share(1, 2);
    case ESpriteDirType::NONE: break;
    }
    return 0;
}
}
