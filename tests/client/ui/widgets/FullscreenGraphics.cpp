/*
 * Has a script fit a background to the 400 by 400 screen, first freely, then in the shape of its
 * picture, and compares the rounded edges. At last it calls the same method on an object without a
 * graphic, which must report a line and switch itself off.
 */
#include "client/ui/widgets/FullscreenGraphics.h"

#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;

TEST_F(ScriptDesk, StretchesBackgroundsOverTheScreen)
{
    SceneObject *object = AddFor("back", R"({ "rect": {}, "components": [{ "type": "Engine.Image", "Color": "#ff0000" },
                                             { "type": "FullscreenGraphics" }] })",
                                 "FullscreenGraphics");
    Pass(0.02); // the canvas learns how large the screen is
    // The lower left and the upper right corner of what is red.
    const auto corners = [&]
    {
        // The rect is relative to the object's place, so both are added up to get edges on the
        // screen.
        const Engine::Rect rect = object->MakeRect().Rect();
        const auto place = Vector2(object->Transform().Position());
        std::string text;
        for (const float edge :
             {place.x + rect.Position.x, place.y + rect.Position.y, place.x + rect.Max().x, place.y + rect.Max().y})
            text += std::to_string(std::lround(edge)) + " ";
        return text;
    };
    Run("back:Fix(Engine.Vector2(0, 0), Engine.Vector2(0, 0), 0)");
    EXPECT_EQ(corners(), "0 0 400 400 ");
    // The size shrinks to 360 by 340, and the middle moves from 200, 200 to 190, 180.
    Run("back:Fix(Engine.Vector2(10, 20), Engine.Vector2(40, 60), 0)");
    EXPECT_EQ(corners(), "10 10 370 350 ");

    // In its own shape, twice as wide as high.
    auto *texture = New<Texture>("", Picture(64, 32, Pixel(255)));
    object->Get<Image>()->SetSprite(Sprite::Whole(*texture, {0.5f, 0.5f}));
    // 400 wide in a shape of 64 by 32 makes 200 high, so it spans 100 to 300; the other numbers
    // leave no trace here.
    Run("back.fixedAnchor = true back:Fix(Engine.Vector2(0, 0), Engine.Vector2(40, 60), 400)");
    EXPECT_EQ(corners(), "0 100 400 300 ");
    DestroyNow(texture);

    const ExpectedLine unfit("invalid/ineffective script");
    Run("plain = Engine.SceneObject():Add(FullscreenGraphics) plain:Fix(Engine.Vector2(0, 0), Engine.Vector2(0, 0), "
        "400) "
        "assert(not plain.Enabled)");
}
