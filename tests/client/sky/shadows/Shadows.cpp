/*
 * Tests shadows drawn from a light's view, round shadows under figures, and the helpers for render
 * textures. ShadowMapRenderer draws the casters' layers with a camera of its own and publishes a
 * matrix, a texture and an opacity as global shader values, which the ground's material turns into
 * red. Its shaders come from PScrObjDataManager, while the level and the texture size are static
 * and hold for all renderers. ShadowLit instead moves, scales and fades an ordinary mesh below a
 * figure.
 */
#include "client/config/records/PScrObjDataManager.h"
#include "client/sky/shadows/RTUtility.h"
#include "client/sky/shadows/ShadowLit.h"
#include "client/sky/shadows/ShadowMapRenderer.h"
#include "engine/core/Files.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/TargetPool.h"
#include "engine/scene/Template.h"
#include "tests/engine/render/Stage.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

using namespace Engine;

/// A ground at height 0, seen from above as a pixel for each unit: red where a shadow falls. What throws it is on layer
/// 3; the camera sees only layer 0.
class Shadows : public Stage
{
protected:
    static constexpr int32_t CASTERS = 3;

    Shadows()
    {
        ShadowMapRenderer::textureSize = ShadowMapRenderer::Dimension::x512;
        mCamera->Transform().SetAngles({90, 0, 0});
        // A mask, not a number: bit 0 stands for layer 0. The casters thus never cover the ground
        // in the picture.
        mCamera->Layers = 1;
        // Red is the opacity times the shadow texture, looked up at the place on the ground
        // through the matrix. The opacity defaults to 0, so the ground stays black while no
        // renderer publishes one.
        AddSquare({0, 0, 0}, 40)
            ->SetMaterial(MaterialOf("#pragma property matrix _ShadowMatrix\n#pragma property texture _ShadowTexture\n"
                                     "#pragma property float _ShadowOpacity = 0\n#pragma fragment\nvoid main() { "
                                     "result = vec4(_ShadowOpacity "
                                     "* texture(_ShadowTexture, (_ShadowMatrix * vec4(place, 1)).xy).r, 0, 0, 1); }"));
        auto *shaders = SceneObject::Make("Shaders")->Add<PScrObjData::PScrObjDataManager>();
        shaders->replacementShadowShader = Sample("cast.shader");
        shaders->processShadowShader = Sample("soften.shader");
    }
    ~Shadows() override
    {
        // The level is static, so it is put back for whatever runs next.
        ShadowMapRenderer::shadowLV = 2;
        for (int i = 0; i < 40; ++i) TargetPool::EndFrame();
    }

    Ref<Shader> Sample(const std::string &aName)
    {
        const Bytes text = Files::Read(Source("content/Assets/GameResources/Shadows/" + aName));
        return MaterialOf({text.begin(), text.end()})->Shader;
    }
    MeshRenderer *AddSquare(const Vector3 &aPosition, float aHalf, int32_t aLayer = 0)
    {
        auto *renderer = SceneObject::Make("Square")->Add<MeshRenderer>();
        renderer->Transform().SetPosition(aPosition);
        renderer->Owner().SetLayer(aLayer);
        renderer->OwnMesh()->SetPoints(
            {{-aHalf, 0, -aHalf}, {-aHalf, 0, aHalf}, {aHalf, 0, aHalf}, {aHalf, 0, -aHalf}});
        renderer->OwnMesh()->SetTriangles({0, 1, 2, 2, 3, 0}, 0);
        return renderer;
    }
    ShadowMapRenderer *AddShadows(int32_t aLevel)
    {
        ShadowMapRenderer::shadowLV = aLevel;
        auto *shadows = mCamera->Owner().Add<ShadowMapRenderer>();
        shadows->castShadowLayers = 1 << CASTERS;
        shadows->shadowOpacity = 1;
        shadows->lightTransform = mLight;
        return shadows;
    }
    /// How dark the shadow is around that place on the ground.
    int32_t ShadowAt(const Vector2 &aPlace) { return Draw().At(int32_t(20 + aPlace.x), int32_t(10 + aPlace.y)).r; }

    Camera *mCamera = AddCamera({0, 50, 0});
    // A Ref, since one test destroys the light and the renderer has to notice that.
    Ref<Transform> mLight = &SceneObject::Make("Light")->Transform();
};

