/*
 * Draws small scenes through one or more cameras and compares single pixels of the result. The
 * fixture's surface is 40 by 20 pixels and a camera sees 20 units of height unless told otherwise,
 * so a unit is a pixel and the world point in front of the camera lands at (20, 10). The tests
 * change a camera's place, matrices, order, layers, stack or target between calls of Draw, each of
 * which draws a whole frame. What is drawn on textures is read back directly or seen through
 * sprites that show them.
 */
#include "Stage.h"

#include "engine/render/MeshRenderer.h"
#include "engine/render/RenderPass.h"

using namespace Engine;

namespace
{
using Cameras = Stage;
}

TEST_F(Cameras, SeeTheirHeightOfTheWorldFromWhereTheyAre)
{
    // The sprite is 4 wide in the middle of the view, so it covers the columns 18 to 21.
    Camera *camera = AddCamera({5, 0, -10});
    AddSprite({5, 0, 0}, RED, 4);
    AddSprite({5, 8, -20}, GREEN, 4); // behind it
    Picture picture = Draw();
    EXPECT_EQ(picture.At(18, 10), RED);
    EXPECT_EQ(picture.At(17, 10), BLACK);
    EXPECT_EQ(picture.At(20, 18), BLACK);

    // Half the height doubles the scale to 2 pixels a unit: the sprite now spans 16 to 23 across
    // and 6 to 13 upwards.
    camera->Height = 10;
    EXPECT_EQ(Draw().At(16, 13), RED);

    // The width follows from the surface's shape.
    mSurface->Resize(10, 20);
    // 10 pixels at 2 a unit show 5 units, from -2.5 on; the sprite's edge at -2 is at pixel 1. The
    // scale is still set by the height alone.
    picture = Draw();
    EXPECT_EQ(picture.Width(), 10);
    EXPECT_EQ(picture.At(1, 13), RED);
    EXPECT_EQ(picture.At(1, 14), BLACK);

    // From the other side the sprite's back is seen, which is drawn as well.
    camera->Transform().SetPosition({5, 0, 10});
    camera->Transform().SetAngles({0, 180, 0});
    EXPECT_EQ(Draw().At(1, 13), RED);
}

TEST_F(Cameras, DrawTheirLayersOneOverTheOther)
{
    AddSprite({}, RED);
    AddSprite({4, 0, 0}, GREEN)->Owner().SetLayer(5);
    Camera *world = AddCamera(), *front = AddCamera();
    world->Layers = 1 << 0;
    world->Background = {0, 0, 1};
    front->Layers = 1 << 5;
    // A background without alpha leaves the picture of the cameras before it in place.
    front->Background.a = 0;
    front->Order = 1;
    Picture picture = Draw();
    EXPECT_EQ(picture.At(20, 10), RED);
    EXPECT_EQ(picture.At(24, 10), GREEN);
    EXPECT_EQ(picture.At(0, 0), BLUE);

    // Now world comes last, and its opaque background covers the green sprite.
    world->Order = 2;
    picture = Draw();
    EXPECT_EQ(picture.At(20, 10), RED);
    EXPECT_EQ(picture.At(24, 10), BLUE);

    world->Owner().SetActive(false);
    EXPECT_EQ(Draw().At(0, 0), BLACK);
}

