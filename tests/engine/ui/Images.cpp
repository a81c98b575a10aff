/*
 * Draws images and labels on the desk's canvas and compares the pixels with what their settings
 * should give. Most tests place a part at whole pixels, draw, and read either a row as a string of
 * letters or a few chosen points; y counts from the bottom. Others ask the event system what a
 * point hits, or compare two drawings with each other. Since the parts are changed between
 * drawings, the steps within a test build on one another.
 */
#include "Desk.h"

#include "engine/ui/Label.h"
#include "engine/ui/Masks.h"
#include "engine/ui/Shadow.h"
#include "engine/ui/VerticalGradient.h"
#include "tests/support/Folder.h"

#include <algorithm>

using namespace Engine;

namespace
{
using Images = Desk;

/// One row of the drawn picture, a letter a pixel.
std::string Row(const Picture &aPicture, int32_t aY, int32_t aFrom, int32_t aCount)
{
    // Only exact colours get a letter. A blended pixel becomes '?', so a comparison also fails
    // where an edge is blurred.
    std::string row;
    for (int32_t x = aFrom; x < aFrom + aCount; ++x)
    {
        const Pixel pixel = aPicture.At(x, aY);
        row += pixel == RED     ? 'r'
               : pixel == GREEN ? 'g'
               : pixel == BLUE  ? 'b'
               : pixel == WHITE ? 'w'
               : pixel == BLACK ? '.'
                                : '?';
    }
    return row;
}
}

TEST_F(Images, StretchOnlyTheirMiddleOrRepeat)
{
    // Red, green, blue from left to right, two pixels each: filtering leaves the inner edges alone.
    Picture picture(6, 2);
    for (int32_t x = 0; x < 6; ++x)
        for (int32_t y = 0; y < 2; ++y) picture.At(x, y) = x < 2 ? RED : x < 4 ? GREEN : BLUE;
    Sprite *sprite = ToSprite(picture, 100);
    sprite->Border = {2, 0, 2, 0};
    Image *image = AddImage({0, 0}, {12, 2}, {1, 1, 1});
    image->SetSprite(sprite);
    image->SetKind(Image::EKind::SLICED);
    // The borders keep their two pixels each, and the green middle stretches from 2 to 8 to fill
    // the 12.
    EXPECT_EQ(Row(Draw(), 0, 0, 14), "rrggggggggbb..");
    // Narrower than both borders together, which need 4: they shrink alike, to one pixel each.
    image->Rect().SetSizeDelta({2, 2});
    EXPECT_EQ(Row(Draw(), 0, 0, 4), "rb..");
    image->Rect().SetSizeDelta({15, 2});
    image->SetKind(Image::EKind::TILED);
    // The whole sprite repeats, borders included, and the last tile is cut off: 15 is 6 + 6 + 3.
    EXPECT_EQ(Row(Draw(), 0, 0, 16), "rrggbbrrggbbrrg.");
    image->SetNativeSize();
    EXPECT_EQ(image->Rect().Size(), Vector2(6, 2));
    image->SetKind(Image::EKind::SIMPLE);
    image->SetKeepsShape(true);
    // Far too high for a sprite of 6 by 2, which therefore fills only the rows 0 and 1.
    image->Rect().SetSizeDelta({6, 20});
    const Picture drawn = Draw();
    EXPECT_EQ(Row(drawn, 0, 0, 7), "rrggbb.");
    EXPECT_EQ(Row(drawn, 2, 0, 7), ".......");
}

