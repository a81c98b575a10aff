/*
 * Checks what rays meet among boxes, spheres, capsules and triangle meshes, mainly through
 * Physics::Cast. Colliders are put on new scene objects, and the point, normal, distance or face
 * of a hit is compared with values worked out by hand. One test moves hundreds of colliders at
 * random instead and compares each cast with the nearest hit found by asking the colliders one by
 * one. Another feeds broken index and vertex lists to TriangleMesh and reads the errors. Casts
 * name no scene, so colliders left over from one test would stand in the way of the next.
 */
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>
#include <limits>
#include <random>

using namespace Engine;

namespace
{
class Rays : public testing::Test
{
protected:
    // googletest makes a new fixture for each test, so this runs after every one of them, failed
    // ones included.
    ~Rays() override { Application::End(); }

    template <class T>
    static T *Add(const Vector3 &aPosition = {})
    {
        SceneObject *object = SceneObject::Make();
        object->Transform().SetPosition(aPosition);
        return object->Add<T>();
    }
};

constexpr Vector3 FORWARD(0, 0, 1);

void ExpectNear(const Vector3 &aFound, const Vector3 &aWanted, const std::string &aCase)
{
    // A NaN in the found vector fails here too, since no comparison with NaN is true.
    EXPECT_LT(glm::distance(aFound, aWanted), 1e-4f) << aCase << ": " << aFound.x << ' ' << aFound.y << ' ' << aFound.z
                                                     << " is not " << aWanted.x << ' ' << aWanted.y << ' ' << aWanted.z;
}
}

