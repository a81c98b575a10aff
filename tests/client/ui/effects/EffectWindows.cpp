/*
 * Measures effects by the box around the red pixels on the screen. One test drives a progress
 * window from Lua and compares the part left visible; the other resizes the screen and compares
 * how much an effect has grown.
 */
#include "tests/client/ui/ScriptDesk.h"

using namespace Engine;

namespace
{
class EffectWindows : public ScriptDesk
{
protected:
    /// Of what is red, in pixels.
    Vector2 Size()
    {
        const Picture picture = Draw();
        // The start values lie beyond any pixel used here, so without red the difference is
        // negative and becomes 0 x 0. The upper corner is exclusive: one red pixel gives 1 x 1.
        glm::ivec2 min(1000), max(0);
        for (int32_t x = 0; x < picture.Width(); ++x)
            for (int32_t y = 0; y < picture.Height(); ++y)
                if (picture.At(x, y) == RED)
                {
                    min = glm::min(min, {x, y});
                    max = glm::max(max, {x + 1, y + 1});
                }
        return glm::max(max - min, 0);
    }
};
}

TEST_F(EffectWindows, ShowAnEffectUpToTheProgress)
{
    SceneObject *bar = AddFor("bar", R"({ "rect": { "SizeDelta": [200, 40] },
        "components": [{ "type": "Quillmark.Framework.UI.UIEffectProgress", "mHorizontal": true, "mProgress": 0.25,
                         "mProgressRectTrans": "@Window" }],
        "children": [{ "name": "Window", "rect": {}, "components": [{ "type": "Engine.RectMask" }],
          "children": [{ "name": "Effect", "rect": { "SizeDelta": [400, 400] },
            "components": [{ "type": "Engine.Image", "Color": "#ff0000" }] }] }] })",
                              "Quillmark.Framework.UI.UIEffectProgress");
    EXPECT_EQ(Size(), Vector2(50, 40));
    // The cases build on each other, so their order matters. The bar is 200 x 40: a progress of
    // 0.75 upwards shows 40 * 0.75 = 30. The 0.25 set while there is no window is kept and shows
    // as 10 once a window is back.
    const std::pair<const char *, Vector2> cases[] = {
        {"bar.Progress = 0.5", {100, 40}},
        {"bar.Progress = 1.7; assert(bar.Progress == 1)", {200, 40}},
        {"bar.Progress = 0 / 0", {0, 0}},
        {"bar.Progress = 0.5; bar.Horizontal = false", {100, 40}}, // until the next progress
        {"bar.Progress = 0.75", {200, 30}},
        {"bar.ProgressRectTrans = nil; bar.Progress = 0.25", {200, 30}},
        {"bar.ProgressRectTrans = bar.Transform.Children[1]; bar:UpdateViewport()", {200, 10}},
    };
    for (const auto &[script, size] : cases)
    {
        Run(script);
        EXPECT_EQ(Size(), size) << script;
    }
    bar->MakeRect().SetSizeDelta({100, 80});
    bar->SetActive(false);
    bar->SetActive(true);
    EXPECT_EQ(Size(), Vector2(100, 20));
}

TEST_F(EffectWindows, GrowWithScreensOfOtherShapes)
{
    // The measure is a screen of 16:9. At 400 x 180 the width is 400 / 320 = 1.25 times as large,
    // so 36 becomes 45; at 400 x 300 the height is 300 / 225 times as large, which gives 48. "All"
    // takes the larger factor, and nothing shrinks below 36.
    const std::tuple<glm::ivec2, const char *, float> cases[] = {
        {{400, 180}, "Width", 45}, {{400, 180}, "Heigth", 36}, {{400, 180}, "All", 45},
        {{320, 180}, "Width", 36}, {{320, 180}, "Heigth", 36}, {{320, 180}, "All", 36},
        {{400, 300}, "Width", 36}, {{400, 300}, "Heigth", 48}, {{400, 300}, "All", 48},
    };
    for (const auto &[screen, mode, size] : cases)
    {
        mSurface->Resize(screen.x, screen.y);
        // Makes the scale be worked out anew for this screen instead of the one before.
        Run("Quillmark.GD.UI.EffectAdapScale.inited = false");
        SceneObject *effect = Add(std::string(R"({ "rect": { "SizeDelta": [36, 36] }, "components": [
            { "type": "Engine.Image", "Color": "#ff0000" },
            { "type": "Quillmark.GD.UI.EffectAdapScale", "adpMode": ")") +
                                  mode + "\" }] }");
        EXPECT_NEAR(Size().x, size, 1) << mode << " on " << screen.x << " x " << screen.y;
        mSurface->Resize(200, 200);
        Run("Quillmark.GD.UI.EffectAdapScale.Init()");
        EXPECT_NEAR(Size().y, size, 1) << "it stays as it was at first";
        // Otherwise its red pixels would count in the next case.
        DestroyNow(effect);
    }
}