TEST_F(Images, ShowAPartThatGoesRound)
{
    Image *image = AddImage({0, 0}, {20, 20}, {1, 0, 0});
    image->SetKind(Image::EKind::FILLED);
    // Which quarters of the square are seen: lower left, upper left, upper right, lower right.
    const auto quarters = [&]
    {
        const Picture picture = Draw();
        std::string seen;
        for (const Vector2 place : {Vector2(4, 8), {4, 12}, {16, 12}, {16, 8}})
            seen += picture.At(int32_t(place.x), int32_t(place.y)) == RED ? 'x' : '-';
        return seen;
    };
    // The last two rows turn about the lower left corner by 0.4 of 90 degrees, that is 36.
    // Clockwise from the left edge this reaches the points at about 72 and 63 degrees, (4, 12) and
    // (4, 8). The other way, from the lower edge, it reaches (16, 8) at 27 degrees but just misses
    // (16, 12) at 37.
    const std::tuple<Image::EFill, int32_t, float, bool, const char *> cases[] = {
        {Image::EFill::HORIZONTAL, 0, 0.5f, true, "xx--"}, {Image::EFill::HORIZONTAL, 1, 0.5f, true, "--xx"},
        {Image::EFill::VERTICAL, 0, 0.5f, true, "x--x"},   {Image::EFill::CIRCLE, 0, 0.25f, true, "x---"},
        {Image::EFill::CIRCLE, 0, 0.25f, false, "---x"},   {Image::EFill::CIRCLE, 2, 0.75f, true, "x-xx"},
        {Image::EFill::CIRCLE, 1, 1, true, "xxxx"},        {Image::EFill::CIRCLE, 1, 0, true, "----"},
        {Image::EFill::HALF, 0, 0.5f, true, "xx--"},       {Image::EFill::HALF, 0, 0.5f, false, "--xx"},
        {Image::EFill::QUARTER, 0, 0.4f, true, "xx--"},    {Image::EFill::QUARTER, 0, 0.4f, false, "---x"},
    };
    for (const auto &[fill, origin, amount, isClockwise, seen] : cases)
    {
        image->SetFillMethod(fill);
        image->SetFillOrigin(origin);
        image->SetFillAmount(amount);
        image->SetFillsClockwise(isClockwise);
        EXPECT_EQ(quarters(), seen) << int(fill) << ' ' << origin << ' ' << amount << ' ' << isClockwise;
    }
}

TEST_F(Images, AreColouredFromTopToBottom)
{
    const auto paint = [](Graphic *aGraphic)
    {
        auto *gradient = aGraphic->Owner().Add<VerticalGradient>();
        gradient->SetTop({1, 0, 0});
        gradient->SetBottom({0, 0, 1});
    };
    paint(AddImage({0, 0}, {10, 100}, {1, 1, 1}));
    // Two lines, each from red to blue, whose shadow stays green.
    for (const bool isDistance : {false, true})
    {
        // The left label has sharp letters, the right one letters from distances; both have to
        // pass the same checks below.
        auto *label = AddPart<Label>({isDistance ? 110.0f : 20.0f, 0}, {90, 100});
        label->SetSize(40);
        label->SetDistance(isDistance);
        label->SetText("HHH\nHHH");
        auto *shadow = label->Owner().Add<Shadow>();
        shadow->SetColor({0, 0.85f, 0});
        shadow->SetOffset({0, -4});
        paint(label);
    }
    const Picture picture = Draw();
    EXPECT_GT(picture.At(5, 99).r, 250);
    EXPECT_GT(picture.At(5, 0).b, 250);
    EXPECT_NEAR(picture.At(5, 50).r, 128, 3);
    for (const int32_t left : {20, 110})
    {
        std::string colors; // of what fills most of a row, from the top down
        Pixel brightest = BLACK;
        // Takes the brightest pixel of each row and notes its colour when it differs from the one
        // before. Letters add up to about 255 across the gradient and the shadow to about 217, so
        // the shadow shows only in rows without letters. Halfway down a line red and blue are both
        // near 128, below 200, and such rows are skipped. Each line thus gives "rbg".
        for (int32_t y = 99; y >= 0; --y)
        {
            Pixel most = BLACK;
            for (int32_t x = left; x < left + 80; ++x)
                if (const Pixel pixel = picture.At(x, y); pixel.r + pixel.g + pixel.b > most.r + most.g + most.b)
                    most = pixel;
            // Rows with any green are left out, as the shadow may be mixed into them. The maximum
            // is taken for each channel, so red comes from the top of the letters and blue from
            // the bottom.
            if (most.g == 0) brightest = glm::max(brightest, most);
            const char color = most.g > 200 ? 'g' : most.r > 200 ? 'r' : most.b > 200 ? 'b' : ' ';
            if (color != ' ' && (colors.empty() || colors.back() != color)) colors += color;
        }
        EXPECT_EQ(colors, "rbgrbg");
        EXPECT_GT(brightest.r, 225) << "at the letters' upper edge";
        EXPECT_GT(brightest.b, 225);
    }
}

