#pragma once

#include <cstdint>

namespace Quillmark::Framework::SpriteAsset
{
/// How many ways a flat figure has pictures for. Its ways go clockwise: the first faces down, or down to the left where
/// they are oblique.
enum class ESpriteDirType : int32_t
{
    NONE,
    FOUR_DIR,
    FOUR_DIR_OBLIQUE,
    EIGHT_DIR,
};

/// Which of those pictures belongs to a sixteenth of the circle, counted clockwise from straight down.
int32_t ConvertSectionIndex2SpriteIndex(ESpriteDirType aDirType, int32_t aSectionIndex);
}