TEST_F(Shadows, FallWhereTheLightPutsThem)
{
    AddSquare({0, 5, 0}, 1.4f, CASTERS);
    AddSquare({10, 5, 0}, 1.4f, CASTERS + 1); // on another layer
    AddSquare({-10, -5, 0}, 1.4f, CASTERS);   // under water
    AddShadows(1);
    constexpr float LOW = 17.4576f; // shines down by 0.3: its shadows fall as if by 0.3 * 4.1
    // A caster at height 5 throws its shadow 5 units away at 45 degrees, which for a turn of -45
    // is about 3.5 on each axis. For LOW the distance is 5 * cos / (0.3 * 4.1) = 4.77 / 1.23,
    // about 3.9, instead of nearly 16. The square covers 2.8 * 2.8 units, hence about 8 pixels.
    for (const auto &[angles, place] : {std::pair(Vector3(90, 0, 0), Vector2(0, 0)),
                                        {{45, 90, 0}, {5, 0}},
                                        {{45, 180, 0}, {0, -5}},
                                        {{45, -45, 0}, {-3.5f, 3.5f}},
                                        {{LOW, 90, 0}, {3.9f, 0}}})
    {
        mLight->SetAngles(angles);
        const Picture picture = Draw();
        Vector2 middle(0);
        int32_t count = 0;
        for (int32_t y = 0; y < 20; ++y)
            for (int32_t x = 0; x < 40; ++x)
                if (picture.At(x, y).r > 128)
                {
                    // Measured between pixels: the middle of 40 columns lies between columns 19
                    // and 20, which are half a unit away from it.
                    middle += Vector2(x - 19.5f, y - 9.5f);
                    ++count;
                }
        // Has to end the test here, as the next line divides by the count.
        ASSERT_GT(count, 0) << angles.y;
        EXPECT_LT(glm::distance(middle / float(count), place), 0.6f) << angles.x << " " << angles.y;
        EXPECT_NEAR(count, 8, 5);
    }
}

TEST_F(Shadows, ReachAsFarAsTheCameraSeesThem)
{
    ShadowMapRenderer *shadows = AddShadows(1);
    const auto check = [&](float aFar)
    {
        Draw();
        // The shadow camera must span the longest diagonal of the visible space, from a near
        // corner to the opposite far one. With a field of view of 30 degrees, half of it gives
        // tan(15); near and far halves add up to `side`, doubled across since the picture is twice
        // as wide as high.
        const float near = aFar * shadows->nearPlaneOffset, side = std::tan(glm::radians(15.0f)) * (near + aFar);
        const float diameter = glm::length(Vector3(side * 2, side, aFar - near));
        EXPECT_NEAR(SceneObject::Find("_Shadow Camera")->Get<Camera>()->Height, diameter, 0.01f);
    };
    mCamera->FieldOfView = 30;
    mCamera->Transform().SetPosition({0, 10, 0});
    check(23);
    mCamera->Transform().SetAngles({0, 0, 0});
    check(33);
    shadows->shadowDistance = 100;
    check(70);
    // Such a light never reaches the ground at an angle, yet the size must stay finite and the
    // same.
    mLight->SetAngles({0, 0, 0}); // level light
    check(70);
}

TEST_F(Shadows, AreSoftOrHardOrNone)
{
    AddSquare({0, 5, 0}, 3, CASTERS);
    mLight->SetAngles({90, 0, 0});
    for (const auto &[level, isSoft] : {std::pair(1, false), {2, true}})
    {
        ShadowMapRenderer *shadows = AddShadows(level);
        shadows->blurSize = 4;
        EXPECT_GT(ShadowAt({0, 0}), 200);
        // The caster's edge lies at 3, so a hard shadow is either full or absent here, while only
        // a blurred one gives a value in between.
        const int32_t edge = ShadowAt({3, 0});
        EXPECT_EQ(edge > 20 && edge < 200, isSoft) << edge;
        shadows->shadowOpacity = 0;
        EXPECT_EQ(ShadowAt({0, 0}), 0);
        EXPECT_FALSE(ShaderValues::Global.HasKeyword("OCEAN_BATTLESHADOW")) << "what nobody sees costs nothing";
        DestroyNow(shadows);
        EXPECT_EQ(ShadowAt({0, 0}), 0);
    }
    const size_t objects = Objects::Count();
    AddShadows(0);
    EXPECT_EQ(ShadowAt({0, 0}), 0);
    // At level 0 the component itself is the only new object; no shadow camera or texture is made
    // for it.
    EXPECT_EQ(Objects::Count(), objects + 1);
    AddShadows(1);
    EXPECT_GT(ShadowAt({0, 0}), 200);
    DestroyNow(PScrObjData::PScrObjDataManager::Instance());
    EXPECT_EQ(ShadowAt({0, 0}), 0) << "nobody has shaders for them any more";
}

