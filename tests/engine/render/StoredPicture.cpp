/*
 * Compares a drawn picture with a stored PNG, tolerates small differences, and on failure writes
 * the drawn one to the temporary folder.
 */
#include "StoredPicture.h"

#include "engine/core/Files.h"
#include "tests/support/Folder.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace Engine;

static size_t CountOthers(const Picture &aOne, const Picture &aOther)
{
    // Pictures of different sizes count as wholly different.
    if (aOne.Width() != aOther.Width() || aOne.Height() != aOther.Height()) return aOne.Pixels().size();
    size_t others = 0;
    for (size_t i = 0; i < aOne.Pixels().size(); ++i)
    {
        // Signed numbers, because a difference of bytes can be negative. Alpha is left out of the
        // comparison below.
        const glm::ivec4 difference = glm::abs(glm::ivec4(aOne.Pixels()[i]) - glm::ivec4(aOther.Pixels()[i]));
        others += std::max({difference.r, difference.g, difference.b}) > 8;
    }
    return others;
}

void ExpectStored(const Picture &aDrawn, const std::string &aStored)
{
    const std::string file = Source(aStored);
    // Another driver rounds otherwise, above all at the edges of shapes and letters.
    const size_t most = aDrawn.Pixels().size() / 500;
    const size_t others = std::filesystem::exists(file) ? CountOthers(aDrawn, Picture::Read(Files::Read(file), file))
                                                        : aDrawn.Pixels().size();
    // For 40 by 20 pixels the limit is 800 / 500 = 1. Without a stored file each pixel counts as
    // different, so a new picture fails and gets written.
    if (others <= most) return;
    const std::filesystem::path drawn =
        std::filesystem::temp_directory_path() / ("drawn-" + std::filesystem::path(aStored).filename().string());
    Files::Write(drawn, aDrawn.ToPng());
    ADD_FAILURE() << others << " pixels are others than in " << aStored << ". If " << drawn.string()
                  << " is what it should look like, store it: cp " << drawn.string() << ' ' << aStored;
}
