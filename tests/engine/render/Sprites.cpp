/*
 * Places sprites before a camera and compares single pixels: where they stand, which part of a
 * picture they show, who covers whom, how they blend and when they are left out. The fixture is
 * the plain Stage under another name. A unit is a pixel and the origin lies between pixels 19 and
 * 20 across and 9 and 10 upwards, so a sprite of 2 by 2 fills exactly those four.
 */
#include "Stage.h"

#include "engine/render/FrameCost.h"

#include <limits>

using namespace Engine;

namespace
{
using Sprites = Stage;

/// Another colour in each corner: red and green below, blue and white above.
Picture FourColors()
{
    Picture picture(2, 2);
    picture.At(0, 0) = RED;
    picture.At(1, 0) = GREEN;
    picture.At(0, 1) = BLUE;
    picture.At(1, 1) = WHITE;
    return picture;
}

/// The colours around the middle of the surface in the same order.
std::vector<Pixel> Middle(const Picture &aPicture)
{
    return {aPicture.At(19, 9), aPicture.At(20, 9), aPicture.At(19, 10), aPicture.At(20, 10)};
}
}

TEST_F(Sprites, StandWhereTheirObjectsAre)
{
    AddCamera();
    SpriteRenderer *sprite = AddSprite({}, FourColors());
    Transform &place = sprite->Transform();
    Picture picture = Draw();
    EXPECT_EQ(Middle(picture), (std::vector{RED, GREEN, BLUE, WHITE}));
    EXPECT_EQ(picture.At(18, 9), BLACK);
    EXPECT_EQ(picture.At(21, 10), BLACK);

    // Counterclockwise: the red at the lower left goes to the lower right, and the blue from the
    // upper left comes down to the lower left.
    place.SetLocalAngles({0, 0, 90}); // to the left, seen from where z is forward
    EXPECT_EQ(Middle(Draw()), (std::vector{BLUE, RED, WHITE, GREEN}));

    sprite->FlipX = true;
    place.SetLocalAngles({});
    EXPECT_EQ(Middle(Draw()), (std::vector{GREEN, RED, WHITE, BLUE}));
    sprite->FlipY = true;
    EXPECT_EQ(Middle(Draw()), (std::vector{WHITE, BLUE, GREEN, RED}));

    SceneObject *parent = SceneObject::Make("Parent");
    parent->Transform().SetPosition({-10, 5, 0});
    parent->Transform().SetLocalScale({4, 1, 1});
    // With false the local place is kept, so the sprite jumps to its parent at pixel (10, 15).
    // Four times as wide, it covers 6 to 13 across and 14 to 15 upwards.
    place.SetParent(&parent->Transform(), false);
    sprite->Sprite = ToSprite(Picture(2, 2, RED));
    picture = Draw();
    for (int32_t x : {6, 13})
        for (int32_t y : {14, 15}) EXPECT_EQ(picture.At(x, y), RED) << x << ' ' << y;
    EXPECT_EQ(picture.At(5, 14), BLACK);
    EXPECT_EQ(picture.At(14, 14), BLACK);
}

TEST_F(Sprites, ShowTheirPartOfThePictureAboutTheirPivot)
{
    Picture picture(6, 2, WHITE);
    picture.At(2, 0) = RED;
    picture.At(3, 0) = GREEN;
    picture.At(2, 1) = picture.At(3, 1) = BLUE;
    AddCamera();
    SpriteRenderer *sprite = AddSprite({}, picture);
    // Starts at column 2 and is 2 wide, so the white columns on both sides must not show, not even
    // at the edges.
    sprite->Sprite->Rect = {{2, 0}, {2, 2}};
    sprite->Sprite->Pivot = {0, 0};
    const auto bottom = [&]
    {
        const Picture drawn = Draw();
        return std::vector{drawn.At(17, 10), drawn.At(18, 10), drawn.At(19, 10),
                           drawn.At(20, 10), drawn.At(21, 10), drawn.At(22, 10)};
    };
    EXPECT_EQ(bottom(), (std::vector{BLACK, BLACK, BLACK, RED, GREEN, BLACK}));
    // Mirrors about the pivot and not about the middle: the sprite moves from 20..21 to 18..19,
    // with red still next to the pivot.
    sprite->FlipX = true;
    EXPECT_EQ(bottom(), (std::vector{BLACK, GREEN, RED, BLACK, BLACK, BLACK}));
    EXPECT_TRUE(Same(sprite->Bounds().Center, {-1, 1, 0}));
    sprite->FlipY = true;
    EXPECT_EQ(Draw().At(19, 9), RED);
    EXPECT_EQ(Draw().At(19, 8), BLUE);
}

