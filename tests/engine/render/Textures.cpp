/*
 * Checks how textures reach the screen: their edges and smoothing, pixels that load later, cubes,
 * target formats and pixels set by the game. The tests put a texture on a sprite, often through a
 * material that reads it at chosen coordinates, draw a frame and compare pixels. As one unit is
 * one pixel on a screen of 40 by 20, a sprite of that size shows its texture pixel for pixel. A
 * change to a texture, cube or material between two frames must be seen in the next one.
 */
#include "Stage.h"

#include "engine/render/CubeTexture.h"
#include "engine/render/Material.h"
#include "engine/render/PixelTexture.h"
#include "tests/support/Console.h"

#include <latch>

using namespace Engine;

namespace
{
class Textures : public Stage
{
protected:
    RenderTexture *MakeTarget(const TargetForm &aForm)
    {
        auto *target = New<RenderTexture>("target", aForm);
        Keep(target);
        return target;
    }
};
}

TEST_F(Textures, GoOnBeyondTheirEdgesAsTheySay)
{
    AddCamera();
    Picture pair(2, 1, RED);
    pair.At(1, 0) = BLUE;
    SpriteRenderer *sprite = AddSprite({}, pair);
    sprite->Transform().SetLocalScale({20, 20, 1}); // all of the screen
    // Across the screen the coordinates run from -1.5 to 2.5, so the texture's own range of 0 to 1
    // takes 10 pixels, with two and a half ranges' worth of outside around it split between both
    // sides.
    sprite->SetMaterial(MaterialOf("#pragma fragment\nvoid main() { result = texture(_MainTex, uv * 4.0 - 1.5); }"));
    Texture &texture = *sprite->Sprite->Texture;
    texture.IsSmooth = false;
    // The texture reaches from 15 to 25, and the same pixel of it would come again each 10.
    const std::pair<Texture::EWrap, std::array<Pixel, 4>> cases[] = {{Texture::EWrap::CLAMP, {RED, RED, BLUE, BLUE}},
                                                                     {Texture::EWrap::REPEAT, {RED, RED, RED, RED}},
                                                                     {Texture::EWrap::MIRROR, {BLUE, RED, BLUE, RED}}};
    for (const auto &[wrap, expected] : cases)
    {
        texture.Wrap = wrap;
        const Picture picture = Draw();
        // Pixels 8, 18, 28 and 38 read at -0.65, 0.35, 1.35 and 2.35. Repeating makes all of them
        // 0.35, which is red. Mirroring makes them 0.65, 0.35, 0.65 and 0.35, so blue and red take
        // turns.
        for (int32_t i = 0; i < 4; ++i) EXPECT_EQ(picture.At(i * 10 + 8, 10), expected[size_t(i)]) << int(wrap) << i;
    }
    texture.IsSmooth = true;
    const Pixel mixed = Draw().At(20, 10); // a little right of the middle
    // The middle of pixel 20 reads at 20.5 / 40 * 4 - 1.5 = 0.55, which is 0.6 of the way from the
    // red pixel's centre at 0.25 to the blue one's at 0.75. So red is 0.4 * 255 = 102 and blue 0.6
    // * 255 = 153.
    EXPECT_NEAR(mixed.r, 102, 2);
    EXPECT_NEAR(mixed.b, 153, 2);
}

TEST_F(Textures, WaitForTheirPixelsWhenTheyAreNeeded)
{
    AddCamera();
    // Holds back the pixels of the first texture until the test lets them go.
    std::latch isWanted(1);
    const auto show = [&](const std::function<Mipmaps()> &aPixels)
    {
        auto *texture = New<Texture>("flag", glm::ivec2(40, 20), std::make_shared<Task<Mipmaps>>(aPixels));
        Keep(texture);
        AddSprite({}, Picture(40, 20))->Sprite->Texture = texture;
        return texture;
    };
    // The size is known without the pixels. If Width waited for them, the test would hang here, as
    // the latch opens only afterwards.
    EXPECT_EQ(show([&] { return isWanted.wait(), Picture(40, 20, RED); })->Width(), 40);
    // Must come before the frame, which needs the pixels and would wait for them forever.
    isWanted.count_down();
    EXPECT_EQ(Draw().At(20, 10), RED);

    // Has to be there before the damaged texture is used, since the failure is then written to the
    // console.
    const ExpectedLine line("the file is damaged");
    Texture *damaged = show([]() -> Mipmaps { throw std::runtime_error("the file is damaged"); });
    // The damaged sprite lies over the red one of the same size. A failed load leaves the texture
    // clear instead of stopping the frame, so red shows through.
    EXPECT_EQ(Draw().At(20, 10), RED) << "it is clear";
    EXPECT_EQ(damaged->AlphaAt(20, 10), 0);
}

