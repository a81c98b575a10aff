/*
 * Draws an image under two material components and reads single points of the result. CutSprite
 * makes small pictures with sharp pixels, and ColorsAt turns drawn points into letters, so a
 * string like "R-B" shows colour and mask at once. The first test hands pictures to UIAlphaSprite
 * from C++ and Lua and looks after each step; the second flips the switch of UIReplaceMaterial
 * between draws.
 */
#include "client/ui/effects/UIAlphaSprite.h"
#include "client/ui/effects/UIReplaceMaterial.h"

#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::Framework::UI;

namespace
{
class Materials : public ScriptDesk
{
protected:
    /// A picture of one row, cut out of one that is larger by a pixel all around.
    Sprite *CutSprite(const std::vector<Pixel> &aRow)
    {
        Picture picture(int32_t(aRow.size()) + 2, 3, CLEAR);
        for (size_t x = 0; x < aRow.size(); ++x) picture.At(int32_t(x) + 1, 1) = aRow[x];
        Sprite *sprite = ToSprite(picture);
        // Smoothing would blend neighbours into colours that ColorsAt can only report as '-'.
        sprite->Texture->IsSmooth = false;
        sprite->Rect = {{1, 1}, {aRow.size(), 1}};
        return sprite;
    }
    static std::string ColorsAt(const Picture &aPicture, std::initializer_list<Vector2> aPoints)
    {
        std::string all;
        for (const Vector2 &point : aPoints)
        {
            const Pixel pixel = aPicture.At(int32_t(point.x), int32_t(point.y));
            all += pixel == RED ? 'R' : pixel == GREEN ? 'G' : pixel == BLUE ? 'B' : pixel == WHITE ? 'W' : '-';
        }
        return all;
    }
};
}

TEST_F(Materials, ShowAWindowOfASecondPictureInTheShapeOfTheFirst)
{
    Material *material = MaterialOf(R"(
#pragma property texture _ImageTex
#pragma property color _Color
#pragma property vector _UVAlphaRect
#pragma property vector _UVShowRect
#pragma fragment
void main()
{
    vec2 part = (uv - _UVAlphaRect.xy) / _UVAlphaRect.zw;
    result = texture(_ImageTex, _UVShowRect.xy + part * _UVShowRect.zw) * texture(_MainTex, uv).a;
})");
    Image *image = AddImage({0, 0}, {300, 100}, {});
    image->SetSprite(CutSprite({WHITE, CLEAR, WHITE}));
    SceneObject *object = &image->Owner();
    // The object sleeps while the fields are set, so that the component has them all when it
    // begins.
    object->SetActive(false);
    auto *alpha = object->Add<UIAlphaSprite>();
    alpha->MaterialTemp = material;
    alpha->Transform = &image->Rect();
    // 300 units times 0.01 give a window three pixels wide. Of red, green, blue, white and red it
    // shows the first three, and the clear middle of the shape hides the green.
    alpha->Scale = 0.01f;
    object->SetActive(true);
    const auto see = [&] { return ColorsAt(Draw(), {{50, 50}, {150, 50}, {250, 50}}); };

    alpha->SetImage(CutSprite({RED, GREEN, BLUE, WHITE, RED}));
    EXPECT_EQ(see(), "R-B");
    Lua().Globals().Set("alpha", alpha);
    // A pivot of 1 moves the window on by one pixel, to green, blue and white, with the blue
    // hidden.
    Run("alpha:SetPivotInfo(Engine.Vector2(1, 0), 0.01)");
    EXPECT_EQ(see(), "G-W");
    alpha->SetImage(CutSprite({BLUE})->Texture.Get()); // the sprite stays
    EXPECT_EQ(see(), "G-W");
    {
        const ExpectedLine line("GetSprite Error, ");
        alpha->SetImage(material);
    }
    // The image holds a material of its own that bears the template's name, not the template
    // itself.
    EXPECT_EQ(image->Material()->Name(), material->Name());
    EXPECT_NE(image->Material(), material);
    image->SetSprite(nullptr);
    Draw();
    EXPECT_FALSE(alpha->Enabled());
}

TEST_F(Materials, AreReplacedByASwitch)
{
    const auto paint = [&](const char *aColor)
    { return MaterialOf("#pragma fragment\nvoid main() { result = " + std::string(aColor) + "; }\n"); };
    Image *image = AddImage({0, 0}, {100, 100}, {});
    auto *replace = image->Owner().Add<UIReplaceMaterial>();
    replace->DefaultMaterial = paint("vec4(1, 0, 0, 1)");
    replace->ReplaceMaterial = paint("vec4(0, 1, 0, 1)");
    replace->TargetGraphic = image;
    for (const char *color : {"R", "G", "R"})
    {
        replace->ActiveReplaceMaterial = *color == 'G';
        EXPECT_EQ(ColorsAt(Draw(), {{50, 50}}), color);
    }
    // Declared before the component without a target exists, so that the message is awaited
    // whenever it comes.
    const ExpectedLine line("Target graphics is null!");
    image->Owner().Add<UIReplaceMaterial>();
    Draw();
}
