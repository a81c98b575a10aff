/*
 * Checks which picture each of the sections 0 to 16 gets for every way of dividing the circle; 16
 * closes the circle and gives the same as 0.
 */
#include "client/world/sprites/ESpriteDirType.h"

#include <gtest/gtest.h>

using namespace Quillmark::Framework::SpriteAsset;

TEST(ESpriteDirType, GivesEachWayItsPicture)
{
    // FOUR_DIR's second picture begins at section 2, FOUR_DIR_OBLIQUE's at section 4.
    const std::pair<ESpriteDirType, std::vector<int32_t>> cases[] = {
        {ESpriteDirType::NONE, {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
        {ESpriteDirType::FOUR_DIR, {0, 0, 1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3, 0, 0, 0}},
        {ESpriteDirType::FOUR_DIR_OBLIQUE, {0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3, 0}},
        {ESpriteDirType::EIGHT_DIR, {0, 1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 7, 7, 0, 0}},
    };
    for (const auto &[type, pictures] : cases)
        for (int32_t section = 0; section <= 16; ++section)
            EXPECT_EQ(ConvertSectionIndex2SpriteIndex(type, section), pictures[size_t(section)])
                << int32_t(type) << " at " << section;
}
