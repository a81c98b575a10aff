/*
 * Checks the picture that a page shows of what lies behind it, by reading pixels of a small
 * surface without a window. The fixture opens a page of red and blue halves; tests open a second
 * page above it and compare colours at the edge, beside the panel and after changes. Look runs
 * frames before it reads, and a page needs more than one to take its picture and show it, hence
 * the repeated looks. Later tests cover resizing, leftovers, a missing material and direct use by
 * scripts.
 */
#include "client/ui/backdrops/BlurToRawImage.h"

#include "client/sky/passes/GammaUIFix.h"
#include "client/ui/backdrops/BlurBackGround.h"
#include "engine/core/Files.h"
#include "engine/render/CameraFeatures.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "tests/client/ui/pages/Screens.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
constexpr Pixel RED(255, 0, 0, 255), GREEN(0, 255, 0, 255), BLUE(0, 0, 255, 255);

/// A page that is red on its left and blue on its right, and one that blurs it behind a green panel.
class Blurs : public Screens
{
protected:
    // Opens the red and blue page as page 1 and leaves the blurring one, page 2, to the tests.
    // Without aHasGlass neither the material nor its shader is packed. The scripts keep `half` and
    // `back` as globals, through which tests change the pages later.
    void Begin(bool aHasGlass = true)
    {
        const auto file = [](const std::string &aName)
        { return Files::ReadText(Source("content/Assets/GameResources/" + aName)); };
        Content content{{"City", R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                "components": [{ "type": "Engine.Image", "Color": "#0000ff" },
                    { "type": "Quillmark.UI.UILuaPage", "keyList": ["half"], "valueList": ["@Half:Engine.Image"] }],
                "children": [{ "name": "Half", "rect": { "AnchorMin": [0, 0], "AnchorMax": [0.5, 1], "SizeDelta": [0, 0] },
                    "components": [{ "type": "Engine.Image", "Color": "#ff0000" }] }] })"},
                        {"Diary", R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                "components": [{ "type": "Quillmark.UI.UILuaPage",
                    "keyList": ["back"], "valueList": ["@Back:Engine.RawImage"] }],
                "children": [
                    { "name": "Back", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                      "components": [{ "type": "Engine.RawImage" },
                          { "type": "Framework.UI.Component.V2.BlurToRawImage" }] },
                    { "name": "Panel", "rect": { "SizeDelta": [100, 100] },
                      "components": [{ "type": "Engine.Image", "Color": "#00ff00" }] }] })"}};
        constexpr const char *SHADER = "Shaders/Scene/DoBlurShader.shader";
        if (aHasGlass) content["others/GlassBlur.mat"] = file("others/GlassBlur.mat");
        if (aHasGlass) content[SHADER] = file(SHADER);
        Screens::Begin(content, R"lua(
            classes.City = { Init = function(self, page, widgets) half = widgets.half end }
            classes.Diary = { Init = function(self, page, widgets) back = widgets.back end })lua");
        Run("city = pages:OpenPage(1)");
        Run(2);
    }
    using Screens::Run;

    Picture Look(int aFrames = 1)
    {
        Run(aFrames);
        return mSurface->Read();
    }

    // It must stand before the renderer, which is built from it and has to be destroyed first.
    const std::unique_ptr<Surface> mSurface =
        Surface::Open({.Width = 300, .Height = 200, .Kind = Surface::EKind::OFF_SCREEN});
    const Renderer mRenderer{*mSurface};
};
}