TEST_F(Rays, MeetShapesFromOutside)
{
    // The shapes stand 10 apart along x, so that a ray along z or y can reach just one of them.
    Add<BoxCollider>({0, 0, 0})->SetSize({2, 4, 6});
    Add<SphereCollider>({10, 0, 0})->SetRadius(2);
    Add<CapsuleCollider>({20, 0, 0})->SetHeight(4);
    // The centre is scaled and turned with the object: 1 * 4 along its own x, which the turn by 90
    // degrees lays along -z. The box then spans z from -6 to -2, hence the hit at -6 below.
    auto *turned = Add<BoxCollider>({30, 0, 0});
    turned->SetCenter({1, 0, 0});
    turned->Transform().SetLocalAngles({0, 90, 0});
    turned->Transform().SetLocalScale({4, 1, 1});
    // The radii become 2, 2 and 0.5. One unit beside the middle, the surface lies at z = -0.5 *
    // sqrt(1 - (1/2)^2), about -0.433, and the normal leans by the inverse squares of the radii.
    auto *ball = Add<SphereCollider>({40, 0, 0}); // as flat as a disc
    ball->Transform().SetLocalScale({4, 4, 1});

    struct Case
    {
        std::string Name;
        Ray From;
        Vector3 Point, Normal;
    };
    const float half = std::sqrt(0.5f);
    // Directions need not have unit length: "box from above" uses 0.1 and still expects the
    // distance 7, not 70. The slanting ray meets the box right on an edge, where either face's
    // normal would do, so its normal is left zero.
    const Case cases[] = {
        {"box", {{0.5f, 1, -10}, FORWARD}, {0.5f, 1, -3}, -FORWARD},
        {"box from above", {{0.5f, 9, 2}, {0, -0.1f, 0}}, {0.5f, 2, 2}, {0, 1, 0}},
        {"box aslant", {{-2, 3, 0}, {1, -1, 0}}, {-1, 2, 0}, {}},
        {"sphere", {{10, 0, -100'000}, FORWARD}, {10, 0, -2}, -FORWARD},
        {"sphere aside", {{10 + 2 * half, 0, -10}, FORWARD}, {10 + 2 * half, 0, -2 * half}, {half, 0, -half}},
        {"capsule's side", {{20, 1.2f, -10}, FORWARD}, {20, 1.2f, -0.5f}, -FORWARD},
        {"capsule's end",
         {{20, 1.5f + 0.5f * half, -10}, FORWARD},
         {20, 1.5f + 0.5f * half, -0.5f * half},
         {0, half, -half}},
        {"capsule along its axis", {{20, -5, 0}, {0, 1, 0}}, {20, -2, 0}, {0, -1, 0}},
        {"turned and scaled box", {{30, 0, -20}, FORWARD}, {30, 0, -6}, -FORWARD},
        {"flat ball", {{41, 0, -10}, FORWARD}, {41, 0, -0.5f * std::sqrt(0.75f)}, {0.1429f, 0, -0.9897f}},
    };
    for (const auto &[name, ray, point, normal] : cases)
    {
        const RayHit hit = Physics::Cast(ray);
        ASSERT_TRUE(hit.Collider) << name;
        ExpectNear(hit.Point, point, name);
        if (normal != Vector3(0)) ExpectNear(hit.Normal, normal, name);
        // For the sphere seen from 100'000 away this asks for exactly 99'998, as floats of that
        // size lie 1/128 apart.
        EXPECT_NEAR(hit.Distance, glm::distance(ray.Origin, point), 1e-4f) << name;
        EXPECT_EQ(hit.FaceIndex, -1);
    }

    // A ray that starts within a shape doesn't meet it. The two that go past an edge still cross
    // the shape's bounding box: 1.5 and 1.5 beside the sphere's middle is 2.12 away, more than the
    // radius of 2.
    const std::pair<const char *, Ray> misses[] = {
        {"from inside a box", {{0, 0, 0}, FORWARD}},
        {"from inside a sphere", {{10, 0, 0}, FORWARD}},
        {"from inside a capsule", {{20, 0, 0}, FORWARD}},
        {"away from it", {{0, 0, -10}, -FORWARD}},
        {"past a sphere's edge", {{11.5f, 1.5f, -10}, FORWARD}},
        {"past a capsule's end", {{20.4f, 1.9f, -10}, FORWARD}},
        {"without a direction", {{0, 0, -10}, {}}},
        {"to nowhere", {{0, 0, -10}, {0, 0, std::numeric_limits<float>::quiet_NaN()}}},
        {"from nowhere", {Vector3(std::numeric_limits<float>::quiet_NaN()), FORWARD}},
    };
    for (const auto &[name, ray] : misses)
    {
        const RayHit hit = Physics::Cast(ray);
        EXPECT_FALSE(hit.Collider) << name;
        EXPECT_EQ(hit.Distance, 0) << name;
    }
}

// Corners 0, 1, 2 and 1, 3, 2 make up the square up to x = 2; corners 2, 4, 3 run the other way
// round, so that triangle faces +z. Texture coordinates are half the position, which makes the
// expected values easy to derive.
TEST_F(Rays, TellWhereOnAMeshTheyAre)
{
    // Two triangles side by side, seen along z; the second has its back there.
    const auto mesh = std::make_shared<TriangleMesh>(
        std::vector<Vector3>{{0, 0, 0}, {0, 2, 0}, {2, 0, 0}, {2, 2, 0}, {4, 0, 0}, {4, 2, 0}},
        std::vector<int32_t>{0, 1, 2, 1, 3, 2, 2, 4, 3},
        std::vector<Vector2>{{0, 0}, {0, 1}, {1, 0}, {1, 1}, {2, 0}, {2, 1}});
    auto *original = Add<MeshCollider>({0, 0, 5});
    original->SetMesh(mesh);
    // The copy has to go on without its original, which is destroyed because it would be hit at
    // the very same place.
    const SceneObject *copy = SceneObject::Copy(original->Owner());
    DestroyNow(&original->Owner());

    // At (1.5, 1), x + y exceeds 2, so this is beyond the diagonal and in the square's second
    // triangle.
    RayHit hit = Physics::Cast({{1.5f, 1, 0}, FORWARD});
    EXPECT_EQ(hit.Collider, copy->Get<MeshCollider>());
    EXPECT_EQ(hit.FaceIndex, 1);
    ExpectNear(hit.Point, {1.5f, 1, 5}, "point");
    ExpectNear(hit.Normal, -FORWARD, "normal");
    ExpectNear({hit.TextureCoordinate, 0}, {0.75f, 0.5f, 0}, "texture coordinate");

    // Backs of triangles let rays through; the same spot is hit from the other side.
    EXPECT_FALSE(Physics::Cast({{2.5f, 0.2f, 0}, FORWARD}).Collider);
    hit = Physics::Cast({{2.5f, 0.2f, 9}, -FORWARD});
    EXPECT_EQ(hit.FaceIndex, 2);
    ExpectNear(hit.Normal, FORWARD, "normal");

    copy->Get<MeshCollider>()->SetMesh(nullptr);
    EXPECT_FALSE(Physics::Cast({{1.5f, 1, 0}, FORWARD}).Collider);
}

TEST_F(Rays, MeshesSayWhatIsWrongWithThem)
{
    const Vector3 nowhere(std::numeric_limits<float>::quiet_NaN());
    struct Case
    {
        std::vector<Vector3> Vertices;
        std::vector<int32_t> Triangles;
        std::vector<Vector2> TextureCoordinates;
        std::string Reason;
    };
    // Each reason is only a part of the expected message, naming the count or index at fault. An
    // index equal to the number of vertices is already too large.
    const Case cases[] = {
        {{{}, {}, {}}, {0, 1}, {}, "2 corners"},
        {{{}, {}, {}}, {0, 1, 3}, {}, "vertex 3 of 3"},
        {{{}, {}, {}}, {0, 1, -1}, {}, "vertex -1 of 3"},
        {{{}, {}, {}}, {0, 1, 2}, {{}}, "1 texture coordinates"},
        {{{}, nowhere, {}}, {0, 1, 2}, {}, "vertex 1 is nowhere"},
    };
    // The try block is the loop's body, so one case that isn't refused doesn't keep the others
    // from running.
    for (const auto &[vertices, triangles, coordinates, reason] : cases) try
        {
            const TriangleMesh mesh(vertices, triangles, coordinates);
            ADD_FAILURE() << "taken in spite of: " << reason;
        }
        catch (const std::invalid_argument &error)
        {
            EXPECT_NE(std::string(error.what()).find(reason), std::string::npos) << error.what();
        }
    // An empty mesh is valid, unlike the ones above, and is simply never met.
    EXPECT_FALSE(TriangleMesh({}, {}, {}).Meet({{0, 0, -1}, FORWARD}));
}

TEST_F(Rays, MeetTheNearestWhereverAllHaveGone)
{
    // The fixed seed gives the same sequence in each run, so a failure can be repeated.
    std::mt19937 random(7);
    const auto anywhere = [&](float aReach) -> Vector3
    {
        std::uniform_real_distribution<float> coordinate(-aReach, aReach);
        // Braces evaluate their parts from left to right; plain call arguments could draw the
        // numbers in another order.
        return {coordinate(random), coordinate(random), coordinate(random)};
    };
    std::vector<Ref<Collider>> colliders;
    for (int i = 0; i < 300; ++i)
    {
        if (i % 2) colliders.push_back(Add<BoxCollider>());
        else colliders.push_back(Add<SphereCollider>());
    }
    // Has no place in the list, so the search by hand ignores it; the casts must not be upset by
    // it either.
    Add<BoxCollider>(Vector3(std::numeric_limits<float>::infinity()));

    int met = 0;
    for (int round = 0; round < 20; ++round)
    {
        // Round 0 moves all; later rounds start further on and take steps of 1, 2 or 3, so that
        // some colliders stay where they were while others leave.
        for (int i = round; i < 300; i += round % 3 + 1)
            if (colliders[i]) colliders[i]->Transform().SetPosition(anywhere(10));
        // Each round takes away the collider of its own number, so none is used here after it was
        // destroyed. Five each are destroyed, made inactive and disabled in the 20 rounds.
        if (round % 4 == 1) DestroyNow(&colliders[round]->Owner());
        if (round % 4 == 2) colliders[round]->Owner().SetActive(false);
        if (round % 4 == 3) colliders[round]->SetEnabled(false);
        for (int cast = 0; cast < 20; ++cast)
        {
            const Vector3 from = anywhere(30);
            const Ray ray{from, glm::normalize(anywhere(5) - from)};
            float nearest = std::numeric_limits<float>::infinity();
            // Meet takes the ray in the collider's own space. Nothing here is turned or scaled, so
            // subtracting the position is enough and distances stay comparable.
            for (const Ref<Collider> &collider : colliders)
                if (collider && collider->IsActive())
                    if (const auto touch =
                            collider->Meet({ray.Origin - collider->Transform().Position(), ray.Direction}))
                        nearest = std::min(nearest, touch->Distance);
            const RayHit hit = Physics::Cast(ray);
            // Without a hit, nearest is still infinite; real hits lie far below 1000, as rays
            // start within 30 and shapes within 10 of the origin on each axis.
            ASSERT_EQ(bool(hit.Collider), nearest < 1000) << round;
            if (!hit.Collider) continue;
            ASSERT_NEAR(hit.Distance, nearest, 1e-3f) << round;
            ++met;
        }
    }
    // Makes sure that the 400 casts didn't agree merely by missing.
    EXPECT_GT(met, 50);
}

TEST_F(Rays, ChooseByLayerAndFollowTheShape)
{
    auto *near = Add<SphereCollider>({0, 0, 5});
    auto *far = Add<BoxCollider>({0, 0, 10});
    const Ray ray{{0, 0, 0}, FORWARD};
    EXPECT_EQ(Physics::Cast(ray).Collider, near);
    // The mask has a bit for each layer; ~1 leaves out layer 0, where new objects are.
    EXPECT_EQ(Physics::Cast(ray, ~1).Collider, nullptr);
    near->Owner().SetLayer(Physics::IGNORED_LAYER);
    // The default mask leaves this layer out, but a mask that names it still finds it.
    EXPECT_EQ(Physics::Cast(ray).Collider, far);
    EXPECT_EQ(Physics::Cast(ray, 1 << Physics::IGNORED_LAYER).Collider, near);

    // The box now spans x from 2.5 to 3.5, beside the ray. With a width of 7 it reaches back to
    // -0.5, and with a depth of 4 its front is at 10 - 2 = 8.
    far->SetCenter({3, 0, 0});
    EXPECT_EQ(Physics::Cast(ray).Collider, nullptr);
    far->SetSize({7, 1, 4});
    EXPECT_EQ(Physics::Cast(ray).Distance, 8);
}