TEST_F(Textures, OfCubesAreReadByADirection)
{
    AddCamera();
    auto *cube = New<CubeTexture>("sky");
    Keep(cube);
    // Each picture is light in its upper half.
    const std::pair<Ref<Texture> CubeTexture::*, Pixel> sides[] = {
        {&CubeTexture::Right, {200, 0, 0, 255}},   {&CubeTexture::Left, {0, 200, 0, 255}},
        {&CubeTexture::Up, {0, 0, 200, 255}},      {&CubeTexture::Down, {200, 200, 0, 255}},
        {&CubeTexture::Front, {0, 200, 200, 255}}, {&CubeTexture::Back, {200, 0, 200, 255}}};
    for (const auto &[side, color] : sides)
    {
        Picture picture(4, 4, color);
        // Rows count from the bottom, so 2 and 3 are the upper half. The added pixel has no alpha,
        // which keeps 255 from overflowing.
        for (int32_t x = 0; x < 4; ++x) picture.At(x, 2) = picture.At(x, 3) = color + Pixel(50, 50, 50, 0);
        cube->*side = ToSprite(picture)->Texture;
    }
    Material *material = MaterialOf("#pragma property cube Sky\n#pragma property vector Way\n#pragma fragment\n"
                                    "void main() { result = texture(Sky, Way.xyz); }");
    AddSprite({}, WHITE, 4)->SetMaterial(material);
    EXPECT_EQ(Draw().At(20, 10), BLACK) << "it has no cube yet";
    material->Textures["Sky"] = cube;
    const auto look = [&](Vector3 aWay)
    {
        material->Vectors["Way"] = {aWay, 0};
        return Draw().At(20, 10);
    };
    // The light half tells which way up a side is. On the four walls it lies towards positive y,
    // on the upper side towards negative z and on the lower one towards positive z.
    const std::pair<Vector3, Pixel> cases[] = {
        {{1, 0.5f, 0}, {250, 50, 50, 255}},  {{1, -0.5f, 0}, {200, 0, 0, 255}},   {{-1, 0.5f, 0}, {50, 250, 50, 255}},
        {{0, 0.5f, 1}, {50, 250, 250, 255}}, {{0, -0.5f, 1}, {0, 200, 200, 255}}, {{0, 0.5f, -1}, {250, 50, 250, 255}},
        {{0, 1, -0.5f}, {50, 50, 250, 255}}, {{0, 1, 0.5f}, {0, 0, 200, 255}},    {{0, -1, 0.5f}, {250, 250, 50, 255}}};
    for (const auto &[way, expected] : cases) EXPECT_EQ(look(way), expected) << way.x << ' ' << way.y << ' ' << way.z;

    // A side changed after the cube was drawn has to show too. The picture is all white because
    // this direction falls right between the two halves.
    cube->Right = ToSprite(Picture(4, 4, WHITE))->Texture;
    EXPECT_EQ(look({1, 0, 0}), WHITE);
}

// The bright sprite writes 2, 0.5 and 0.25 on a target, and the other camera shows half of what
// was kept. Red tells whether values above 1 survive: HALF keeps 2 and shows 255, the others cut
// it to 1 and show 128. Channels that a format lacks read as 0.
TEST_F(Textures, KeepWhatTheirFormatCanHold)
{
    Camera *camera = AddCamera({100, 0, -10});
    AddCamera();
    camera->Background = {0.5f, 0.25f, 1, 1};
    Material *material = MaterialOf("#pragma property texture Seen\n#pragma property float Factor = 1\n"
                                    "#pragma fragment\nvoid main() { result = texture(Seen, uv) * Factor; }");
    AddSprite({}, WHITE, 4)->SetMaterial(material);
    SpriteRenderer *bright = AddSprite({100, 0, 0}, WHITE, 20);
    bright->SetMaterial(MaterialOf("#pragma fragment\nvoid main() { result = vec4(2, 0.5, 0.25, 1); }"));
    using enum TargetForm::EFormat;
    const std::pair<TargetForm::EFormat, Pixel> cases[] = {
        {USUAL, {128, 64, 32, 128}}, {HALF, {255, 64, 32, 128}}, {ONE, {128, 0, 0, 128}}, {TWO, {128, 64, 0, 128}}};
    material->Floats["Factor"] = 0.5f;
    for (const auto &[format, expected] : cases)
        for (const int32_t samples : {1, 4})
        {
            EXPECT_TRUE(TargetForm::IsSupported(format));
            RenderTexture *target = MakeTarget({.Width = 9, .Height = 9, .Format = format, .Samples = samples});
            camera->Target = target;
            material->Textures["Seen"] = target;
            const Pixel seen = Draw().At(20, 10);
            // Only the three colours are compared, not alpha.
            for (int i = 0; i < 3; ++i) EXPECT_NEAR(seen[i], expected[i], 1) << int(format) << ' ' << samples;
        }
}

