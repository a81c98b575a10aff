/*
 * Tests the sea and what depends on it: its grid, ships, foam, the clock of its waves and a second
 * camera's picture. The fixture copies the game's own sea template and puts a camera with a green
 * background over it, so a green pixel means that no water was drawn there. Wave heights are
 * calculated twice, by Buoyancy for ships and by the shader for the picture, and the tests compare
 * the two. The clock, the shader values and the instances are global, so tests that change them
 * have to mind what they leave behind.
 */
#include "client/world/sea/Buoyancy.h"
#include "client/world/sea/CameraProjSea.h"
#include "client/world/sea/FoamControl.h"
#include "client/world/sea/FollowTarget.h"
#include "client/world/sea/GridSnapOcean.h"
#include "client/world/sea/SeaPlane.h"
#include "engine/core/Time.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/TargetPool.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <cmath>

using namespace Engine;
using Quillmark::ExRendering::SeaPlane;

/// The sample's own sea, with a camera over it.
class Sea : public ScriptDesk
{
protected:
    Sea()
    {
        mCamera->Background = {0, 1, 0};
        // Whatever resource the template refers to, it gets mMaterial, so a test can change the
        // sea's look through that one pointer.
        SceneObject *made =
            ReadTemplate(Read("Sea.objtpl"), "sea", [&](std::string_view, const Class &) { return mMaterial; });
        mSea = SceneObject::Copy(*made)->Get<GridSnapOcean>();
        // Half a point per unit makes cells of 2 units; a patch of 200 units then has 100 cells
        // and 101 points a side.
        mSea->VertDensity = 0.5f; // points at even numbers
        mSea->ResetData();
        DestroyNow(made);
    }
    ~Sea() override
    {
        for (int i = 0; i < 40; ++i) TargetPool::EndFrame(); // lets go of what the mirrored sky was drawn on
    }

    static std::string Read(const std::string &aName)
    {
        const Bytes bytes = Files::Read(Source("content/Assets/GameResources/Sea/" + aName));
        return {bytes.begin(), bytes.end()};
    }

    /// Whether water is below that point, in the frame that is there.
    bool IsOverWater(const Vector3 &aPoint)
    {
        // A field of view of 0 makes the camera use Height. It looks straight down at a spot of
        // 0.01 units, so the middle pixel tells about a single point. Water above the camera isn't
        // seen. Running a frame of 0 seconds keeps the waves where they were when the ship was
        // placed.
        mCamera->FieldOfView = 0;
        mCamera->Height = 0.01f;
        mCamera->Transform().SetPosition(aPoint);
        mCamera->Transform().SetAngles({90, 0, 0});
        Frame::Run(0);
        return mSurface->Read().At(200, 200) != GREEN;
    }

    Camera *mCamera = AddCamera();
    Material *mMaterial = MaterialOf(Read("sea.shader"));
    Ref<GridSnapOcean> mSea;
};