TEST_F(Shadows, GoOnThoughOtherScenesComeAndGo)
{
    AddSquare({0, 5, 0}, 3, CASTERS);
    mLight->SetAngles({90, 0, 0});
    ShadowMapRenderer *shadows = AddShadows(2);
    EXPECT_GT(ShadowAt({0, 0}), 200);
    SceneObject *other = SceneObject::Make("Other scene");
    // A second manager without any shaders. The first one's must stay in use both while this one
    // is there and after it has gone.
    other->Add<PScrObjData::PScrObjDataManager>();
    EXPECT_GT(ShadowAt({0, 0}), 200);
    DestroyNow(other);
    EXPECT_GT(ShadowAt({0, 0}), 200);
    for (const bool isOn : {false, true, false})
    {
        shadows->EnableCamera(isOn);
        EXPECT_EQ(ShadowAt({0, 0}) > 200, isOn) << "none that stand still";
    }
}

TEST_F(Shadows, OfAShaderWithATagAreThoseThatSayTheSame)
{
    const auto shaderOf = [&](const std::string &aTag)
    { return MaterialOf("#pragma tag ShadowType " + aTag + "\n#pragma fragment\nvoid main() { result = vec4(1); }"); };
    // The shader that draws the casters carries a tag, so only casters whose own shader has the
    // same value for it are drawn.
    PScrObjData::PScrObjDataManager::Instance()->replacementShadowShader = shaderOf("Ship")->Shader;
    AddSquare({0, 5, 0}, 2, CASTERS)->SetMaterial(shaderOf("Ship"));
    AddSquare({10, 5, 0}, 2, CASTERS)->SetMaterial(shaderOf("Gull"));
    mLight->SetAngles({90, 0, 0});
    AddShadows(1);
    EXPECT_EQ(ShadowAt({0, 0}), 255);
    EXPECT_EQ(ShadowAt({10, 0}), 0);
}

TEST_F(Shadows, ShareATextureAndSayOnceThatThereIsNoLight)
{
    ShadowMapRenderer *one = AddShadows(2), *other = AddCamera({0, 9, 0})->Owner().Add<ShadowMapRenderer>();
    other->lightTransform = mLight;
    Draw();
    // The Ref doesn't keep the texture alive but becomes empty when it is destroyed. This shows
    // that the texture outlives one of its two users and goes with the last.
    const Ref<Texture> texture = ShaderValues::Global.Textures["_ShadowTexture"];
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->Name(), "Shadow Map Final");
    EXPECT_EQ(texture->Width(), 512);
    DestroyNow(&other->Owner());
    EXPECT_TRUE(texture);

    DestroyNow(&mLight->Owner());
    {
        // Expects the line for a single frame; the frame after this block must not repeat it.
        const ExpectedLine line("Light is Null!");
        Draw();
    }
    EXPECT_EQ(ShaderValues::Global.Floats["_ShadowOpacity"], 0) << "they go with their light";
    Draw(); // without another word
    // The renderer is destroyed while its camera is off, and has to clean up all the same.
    one->EnableCamera(false);
    DestroyNow(one);
    EXPECT_FALSE(texture);
    EXPECT_EQ(SceneObject::Find("_Shadow Camera"), nullptr);
}

