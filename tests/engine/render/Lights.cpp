/*
 * Lights squares, sprites and shaders of its own in many ways and checks the pixels that come out,
 * with the fixture's scale of one unit to a pixel and the middle at (20, 10). The fixture lends
 * squares, lights and materials, and can black out the scene's ambient light so that just the
 * light under test counts. Light adds up linearly and is shown as its square root, which is how
 * most expected numbers here arise. SceneLight, the cost of the last frame and the mesh of the
 * squares are shared state, so the order of steps within a test matters.
 */
#include "Stage.h"

#include "engine/core/Describe.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Light.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ReflectionProbe.h"
#include "engine/render/SceneLight.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/render/TargetPool.h"

using namespace Engine;

namespace
{
/// Glows as soon as a camera is about to draw it.
class Glow : public Component
{
public:
    // Writes to the object's own material right before use, so a probe sees the light only if
    // drawing on its behalf calls this as well.
    void OnDraw(Component &) override { Owner().Get<MeshRenderer>()->Material()->Colors["_Emission"] = Color; }

    // The member hides the type of the same name, hence the qualified name.
    Engine::Color Color;
};
const auto glow = Describe<Glow, Component>("Test.Glow").Members<&Glow::Color>();

class Lights : public Stage
{
protected:
    // mCamera and mSquare have been set by their initializers by the time this body runs.
    Lights()
    {
        mCamera->Far = 40;
        // One unit wide, so that the scale given to Put is the side's length. The corners are
        // ordered so that the front looks towards -z, where the camera stands.
        mSquare->SetPoints({{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}});
        mSquare->SetTriangles({0, 1, 2, 2, 3, 0}, 0);
        Keep(mSquare);
    }

    /// A square that faces the camera, or is turned from that.
    template <class T = MeshRenderer>
    T *Put(Vector3 aPosition, float aSize, Color aColor = {}, Vector3 aAngles = {})
    {
        auto *renderer = SceneObject::Make("Square")->Add<T>();
        Transform &transform = renderer->Transform();
        transform.SetPosition(aPosition);
        transform.SetAngles(aAngles);
        transform.SetLocalScale(Vector3(aSize));
        if constexpr (std::is_same_v<T, MeshRenderer>) renderer->SetMesh(mSquare);
        else renderer->Mesh = mSquare;
        // A material of its own for each square, so that changing one leaves the others as they
        // are.
        Material *material = Material::Of(nullptr);
        material->Colors["_Color"] = aColor;
        renderer->SetMaterial(material);
        Keep(material);
        return renderer;
    }
    static Light *Shine(Light::EKind aKind, Vector3 aPosition, Vector3 aAngles = {})
    {
        auto *light = SceneObject::Make("Light")->Add<Light>();
        light->Kind = aKind;
        light->Transform().SetPosition(aPosition);
        light->Transform().SetAngles(aAngles);
        return light;
    }
    // Leaves no light but that of Light components, lightmaps and emission.
    static SceneLight *Darken()
    {
        SceneLight *scene = SceneLight::Current();
        scene->Sky = scene->Sides = scene->Ground = {0, 0, 0};
        return scene;
    }
    Material *WithShader(const std::string &aSource)
    {
        auto *shader = New<Shader>("test", aSource, ShaderText::Read(aSource));
        Material *material = Material::Of(shader);
        Keep(shader);
        Keep(material);
        return material;
    }
    // Draws a whole frame for a single value, so FrameCost::Last tells about this frame
    // afterwards.
    int Brightness(int aX = 20, int aY = 10) { return Draw().At(aX, aY).r; }

    Camera *mCamera = AddCamera();
    Mesh *mSquare = New<Mesh>("square");
};
}

TEST_F(Lights, LeaveColorsAsTheyAreWhereNobodyHasSetAny)
{
    Transform &wall = Put({}, 60, {1, 0.5f, 0})->Transform();
    // The wall always squarely faces the camera, whatever the pitch. With no light set up, its
    // color has to come out unchanged, neither brighter seen from above nor darker from below.
    for (const float pitch : {0.0f, 50.0f, 90.0f, -60.0f})
    {
        Transform &camera = mCamera->Transform();
        camera.SetAngles({pitch, 20, 0});
        camera.SetPosition(camera.Forward() * -10.0f);
        wall.SetAngles({pitch, 20, 0});
        const Pixel seen = Draw().At(20, 10);
        EXPECT_NEAR(seen.r, 255, 1) << pitch;
        EXPECT_NEAR(seen.g, 128, 1) << pitch;
        // Tilted 50 degrees away from the camera, the same wall must be darker, or shapes would
        // look flat.
        wall.SetAngles({pitch - 50, 20, 0});
        EXPECT_LT(Brightness(), 245) << "its form shows";
    }
}