TEST_F(Sea, HasAGridOfPointsThatLieAtItsOrigin)
{
    // The points carry no position, just a Uv that tells their place in the patch, so the bounds
    // can't come from them and must be set separately. Point 101 * 3 + 50 is column 50 of row 3,
    // hence (0.5, 0.03). The last four points, 10201 to 10204, are the corners of one large quad,
    // which is the second part.
    const Mesh &mesh = *mSea->displacementWaveGO->Get<MeshRenderer>()->Mesh();
    EXPECT_EQ(mesh.Name(), "Displacement Wave Mesh");
    EXPECT_EQ(mesh.Bounds().Extents, Vector3(200, 5, 200));
    const std::vector<MeshVertex> &points = mesh.Vertices();
    ASSERT_EQ(points.size(), 101u * 101 + 4);
    for (const MeshVertex &point : points) EXPECT_EQ(point.Position, Vector3(0));
    EXPECT_TRUE(Same(points[101 * 3 + 50].Uv, {0.5f, 0.03f}));
    EXPECT_EQ(points[10202].Uv, Vector2(1, 0));
    EXPECT_EQ(points[10203].Uv, Vector2(0, 1));
    ASSERT_EQ(mesh.Parts().size(), 2u);
    ASSERT_EQ(mesh.Parts()[0].size(), 60000u);
    // A row has 100 cells of 6 indices, so index 600 begins the second row, whose first point is
    // 101.
    EXPECT_EQ(Mesh::Indices(mesh.Parts()[0].begin() + 600, mesh.Parts()[0].begin() + 606),
              (Mesh::Indices{101, 202, 102, 102, 202, 203}));
    EXPECT_EQ(mesh.Parts()[1], (Mesh::Indices{10201, 10203, 10202, 10202, 10203, 10204}));

    constexpr const char *TOO_MANY =
        "Displacement mesh verts count over 65535! Please reduce PatchSize or VertDensity!";
    // The count is (cells + 1)² + 4. A size of 254 gives 255² + 4 = 65029, which fits; 255 gives
    // 256² + 4 = 65540, which is over 65535. Less than one whole cell, a negative density and NAN
    // give no grid, and 1e30 must be reported rather than overflow.
    for (const auto &[size, density, count, error] : {std::tuple(254, 1.0f, 65029u, ""),
                                                      {255, 1.0f, 0u, TOO_MANY},
                                                      {200, 1e30f, 0u, TOO_MANY},
                                                      {1, 1.0f, 8u, ""},
                                                      {1, 0.9f, 0u, "has no grid"},
                                                      {200, -1.0f, 0u, "has no grid"},
                                                      {200, NAN, 0u, "has no grid"}})
    {
        std::optional<ExpectedLine> line;
        // Rows with an empty error expect no message.
        if (*error) line.emplace(error);
        mSea->PatchSize = size;
        mSea->VertDensity = density;
        mSea->ResetData();
        for (const Ref<SceneObject> &surface : {mSea->displacementWaveGO, mSea->globalWaveGO})
        {
            const Mesh *grid = surface->Get<MeshRenderer>()->Mesh();
            EXPECT_EQ(grid ? grid->Vertices().size() : 0, count) << size << " " << density;
        }
        // A frame must also get by with surfaces that have no mesh.
        Frame::Run(0.1);
    }
}

TEST_F(Sea, LiesBeforeItsCameraAndMovesByWholeCells)
{
    const auto place = [] { return ShaderValues::Global.Vectors["_GridSnapData"]; };
    mSea->OceanHeight = 3;
    mCamera->Transform().SetPosition({11.9f, 40, -7.3f});
    mCamera->Transform().SetAngles({0, 90, 0});
    Frame::Run(0.1);
    // The vector holds the patch's lower corner in x and z, the height in y and the size in w. The
    // camera looks along +x, so the patch's middle is 100 units ahead, at (111.9, -7.3), and its
    // corner at (11.9, -107.3). Rounded down to cells of 2, that is (10, -108). The surfaces
    // themselves follow the camera without rounding.
    EXPECT_EQ(place(), Vector4(10, 3, -108, 200));
    for (const Ref<SceneObject> &surface : {mSea->displacementWaveGO, mSea->globalWaveGO})
        EXPECT_TRUE(Same(surface->Transform().Position(), {11.9f, 3, -7.3f}));
    mCamera->Transform().SetPosition({12.1f, 40, -7.3f});
    Frame::Run(0.1);
    // Going from 11.9 to 12.1 crosses the edge of a cell, so the patch moves by 2 units at once.
    EXPECT_EQ(place(), Vector4(12, 3, -108, 200));

    DestroyNow(&mCamera->Owner());
    Frame::Run(0.1);
    AddCamera({0, 0, 0});
    Frame::Run(0.1); // goes on with the next one
    EXPECT_EQ(place(), Vector4(-100, 3, 0, 200));
    {
        const ExpectedLine line("Unexpected: FFTOcean.instance already set (to: Sea). Still overriding with: Other.");
        SceneObject::Make("Other")->Add<GridSnapOcean>();
    }
    // The newer instance goes away, and the older sea doesn't take over again.
    DestroyNow(&GridSnapOcean::instance->Owner());
    Run("assert(GridSnapOcean.instance == nil)");
}