TEST_F(Cameras, DrawTheirStacksBeforeTheNextOnes)
{
    // The sprites are 8, 6, 4 and 2 wide, so they reach 4, 3, 2 and 1 pixels from the middle.
    // Pixels 20 to 23 thus show who was drawn last at each reach; only world's sprite gets to 23.
    Camera *world = AddCamera(), *screens = AddCamera(), *low = AddCamera(), *high = AddCamera();
    for (Camera *camera : {world, screens, low, high}) camera->Background.a = 0;
    // Each has a sprite in the middle, and one that reaches further the lower it is.
    for (const auto &[camera, layer, color] :
         {std::tuple(world, 0, WHITE), {low, 1, RED}, {high, 2, GREEN}, {screens, 3, BLUE}})
    {
        camera->Layers = 1 << layer;
        AddSprite({}, color, 8 - 2 * layer)->Owner().SetLayer(layer);
    }
    screens->Order = 1;
    // An overlay is drawn only as part of another camera's stack; its own order, though highest
    // here, doesn't bring it to the screen.
    low->Order = high->Order = 9;
    low->IsOverlay = high->IsOverlay = true;
    const auto expect = [&](std::vector<Pixel> aFromTheMiddle, const char *aWhat)
    {
        const Picture picture = Draw();
        for (int32_t i = 0; i < 4; ++i) EXPECT_EQ(picture.At(20 + i, 10), aFromTheMiddle[size_t(i)]) << aWhat << i;
    };
    expect({BLUE, WHITE, WHITE, WHITE}, "without a stack");
    // Empty entries are passed over. The stack is drawn right after world and before screens,
    // which has its own turn at order 1, so blue stays on top.
    world->Stack = {low, nullptr, high, screens};
    expect({BLUE, GREEN, RED, WHITE}, "in order");
    // An overlay or a higher order doesn't make a camera the main one, but IsMain does.
    EXPECT_EQ(Camera::Main(), world);
    screens->IsMain = true;
    EXPECT_EQ(Camera::Main(), screens);
    screens->IsMain = false;
    // low now covers high's smaller sprite entirely, so green is gone from both pixels.
    world->Stack = {high, low};
    expect({BLUE, RED, RED, WHITE}, "the other way round");
    DestroyNow(&low->Owner());
    expect({BLUE, GREEN, WHITE, WHITE}, "one is gone");
    // A stack isn't drawn without the camera that holds it, even though low's and high's own
    // components were never disabled.
    world->SetEnabled(false);
    expect({BLUE, BLACK, BLACK, BLACK}, "they go with it");
}

TEST_F(Cameras, SeeDistantThingsSmallerWithPerspective)
{
    Camera *camera = AddCamera({0, 0, -10});
    camera->FieldOfView = 90; // 20 units high where it is 10 away: a pixel each
    AddSprite({0, 0, 0}, RED, 4);
    // 20 away, 40 units fit into the height, half a pixel each: 8 units become 4 pixels around 20
    // + 10, the columns 28 to 31.
    AddSprite({20, 0, 10}, GREEN, 8);
    AddSprite({0, 0, -11}, BLUE, 40); // behind it
    Picture picture = Draw();
    EXPECT_EQ(picture.At(18, 10), RED);
    EXPECT_EQ(picture.At(17, 10), BLACK);
    EXPECT_EQ(picture.At(28, 10), GREEN);
    EXPECT_EQ(picture.At(27, 10), BLACK);
    EXPECT_EQ(picture.At(32, 10), BLACK);

    // Runs the conversions with perspective, without it and, for the negative value, with a
    // projection set by hand that isn't centred.
    for (float fieldOfView : {90.0f, 0.0f, -1.0f})
    {
        camera->FieldOfView = fieldOfView;
        camera->Transform().SetPosition({0.1f, 0.7f, -10.3f});
        camera->Transform().SetAngles({10, 20, 0});
        if (fieldOfView < 0) camera->SetProjection(Camera::Orthographic(-5, 25, 3, 9, 1, 50));
        const Vector3 point(3, 4, 5), seen = camera->WorldToScreen(point);
        // z carries the distance from the camera, so that the way back to the world is unique.
        EXPECT_LT(glm::distance(camera->ScreenToWorld(seen), point), 1e-4f);
        EXPECT_GT(seen.z, 10);
        // The 2 is the surface's width by its height. View coordinates run from -1 to 1, hence + 1
        // and half of the 40 by 20 pixels.
        const Vector4 view = camera->ToView(2) * Vector4(point, 1);
        EXPECT_NEAR((view.x / view.w + 1) * 20, seen.x, 1e-3f);
        EXPECT_NEAR((view.y / view.w + 1) * 10, seen.y, 1e-3f);
        const Vector3 own = camera->WorldToScreen(camera->Transform().Position());
        // With the projection set by hand the camera's own place isn't at the centre. There the
        // value is compared with itself, which only demands that it is finite.
        EXPECT_LT(glm::distance(own, fieldOfView < 0 ? own : Vector3(20, 10, 0)), 1e-5f);
        const Vector3 place = camera->WorldToViewport(point);
        EXPECT_NEAR(place.x, seen.x / 40, 1e-5f);
        EXPECT_LT(glm::distance(camera->ViewportToWorld(place), point), 1e-4f);
    }
}