TEST_F(Lights, ShineWhereTheyReach)
{
    using enum Light::EKind;
    Darken();
    MeshRenderer *wall = Put({}, 40);
    EXPECT_EQ(Draw().At(20, 10), BLACK) << "as dark as the scene says";

    Light *light = Shine(DIRECTIONAL, {}, {0, 60, 0});
    // The light comes in at 60 degrees: cos 60 is 0.5, its root 0.707, times 255 gives 180.
    EXPECT_NEAR(Brightness(), 180, 2); // half as much light looks 0.7 times as bright
    light->Color = {1, 0, 0.5f};
    // Intensity counts before the root: 2 * 0.5 is full light again, so the light's color shows as
    // it is.
    light->Intensity = 2;
    EXPECT_EQ(Draw().At(20, 10), Pixel(255, 0, 128, 255));
    light->Transform().SetAngles({0, 120, 0});
    EXPECT_EQ(Brightness(), 0) << "from behind";
    // The camera now sees the wall's back while the light falls on the far side, so it stays
    // black. Only when the light turns to shine along the view is the back lit.
    wall->Material()->TwoSided = true;
    wall->Transform().SetAngles({0, 180, 0});
    EXPECT_EQ(Brightness(), 0);
    light->Transform().SetAngles({});
    EXPECT_EQ(Brightness(), 255) << "a back is lit as a front";

    light->Color = {};
    light->Kind = POINT;
    // 4 in front of the wall with a range of 8, it reaches sqrt(64 - 16), about 6.9 units along
    // the wall, to column 16. Column 18 must be exactly black.
    light->Transform().SetPosition({-10, 0, -4});
    light->Range = 8;
    Picture seen = Draw();
    EXPECT_GT(seen.At(10, 10).r, 100);
    EXPECT_LT(seen.At(14, 10).r, seen.At(10, 10).r);
    EXPECT_EQ(seen.At(18, 10).r, 0);

    light->Kind = SPOT;
    light->Range = 30;
    // The angle is that of the whole cone: tan 30 * 4 is 2.3. Column 11 is 1.5 from the middle and
    // lit, column 13 is 3.5 from it and dark.
    light->Angle = 60; // 2.3 units around it
    seen = Draw();
    EXPECT_GT(seen.At(11, 10).r, 100);
    EXPECT_EQ(seen.At(13, 10).r, 0);

    // ~2 leaves out layer 1 alone; the wall is lit until it moves there.
    light->Layers = ~2;
    EXPECT_GT(Brightness(10), 100);
    wall->Owner().SetLayer(1);
    EXPECT_EQ(Brightness(10), 0);
    for (const float value : {0.0f, -5.0f, std::nanf(""), INFINITY})
    {
        // Undoes the mask from above, so that darkness can only come from the intensity. Values
        // that aren't positive and finite give no light rather than a spoilt picture.
        light->Layers = ~0;
        light->Intensity = value;
        EXPECT_EQ(Brightness(10), 0) << value;
    }
}