TEST_F(Sea, GoesOnToTheHorizonWithoutAGap)
{
    mCamera->FieldOfView = 60;
    mCamera->Far = 100; // the sea doesn't end there
    for (const Vector3 angles : {Vector3(0, 0, 0), Vector3(5, 45, 0), Vector3(20, 200, 0), Vector3(40, 290, 0)})
    {
        mCamera->Transform().SetPosition({angles.y * 13, 12, 77});
        mCamera->Transform().SetAngles(angles);
        Frame::Run(0.7);
        const Picture picture = mSurface->Read();
        // A point slightly below eye level, in the camera's direction but without its pitch, marks
        // the horizon. At pitch 0 it lies about 2 pixels below the middle of the picture, which
        // leaves some tolerance at the edge. Each pixel under it must be water.
        const Vector3 ahead = mCamera->Place() + FromEuler({0, angles.y, 0}) * Vector3(0, -0.005f, 1);
        const auto horizon = std::clamp(int32_t(mCamera->WorldToScreen(ahead).y), 0, 400);
        int32_t gaps = 0;
        for (int32_t y = 0; y < horizon; ++y)
            for (int32_t x = 0; x < 400; ++x) gaps += picture.At(x, y) == GREEN;
        EXPECT_GT(horizon, 150);
        EXPECT_EQ(gaps, 0) << angles.y;
        // Half the view is 30 degrees. Pitched down by 20, the top edge still shows sky; pitched
        // by 40, it lies below the horizon.
        EXPECT_EQ(picture.At(200, 399) == GREEN, angles.x < 30);
    }
}

TEST_F(Sea, ReachesAsFarWhereItWasCopied)
{
    // Switched off first, so that the copy becomes active only after the original and its mesh are
    // gone. Both surfaces must then use the copy's own mesh, also after it is built anew.
    mSea->Owner().SetActive(false);
    SceneObject *copy = SceneObject::Copy(mSea->Owner());
    DestroyNow(&mSea->Owner());
    copy->SetActive(true);
    auto *sea = copy->Get<GridSnapOcean>();
    for (const auto &surface : {sea->globalWaveGO, sea->displacementWaveGO})
        EXPECT_EQ(surface->Get<MeshRenderer>()->Mesh(), sea->mDisplacementWaveMesh.Get());
    sea->VertDensity = 0.25f;
    sea->ResetData();
    for (const auto &surface : {sea->globalWaveGO, sea->displacementWaveGO})
        EXPECT_EQ(surface->Get<MeshRenderer>()->Mesh(), sea->mDisplacementWaveMesh.Get());
}

TEST_F(Sea, CarriesShipsAsHighAsItIsSeen)
{
    auto *ship = SceneObject::Make("Ship")->Add<Buoyancy>();
    // The ship keeps its x and z and gets its height from the waves. Seen from slightly above that
    // height there must be water below, and from slightly beneath it none, so the drawn surface
    // lies within the tolerance.
    const auto check = [&](const Vector3 &aPlace, float aTolerance)
    {
        ship->Transform().SetPosition(aPlace);
        Frame::Run(0.37);
        const Vector3 place = ship->Transform().Position();
        EXPECT_EQ(Vector2(place.x, place.z), Vector2(aPlace.x, aPlace.z));
        EXPECT_TRUE(IsOverWater(place + Vector3(0, aTolerance, 0))) << place.y;
        EXPECT_FALSE(IsOverWater(place - Vector3(0, aTolerance, 0))) << place.y;
    };
    // Ship and material need the same four values, as each calculates the waves on its own.
    const auto set = [&](float aLength, float aHeight, float aSpeed, float aWind)
    {
        ship->_WaveLength = aLength;
        ship->_Amplitude = aHeight;
        ship->_WaveSpeed = aSpeed;
        ship->_WindDirection = aWind;
        mMaterial->Floats["_WaveLength"] = aLength;
        mMaterial->Floats["_Amplitude"] = aHeight;
        mMaterial->Floats["_WaveSpeed"] = aSpeed;
        mMaterial->Floats["_WindDirection"] = aWind;
    };
    for (const Vector4 &waves : {Vector4(12, 0.8f, 100, 1), Vector4(0.4f, 1.2f, 4, 1), Vector4(0.6f, 2, 7, -2)})
    {
        set(waves.x, waves.y, waves.z, waves.w);
        // These x and z are even, so they fall on points of the grid; the heights given are
        // overwritten.
        for (const Vector3 place : {Vector3(0, 50, 0), Vector3(-48, 0, 130), Vector3(3002, -9, -1276)})
            check(place, 0.002f);        // a point of the grid
        check({13.1f, 0, 20.9f}, 0.05f); // between them, it is flat
    }
    // Ships and shader have to stop at the same moment and go on together.
    SeaPlane::Instance()->StopSeaPlaneAnimation(true);
    check({4, 0, 4}, 0.002f);
    SeaPlane::Instance()->StopSeaPlaneAnimation(false);
    check({4, 0, 4}, 0.002f);
}

