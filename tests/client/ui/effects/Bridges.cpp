/*
 * Checks that particles, trails and meshes drawn through the bridge components behave on a canvas
 * like its pictures: in order, clipping, tint, fading, scale and number of draw calls. The Add
 * methods build each kind so that it shows the same white square, which lets ForEach run one check
 * on all of them and ExpectSquare compare the drawn pixels with a rectangle. All kinds share the
 * material mWhite, so a test that changes it changes whatever is drawn with it.
 */
#include "client/ui/effects/UIMeshRender.h"
#include "client/ui/effects/UIParticleRender.h"
#include "client/ui/effects/UITrailRender.h"

#include "engine/render/FrameCost.h"
#include "engine/render/RenderTexture.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Masks.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::Framework::UI;

namespace
{
constexpr Color R{1, 0, 0}, G{0, 1, 0};

/// Particles, trails and meshes that each show the same: a white square of 100 x 100 pixels in the middle of the
/// screen.
class Bridges : public ScriptDesk
{
protected:
    Bridges()
    {
        Frame::Run(0.01); // the canvas fills the screen from now on
        mWhite->Textures["_MainTex"] = ToSprite(Picture(2, 2, WHITE))->Texture;
        Keep(mWhite);
        Keep(mSquare);
        const auto corner = [](float aX, float aY) { return MeshVertex{.Position = {aX, aY, 0}}; };
        // Both triangles wind the same way round, so the square has one front and one back. The
        // test that turns a mesh by 180 degrees relies on this.
        mSquare->Set({corner(-50, -50), corner(-50, 50), corner(50, 50), corner(50, -50)}, {{0, 1, 2, 2, 3, 0}});
    }

    // Puts the object at the position of the canvas whatever its parent is, so the square lies in
    // the middle under a window or a row too. The rect of 10 x 10 is smaller than the square on
    // purpose of no check: what is drawn comes from the renderer. The CanvasGroup is there for the
    // test that fades.
    SceneObject &Place(Transform *aParent = nullptr)
    {
        SceneObject &object = AddPart<CanvasGroup>({0, 0}, {10, 10}, aParent)->Owner();
        object.Transform().SetPosition(mCanvas->Transform().Position());
        return object;
    }

    // A single burst of one particle without speed, from a point, with a life of 1000 seconds: it
    // stands still for the whole test. The system is set up before the bridge is added, which then
    // refers to it as mParticleSystem.
    UIParticleRender *AddParticle(Transform *aParent = nullptr)
    {
        SceneObject &object = Place(aParent);
        auto *system = object.Add<ParticleSystem>();
        system->Rate = 0;
        system->Bursts = {{.Count = 1}};
        system->Shape.Kind = ParticleShape::EKind::POINT;
        system->Lifetime = 1000;
        system->StartSpeed = 0;
        system->StartSize = 100;
        system->ColorOverLife = {};
        system->SetMaterial(mWhite);
        return object.Add<UIParticleRender>();
    }
    UIParticleRender *AddMeshParticle(Transform *aParent)
    {
        UIParticleRender *graphic = AddParticle(aParent);
        graphic->mParticleSystem->Look = ParticleSystem::ELook::MESH;
        graphic->mParticleSystem->Mesh = mSquare;
        // The mesh is 100 units wide already, so a size of 1 gives the same square as the 100 of a
        // flat particle.
        graphic->mParticleSystem->StartSize = 1;
        return graphic;
    }
    UITrailRender *AddTrail(Transform *aParent = nullptr)
    {
        SceneObject &object = Place(aParent);
        auto *trail = object.Add<TrailRenderer>();
        trail->Time = 1000;
        trail->Width = 100;
        trail->Colors = {};
        trail->SetMaterial(mWhite);
        auto *bridge = object.Add<UITrailRender>();
        const Vector3 middle = object.Transform().LocalPosition();
        // The trail runs from 50 left of the middle to 50 right of it, with a width of 100, which
        // makes the square. A frame has to run at each end, or the trail would have no point
        // there. The object itself stays at the right end.
        object.Transform().SetLocalPosition(middle - Vector3(50, 0, 0));
        Frame::Run(0.01);
        object.Transform().SetLocalPosition(middle + Vector3(50, 0, 0));
        Frame::Run(0.01);
        return bridge;
    }
    UIMeshRender *AddMesh(Transform *aParent = nullptr)
    {
        SceneObject &object = Place(aParent);
        auto *renderer = object.Add<MeshRenderer>();
        renderer->SetMesh(mSquare);
        renderer->SetMaterial(mWhite);
        return object.Add<UIMeshRender>();
    }