TEST_F(Lights, TakeThatOfTheCameraFromNothingButWhatTheyShineOn)
{
    constexpr Pixel GRAY(128, 128, 128, 255);
    MeshRenderer *wall = Put({-10, 0, 0}, 16, {0.5f, 0.5f, 0.5f}), *hero = Put({10, 0, 0}, 16, {0.5f, 0.5f, 0.5f});
    SpriteRenderer *figure = AddSprite({10, 8, -1}, GRAY, 4);
    // Light matters to this sprite only because its shader asks for it through Lit.
    figure->SetMaterial(WithShader("#pragma fragment\nvoid main() { result = Lit(texture(_MainTex, uv)); }"));
    for (const Component *one : std::initializer_list<Component *>{hero, figure}) one->Owner().SetLayer(3);
    const auto see = [&]
    {
        const Picture seen = Draw();
        return std::array{seen.At(10, 10), seen.At(30, 10), seen.At(30, 17)};
    };
    // While no light concerns them, things are lit from the camera and keep their color.
    EXPECT_EQ(see(), (std::array{GRAY, GRAY, GRAY}));
    Light *lamp = Shine(Light::EKind::POINT, {10, 0, -5});
    lamp->Color = {1, 0, 0};
    lamp->Range = 50;
    lamp->Layers = 1 << 3;
    // At 900 the lamp with its range of 50 reaches nothing, yet the things on its layer still lose
    // the camera's light. The layers decide that, not whether light arrives; otherwise things
    // would flash up when a lamp moves away.
    for (const float place : {10.0f, 900.0f}) // far out of view, too
    {
        lamp->Transform().SetPosition({place, 0, -5});
        const auto [other, lit, flat] = see();
        EXPECT_EQ(other, GRAY) << place;
        EXPECT_LT(lit.g, 100) << place;
        EXPECT_LT(flat.g, 100) << place;
    }
    // Now the wall is among the lamp's layers and goes dark as well.
    lamp->Layers = ~0;
    EXPECT_LT(see()[0].g, 100);

    DestroyNow(&lamp->Owner());
    // The lightmap has a single pixel, so coordinates that are all zero will do. The mesh is
    // shared with the hero, but only the wall names a lightmap.
    mSquare->SetMoreUvs(std::vector<Vector2>(4));
    SceneLight::Current()->Lightmaps = {std::make_shared<Lightmap>(ToSprite(Picture(1, 1, GRAY))->Texture.Get())};
    wall->Lightmap = 0;
    // Half gray lit by a half gray map gives a quarter, 64, and the camera's light is gone for the
    // wall alone.
    EXPECT_EQ(see(), (std::array{Pixel(64, 64, 64, 255), GRAY, GRAY})) << "what it says, and nothing else";
}

TEST_F(Lights, DontPartPicturesThatAskForNone)
{
    Sprite *picture = AddSprite({-10, 0, 0}, RED, 4)->Sprite.Get();
    for (int i = 0; i < 20; ++i)
    {
        auto *one = SceneObject::Make("Figure")->Add<SpriteRenderer>();
        one->SetSprite(picture);
        one->Transform().SetPosition({i - 10, 0, i * -0.1f});
        // The layers alternate between 0 and 9, so neighbours in drawing order differ in whether
        // the lamp shines on them. As the sprites' shader doesn't ask for light, that must not
        // split the batch.
        one->Owner().SetLayer(i % 2 * 9);
    }
    Light *lamp = Shine(Light::EKind::POINT, {10, 0, -5});
    lamp->Range = 50;
    lamp->Layers = 1 << 9;
    Draw();
    EXPECT_EQ(FrameCost::Last.DrawCalls, 1);
}

TEST_F(Lights, OfWhichThereAreTooManyLeaveOutTheWeakest)
{
    Darken();
    Put({}, 40);
    // Strong and weak lights are created in turns, so that the order of creation can't be what
    // decides.
    for (int i = 0; i < 20; ++i) Shine(Light::EKind::POINT, {i % 2 ? 15 : -15, 0, -2})->Intensity = i % 2 ? 0.01f : 1;
    const Picture seen = Draw();
    EXPECT_GT(seen.At(5, 10).r, 200);
    // Exactly 0: not even one of the weak lights on the right is left.
    EXPECT_EQ(seen.At(35, 10).r, 0);
}