TEST_F(Images, HideAllBelowThemAsEmptyMasks)
{
    Image *image = AddImage({0, 0}, {20, 20}, {1, 0, 0});
    image->SetKind(Image::EKind::FILLED);
    // Filled to nothing, the mask has no shape, so the red child of the same size must not show
    // through.
    image->SetFillAmount(0);
    image->Owner().Add<Mask>();
    AddImage({0, 0}, {20, 20}, {1, 0, 0}, &image->Transform());
    EXPECT_NE(Draw().At(10, 10), RED);
}

TEST_F(Images, CanBeHitOnlyWhereTheyAreSeen)
{
    Picture half(2, 2, WHITE);
    // The left column is clear and the right one white, so at a width of 20 the picture can be
    // seen from x = 10 on.
    half.At(0, 0) = half.At(0, 1) = CLEAR;
    Image *image = AddImage({0, 0}, {20, 20}, {1, 1, 1});
    image->SetSprite(ToSprite(half));
    const auto isHit = [](float aX) { return !EventSystem::Hits({aX, 10}).empty(); };
    Draw(); // the pixels are with the card by now
    EXPECT_TRUE(isHit(2) && isHit(18));
    // Until now even clear pixels were hit; from here on a point needs at least this alpha.
    image->LeastAlpha = 0.01f;
    EXPECT_FALSE(isHit(2));
    EXPECT_TRUE(isHit(18));

    // Beside a picture that keeps its shape there is nothing, whatever lies beside it in its texture.
    Sprite *part = image->Sprite();
    part->Rect = {{1, 0}, {1, 1}};
    image->SetKeepsShape(true);
    // The square part keeps its shape in a rect of 60 by 20 and covers only the first 20 units.
    image->Rect().SetSizeDelta({60, 20});
    Draw();
    EXPECT_TRUE(isHit(5));
    EXPECT_FALSE(isHit(30));
    part->Rect = {{0, 0}, {2, 2}};
    part->PixelsPerUnit = 10; // 20 units a tile
    image->SetKeepsShape(false);
    image->SetKind(Image::EKind::TILED);
    // 45 is 5 units into the third tile, in its clear half; 35 is 15 units into the second, in its
    // white half.
    EXPECT_FALSE(isHit(45));
    EXPECT_TRUE(isHit(35));
}

TEST_F(Images, FollowTheirPivot)
{
    Image *image = AddImage({10, 0}, {10, 10}, {1, 0, 0});
    EXPECT_EQ(Row(Draw(), 5, 8, 14), "..rrrrrrrrrr..");
    // The position stays at x = 10 and the pivot is now the right edge, so the image moves from
    // 10..20 to 0..10.
    image->Rect().SetPivot({1, 0}); // where its left edge was
    EXPECT_EQ(Row(Draw(), 5, 0, 12), "rrrrrrrrrr..");
}

TEST_F(Images, HaveShadowsAndOutlinesBehindThem)
{
    Image *image = AddImage({10, 10}, {10, 10}, {1, 0, 0});
    auto *shadow = image->Owner().Add<Shadow>();
    shadow->SetColor({0, 1, 0});
    shadow->SetOffset({3, 0});
    // The shadow is a copy moved 3 to the right, behind the image: of its columns 13 to 22 only 20
    // to 22 can be seen.
    EXPECT_EQ(Row(Draw(), 15, 8, 18), "..rrrrrrrrrrggg...");
    DestroyNow(shadow);
    auto *outline = image->Owner().Add<Outline>();
    outline->SetColor({0, 0, 1});
    outline->SetOffset({2, 2});
    // The outline reaches out on both sides, unlike the shadow: columns 8 and 9 on the left, 20
    // and 21 on the right.
    EXPECT_EQ(Row(Draw(), 15, 6, 18), "..bbrrrrrrrrrrbb..");
}