TEST_F(Textures, ShowThePixelsThatTheGameSets)
{
    AddCamera();
    auto *pixels = New<PixelTexture>("fog", Picture(40, 20, GREEN));
    Keep(pixels);
    SpriteRenderer *sprite = AddSprite({}, WHITE);
    Sprite *whole = Sprite::Of(pixels, 1);
    Keep(whole);
    sprite->Sprite = whole;
    EXPECT_EQ(Draw().At(7, 3), GREEN);
    const std::shared_ptr<const Picture> shared = pixels->Share();
    // Share has handed out the picture before this change, so the holder must go on seeing the old
    // green.
    pixels->SetPixel(7, 3, {1, 0, 0, 0.5f});
    // In rows of 40 this would be the place of pixel (0, 4), which is why that one is checked for
    // green below.
    pixels->SetPixel(40, 3, {1, 0, 0}); // outside
    EXPECT_EQ(shared->At(7, 3), GREEN);
    Picture drawn = Draw();
    // Half clear red over the black background gives half the red, and the screen stays opaque.
    EXPECT_EQ(drawn.At(7, 3), Pixel(128, 0, 0, 255));
    EXPECT_EQ(drawn.At(8, 3), GREEN);
    EXPECT_EQ(drawn.At(0, 4), GREEN);
    pixels->HasColors = false;
    // With zero alpha, colours that are multiplied by it would vanish. As plain numbers they come
    // through unchanged.
    std::ranges::fill(pixels->Change(), Pixel(200, 100, 0, 0));
    EXPECT_EQ(Draw().At(7, 3), Pixel(200, 100, 0, 255)) << "numbers are not multiplied";

    pixels->SetPixel(0, 0, {0, 0, 1, 0.5f});
    PixelTexture *copy = PixelTexture::Load(pixels->ToPng());
    Keep(copy);
    // The picture holds colours under zero alpha as well, and these must survive the way through
    // PNG.
    EXPECT_EQ(copy->Pixels(), pixels->Pixels());
    EXPECT_THROW(copy->SetPixels({1, 2, 3}), std::invalid_argument);
    const Bytes wide = Picture(4097, 1).ToPng();
    // One pixel wider than 4096 is too much without a limit of one's own; the second argument
    // raises it.
    EXPECT_THROW(PixelTexture::Load(wide), std::runtime_error);
    Keep(PixelTexture::Load(wide, 5000));

    sprite->Sprite = ToSprite(Picture(2, 2, RED));
    // Capture reads what was drawn last, so the new sprite needs a frame first.
    Draw();
    PixelTexture *photo = PixelTexture::Capture({{18, 9}, {100, 2}}, nullptr);
    Keep(photo);
    // From 18 to the edge at 40 there are 22 columns, so the width of 100 is cut. The red sprite
    // covers pixels 19 and 20, hence black in column 0 and red in column 1.
    EXPECT_EQ(photo->Width(), 22) << "there is no more";
    EXPECT_EQ(photo->Content().At(0, 0), BLACK);
    EXPECT_EQ(photo->Content().At(1, 0), RED);
    RenderTexture *target = MakeTarget({.Width = 4, .Height = 4});
    target->Clear({1, 0, 0, 0.5f});
    photo = PixelTexture::Capture({{}, {4, 4}}, target);
    Keep(photo);
    // The target holds red multiplied by alpha, 128, and the captured texture has it divided out
    // again, 255.
    EXPECT_EQ(photo->Content().At(1, 0), Pixel(255, 0, 0, 128));
}