TEST_F(Lights, CastShadowsThatStayWhereTheyAre)
{
    SceneLight *scene = Darken();
    // The ambient light in the shadow: 0.2 * 255 = 51. In the sun, 0.2 squared plus cos 45 is
    // 0.747, whose root times 255 gives the 220 below.
    scene->Sides = {0.2f, 0.2f, 0.2f};
    MeshRenderer *wall = Put({0, 0, 5}, 60);
    Light *sun = Shine(Light::EKind::DIRECTIONAL, {}, {0, 45, 0});
    // The sun moves 5 to the right on its way 5 deep to the wall. The shadow is centred at x = -3
    // and covers the columns 15 to 18, clear of the square itself at 10 to 13.
    MeshRenderer *small = Put({-8, 0, 0}, 4); // its shadow falls 5 to the right
    small->Material()->Colors["_Color"] = {0, 0, 0};
    const int lit = Brightness(28), dark = 51;
    EXPECT_NEAR(Brightness(17), dark, 2);
    // Both the square and the wall are drawn into the shadow map.
    EXPECT_EQ(FrameCost::Last.ShadowCasters, 2);
    EXPECT_NEAR(lit, 220, 3) << "no wall shades itself";
    const Picture seen = Draw();
    for (int x = 22; x < 40; ++x) EXPECT_EQ(seen.At(x, 10).r, lit) << x;

    // The shadow doesn't swim when the camera moves, edges included.
    const auto column = [&](int aShift)
    {
        const Picture picture = Draw();
        std::vector<int> row;
        // Eight columns around the shadow, with both its edges. Moving the camera right by one
        // unit shifts the picture left by one pixel, so subtracting the shift looks at the same
        // spots of the wall.
        for (int x = 14; x < 22; ++x) row.push_back(picture.At(x - aShift, 10).r);
        return row;
    };
    const std::vector<int> before = column(0);
    for (const int shift : {1, 2, 5})
    {
        mCamera->Transform().SetPosition({shift, 0, -10});
        EXPECT_EQ(column(shift), before) << shift;
    }
    mCamera->Transform().SetPosition({0, 0, -10});

    Camera *other = AddCamera();
    // Drawn first, with a shader that throws every pixel away. If that shader were also used for
    // the shadows that the main camera sees, they would vanish.
    other->Order = -1;
    other->Replacement = WithShader("#pragma fragment\nvoid main() { discard; }")->Shader;
    EXPECT_NEAR(Brightness(17), dark, 2) << "what another camera draws with says nothing here";
    DestroyNow(&other->Owner());

    // Half of the sun gets through: the root of 0.04 + 0.35 times 255 is about 160, well above 51
    // + 60.
    sun->Shadow = 0.5f;
    EXPECT_GT(Brightness(17), dark + 60);
    sun->Shadow = 1;
    wall->TakesShadows = false;
    EXPECT_NEAR(Brightness(17), lit, 1);
    wall->TakesShadows = true;
    small->CastsShadows = false;
    EXPECT_NEAR(Brightness(17), lit, 1);
    small->CastsShadows = true;
    small->Owner().SetLayer(3);
    // Bit 3 is 8, so ~8 takes out the layer of the square. A thing casts a shadow only if both the
    // light and the camera include its layer.
    for (int32_t *layers : {&sun->Layers, &mCamera->Layers})
    {
        *layers = ~8;
        EXPECT_NEAR(Brightness(17), lit, 1) << "of what is not lit, or not seen";
        *layers = ~0;
    }

    small->Owner().SetActive(false);
    auto *skinned = Put<SkinnedRenderer>({-8, 0, 0}, 4);
    EXPECT_NEAR(Brightness(17), dark, 2);
    // Moved back along the sun's own direction, 500 to the left and 500 to the front, it must
    // still cast its shadow on the same place. Casters can't be left out for being out of view.
    skinned->Transform().SetPosition({-508, 0, -500}); // far before all that is seen
    EXPECT_NEAR(Brightness(17), dark, 2);
    skinned->Transform().SetPosition({-8, 0, 0});
    skinned->Material()->SetKeyword("CUTOUT", true);
    // An alpha of 0.4 lies under the default cutoff, so the shadow has to disappear with the
    // surface. A cutoff of 0.3 brings back both.
    skinned->Material()->Colors["_Color"].a = 0.4f;
    EXPECT_NEAR(Brightness(17), lit, 1) << "nothing is there";
    skinned->Material()->Floats["_Cutoff"] = 0.3f;
    EXPECT_NEAR(Brightness(17), dark, 2);

    sun->Shadow = 0;
    EXPECT_NEAR(Brightness(17), lit, 1);
    // With a strength of 0 no shadow map is drawn at all, rather than drawn and ignored.
    EXPECT_EQ(FrameCost::Last.ShadowCasters, 0);
}

TEST_F(Lights, CastShadowsFromTheFrameOnInWhichTheyAreAskedFor)
{
    Darken();
    Put({0, 0, 5}, 60);
    Light *sun = Shine(Light::EKind::DIRECTIONAL, {}, {0, 45, 0});
    sun->Shadow = 0;
    // The sun starts without shadows, so the first frame is drawn with none to look up. The frame
    // right after both changes has to show one already, not the frame after that.
    MeshRenderer *small = Put({-5, 0, 0}, 4); // its shadow falls 5 to the right
    small->TakesShadows = false;              // two kinds of things are drawn
    const int lit = Brightness();
    small->TakesShadows = true;
    sun->Shadow = 1;
    EXPECT_LT(Brightness(), lit);
}

