/*
 * Lets particle systems and trails run for a set time, bakes them into a mesh and checks that mesh
 * by its bounds, its corners or the picture it gives. The tests share one mesh through the
 * fixture, and a bake replaces what the mesh held, so whatever is needed from an earlier bake has
 * to be read before the next.
 */
#include "Harbour.h"

#include "engine/particles/TrailRenderer.h"
#include "engine/render/MeshRenderer.h"

using namespace Engine;

namespace
{
class Baking : public Harbour
{
protected:
    Baking() { Keep(mMesh); }

    /// What the mesh's points lie around, and how far they reach.
    std::pair<Vector3, Vector3> Box() const { return {mMesh->Bounds().Center, mMesh->Bounds().Extents}; }
    // Prints the box that was found, since a distance alone wouldn't tell which axis is off.
    void ExpectBox(Vector3 aCenter, Vector3 aExtents, const std::string &aCase) const
    {
        const auto [center, extents] = Box();
        EXPECT_LT(glm::distance(center, aCenter), 0.01f) << aCase << center.x << ", " << center.y << ", " << center.z;
        EXPECT_LT(glm::distance(extents, aExtents), 0.01f)
            << aCase << extents.x << ", " << extents.y << ", " << extents.z;
    }

    Mesh *mMesh = New<Mesh>("baked");
};
}

TEST_F(Baking, GivesPointsInTheWorldOrInTheObjectsSpace)
{
    struct Case
    {
        const char *Fields;
        bool IsTurned;
        Vector3 Center, Extents;
    };
    auto *plate = New<Mesh>("plate"); // two wide, four high
    plate->SetPoints({{-1, -2, 0}, {-1, 2, 0}, {1, 2, 0}, {1, -2, 0}});
    plate->SetTriangles({0, 1, 2, 2, 3, 0}, 0);
    Keep(plate);
    // In its own space the particle goes 2 along x in a second, and its half size is 1. Turned by
    // 90 degrees and doubled, that becomes (0, 4) with a half size of 2. In the world it starts at
    // (3, 5) and rises by 4 to (3, 9), whatever the flag says. The plate's half size of 1 by 2
    // doubles to 2 by 4 with the start size, and aligning it to the world swaps the two, as the
    // object itself is turned by a quarter.
    for (const Case &each : {
             Case{R"(, "Space": "WORLD")", false, {3, 9, 0}, {2, 2, 0}},
             Case{R"(, "Space": "WORLD")", true, {3, 9, 0}, {2, 2, 0}},
             Case{R"(, "Space": "LOCAL")", true, {0, 4, 0}, {2, 2, 0}},
             Case{R"(, "Space": "LOCAL")", false, {2, 0, 0}, {1, 1, 0}},
             Case{R"(, "Space": "LOCAL", "Look": "MESH")", false, {2, 0, 0}, {2, 4, 0}},
             Case{R"(, "Space": "LOCAL", "Look": "MESH", "Alignment": "WORLD")", false, {2, 0, 0}, {4, 2, 0}},
         })
    {
        ParticleSystem *system = AddOne(R"(, "Velocity": [2, 0, 0], "Emits": false)" + std::string(each.Fields));
        system->Mesh = plate;
        system->Transform().SetPosition({3, 5, 0});
        system->Transform().SetAngles({0, 0, 90});
        system->Transform().SetLocalScale(Vector3(2));
        // This is the local velocity of (2, 0, 0) after the object's turn and scale, written out
        // for the world.
        if (system->Space == ParticleSettings::ESpace::WORLD) system->Velocity = {0, 4, 0};
        system->Bake(mMesh, Camera::Main(), each.IsTurned);
        // Nothing has been born yet, so the bake must also clear away the points that the case
        // before left in the mesh.
        EXPECT_TRUE(mMesh->Vertices().empty());
        system->Emits = true;
        system->Play(false);
        After(1, 10);
        system->Bake(mMesh, Camera::Main(), each.IsTurned);
        ExpectBox(each.Center, each.Extents, each.Fields);
        DestroyNow(&system->Owner());
    }
}

