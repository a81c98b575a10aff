/*
 * Tests two features that a camera can carry. GammaUIFix draws the canvas into a texture of its
 * own and lays it over the world through a material, while GrabRenderFeature publishes a reduced
 * copy of the camera's picture. The fixture reads features from JSON, attaches them to the camera
 * and reads their textures back from the global shader values.
 */
#include "engine/assets/DataAsset.h"
#include "engine/render/CameraFeatures.h"
#include "engine/render/TargetPool.h"
#include "tests/engine/ui/Desk.h"

#include <nlohmann/json.hpp>

using namespace Engine;

/// A camera that sees a unit of the world as a pixel, with a canvas before it, and features as studios write them.
class Passes : public Desk
{
protected:
    Passes()
    {
        mCanvas->Mode = Canvas::EMode::CAMERA;
        mCanvas->Camera = mCamera;
        mCamera->Background = {0, 0, 1};
    }
    ~Passes() override
    {
        // These values are global and would otherwise still be there for the next test.
        for (const char *name : {"_UITexture", "_ScreenGrabTexture"}) ShaderValues::Global.Textures.Erase(name);
        for (int i = 0; i < 40; ++i) TargetPool::EndFrame(); // lets go of what nobody takes any more
    }

    void AddFeature(const std::string &aJson)
    {
        // Whatever asset the JSON names, the resolver gives it the fixture's material.
        auto *feature = dynamic_cast<RenderFeature *>(
            ReadObject(ParseJson(aJson), [&](std::string_view, const Class &) { return mMaterial; }));
        Keep(feature);
        mCamera->Owner().GetOrAdd<CameraFeatures>()->Features.push_back(feature);
    }
    static Picture Published(const char *aName)
    {
        return dynamic_cast<RenderTexture &>(*ShaderValues::Global.Textures[aName]).Read();
    }

    Camera *mCamera = AddCamera();
    // Swaps red and green and leaves blue, so a pixel shows whether it has gone through the
    // material.
    Material *mMaterial = MaterialOf("#pragma fragment\nvoid main() { result = texture(_MainTex, uv).grba; }");
};

TEST_F(Passes, GiveScreensOtherColoursThanTheWorld)
{
    AddImage({0, 0}, {10, 20}, {1, 0, 0});
    EXPECT_EQ(Draw().At(5, 10), RED);
    AddFeature(R"({ "type": "GammaUIFix", "material": "Assets/swap.mat" })");
    // The second frame must not find remains of the first in the texture.
    for (int i = 0; i < 2; ++i)
    {
        const Picture picture = Draw();
        EXPECT_EQ(picture.At(5, 10), GREEN) << "red through the material";
        EXPECT_EQ(picture.At(20, 10), BLUE) << "the world";
        EXPECT_EQ(Published("_UITexture").At(5, 10), RED);
        EXPECT_EQ(Published("_UITexture").At(20, 10), CLEAR);
    }
    AddImage({20, 0}, {10, 20}, {1, 1, 1, 0.5f});
    DestroyNow(mMaterial);
    const Picture plain = Draw();
    EXPECT_EQ(plain.At(5, 10), RED);
    // Half white over blue: red is 0.5 * 255, about 128, while blue stays full.
    EXPECT_NEAR(plain.At(25, 10).r, 128, 1);
    EXPECT_EQ(plain.At(25, 10).b, 255) << "one sees through it to the world";
    AddImage({30, 0}, {10, 20}, {1, 0, 0})
        ->SetMaterial(MaterialOf("#pragma blend add\n#pragma fragment\nvoid main() { result = tint; }"));
    EXPECT_EQ(Draw().At(35, 10), Pixel(255, 0, 255, 255)) << "light covers nothing";

    // Without the feature the canvas is drawn directly, and the erased texture must not be
    // published again.
    mCamera->Owner().Get<CameraFeatures>()->SetEnabled(false);
    ShaderValues::Global.Textures.Erase("_UITexture");
    EXPECT_EQ(Draw().At(5, 10), RED);
    EXPECT_FALSE(ShaderValues::Global.Textures.Find("_UITexture"));
}

TEST_F(Passes, GiveShadersWhatTheCameraHasDrawn)
{
    AddFeature(R"({ "type": "GrabRenderFeature" })");
    AddFeature(R"({ "type": "GrabRenderFeature", "settings": { "textureName": "_Tiny", "sampleDown": 0.001 } })");
    AddImage({0, 0}, {20, 20}, {1, 0, 0});
    // By default the copy has half the size, rounded down: 1335 by 751 gives 667 by 375. For
    // `_Tiny`, 40 * 0.001 would be less than a pixel, so the width is held at 1.
    for (const auto &[size, copied] : {std::pair(glm::ivec2(40, 20), glm::ivec2(20, 10)), {{1335, 751}, {667, 375}}})
    {
        mSurface->Resize(size.x, size.y);
        Draw();
        const Picture picture = Published("_ScreenGrabTexture");
        EXPECT_EQ(glm::ivec2(picture.Width(), picture.Height()), copied);
        EXPECT_EQ(picture.At(4, 4), RED);
        EXPECT_EQ(picture.At(copied.x - 2, copied.y - 2), BLUE);
        EXPECT_EQ(Published("_Tiny").Width(), 1);
    }
    ShaderValues::Global.Textures.Erase("_Tiny");
}