TEST_F(Blurs, ShowSoftlyWhatLiesBehindAPageAndNothingOfItself)
{
    Begin();
    // The halves meet at 150 of 300 pixels, so 149 is the last red column and the edge is sharp
    // before anything blurs it.
    ASSERT_EQ(Look().At(149, 20), RED);
    ASSERT_EQ(Look().At(150, 20), BLUE);
    Run("story = pages:OpenPage(2)");
    // The first look lets the page take its picture, the second shows it.
    Look();
    const Picture blurred = Look();
    EXPECT_EQ(blurred.At(150, 100), GREEN);
    // Row 20 lies below the panel. From left to right red may only fall, by at most 40 a pixel
    // where a sharp edge would drop 255 at once, and blue must make up for it. At x = 0 the pixel
    // is compared with itself.
    for (int x = 0; x < 300; ++x)
    {
        const Pixel pixel = blurred.At(x, 20), before = blurred.At(std::max(x - 1, 0), 20);
        EXPECT_LE(pixel.r, before.r) << "no rings";
        EXPECT_LE(before.r - pixel.r, 40) << "no steps at " << x;
        EXPECT_LE(std::abs(pixel.r + pixel.b - 255), 3) << "nowhere darker";
        EXPECT_EQ(pixel.g, 0) << "nothing of the page's own";
        // The page behind is the same in every row, so the lowest and the highest row must match,
        // with no darker rim.
        EXPECT_EQ(blurred.At(x, 0), pixel);
        EXPECT_EQ(blurred.At(x, 199), pixel);
    }
    // Thirty pixels from the edge the colours are pure again, so the blur reaches less far than
    // that.
    EXPECT_EQ(blurred.At(120, 20), RED);
    EXPECT_EQ(blurred.At(180, 20), BLUE);

    // It stands still, until the page comes up again.
    Run("half.Color = Engine.Color(0, 0, 1)");
    // The half is blue by now, but the picture was taken while it was red. Only hiding and showing
    // the page takes a new one.
    EXPECT_EQ(Look().At(50, 20), RED);
    Run("pages:HidePage(story)");
    EXPECT_EQ(Look().At(50, 20), BLUE);
    Run("pages:ShowPage(story)");
    Look();
    EXPECT_EQ(Look().At(50, 20), BLUE);

    Run("back.Rect.SizeDelta = Engine.Vector2(-100, -80)");
    // Two more frames give the component the chance to set the size back, which it must not do.
    Run(2);
    EXPECT_EQ(FindFirst<RawImage>()->Rect().SizeDelta(), Vector2(-100, -80)) << "scripts may make panels of it";
}

TEST_F(Blurs, ShowWhatLiesBehindAlsoWhereScreensAreDrawnOnTheirOwn)
{
    Begin();
    auto *camera = SceneObject::Make("Camera")->Add<Camera>();
    auto *canvas = FindFirst<Canvas>();
    // The canvas is now drawn by a camera with a feature of its own, so what lies behind has to be
    // found in another way than above.
    canvas->Mode = Canvas::EMode::CAMERA;
    canvas->Camera = camera;
    const Ref<RenderFeature> feature = New<GammaUIFix>();
    camera->Owner().Add<CameraFeatures>()->Features = {feature};
    EXPECT_EQ(Look(2).At(120, 20), RED);
    Run("pages:OpenPage(2)");
    const Picture blurred = Look(3);
    EXPECT_EQ(blurred.At(150, 100), GREEN);
    EXPECT_EQ(blurred.At(120, 20), RED);
    EXPECT_EQ(blurred.At(180, 20), BLUE);
    // Neither the feature nor the global texture belongs to the fixture, so both are removed by
    // hand lest they reach the next test.
    DestroyNow(feature);
    ShaderValues::Global.Textures.Erase("_UITexture");
}

TEST_F(Blurs, KeepTheirShapeWhereTheWindowGetsAnother)
{
    Begin();
    Run(R"lua(
        local rect = half.Rect -- a square
        rect.AnchorMin, rect.AnchorMax = Engine.Vector2(0.5, 0.5), Engine.Vector2(0.5, 0.5)
        rect.SizeDelta = Engine.Vector2(300, 300)
        pages:OpenPage(2))lua");
    Run(3);
    // The page stays open through all sizes, so its picture has to follow the window. The last
    // size is the first again.
    for (const auto &[width, height] : {std::pair(300, 200), {300, 120}, {200, 300}, {300, 200}})
    {
        mSurface->Resize(width, height);
        const Picture picture = Look(2);
        Vector2 low(1000), high(0);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                if (picture.At(x, y).r > 127)
                {
                    low = glm::min(low, Vector2(x, y));
                    high = glm::max(high, Vector2(x, y));
                }
        // Needed beside the next check: with no red at all both sides would be 0 - 1000, equal and
        // yet wrong.
        EXPECT_GT(high.x - low.x, 20);
        EXPECT_NEAR(high.x - low.x, high.y - low.y, 4) << width << " x " << height;
    }
}

TEST_F(Blurs, LeaveNothingBehind)
{
    Begin();
    // Opens and closes the page aPages times and returns how many objects and bytes of render
    // textures are left.
    const auto change = [](int aPages)
    {
        for (int i = 0; i < aPages; ++i)
        {
            Run("story = pages:OpenPage(2)");
            Run(i % 4); // some close before there is a picture
            Run("pages:ClosePage(story)");
            Run();
        }
        return std::pair(Objects::Count(), FrameCost::Last.RenderTextures.Bytes);
    };
    // The first eight rounds, two of each waiting time from 0 to 3 frames, let things that are
    // made once come into being. A hundred more must then add nothing.
    const auto soon = change(8);
    EXPECT_EQ(change(100), soon);
}