    /// Does the same with each of them in turn.
    void ForEach(const std::function<void(const std::function<LiveGraphic *(Transform *)> &)> &aCheck)
    {
        const std::pair<const char *, std::function<LiveGraphic *(Transform *)>> all[] = {
            {"particles", [this](Transform *aParent) { return AddParticle(aParent); }},
            {"mesh particles", [this](Transform *aParent) { return AddMeshParticle(aParent); }},
            {"trail", [this](Transform *aParent) { return AddTrail(aParent); }},
            {"mesh", [this](Transform *aParent) { return AddMesh(aParent); }}};
        for (const auto &[name, add] : all)
        {
            SCOPED_TRACE(name);
            aCheck(add);
            // Clears the whole canvas for the next kind, including what the check or the test
            // itself put there. The loop walks over a copy, as destroying a child changes the list
            // of children.
            for (Transform *child : std::vector(mCanvas->Transform().Children())) DestroyNow(&child->Owner());
        }
    }

    /// The picture has that colour from the one corner to the other, and another one around.
    void ExpectSquare(glm::ivec2 aFrom, glm::ivec2 aTo, Pixel aColor)
    {
        const Picture drawn = Draw();
        const auto at = [&](int32_t aX, int32_t aY) { return drawn.At(aX, aY); };
        const glm::ivec2 middle = (aFrom + aTo) / 2;
        // Points lie 2 pixels inside the corners and 3 outside the edges, so a slightly soft edge
        // doesn't matter. For 150 to 250 these are 152 and 248 inside, 147 and 253 outside. aTo is
        // exclusive, and the square must keep 3 pixels away from the border of the picture.
        for (const glm::ivec2 inside : {aFrom + 2, aTo - 2, glm::ivec2(aFrom.x + 2, aTo.y - 2), middle})
            EXPECT_TRUE(IsNear(at(inside.x, inside.y), aColor)) << inside.x << ", " << inside.y;
        for (const glm::ivec2 outside : {glm::ivec2(aFrom.x - 3, middle.y), glm::ivec2(aTo.x + 3, middle.y),
                                         glm::ivec2(middle.x, aFrom.y - 3), glm::ivec2(middle.x, aTo.y + 3)})
            EXPECT_FALSE(IsNear(at(outside.x, outside.y), aColor)) << outside.x << ", " << outside.y;
    }
    static bool IsNear(Pixel aLeft, Pixel aRight)
    {
        // Each channel may differ by 2 at most. They become signed integers first, so that a
        // negative difference keeps its size until abs.
        return glm::all(glm::lessThan(glm::abs(glm::ivec4(aLeft) - glm::ivec4(aRight)), glm::ivec4(3)));
    }

    Material *mWhite = New<Material>();
    Mesh *mSquare = New<Mesh>("square");
};
}

TEST_F(Bridges, DrawInTheOrderOfTheCanvas)
{
    ForEach(
        [&](const auto &aAdd)
        {
            // Every graphic added later has to cover the earlier ones, whether it is a picture or
            // a bridge.
            AddImage({0, 0}, {400, 400}, R);
            aAdd(nullptr);
            ExpectSquare({150, 150}, {250, 250}, WHITE);
            AddImage({180, 180}, {40, 40}, G);
            ExpectSquare({180, 180}, {220, 220}, GREEN);
            aAdd(nullptr);
            ExpectSquare({150, 150}, {250, 250}, WHITE);
        });
}

TEST_F(Bridges, AreCutTintedAndFadedLikePictures)
{
    ForEach(
        [&](const auto &aAdd)
        {
            // The window spans 160 to 460 and 170 to 230, the square 150 to 250 both ways; what is
            // left is their overlap, 160 to 250 and 170 to 230.
            auto *window = AddPart<RectMask>({160, 170}, {300, 60});
            LiveGraphic *graphic = aAdd(&window->Transform());
            ExpectSquare({160, 170}, {250, 230}, WHITE);
            window->Rect().SetSizeDelta({60, 40});
            ExpectSquare({160, 170}, {220, 210}, WHITE);
            graphic->IsMaskable = false;
            ExpectSquare({150, 150}, {250, 250}, WHITE);

            Image *shape = AddImage({160, 170}, {60, 60}, R);
            shape->Owner().Add<Mask>()->SetShowsGraphic(false);
            graphic->IsMaskable = true;
            // The new parent must not move the square: the expected part is still cut from the
            // middle of the screen.
            graphic->Transform().SetParent(&shape->Transform());
            ExpectSquare({160, 170}, {220, 230}, WHITE);

            graphic->SetTint({1, 0, 0, 1});
            ExpectSquare({160, 170}, {220, 230}, RED);
            graphic->Owner().template Get<CanvasGroup>()->Alpha = 0.5f;
            // Half of 255 over the black background, rounded up.
            ExpectSquare({160, 170}, {220, 230}, Pixel(128, 0, 0, 255));
        });
}