TEST_F(Sprites, CoverEachOtherByOrderAndThenByDistance)
{
    AddCamera();
    SpriteRenderer *near = AddSprite({0, 0, 1}, RED), *far = AddSprite({0, 0, 2}, GREEN);
    SpriteRenderer *alsoFar = AddSprite({10, 0, 2}, WHITE), *alsoNear = AddSprite({10, 0, 1}, BLACK);
    // Sprites that share a texture and follow each other in the order of drawing go into one call:
    // both green ones, then both red ones, makes 2. Once far has Order 1, it is green, red, green
    // and takes 3.
    alsoFar->Sprite = far->Sprite;
    alsoNear->Sprite = near->Sprite;
    const Picture picture = Draw();
    EXPECT_EQ(picture.At(20, 10), RED);
    EXPECT_EQ(picture.At(30, 10), RED);
    EXPECT_EQ(FrameCost::Last.DrawCalls, 2);

    far->Order = 1;
    EXPECT_EQ(Draw().At(20, 10), GREEN);
    EXPECT_EQ(FrameCost::Last.DrawCalls, 3);
    alsoFar->Order = 1;
    far->SetEnabled(false);
    EXPECT_EQ(Draw().At(20, 10), RED);
    EXPECT_EQ(FrameCost::Last.DrawCalls, 2);
}

TEST_F(Sprites, MixWithWhatIsBehindThemByAlpha)
{
    AddCamera();
    AddSprite({0, 0, 2}, BLUE, 8);
    SpriteRenderer *sprite = AddSprite({0, 0, 1}, {255, 255, 255, 128}, 4);
    EXPECT_EQ(Draw().At(20, 10), Pixel(128, 128, 255, 255));
    // Both alphas multiply, 128 / 255 * 0.5 = 0.251. Red is then 0.251 * 255 = 64, green half of
    // that, and 0.749 of the blue behind is left, 191.
    sprite->Color = {1, 0.5f, 0, 0.5f};
    EXPECT_EQ(Draw().At(20, 10), Pixel(64, 32, 191, 255));
}

TEST_F(Sprites, HaveNoFringesWhereTransparentPixelsHaveOtherColors)
{
    // Red and transparent black by turns: over red it must all be red, enlarged as well as drawn small.
    Picture picture(16, 16, CLEAR);
    // Halfway between red and a clear pixel, plain mixing gives a red of 0.5 at alpha 0.5, and
    // over red 0.5 * 0.5 + 0.5 = 0.75, a dark fringe of 191. Colours multiplied by alpha
    // beforehand give 0.5 + 0.5 = 1. The limit of 253 leaves room for rounding.
    for (int32_t y = 0; y < 16; ++y)
        for (int32_t x = y % 2; x < 16; x += 2) picture.At(x, y) = RED;
    AddCamera()->Background = {1, 0, 0};
    SpriteRenderer *sprite = AddSprite({}, picture);
    for (float pixelsPerUnit : {0.7f, 1.0f, 3.0f})
    {
        sprite->Sprite->PixelsPerUnit = pixelsPerUnit;
        const Picture drawn = Draw();
        for (const Pixel &pixel : drawn.Pixels()) ASSERT_GE(pixel.r, 253) << pixelsPerUnit;
    }
}

TEST_F(Sprites, FollowTheirTexturesPixels)
{
    AddCamera();
    SpriteRenderer *sprite = AddSprite({}, RED, 4);
    EXPECT_EQ(Draw().At(20, 10), RED);
    Texture &texture = *sprite->Sprite->Texture;
    texture.Set(Picture(8, 8, GREEN));
    EXPECT_EQ(Draw().At(20, 10), GREEN);
    EXPECT_EQ(texture.Width(), 8);
    texture.Set(Picture(2, 2, CLEAR));
    EXPECT_EQ(Draw().At(20, 10), BLACK);
    EXPECT_EQ(texture.AlphaAt(1, 1), 0);
}

TEST_F(Sprites, AreLeftOutWhereThereIsNothingToDraw)
{
    AddCamera();
    // One sprite for each reason to skip: none set, destroyed, its texture destroyed, no valid
    // place, no size to divide by, and out of sight. Zero calls show that they are skipped and not
    // just invisible.
    AddSprite({}, RED)->Sprite = nullptr;
    DestroyNow(AddSprite({}, RED)->Sprite);
    DestroyNow(AddSprite({}, RED)->Sprite->Texture);
    AddSprite({std::numeric_limits<float>::quiet_NaN(), 0, 0}, RED);
    AddSprite({}, RED)->Sprite->PixelsPerUnit = 0;
    AddSprite({100, 0, 0}, RED);
    EXPECT_EQ(Draw().At(20, 10), BLACK);
    EXPECT_EQ(FrameCost::Last.DrawCalls, 0);
}