TEST_F(Shadows, AreRoundUnderAFigureAndFadeWhileItJumps)
{
    Material *round = MaterialOf("#pragma property float _Alpha = 1\n#pragma fragment\nvoid main() {}");
    round->SetShared(true);
    const auto add = [&](const std::string &aFields)
    {
        // "@" and "@Foot" refer to objects within the figure. The original is destroyed after
        // copying, so the copy's references have to lead to its own parts.
        SceneObject *made =
            ReadTemplate(R"({ "name": "Figure", "children": [
                { "name": "Chest", "position": [1, 1, 2] }, { "name": "Foot" },
                { "name": "Shadow", "scale": [2, 1, 2], "components": [
                    { "type": "ShadowLit", "TransChest": "@Chest", "SlotOffsetFromZero": [0, -0.05, 1], )" +
                             aFields + R"( }, { "type": "Engine.MeshRenderer", "Material": "round" }] }] })",
                         "figure", [&](std::string_view, const Class &) { return round; });
        SceneObject *figure = SceneObject::Copy(*made);
        DestroyNow(made);
        return &figure->Transform();
    };
    Engine::Transform *figure = add(R"("Use": true, "Scale": 3, "TransZero": "@", "TransFoot": "@Foot")");
    Engine::Transform &shadow = *figure->Children()[2];
    // The scale from the template times Scale: 2 * 3, 1 * 3, 2 * 3.
    EXPECT_EQ(shadow.LocalScale(), Vector3(6, 3, 6));
    const auto alphaAt = [&](float aHeight)
    {
        figure->SetPosition({5, aHeight, 0});
        Draw();
        // The shadow follows the chest sideways: x is 5 + 1 + 0 and z is 0 + 2 + 1. Its height
        // stays at 0.05 however high the figure jumps.
        EXPECT_TRUE(Same(shadow.Position(), {6, 0.05f, 3}));
        const float *alpha = shadow.Owner().Get<MeshRenderer>()->Material()->Floats.Find("_Alpha");
        return alpha ? *alpha : -1;
    };
    // The order matters, as each height follows the one before. At first nothing has been written,
    // hence -1. Then alpha is 1 - height: 0.4 gives 0.6. A change of only 0.005 is passed over, so
    // 0.705 keeps 0.3. Height 2 is held at 0, and below the ground there is no shadow.
    for (const auto &[height, alpha] : {std::pair(0.0f, -1.0f),
                                        {0.4f, 0.6f},
                                        {0.7f, 0.3f},
                                        {0.705f, 0.3f},
                                        {2, 0},
                                        {0, 1},
                                        {-0.1f, 0},
                                        {0, 1},
                                        {0.5f, 0.5f}})
        EXPECT_NEAR(alphaAt(height), alpha, 1e-5f) << height;
    EXPECT_FALSE(round->Floats.Find("_Alpha")) << "others have shadows of their own";
    round->SetShared(false);

    Engine::Transform *other = &SceneObject::Copy(figure->Owner())->Transform();
    const Engine::Transform &copied = *other->Children()[2];
    // Copying a figure already in use must not apply Scale again, which would give 18, 9, 18.
    EXPECT_EQ(copied.LocalScale(), Vector3(6, 3, 6));
    const auto alphaOfCopy = [&] { return *copied.Owner().Get<MeshRenderer>()->Material()->Floats.Find("_Alpha"); };
    EXPECT_NEAR(alphaAt(0), 1, 1e-5f);
    EXPECT_EQ(alphaOfCopy(), 0.5f) << "only the first one has landed";
    other->SetPosition({});
    EXPECT_NEAR(alphaAt(0.4f), 0.6f, 1e-5f);
    EXPECT_EQ(alphaOfCopy(), 1);

    EXPECT_FALSE(add(R"("TransZero": "@", "TransFoot": "@Foot")")->Children()[2]->Owner().Active());
    // Use is set, but the transforms for foot and zero are missing: the shadow reports it and is
    // switched off.
    const ExpectedLine line("没有设置slot_foot 或 slot_zero  Figure");
    EXPECT_FALSE(add(R"("Use": true)")->Children()[2]->Owner().Active());
}

TEST_F(Shadows, AreDrawnOnTexturesOfAllForms)
{
    EXPECT_THROW(RTUtility::Create(nullptr), std::invalid_argument);
    RTSettings &settings = *RTSettings::instance;
    // These settings are a shared instance, so they are reset before the test fills them in.
    settings.Reset();
    settings.name = "Two";
    settings.width = 4;
    settings.height = 2;
    settings.filer = FilterMode::Point;
    settings.format = RTSettings::EFormat::TWO;
    RenderTexture *target = RTUtility::Create(RTSettings::instance);
    EXPECT_EQ(target->Form(),
              (TargetForm{
                  .Width = 4, .Height = 2, .Format = RTSettings::EFormat::TWO, .HasDepth = false, .IsSmooth = false}));
    // The shader writes uv.x as green. The last of four pixels has its centre at 3.5 / 4 = 0.875,
    // and 0.875 * 255 is about 223.
    RTUtility::Blit(*target, MaterialOf("#pragma fragment\nvoid main() { result = vec4(0, uv.x, 0, 1); }"), 0);
    EXPECT_NEAR(target->Read().At(3, 0).g, 223, 1);
    RTUtility::Clear(*target, {1, 0, 0}, true);
    EXPECT_EQ(target->Read().At(3, 0), RED);
    RTUtility::Release(target);
    // Unlike Create(), which throws, Release() accepts null.
    RTUtility::Release(nullptr);
}