TEST_F(Bridges, MeasureInTheUnitsOfTheCanvas)
{
    Camera *camera = AddCamera({7, 8, -10});
    camera->FieldOfView = 40;
    mCanvas->Camera = camera;
    auto *scaler = mCanvas->Owner().Add<CanvasScaler>();
    scaler->Mode = CanvasScaler::EMode::PIXELS;
    for (const Canvas::EMode mode : {Canvas::EMode::SCREEN, Canvas::EMode::CAMERA})
        for (const float factor : {1.0f, 1.5f})
        {
            mCanvas->Mode = mode;
            scaler->Factor = factor;
            // Lets the canvas take over its mode and factor before ForEach places anything by its
            // position.
            Frame::Run(0.01);
            const auto half = int32_t(50 * factor);
            ForEach(
                [&](const auto &aAdd)
                {
                    LiveGraphic *graphic = aAdd(nullptr);
                    // Only two of the four kinds have a particle system. Even with SHAPE scaling
                    // the particle has to follow the factor of the canvas: at 1.5 the square spans
                    // 125 to 275.
                    if (auto *system = graphic->Owner().template Get<ParticleSystem>())
                        system->Scaling = ParticleSystem::EScaling::SHAPE;
                    ExpectSquare({200 - half, 200 - half}, {200 + half, 200 + half}, WHITE);
                });
        }
}

TEST_F(Bridges, GrowLikePicturesWhereTheDepthDoesNot)
{
    // Half the square is 50 times the scale across, so 1.5 gives 75, and the 9 in depth must not
    // count. The tilt of 40 degrees must not show either, as a flat particle keeps facing the
    // camera.
    for (const auto &[scale, half] : {std::pair(Vector3(2, 2, 1), 100), {{0.2f, 0.2f, 1}, 10}, {{1.5f, 1.5f, 9}, 75}})
        for (const ParticleSystem::ESpace space : {ParticleSystem::ESpace::LOCAL, ParticleSystem::ESpace::WORLD})
        {
            SceneObject &panel = Place();
            panel.Transform().SetLocalScale(scale);
            UIParticleRender *graphic = AddParticle(&panel.Transform());
            graphic->mParticleSystem->Space = space;
            graphic->Transform().SetLocalAngles({40, 0, 0});
            ExpectSquare({200 - half, 200 - half}, {200 + half, 200 + half}, WHITE);
            DestroyNow(&panel);
        }

    mCanvas->Mode = Canvas::EMode::WORLD;
    mCanvas->Transform().SetPosition({0, 0, 0});
    // At 0.01 the 100 units of the square become 1 unit of the world. The camera shows 4 units
    // over 400 pixels, so that is 100 pixels again. Depth keeps the scale 1, which would make the
    // square far too large if it were used for the size.
    mCanvas->Transform().SetLocalScale({0.01f, 0.01f, 1});
    AddCamera()->Height = 4;
    ForEach(
        [&](const auto &aAdd)
        {
            aAdd(nullptr);
            ExpectSquare({150, 150}, {250, 250}, WHITE);
        });
}

TEST_F(Bridges, LeaveParticlesBehindOrTakeThemAlong)
{
    for (const ParticleSystem::ESpace space : {ParticleSystem::ESpace::LOCAL, ParticleSystem::ESpace::WORLD})
    {
        SceneObject &page = Place();
        UIParticleRender *graphic = AddParticle(&page.Transform());
        graphic->mParticleSystem->Space = space;
        // The particle has to be born before the move. In LOCAL space it then goes along to 210 to
        // 310, in WORLD space it stays at 150 to 250.
        Draw();
        graphic->Transform().Move({60, 0, 0});
        const int32_t moved = space == ParticleSystem::ESpace::LOCAL ? 60 : 0;
        ExpectSquare({150 + moved, 150}, {250 + moved, 250}, WHITE);
        DestroyNow(&page);
    }
}