TEST_F(Lights, OfLightmapsFallWhereRenderersSay)
{
    SceneLight *scene = Darken();
    // A second set of coordinates, in the order of the square's corners, spreads the lightmap once
    // over it.
    mSquare->SetMoreUvs({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    Picture picture(2, 1, RED);
    picture.At(1, 0) = GREEN;
    auto *texture = ToSprite(picture)->Texture.Get();
    scene->Lightmaps = {nullptr, std::make_shared<Lightmap>(texture)};
    MeshRenderer *wall = Put({}, 40);
    // No index, an empty entry and one past the end all mean that there is no lightmap.
    for (const int absent : {-1, 0, 2})
    {
        wall->Lightmap = absent;
        EXPECT_EQ(Draw().At(5, 10), BLACK) << absent;
    }
    wall->Lightmap = 1;
    EXPECT_EQ(Draw().At(5, 10), RED);
    EXPECT_EQ(Draw().At(35, 10), GREEN);
    // The first two numbers scale the coordinates, the last two are added: 0 to 1 across becomes
    // 0.75 to 1, within the green pixel.
    wall->LightmapPlace = {0.25f, 1, 0.75f, 0}; // the right quarter
    EXPECT_EQ(Draw().At(5, 10), GREEN);
    // The wall still says 1, which is now past the end.
    scene->Lightmaps.clear();
    EXPECT_EQ(Draw().At(5, 10), BLACK);
}

TEST_F(Lights, AskNothingOfShadersThatIgnoreThem)
{
    Darken();
    const std::pair<const char *, Pixel> cases[] = {
        {"result = vec4(0, 1, 0, 1);", GREEN},
        {"result = Lit(vec4(0, 1, 0, 1));", BLACK},
        {"result = Fogged(vec4(0, 1, 0, 1));", BLUE},
        {"result = Lit(vec4(1), vec3(0, 1, 0));", RED},
    };
    // Only light from above is red. The wall and the sprite face sideways and get none, until the
    // last shader passes a normal that points up.
    SceneLight::Current()->Sky = {1, 0, 0};
    SceneLight::Current()->HasFog = true;
    // Start and end are the same, which must give full fog beyond them and no division by zero.
    // All that is drawn here is 10 away.
    SceneLight::Current()->FogEnd = SceneLight::Current()->FogStart = 5;
    SceneLight::Current()->FogColor = {0, 0, 1};
    MeshRenderer *wall = Put({}, 40);
    SpriteRenderer *sprite = AddSprite({}, WHITE, 20);
    // Light and fog are separate requests: Lit alone stays black although there is fog, and a
    // shader that asks for neither keeps its green.
    for (const auto &[text, expected] : cases)
    {
        Material *material = WithShader("#pragma fragment\nvoid main() { " + std::string(text) + " }");
        wall->SetMaterial(material);
        sprite->SetMaterial(material);
        const Picture seen = Draw();
        EXPECT_EQ(seen.At(2, 10), expected) << text;
        EXPECT_EQ(seen.At(20, 10), expected) << text << " for sprites";
    }
    auto *copy = New<RenderTexture>("copy", 4, 4);
    Keep(copy);
    mRenderer.Fill(copy, ToSprite(Picture(1, 1, GREEN))->Texture.Get(), nullptr, Paint::ALL_PASSES);
    EXPECT_EQ(copy->Read().At(2, 2), GREEN) << "copies of pictures are no things in the light";
}

TEST_F(Lights, LeaveTheSkyBehindAllElse)
{
    SceneLight::Current()->Skybox =
        WithShader("#pragma fragment\nvoid main() { vec3 way = normalize(place);\n"
                   "result = vec4(step(0.0, way.x), step(0.0, way.y), step(0.9, way.z), 1); }");
    mCamera->FieldOfView = 90;
    // 35 away at this angle, 3.5 units are a pixel, so it is drawn around column 14.
    Put({-20, 0, 25}, 10);
    AddSprite({4, 0, 0}, BLACK, 4);
    Picture seen = Draw();
    EXPECT_EQ(seen.At(22, 12), WHITE);
    EXPECT_EQ(seen.At(39, 0), RED);
    EXPECT_EQ(seen.At(0, 19), GREEN);
    EXPECT_GT(seen.At(14, 10).r, 100) << "solid things stand before it";
    EXPECT_EQ(seen.At(24, 10), BLACK) << "clear ones too";
    Camera *over = AddCamera();
    // It draws nothing and clears nothing; drawing the sky again here would wipe out the black
    // sprite.
    over->Order = 1;
    over->Clears = false;
    over->Layers = 0;
    EXPECT_EQ(Draw().At(24, 10), BLACK) << "the next camera goes on with what is there";
    mCamera->Transform().SetAngles({0, 180, 0});
    // Looking back, the right of the picture is towards -x and z is negative, so only the green
    // for upwards is left.
    EXPECT_EQ(Draw().At(22, 12), GREEN);
    mCamera->Background.a = 0; // this one draws over others
    EXPECT_EQ(Draw().At(22, 12), BLACK);
}

TEST_F(Lights, AreMirroredAsProbesSeeThem)
{
    Darken();
    // Walls without light of their own, around a square that faces the camera.
    const std::tuple<Vector3, Vector3, Color> walls[] = {{{0, 0, -20}, {0, 180, 0}, {0, 1, 0}},
                                                         {{-20, 0, 0}, {0, -90, 0}, {1, 0, 0}},
                                                         {{20, 0, 0}, {0, 90, 0}, {0, 0, 1}},
                                                         {{0, 20, 0}, {-90, 0, 0}, {1, 1, 1}}};
    for (const auto &[place, angles, color] : walls)
    {
        MeshRenderer *wall = Put(place, 40, {0, 0, 0}, angles);
        // The mirror's shader halves what it sees, so full colors prove that values above 1
        // survive in the probe.
        wall->Owner().Add<Glow>()->Color = color * 2; // brighter than can be shown
        wall->Owner().SetLayer(3);
    }
    // The walls can thus reach the picture only by way of the probe.
    mCamera->Layers = ~(1 << 3);
    MeshRenderer *mirror = Put({}, 20);
    mirror->SetMaterial(WithShader("#pragma fragment\nvoid main() { result = vec4(0.5 * Mirrored(0.0).rgb, 1); }"));
    EXPECT_EQ(Draw().At(20, 10), BLACK) << "there is no probe";

    auto *probe = SceneObject::Make("Probe")->Add<ReflectionProbe>();
    probe->BoxSize = Vector3(40);
    probe->Size = 32;
    EXPECT_EQ(Draw().At(20, 10), GREEN);
    // A mirror turned by 45 degrees sends the view sideways: to the left wall here, then to the
    // right one and to the one above.
    mirror->Transform().SetAngles({0, 45, 0});
    EXPECT_EQ(Draw().At(20, 10), RED);
    mirror->Transform().SetAngles({0, -45, 0});
    EXPECT_EQ(Draw().At(20, 10), BLUE);
    mirror->Transform().SetAngles({45, 0, 0});
    EXPECT_EQ(Draw().At(20, 10), WHITE);
    mirror->Transform().SetAngles({});

    // The box then runs from x = 5 to 45, while the mirror's middle is at 0.
    probe->BoxCenter = {25, 0, 0}; // which the mirror is outside of
    EXPECT_EQ(Draw().At(20, 10), BLACK);
    probe->BoxCenter = {};
    // What the probe has drawn stays until Render is called. After that the light is cut off at 1,
    // and half of it is 128.
    probe->IsHdr = false;
    EXPECT_EQ(Draw().At(20, 10), GREEN) << "only scripts have it drawn anew";
    probe->Render();
    EXPECT_NEAR(Draw().At(20, 10).g, 128, 1);
    probe->Layers = 0;
    probe->Slicing = ReflectionProbe::ESlicing::SIDE_BY_SIDE;
    // If asking again began the work anew, one that is spread over several frames would never be
    // done and the green would stay.
    for (int i = 0; i < 5; ++i)
    {
        probe->Render(); // wanted anew in every frame
        Draw();
    }
    EXPECT_EQ(Draw().At(20, 10), BLACK);

    // The original has just turned black, so green can only come from a picture that the copy drew
    // for itself. It isn't HDR either, hence 128.
    auto *copy = SceneObject::Copy(probe->Owner())->Get<ReflectionProbe>();
    copy->BoxSize = Vector3(30); // so that it counts
    copy->Layers = ~0;
    copy->Slicing = ReflectionProbe::ESlicing::ALL_AT_ONCE;
    EXPECT_NEAR(Draw().At(20, 10).g, 128, 1) << "a copy looks round itself";
    DestroyNow(&copy->Owner());

    mirror->SetMaterial(WithShader("#pragma fragment\nvoid main() { result = vec4(Sight(), 1); }"));
    EXPECT_EQ(Draw().At(25, 10), BLUE) << "without perspective, the camera looks the same way everywhere";
    mCamera->FieldOfView = 90;
    // The centre of pixel (25, 10) is 5.5 right of the middle and 0.5 above it, at a depth of 10
    // pixels for 90 degrees. Red is the x part of that direction at length 1.
    EXPECT_NEAR(Draw().At(25, 10).r, 255 * 5.5 / std::hypot(5.5, 0.5, 10), 2);
    for (int i = 0; i < 40; ++i) TargetPool::EndFrame(); // lets go of what the sides were drawn on
}

TEST_F(Lights, ChangeThePictureWithEachKnobThatScriptsTurn)
{
    mCamera->FieldOfView = 60;
    Put({0, -2, 8}, 60, {0.7f, 0.7f, 0.7f}, {90, 0, 0})->Owner().SetName("Ground");
    Put({0, 0, 5}, 4, {0.8f, 0.6f, 0.5f}, {-20, 40, 0});
    Put({-4, 0, 5}, 4, {0.5f, 0.6f, 0.5f}, {20, 0, 0});
    Material *sky = WithShader("#pragma fragment\nvoid main() { result = vec4(0, 0, 1, 1); }");
    sky->SetName("Sky");
    LuaEnvironment lua;
    lua.Globals().Set("sky", Value(sky));
    // The names are globals on purpose, so that the pieces of script run later can use them.
    lua.Run("scene = Engine.SceneLight.Current()\n"
            "ground = Engine.SceneObject.Find('Ground'):Get(Engine.MeshRenderer)\n"
            "light = Engine.SceneObject('Sun'):Add(Engine.Light)\n"
            "light.Transform.Angles = Engine.Vector3(40, 80, 0)",
            "start");
    Picture last = Draw();
    // Changes add up, and many depend on those before: shadows are tried while the light is
    // directional, Range once it is a point, Angle once it is a spot, FogEnd before the fog
    // becomes exponential and FogDensity after. Moving a line can leave its knob without effect.
    // Disabling the scene's light comes last, since it would hide the rest.
    for (const char *turn : {
             "light.Color = Engine.Color(1, 0.8, 0.5)",
             "light.Intensity = 0.6",
             "light.Shadow = 0.5",
             "light.ShadowDistance = 3",
             "light.Enabled = false",
             "light.Enabled = true; light.Kind = Engine.Light.EKind.POINT; light.Transform.Position = "
             "Engine.Vector3(0, 2, 4)",
             "light.Range = 5",
             "light.Kind = Engine.Light.EKind.SPOT",
             "light.Angle = 90",
             "light.Layers = 2",
             "scene.Sky = Engine.Color(0.9, 0.9, 1)",
             "scene.Sides = Engine.Color(0.2, 0.3, 0.4)",
             "scene.Ground = Engine.Color(0.4, 0.2, 0)",
             "scene.Ambient = Engine.SceneLight.EAmbient.FLAT",
             "scene.HasFog = true; scene.FogStart = 5",
             "scene.FogColor = Engine.Color(1, 0.5, 0.5)",
             "scene.FogEnd = 30",
             "scene.Fog = Engine.SceneLight.EFog.EXPONENTIAL",
             "scene.FogDensity = 0.08",
             "scene.Skybox = sky",
             "ground.OwnMaterial.Colors['_Emission'] = Engine.Color(0.3, 0, 0)",
             "scene.Enabled = false",
         })
    {
        lua.Run(turn, turn);
        const Picture now = Draw();
        // Only says that something changed, not that it is right. The comparison is with the step
        // before, as an earlier change would otherwise hide a knob that does nothing.
        EXPECT_FALSE(std::ranges::equal(now.Pixels(), last.Pixels())) << turn;
        last = now;
    }
}