TEST_F(Blurs, AreSharpWithoutTheirMaterialAndLieWhereThingsAre)
{
    // Both lines are expected because Begin(false) packs neither material nor shader. The picture
    // is then shown unblurred, which allows exact comparison below.
    const ExpectedLine missing("glassblur.mat not found"), failed("GlassBlur.mat failed");
    Begin(false);
    // Notches and corners of phones, from the lower left and the upper right. Some are turned while the page is there.
    for (const auto &[low, high] : {std::pair(Vector2(0, 18), Vector2(0, 36)),
                                    {{30, 0}, {0, 0}},
                                    {{0, 0}, {30, 0}},
                                    {{7.3f, 4.1f}, {22.9f, 11.7f}}})
    {
        // Insets both layers, as the red and blue page and the one opened on PLOT lie in different
        // ones. The upper right offset is negative because it is measured inwards.
        const auto cover = [](const Vector2 &aLow, const Vector2 &aHigh)
        {
            for (RectTransform *layer : {Proxy::Instance()->rootMain.Get(), Proxy::Instance()->rootPlot.Get()})
            {
                layer->SetOffsetMin(aLow);
                layer->SetOffsetMax(-aHigh);
            }
        };
        cover(low, high);
        const Picture before = Look();
        EXPECT_TRUE(before.At(0, 0) != RED || before.At(299, 199) != BLUE) << "pages keep clear of it";
        Run("diary = pages:OpenPage(2, nil, Quillmark.UI.EUILay.PLOT)");
        Look(2);
        // White behind the page would show through if its picture were missing, so equal pixels
        // prove that the picture covers it.
        Run("half.Color = Engine.Color(1, 1, 1)");
        const auto expectBefore = [&]
        {
            const Picture after = Look();
            for (int y = 0; y < 200; ++y)
                for (int x = 0; x < 300; ++x)
                    if (x < 80 || x > 220) // beside the panel
                        ASSERT_EQ(after.At(x, y), before.At(x, y)) << x << ", " << y << ", " << low.x << ", " << high.x;
        };
        expectBefore();
        // The insets change sides while the page is open, yet its picture must stay at the same
        // place on the screen.
        cover(high, low);
        expectBefore();
        Run("pages:ClosePage(diary) half.Color = Engine.Color(1, 0, 0)");
        Run();
    }
}

TEST_F(Blurs, WaitForABlurredPictureWhereSomebodyElseMakesIt)
{
    Begin();
    // With this switched off the page shows what lies behind it unblurred, until a picture is
    // handed in.
    Run("BlurBackGround.Instance.isRealTimeTendering = false pages:OpenPage(2)");
    EXPECT_EQ(Look(3).At(50, 20), RED) << "clear";
    Run(R"lua(
        target = Engine.RenderTexture(4, 4)
        target:Clear(Engine.Color(0, 1, 0))
        BlurBackGround.Instance._onBlurFinish(target))lua");
    // Plain green can only come from the script's target, so the page has taken it over.
    EXPECT_EQ(Look().At(50, 20), GREEN);
    // The page is closed when the picture arrives a second time, and the call must still go
    // through.
    Run("pages:ForceCloseByLay(1) BlurBackGround.Instance._onBlurFinish(target) target:Destroy()");
    Run();
}

TEST_F(Blurs, GiveScriptsTheWholeScreen)
{
    Begin();
    Run(R"lua(
        BlurBackGround.Instance:FetchBlurAll(function(texture)
            hear(texture.Width, texture.Height, texture:PixelAt(149, 3).r, texture:PixelAt(150, 3).b)
            texture:Destroy()
            soft = Engine.RenderTexture(30, 20)
            soft:Fill(texture, BlurBackGround.Instance.material)
        end)
        hear("asked"))lua");
    Run();
    EXPECT_EQ(Heard(), "asked 300 200 1.0 1.0 ");
}

TEST_F(Blurs, StayWhereScriptsPutThem)
{
    Begin();
    Run("pages:OpenPage(2)");
    Look(2);
    Run("back.Transform.OffsetMax = Engine.Vector2(0, -40)"); // below a title
    // The component fits itself to the screen, but in these frames it must leave the script's
    // offset of -40 alone.
    Look(2);
    Run("assert(back.Transform.OffsetMax.y == -40, back.Transform.OffsetMax.y)");
}