TEST_F(Bridges, TurnMeshesThatShowTheirFrontAlone)
{
    UIMeshRender *graphic = AddMesh();
    mWhite->Queue = Material::SOLID_QUEUE;
    mWhite->IsClear = true;
    Image *later = AddImage({180, 180}, {40, 40}, G);
    later->Transform().SetLocalPosition(later->Transform().LocalPosition() + Vector3(0, 0, 30));
    graphic->Transform().SetLocalAngles({0, 60, 0});
    ExpectSquare({180, 180}, {220, 220}, GREEN); // though it lies deeper
    DestroyNow(&later->Owner());
    // Turned by 60 degrees the width shrinks to 100 * cos 60 = 50, so 175 to 225; the height
    // stays.
    ExpectSquare({175, 150}, {225, 250}, WHITE);
    // Now the back faces the viewer, and nothing is drawn until the material is two-sided.
    graphic->Transform().SetLocalAngles({0, 180, 0});
    EXPECT_EQ(Draw().At(200, 200), BLACK);
    mWhite->TwoSided = true;
    mWhite->Colors["_Color"] = {1, 0, 0, 1};
    ExpectSquare({150, 150}, {250, 250}, RED);
}

TEST_F(Bridges, CostNothingWhereNobodySeesThem)
{
    auto *window = AddPart<RectMask>({100, 100}, {200, 200});
    AddParticle(&window->Transform());
    AddMesh(&window->Transform());
    Draw();
    EXPECT_EQ(FrameCost::Last.DrawCalls, 1); // for both
    // Shifts the squares to 450 to 550, beyond the window that ends at 300. They come back below,
    // so that the last zero is due to the alpha alone.
    for (Transform *child : window->Transform().Children()) child->Move({300, 0, 0});
    Draw();
    EXPECT_EQ(FrameCost::Last.DrawCalls, 0);
    for (Transform *child : window->Transform().Children()) child->Move({-300, 0, 0});
    auto *group = window->Owner().Add<CanvasGroup>();
    group->Alpha = 0;
    Draw();
    EXPECT_EQ(FrameCost::Last.DrawCalls, 0);
}

TEST_F(Bridges, LeaveTheRowsOfAListTogether)
{
    // Eight rows of three graphics each make 24, yet three draw calls must do. Rows are 48 high at
    // a distance of 50, and the particle around x = 100 doesn't touch the picture that starts at
    // 200, so drawing the rows together changes nothing in the result.
    for (float y = 0; y < 400; y += 50)
    {
        Image *row = AddImage({0, y}, {400, 48}, R);
        UIParticleRender *graphic = AddParticle(&row->Transform());
        graphic->mParticleSystem->StartSize = 10;
        graphic->Transform().SetPosition({100, y + 25, 0});
        AddImage({200, 20}, {30, 30}, G, &row->Transform())->SetMaterial(mWhite);
    }
    Draw();
    EXPECT_EQ(FrameCost::Last.DrawCalls, 3);
}

TEST_F(Bridges, FaceEachCameraThatSeesThem)
{
    mCanvas->Mode = Canvas::EMode::WORLD;
    mCanvas->Transform().SetPosition({0, 0, 0});
    // One particle is seen by two cameras at right angles. A square fixed in the world would be a
    // mere line for one of them, so it has to be turned for each. With a height of 400 on 400
    // pixels, one unit is one pixel.
    AddParticle();
    Camera *ahead = AddCamera({0, 0, -300}), *aside = AddCamera({-300, 0, 0});
    auto *target = New<RenderTexture>("ahead", 400, 400);
    Keep(target);
    ahead->Target = target;
    aside->Transform().SetAngles({0, 90, 0});
    ahead->Height = aside->Height = 400;
    ExpectSquare({150, 150}, {250, 250}, WHITE);
    // Read only after ExpectSquare, whose drawing fills this texture too.
    const Picture other = target->Read();
    EXPECT_EQ(other.At(155, 245), WHITE);
    EXPECT_NE(other.At(145, 200), WHITE);
}

TEST_F(Bridges, SayOnceWhatTheyMiss)
{
    const auto add = [&](const std::string &aComponents) { Add("{ \"components\": [" + aComponents + "] }"); };
    {
        const ExpectedLine line("Can't find MeshRenderer in object ");
        add(R"({ "type": "Quillmark.Framework.UI.UIMeshRender" })");
    }
    {
        const ExpectedLine line("is missing mesh or material!");
        add(R"({ "type": "Engine.MeshRenderer" }, { "type": "Quillmark.Framework.UI.UIMeshRender" })");
    }
    {
        const ExpectedLine line("is missing mesh!");
        add(R"({ "type": "Engine.ParticleSystem", "Look": "MESH" },
               { "type": "Quillmark.Framework.UI.UIParticleRender" })");
    }
    add(R"({ "type": "Quillmark.Framework.UI.UIParticleRender" })");
    add(R"({ "type": "Quillmark.Framework.UI.UITrailRender" })");
    // Five incomplete bridges exist by now. Drawing them must pass, and the expected lines belong
    // to adding them, as their scopes have closed.
    Draw();
}