TEST_F(Cameras, SeeAsTheirMatricesSay)
{
    Camera *camera = AddCamera({0, 0, -10});
    auto *mesh = New<Mesh>("triangle"); // seen from its front alone
    // The slanting edge runs from (0, -4) to (8, 4), so in row 12 the triangle begins at column 20
    // and ends past 26.
    mesh->SetPoints({{0, -4, 0}, {0, 4, 0}, {8, 4, 0}});
    mesh->SetTriangles({0, 1, 2}, 0);
    Keep(mesh);
    auto *renderer = SceneObject::Make("Triangle")->Add<MeshRenderer>();
    renderer->SetMesh(mesh);
    const auto isAt = [&](int32_t aX) { return Draw().At(aX, 12) == WHITE; };
    EXPECT_TRUE(isAt(21) && !isAt(18));
    // Half of the usual width, from the left edge on.
    camera->SetProjection(Camera::Orthographic(-20, 0.5f, -10, 10, 0, 100));
    // 20.5 units now fill 40 pixels, which puts the triangle's left edge at about column 39.
    EXPECT_TRUE(isAt(39) && !isAt(21));
    camera->ResetMatrices();
    const Matrix toCamera = camera->ToCamera();
    // Moving the camera loses sight of the triangle; a matrix set by hand then outweighs the
    // transform and brings it back.
    camera->Transform().SetPosition({100, 0, -10});
    EXPECT_FALSE(isAt(21));
    camera->SetToCamera(toCamera);
    EXPECT_TRUE(isAt(21));
    // Mirroring turns the order of the corners round, yet the front has to remain the visible
    // side.
    camera->SetToCamera(glm::scale(Matrix(1), {-1, 1, 1}) * toCamera); // a mirror
    EXPECT_TRUE(isAt(18) && !isAt(21));
}

TEST_F(Cameras, DrawOnTexturesThatOthersShow)
{
    Camera *inner = AddCamera({100, 0, -10}), *outer = AddCamera();
    auto *target = New<RenderTexture>("mirror", 4, 4);
    Keep(target);
    // One Draw has to fill the texture before outer shows it. The 4 by 4 pixels appear 4 units
    // wide at columns 18 to 21 and rows 8 to 11, so (3, 3) of the texture is seen at (21, 11).
    inner->Target = target;
    inner->Height = 4;
    inner->Background = {0, 0, 1};
    AddSprite({101, 1, 0}, GREEN);
    Sprite *mirror = Sprite::Of(target, 1);
    Keep(mirror);
    SceneObject::Make("Mirror")->Add<SpriteRenderer>()->Sprite = mirror;
    const Picture picture = Draw();
    EXPECT_EQ(picture.At(18, 8), BLUE);
    EXPECT_EQ(picture.At(21, 11), GREEN);
    EXPECT_EQ(picture.At(22, 10), BLACK);
    EXPECT_EQ(target->Read().At(3, 3), GREEN);
    // A camera that draws on a texture isn't taken as the main one, though it was added first.
    EXPECT_EQ(Camera::Main(), outer);
}

TEST_F(Cameras, BeginTheirTexturesAnewInEachFrame)
{
    Camera *inner = AddCamera(), *second = AddCamera();
    auto *target = New<RenderTexture>("portrait", 40, 20);
    Keep(target);
    inner->Target = second->Target = target;
    // Neither background covers anything, so what was there before can only vanish because the
    // texture is emptied once a frame, before the first camera but not before the second.
    inner->Background.a = second->Background.a = 0;
    second->Layers = 1 << 5;
    second->Order = 1;
    SpriteRenderer *sprite = AddSprite({}, RED, 4);
    AddSprite({10, 0, 0}, GREEN)->Owner().SetLayer(5);
    Draw();
    EXPECT_EQ(target->Read().At(20, 10), RED);
    EXPECT_EQ(target->Read().At(30, 10), GREEN);
    sprite->Transform().SetPosition({-10, 0, 0});
    Draw();
    EXPECT_EQ(target->Read().At(20, 10), CLEAR);
    EXPECT_EQ(target->Read().At(10, 10), RED);
    inner->Background = {1, 1, 1, 0.5f};
    Draw();
    EXPECT_EQ(target->Read().At(20, 10), Pixel(128)); // multiplied by alpha, as all that is drawn
}