TEST_F(Sea, HasEightWaves)
{
    const auto ship = SceneObject::Make("Ship")->Add<Buoyancy>();
    // With this keyword on, the waves take their time from _tempTime, in units of 20 seconds, so
    // heights can be compared with fixed numbers.
    ShaderValues::Global.SetKeyword("STOP_SEA_PLANE_ON", true);
    for (const auto &[x, z, seconds, height] : {std::tuple(0, 0, 0.0f, 0.0f),
                                                {100, -250, 0, -0.55091f},
                                                {0, 0, 2.5f, 0.61297f},
                                                {-37, 81, 7.25f, -0.38755f},
                                                {3000, 4000, 60, -0.18597f}})
    {
        ShaderValues::Global.Floats["_tempTime"] = seconds / 20;
        // The 99 is there to show that the height of the asked point doesn't matter.
        EXPECT_NEAR(ship->MF_GerstnerWave_Combined({x, 99, z}), height, 2e-4f) << x;
    }
    // The time is still that of the last row, 60 seconds, and the result is the same: this number
    // has no effect on the height.
    ship->_NumberOfSummedWaves = 0;
    EXPECT_NEAR(ship->MF_GerstnerWave_Combined({3000, 0, 4000}), -0.18597f, 2e-4f);
    ship->_Amplitude = 0;
    EXPECT_EQ(ship->MF_GerstnerWave_Combined({3000, 0, 4000}), 0);
    ship->_WaveLength = 0;
    ship->Transform().SetPosition({1, 2, 3});
    Frame::Run(0.1);
    EXPECT_EQ(ship->Transform().Position(), Vector3(1, 2, 3)); // there is no such sea
    // The keyword is global and would otherwise stay on after this test.
    ShaderValues::Global.SetKeyword("STOP_SEA_PLANE_ON", false);
}

TEST_F(Sea, StopsAndGoesOnFromThere)
{
    mSea->displacementWaveGO->SetActive(false); // nothing is to be seen here
    mCamera->SetEnabled(false);
    Run("sea = Quillmark.ExRendering.SeaPlane.Instance; sea.toggle = true");
    // Checks two things: the call itself must not make the sea's time jump, and afterwards the
    // time moves by aMoved while aSeconds pass.
    const auto pass = [&](const std::string &aScript, float aSeconds, float aMoved)
    {
        const float before = SeaPlane::Seconds();
        Run(aScript);
        EXPECT_NEAR(SeaPlane::Seconds(), before, 0.001f) << aScript;
        Pass(aSeconds);
        EXPECT_NEAR(SeaPlane::Seconds(), before + aMoved, 0.001f) << aScript;
    };
    pass("", 1, 1);
    for (int round = 0; round < 3; ++round)
    {
        pass("sea:StopSeaPlaneAnimation(true)", 2, 0);
        pass("sea:StopSeaPlaneAnimation(true)", 1, 0);
        pass("sea:StopSeaPlaneAnimation(false)", 1, 1);
        pass("sea:StopSeaPlaneAnimation()", 1, 1);
        // With the game's time at a halt, the sea stands still whether it is stopped or not, and
        // letting it go on then must not cause a jump later.
        Time::Scale = 0;
        pass("sea:StopSeaPlaneAnimation(true)", 2, 0);
        pass("sea:StopSeaPlaneAnimation(false)", 1, 0);
        Time::Scale = 1;
        pass("sea:StopSeaPlaneAnimation(false)", 1, 1);
    }
    // Without the second call, the next stop is at the moment of the last one.
    pass("sea:StopSeaPlaneAnimation(true)", 1, 0);
    const float moment = SeaPlane::Seconds();
    pass("sea:StopSeaPlaneAnimation(false)", 3, 3);
    // The time falls back by the 3 seconds that passed since.
    Run("sea:StopSeaPlaneAnimation(true)");
    EXPECT_NEAR(SeaPlane::Seconds(), moment, 0.001f);

    DestroyNow(&SeaPlane::Instance()->Owner()); // nobody else could let it go on
    EXPECT_EQ(SeaPlane::Seconds(), float(Time::Now()));
}