TEST_F(Baking, ShowsWhatTheSystemShows)
{
    ParticleSystem *system = Add(R"(, "StartSpeed": 4, "StartSize": 2, "Sprites": ["red"], "ColorOverLife": [],
        "Trails": { "Enabled": true, "Width": 0.5 })");
    system->Transform().SetPosition({5, -4, 0});
    const Picture drawn = After(2, 40);
    // The copy stands where the system does, because the points are baked relative to the object.
    // Its plain material is coloured red to match the sprites, or the pictures couldn't be equal.
    auto *copy = SceneObject::Make("Copy")->Add<MeshRenderer>();
    copy->Transform().SetPosition({5, -4, 0});
    copy->SetMaterial(Material::Of(nullptr));
    Keep(copy->Material());
    copy->Material()->Colors["_Color"] = {1, 0, 0};
    copy->SetMesh(mMesh);
    system->Trails.Enabled = false;
    system->Bake(mMesh, Camera::Main(), false);
    // A frame of no length draws without moving anything, so both pictures show the moment of the
    // bake.
    const Picture particles = After(0);
    system->Visible = false;
    const Picture baked = After(0);
    // Two black pictures would be equal too, so something has to be seen.
    EXPECT_GT(Lit(particles), 30);
    EXPECT_TRUE(std::ranges::equal(particles.Pixels(), baked.Pixels()));

    // Trails reach down from the particles, which rise.
    system->Trails.Enabled = true;
    After(1, 20);
    system->Bake(mMesh, Camera::Main(), false);
    // Box returns copies, which still hold the particles' bounds once the trails have overwritten
    // the mesh.
    const auto [center, extents] = Box();
    system->BakeTrails(mMesh, Camera::Main(), false);
    EXPECT_GT(mMesh->Vertices().size(), 100u);
    EXPECT_LT(Box().first.y, center.y + 1);
    EXPECT_GT(Lit(drawn), Lit(particles) / 2);

    // With a material of their own, they show its picture.
    system->Visible = true;
    // The copy would cover the system's own drawing. Until the trails get a material with the
    // green texture, no pixel may be green, as the sprites are red.
    copy->SetEnabled(false);
    EXPECT_EQ(std::ranges::count(After(0).Pixels(), GREEN), 0);
    system->TrailMaterial = Material::Of(nullptr);
    Keep(system->TrailMaterial.Get());
    system->TrailMaterial->Textures["_MainTex"] = mGreen->Texture;
    system->Trails.Colors = {};
    system->Trails.Width = 2;
    EXPECT_GT(std::ranges::count(After(0).Pixels(), GREEN), 0);
}

TEST_F(Baking, ShowsEachOfThousandsAsOldAsItIs)
{
    ParticleSystem *system = Add(R"(, "Rate": 300, "MaxCount": 5000, "Lifetime": 10, "StartSpeed": 4, "StartSize": 2,
        "SizeOverLife": [[0, 1], [1, 0]], "Sprites": ["white"], "Shape": { "Kind": "BOX", "Size": [0, 0, 0] })");
    After(9, 60);
    system->Bake(mMesh, Camera::Main(), false);
    const std::vector<MeshVertex> &corners = mMesh->Vertices();
    // 300 a second for 9 seconds make about 2700 particles of four corners each, and none has
    // reached its ten seconds. The check also keeps the loop below from passing on an empty mesh.
    ASSERT_GT(corners.size(), 2500u * 4);
    for (size_t i = 0; i < corners.size(); i += 4)
    {
        const Vector3 &low = corners[i].Position, &high = corners[i + 2].Position;
        const float part = (low.y + high.y) / 2 / 40; // of its life
        // At speed 4 a whole life covers 40 units, so the height of a particle tells its age. The
        // size eases from 2 to 0 with flat ends: halfway, at a height of 20, it is 2 - 2 * 0.25 *
        // 2 = 1. An assertion stops at the first wrong particle instead of reporting thousands.
        ASSERT_NEAR(glm::distance(low, corners[i + 1].Position), 2 - 2 * part * part * (3 - 2 * part), 0.02f)
            << "particle " << i / 4;
    }
}

TEST_F(Baking, TrailsLieWhereTheObjectHasBeen)
{
    auto *trail = SceneObject::Make("Comet")->Add<TrailRenderer>();
    trail->Width = 2;
    trail->Colors = {};
    trail->Time = 1;
    trail->Transform().SetPosition({-15, 0, 0});
    const auto fly = [&](float aFrom, float aTo)
    {
        // Twenty steps of 0.05 seconds make one second, which is just how long the trail lasts.
        for (int i = 1; i <= 20; ++i)
        {
            trail->Transform().SetPosition({glm::mix(aFrom, aTo, float(i) / 20), 0, 0});
            After(0.05);
        }
        return mSurface->Read();
    };
    After(0);
    Picture picture = fly(-15, 0);
    // The world's origin lies at column 20 and row 10, so the flight from -15 to 0 fills columns 5
    // to 19. A width of 2 covers rows 9 and 10, which leaves row 13 black.
    EXPECT_NE(picture.At(8, 10), BLACK);
    EXPECT_NE(picture.At(18, 10), BLACK);
    EXPECT_EQ(picture.At(22, 10), BLACK);
    EXPECT_EQ(picture.At(12, 13), BLACK);
    picture = fly(0, 15); // the first half is gone
    EXPECT_EQ(picture.At(18, 10), BLACK);
    EXPECT_NE(picture.At(30, 10), BLACK);
    trail->Bake(mMesh, nullptr);
    ExpectBox({7.5f, 0, 0}, {7.5f, 1, 0}, "flown");
    EXPECT_EQ(Lit(After(2)), 0) << "it ends where the object stands still";

    trail->SetEnabled(false);
    trail->SetPositions({{0, 3, 0}, {0, 9, 0}});
    EXPECT_EQ(trail->Positions(), (std::vector<Vector3>{{0, 3, 0}, {0, 9, 0}}));
    // The factor doubles the width of 2 to 4, hence a reach of 2 to each side, while the points
    // from 3 to 9 have their middle at 6.
    trail->Width.Factor = 2;
    trail->Bake(mMesh, Camera::Main());
    ExpectBox({0, 6, 0}, {2, 3, 0}, "given");
    trail->SetPositions({});
    trail->Bake(mMesh, Camera::Main());
    EXPECT_TRUE(mMesh->Vertices().empty());
}