TEST_F(Cameras, ShowTexturesSmallAsTheyAreNow)
{
    Camera *inner = AddCamera({100, 0, -10});
    AddCamera();
    auto *target = New<RenderTexture>("map", 32, 32);
    Keep(target);
    inner->Target = target;
    // The shown picture is therefore always that of the frame before: black at first, then red.
    // The sprite shrinks 32 pixels to 4, so smaller versions of the texture, where they are used,
    // must be renewed with it.
    inner->Order = 1; // after it is shown for the first time
    inner->Background = {1, 0, 0};
    Sprite *map = Sprite::Of(target, 8);
    Keep(map);
    SceneObject::Make("Map")->Add<SpriteRenderer>()->Sprite = map;
    EXPECT_EQ(Draw().At(20, 10), BLACK);
    EXPECT_EQ(Draw().At(20, 10), RED);
    inner->Background = {0, 1, 0};
    // This frame still shows red but fills the texture with green for the next one.
    Draw();
    EXPECT_EQ(Draw().At(20, 10), GREEN);
    EXPECT_EQ(target->AlphaAt(1, 1), 255);
    inner->Background.a = 0;
    Draw();
    EXPECT_EQ(target->AlphaAt(1, 1), 0);
}

namespace
{
/// Has the rest of the picture drawn on a texture, or brings that back through a material.
class Detour : public RenderPass
{
public:
    Detour(int32_t aMoment, RenderTexture &aTexture, Material *aMaterial)
        : RenderPass(aMoment), mTexture(aTexture), mMaterial(aMaterial)
    {
    }
    void Draw(Renderer &aRenderer, Camera &) override
    {
        // Without a material, all that follows lands on the texture. With one, drawing returns to
        // the camera's own target, and the texture is laid over what is there.
        aRenderer.SetTarget(mMaterial ? nullptr : &mTexture);
        if (mMaterial) aRenderer.Painter().Fill({.Material = mMaterial, .Picture = &mTexture});
    }

private:
    // Only referred to, so the texture has to outlive the passes.
    RenderTexture &mTexture;
    Material *mMaterial;
};
}

TEST_F(Cameras, LetPassesTakeAHandInTheirPicture)
{
    AddCamera()->Background = {0, 0, 1};
    AddSprite({}, RED, 4);
    auto *texture = New<RenderTexture>("detour", 40, 20);
    const std::string source = "#pragma fragment\nvoid main() { result = texture(_MainTex, uv).grba; }";
    auto *shader = New<Shader>("swap", source, ShaderText::Read(source));
    Material *material = Material::Of(shader);
    for (Asset *asset : {static_cast<Asset *>(texture), static_cast<Asset *>(shader), static_cast<Asset *>(material)})
        Keep(asset);
    const Delegate<void(Camera &, RenderPasses &)> feature = [&](Camera &, RenderPasses &aPasses)
    {
        // Added in the wrong order on purpose: the moments decide when passes run, not their place
        // in the list.
        aPasses.push_back(std::make_shared<Detour>(RenderPass::AFTER_TRANSPARENT, *texture, material));
        aPasses.push_back(std::make_shared<Detour>(RenderPass::BEFORE_TRANSPARENT, *texture, nullptr));
    };
    Renderer::Features += feature;
    const Picture picture = Draw();
    // Features is shared by all renderers, and the feature refers to this test's locals, so it
    // must not stay behind.
    Renderer::Features = nullptr;
    // The shader swaps red and green, so green proves that the sprite went through the texture. At
    // (2, 2) the texture is empty and leaves the background alone.
    EXPECT_EQ(picture.At(20, 10), GREEN);
    EXPECT_EQ(picture.At(2, 2), BLUE); // was drawn before
    EXPECT_EQ(Draw().At(20, 10), RED);
}