TEST_F(Sea, MovesWithEachFrameForAllDays)
{
    for (const int days : {0, 2, 8})
    {
        // After two days, 172800 seconds, neighbouring floats are 1/64 second apart, about a whole
        // frame. Plain seconds in a float would therefore miss the tolerance of 0.003.
        Time::Step(days * 86400);
        for (int i = 0; i < 5; ++i)
        {
            const float before = SeaPlane::Seconds();
            Frame::Run(1 / 60.0);
            EXPECT_NEAR(SeaPlane::Seconds() - before, 1 / 60.0, 0.003) << days;
            const Vector4 *told = ShaderValues::Global.Vectors.Find("_Time");
            EXPECT_EQ(told->y, SeaPlane::Seconds()) << days;
        }
    }
}

TEST_F(Sea, FoamsWhereSomethingIsDeepEnough)
{
    auto *foam = SceneObject::Make("Foam")->Add<FoamControl>();
    auto *bow = SceneObject::Make("Bow")->Add<ParticleSystem>(),
         *stern = SceneObject::Make("Stern")->Add<ParticleSystem>();
    // Null entries, and later a destroyed system, have to be skipped.
    foam->parts = {bow, nullptr, stern};
    Frame::Run(0.1);
    // Without a root the systems are left as they are.
    EXPECT_TRUE(bow->Emits);
    foam->m_Root = &SceneObject::Make("Keel")->Transform();
    // The limit lies between 0.37 and 0.39, and foam appears below it. The last row leaves the
    // systems on, which is what the check after the root's destruction relies on.
    for (const auto &[height, isFoaming] : {std::pair(0.39f, false), {0.37f, true}, {9.0f, false}, {-9.0f, true}})
    {
        foam->m_Root->SetPosition({0, height, 0});
        Frame::Run(0.1);
        EXPECT_EQ(bow->Emits, isFoaming) << height;
        EXPECT_EQ(stern->Emits, isFoaming) << height;
    }
    DestroyNow(&bow->Owner());
    DestroyNow(&foam->m_Root->Owner());
    Frame::Run(0.1);
    EXPECT_TRUE(stern->Emits);
}

TEST_F(Sea, KnowsWhatAnotherCameraSees)
{
    EXPECT_TRUE(mMaterial->Textures["_ShadowTex"]); // of its own, before any camera draws
    Camera *other = AddCamera({500, 0, -10});
    other->Background = {1, 0, 0};
    // It draws after the main camera, so its red would cover the screen if it weren't kept off it.
    other->Order = 5;
    auto *view = SceneObject::Make("View")->Add<CameraProjSea>();
    view->camera = other;
    view->seaMat = mMaterial;
    Frame::Run(0.1);
    const Ref<Texture> picture = mMaterial->Textures["_ShadowTex"];
    ASSERT_EQ(picture.Get(), view->rt.Get());
    EXPECT_EQ(view->rt->Width(), 2048);
    EXPECT_EQ(view->rt->Read({9, 9}, {1, 1}).At(0, 0), RED);

    // The view owns its picture: both the texture and the material's entry for it must go with the
    // view.
    DestroyNow(&view->Owner());
    EXPECT_FALSE(picture);
    EXPECT_FALSE(mMaterial->Textures.Find("_ShadowTex"));
    Frame::Run(0.1);
    EXPECT_NE(mSurface->Read().At(200, 390), RED); // it doesn't go on on the screen
}

TEST_F(Sea, IsFollowedAsLongAsThereIsATarget)
{
    auto *gull = SceneObject::Make("Gull")->Add<FollowTarget>();
    gull->target = &SceneObject::Make("Ship")->Transform();
    gull->target->SetPosition({1, 2, 3});
    Frame::Run(0.1);
    EXPECT_EQ(gull->Transform().Position(), Vector3(1, 2, 3));
    // Without its target, the gull stays at the last place.
    DestroyNow(&gull->target->Owner());
    Frame::Run(0.1);
    EXPECT_EQ(gull->Transform().Position(), Vector3(1, 2, 3));
}