TEST_F(Images, LettersLookTheSameEitherWay)
{
    // Sharp letters and those from distances cover the same pixels, more or less; an outline makes them wider.
    SceneObject *object = Add(R"({ "rect": { "SizeDelta": [200, 60] },
        "components": [{ "type": "Engine.Label", "Text": "Vesper", "Size": 40, "Anchor": "MIDDLE_CENTER" }] })");
    // The drawn area in whole pixels: one that is half covered counts as a half, so soft edges
    // don't distort the comparison.
    const auto cover = [&]
    {
        const Picture picture = Draw();
        int sum = 0;
        for (const Pixel &pixel : picture.Pixels()) sum += pixel.r;
        return float(sum) / 255;
    };
    auto *label = object->Get<Label>();
    const float sharp = cover();
    label->SetDistance(true);
    const float distance = cover();
    EXPECT_NEAR(distance / sharp, 1, 0.1);
    auto *outline = object->Add<Outline>();
    outline->SetColor({1, 1, 1});
    outline->SetOffset({2, 2});
    EXPECT_GT(cover(), distance * 1.5f);

    // An outline wider than what is known around a letter doesn't fill the room between the letters.
    label->SetSize(12);
    label->SetText("I    I");
    outline->SetOffset({6, 6});
    const Picture picture = Draw();
    // The middle of the canvas, which lies in the gap between the two letters.
    EXPECT_EQ(picture.At(100, 50), BLACK);
    // The same gap, made by a quad instead of spaces, has to stay black as well.
    label->SetText("I<quad size=12 width=2 />I");
    EXPECT_EQ(Draw().At(100, 50), BLACK);
}

TEST_F(Images, LettersOutliveTheirFont)
{
    SceneObject *object = Add(R"({ "rect": { "SizeDelta": [200, 60] },
        "components": [{ "type": "Engine.Label", "Text": "Vesper", "Size": 40 }] })");
    auto *label = object->Get<Label>();
    auto *font = New<Font>("other", Files::Read(Source("content/Resources/Fonts/bold.ttf")));
    label->SetFont(font);
    const Bytes drawn = Draw().ToPng();
    DestroyNow(font);
    // The text hasn't changed, so the letters already made must still be drawn to the same bytes
    // without their font.
    EXPECT_EQ(Draw().ToPng(), drawn);
    label->SetText("port"); // from here on in the standard font
    EXPECT_NE(Draw().ToPng(), drawn);
    // The fallbacks go first, because the list of them belongs to the standard font.
    for (const Ref<Font> &fallback : Font::Standard->Fallbacks) DestroyNow(fallback);
    DestroyNow(Font::Standard);
    Draw();
    // Emptied first, so that the text is made anew with no font left. The drawing must then go
    // through and show nothing.
    label->SetText("");
    label->SetText("ship");
    const Picture empty = Draw();
    EXPECT_TRUE(std::ranges::all_of(empty.Pixels(), [](const Pixel &aPixel) { return aPixel == BLACK; }));
}

TEST_F(Images, ShareAnObjectWithATextOverThem)
{
    SceneObject *object = Add(R"({ "rect": { "SizeDelta": [100, 40] }, "components": [
        { "type": "Engine.Image", "Color": "#ff0000" },
        { "type": "Engine.Label", "Text": "HHH", "Size": 30, "Color": "#00ff00", "Anchor": "MIDDLE_CENTER" }] })");
    const Picture picture = Draw();
    // This point is near the image's lower left corner, clear of the centred letters.
    EXPECT_EQ(picture.At(55, 35), RED);
    // Counts pure green only, that is the inside of the letters and not their blended edges.
    EXPECT_GT(std::ranges::count(picture.Pixels(), GREEN), 100);
    // Switches off the image alone, so the corner turns black although the object and its label
    // are still there.
    object->Get<Image>()->SetEnabled(false);
    EXPECT_EQ(Draw().At(55, 35), BLACK);
}
