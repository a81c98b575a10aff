/*
 * Checks which way a figure shows, first from a direction alone and then as seen by a camera that
 * a billboard follows. A direction is turned into one of sixteen sections, and the section into a
 * picture, mirrored where needed. The section depends on the one before it, so the tests set that
 * first.
 */
#include "client/world/sprites/SpriteBillboard.h"

#include "tests/client/world/sprites/Figures.h"
#include "tests/support/Console.h"

#include <cmath>

using namespace Engine;
using namespace Quillmark::Framework::SpriteAsset;

TEST_F(Figures, TurnWhenTheyAreWellInsideTheNextSection)
{
    SpriteAnim *sailor = AddSailor();
    const struct
    {
        int32_t From;
        float Degrees; // clockwise from straight down
        int32_t To;
    } cases[] = {
        {0, 20, 0},   {0, 30, 0},    {0, 34, 1}, {15, 5, 15}, {15, 12, 0}, {0, 355, 0},
        {0, 348, 15}, {0, 180.5, 8}, {8, 90, 4}, {4, 80, 4},  {4, 78, 3},  {16, 12, 0},
    };
    // Section 0 reaches from 0 to 22.5 degrees, and the old section is kept until about half a
    // section past its edge. From 0, 30 degrees is 7.5 past and stays, while 34 is 11.5 past and
    // moves to 1. From 4, which begins at 90, 80 stays and 78 moves to 3.
    for (const auto &[from, degrees, to] : cases)
    {
        sailor->mSectionIndex = from;
        const float angle = glm::radians(degrees);
        sailor->SetDirection(Vector2(-std::sin(angle), -std::cos(angle)) * 3.0f);
        EXPECT_EQ(sailor->mSectionIndex, to) << from << " to " << degrees;
    }
    Run("sailor.Direction = Engine.Vector2(0, 0)");
    EXPECT_EQ(sailor->SpriteIndex(), 0);
    Run(R"(local Sprites = Quillmark.Framework.SpriteAsset
        local eight = Sprites.ESpriteDirType.EIGHT_DIR
        assert(sailor:ConvertSectionIndex2SpriteIndex(eight, 13) == 7)
        assert(Sprites.SpriteAssetBase.ConvertSectionIndex2SpriteIndex(eight, 13) == 7)
        assert(sailor:ConvertSectionIndex2SpriteIndex(4, 13) == 0)
        assert(sailor.mRenderType == Sprites.SpriteAssetBase.ERenderType.SPRITE_RENDER))");
    const ExpectedLine line("SetDirection");
    Run("sailor.Direction = Engine.Vector2(0 / 0, 1)");
}

TEST_F(Figures, AreSeenFromWhereTheCameraIs)
{
    SpriteAnim *sailor = AddSailor();
    Run("loaded = false; sailor:PreloadAllAnimAsset(function() loaded = true end)");
    ASSERT_TRUE(Until([] { return Lua().Globals().Get<bool>("loaded"); }));
    auto *billboard = sailor->Owner().Add<SpriteBillboard>();
    Lua().Globals().Set("billboard", billboard);
    Lua().Globals().Set("camera", Camera::Main());
    Run("billboard.LookAtCamera = camera");
    // A sailor who goes east, seen from all sides. They see the pictures from behind: who looks left on them looks
    // right.
    const std::pair<Vector3, Seen> cases[] = {{{100, 50, 0}, {0, 0, true}},
                                              {{-100, 50, 0}, {4, 0, true}},
                                              {{0, 0, -100}, {2, 0, true}},
                                              {{0, 0, 100}, {2, 0}}};
    // The sailor goes along x, so a camera at x = 100 sees the front, way 0, and one at x = -100
    // the back, way 4. The frame lets the billboard take in the moved camera before the look.
    for (const auto &[place, seen] : cases)
    {
        Run("billboard:SetDirection(Engine.Vector2(1, 0))");
        Camera::Main()->Transform().SetPosition(place);
        Camera::Main()->Transform().LookAt({});
        Frame::Run(0);
        EXPECT_EQ(LookAt(), seen) << place.x << " " << place.z;
    }
}
