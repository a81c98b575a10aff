/*
 * Checks how a character moved by code gets along walls, steps, slopes and ceilings, and out of
 * what it overlaps. The fixture's Make places an object with one component, and its destructor
 * ends the scene so that nothing reaches the next test. The tests call Move and compare the place,
 * the sides it reports and IsOnGround. The expected places are worked out for a walker of radius
 * 0.5 and height 2 with its position at the feet.
 */
#include "engine/lua/LuaEnvironment.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>
#include <random>

using namespace Engine;

namespace
{
class Characters : public testing::Test
{
protected:
    ~Characters() override { Application::End(); }

    template <class T>
    static T *Make(const Vector3 &aPosition, const Vector3 &aScale = {1, 1, 1}, const Vector3 &aAngles = {})
    {
        SceneObject *object = SceneObject::Make();
        object->Transform().SetPosition(aPosition);
        object->Transform().SetLocalScale(aScale);
        object->Transform().SetLocalAngles(aAngles);
        return object->Add<T>();
    }

    /// A plate of two triangles, one unit wide in x and z.
    static std::shared_ptr<TriangleMesh> Plate()
    {
        // Both triangles are wound alike, with the cross product of their edges pointing to +y.
        // Turned by 90 degrees about z that side looks to -x, toward a walker coming from the
        // origin; by -90 it looks away.
        return std::make_shared<TriangleMesh>(
            std::vector<Vector3>{{-0.5f, 0, -0.5f}, {-0.5f, 0, 0.5f}, {0.5f, 0, -0.5f}, {0.5f, 0, 0.5f}},
            std::vector<int32_t>{0, 1, 2, 2, 1, 3});
    }
};

constexpr float NEAR = 0.02f; // things are kept apart by less
}

TEST_F(Characters, WalkAsFarAsTheWorldLets)
{
    Make<BoxCollider>({0, -0.5f, 0}, {2000, 1, 2000}); // the ground, with its top at 0
    const auto in = [](float aLane, const Vector3 &aPoint)
    { return Vector3(aPoint.x, aPoint.y, aPoint.z + aLane * 10); };
    Make<BoxCollider>(in(1, {5, 1, 0}), {0.02f, 4, 8});
    Make<BoxCollider>(in(2, {5, 1, 0}), {1, 4, 9}, {0, 45, 0});
    Make<SphereCollider>(in(3, {5, 1, 0}), {2, 2, 2});
    Make<SphereCollider>(in(4, {5, 1, 0}), {2, 4, 6}); // an egg
    Make<CapsuleCollider>(in(5, {5, 1, 0}), {1, 2, 1});
    Make<MeshCollider>(in(6, {5, 1, 0}), {4, 1, 4}, {0, 0, 90})->SetMesh(Plate());
    Make<MeshCollider>(in(7, {5, 1, 0}), {4, 1, 4}, {0, 0, -90})->SetMesh(Plate()); // from behind
    Make<BoxCollider>(in(8, {5, 0, 0}), {2, 0.5f, 4});                              // 0.25 high
    Make<BoxCollider>(in(9, {5, 0, 0}), {2, 0.7f, 4});                              // 0.35 high
    // The top of step i is at 0.2 + 0.2 * i. At x 6.3 the walker's round bottom leans on the edge
    // of the last step, at x 6.7 and height 2: 0.4 across and 0.3 up make the radius of 0.5, so
    // the feet are at 2 + 0.3 - 0.5 = 1.8.
    for (int i = 0; i < 10; ++i) Make<BoxCollider>(in(10, {5 + 0.2f * i, 0, 0}), {0.2f, 0.4f + 0.4f * i, 4});
    Make<BoxCollider>(in(11, {2, 0, 0}), {20, 0.1f, 4}, {0, 0, 40});
    Make<BoxCollider>(in(12, {6, 0, 0}), {20, 0.1f, 4}, {0, 0, 50});
    Make<MeshCollider>(in(13, {2, 0, 0}), {20, 1, 4}, {0, 0, 40})->SetMesh(Plate());
    Make<BoxCollider>(in(14, {6, 2.5f, 0}), {4, 1, 4}); // leaves 2 units: it has to stoop
    Make<BoxCollider>(in(15, {6, 2.6f, 0}), {4, 1, 4});
    // A ball on a slope has its centre its radius times lean straight above the surface. At x 6,
    // which is 4 past the slope's middle, the feet are at 4 * 0.839 + 0.55 * 1.305 - 0.5 = 3.57.
    // The 0.55 is the radius and half the box's thickness, which the plate doesn't have.
    const float rise = std::tan(glm::radians(40.0f)), lean = 1 / std::cos(glm::radians(40.0f));

    struct Case
    {
        const char *Name;
        int Lane;
        Vector3 Way, End;
        bool Sides;
    };
    // A flat wall stops the walker one radius before its face: 5 - 0.01 - 0.5 = 4.49. The turned
    // wall is met at x 3.59, and the 4.41 left over slides along it, adding 2.21 in both x and z.
    // The egg counts with its half width of 1 in x; a ball as big as its longest side would end
    // the way at 1.5. The steep slope works like a wall and meets the round bottom at x 5.7.
    const Case cases[] = {
        {"nothing", 0, {10, 0, 0}, {10, 0, 0}, false},
        {"a thin wall", 1, {10, 0, 0}, {4.49f, 0, 0}, true},
        {"a thin wall, aslant", 1, {10, 0, 3}, {4.49f, 0, 3}, true},
        {"a turned wall", 2, {8, 0, 0}, {5.79f, 0, 2.21f}, true},
        {"a ball", 3, {10, 0, 0}, {3.5f, 0, 0}, true},
        {"an egg", 4, {10, 0, 0}, {3.5f, 0, 0}, true},
        {"a post", 5, {10, 0, 0}, {4, 0, 0}, true},
        {"a mesh", 6, {10, 0, 0}, {4.5f, 0, 0}, true},
        {"a mesh from behind", 7, {10, 0, 0}, {4.5f, 0, 0}, true},
        {"a low step", 8, {5, 0, 0}, {5, 0.25f, 0}, false},
        {"a high step", 9, {5, 0, 0}, {3.5f, 0, 0}, true},
        {"stairs", 10, {6.3f, 0, 0}, {6.3f, 1.8f, 0}, false},
        {"a slope", 11, {6, 0, 0}, {6, 4 * rise + 0.55f * lean - 0.5f, 0}, false},
        {"a steep slope", 12, {6, 0, 0}, {5.7f, 0, 0}, true},
        {"a slope of triangles", 13, {6, 0, 0}, {6, 4 * rise + 0.5f * lean - 0.5f, 0}, false},
        {"a low ceiling", 14, {10, 0, 0}, {3.9f, 0, 0}, true},
        {"a ceiling", 15, {10, 0, 0}, {10, 0, 0}, false},
    };
    // The outcome must not hang on how the way is cut up: 10 units go in one move, in 7 of 1.43 or
    // in 300 of 0.033.
    for (const auto &[name, lane, way, end, sides] : cases)
        for (const int moves : {1, 7, 300})
        {
            auto *walker = Make<CharacterController>(in(float(lane), {0, 0, 0}));
            bool touched = false;
            for (int i = 0; i < moves; ++i)
            {
                touched |= walker->Move(way / float(moves)).Sides;
                // IsOnGround answers for the last move, so each round ends with a small one
                // downward, which has to find the ground.
                walker->Move({0, -0.05f, 0});
                ASSERT_TRUE(walker->IsOnGround()) << name << ' ' << i << " of " << moves;
            }
            const Vector3 place = walker->Transform().Position() - in(float(lane), {0, 0, 0});
            EXPECT_LT(glm::distance(place, end), 3 * NEAR)
                << name << " in " << moves << ": " << place.x << ' ' << place.y << ' ' << place.z;
            EXPECT_EQ(touched, sides) << name << " in " << moves;
            DestroyNow(&walker->Owner());
        }
}

TEST_F(Characters, NeverLeaveARoomNorStickInIt)
{
    // A room of thin walls around the origin, 10 units wide, with a roof, and full of things.
    std::vector<BoxCollider *> boxes;
    const auto make = [&](const Vector3 &aPosition, const Vector3 &aScale, const Vector3 &aAngles)
    { boxes.push_back(Make<BoxCollider>(aPosition, aScale, aAngles)); };
    for (const float side : {-5.0f, 5.0f})
    {
        make({side, 0, 0}, {0.01f, 10, 10}, {});
        make({0, side, 0}, {10, 0.01f, 10}, {});
        // Both plates are turned the same way, so one shows its front to the room and the other
        // its back. They aren't in boxes, so depth() leaves them out.
        Make<MeshCollider>({0, 0, side}, {10, 1, 10}, {90, 0, 0})->SetMesh(Plate());
    }
    std::mt19937 random(5);
    const auto anywhere = [&](float aReach) -> Vector3
    {
        std::uniform_real_distribution<float> coordinate(-aReach, aReach);
        return {coordinate(random), coordinate(random), coordinate(random)};
    };
    for (int i = 0; i < 12; ++i)
    {
        const Vector3 place = anywhere(4.5f);
        if (glm::length(Vector2(place.x, place.z)) < 1.5f) continue; // there it begins
        make(place, glm::abs(anywhere(3)) + 0.1f, anywhere(180));
    }
    auto *walker = Make<CharacterController>({0, -1, 0});

    /// How deep it is in a box at the most, where its middle line is nearest.
    const auto depth = [&]
    {
        float deepest = -1;
        for (const BoxCollider *box : boxes)
            for (float height = 0.5f; height <= 1.5f; height += 0.05f)
            {
                const Vector3 half = box->Transform().LocalScale() * 0.5f;
                const Vector3 from =
                    walker->Transform().Position() + Vector3(0, height, 0) - box->Transform().Position();
                // Brings the point into the box's own axes, as the conjugate of a unit quaternion
                // undoes the turn; clamp then gives the nearest point of the box. A distance of
                // 0.49 means 0.01 deep, and a point inside has distance 0, which gives the most,
                // 0.5.
                const Vector3 point = glm::conjugate(box->Transform().Rotation()) * from;
                deepest = std::max(deepest, 0.5f - glm::distance(point, glm::clamp(point, -half, half)));
            }
        return deepest;
    };
    int stuck = 0;
    for (int i = 0; i < 3000; ++i)
    {
        // Goes round through seven sizes of move, from 0.001 to 1000, so tiny slides and leaps
        // beyond the room take turns.
        const float speed = std::pow(10.0f, float(i % 7) - 3);
        const Vector3 way = anywhere(speed), before = walker->Transform().Position();
        walker->Move(way);
        const Vector3 place = walker->Transform().Position();
        // The room is centred at 0 and the position is at the feet, so 1 is added to y to test the
        // middle.
        ASSERT_LT(std::max({std::abs(place.x), std::abs(place.y + 1), std::abs(place.z)}), 5) << i << " is outside";
        ASSERT_LT(depth(), 0.005f) << i << " at " << speed;
        const bool moved = glm::distance(place, before) > glm::length(way) * 0.01f || speed > 10;
        stuck = moved ? 0 : stuck + 1;
        ASSERT_LT(stuck, 20) << i;
    }
}

TEST_F(Characters, GetOutOfWhatTheyBeginIn)
{
    Make<BoxCollider>({0, -5, 0}, {100, 10, 100});
    Make<MeshCollider>({30, 2, 0}, {20, 1, 20})->SetMesh(Plate());
    Make<BoxCollider>({0, 2, 10}, {4, 4, 4}, {0, 30, 0});
    Make<SphereCollider>({0, 1, 20}, {6, 6, 6});
    Make<CapsuleCollider>({0, 1, 30}, {3, 1, 3});
    // The plate at height 2 pushes a walker up when its middle is at or above it, and down when it
    // is below, as from 0.6. The ball lets go at 20 + 3 + 0.5 = 23.5. At the turned box the walker
    // is 1.91 from the centre along the face's normal and needs 2.5, so it goes 0.59 that way:
    // -0.3 in x and -0.52 in z.
    const std::pair<Vector3, Vector3> places[] = {
        {{0, -0.1f, 0}, {0, 0, 0}},  {{0, -1.3f, 0}, {0, 0, 0}},        {{30, 1.9f, 0}, {30, 2, 0}},
        {{30, 1, 0}, {30, 2, 0}}, // its middle at the plate
        {{30, 0.6f, 0}, {30, 0, 0}}, {{0, 0, 20.5f}, {0, 0, 23.5f}},    {{0, 3.9f, 10}, {0, 4, 10}},
        {{0, 0, 10}, {0, 4, 10}},    {{0, 0, 7.8f}, {-0.3f, 0, 7.28f}},
    };
    for (const auto &[from, to] : places)
    {
        auto *walker = Make<CharacterController>(from);
        // A move by nothing still gets it out of what it overlaps, and the second one below should
        // find nothing left to do.
        walker->Move({0, 0, 0});
        const Vector3 place = walker->Transform().Position();
        EXPECT_LT(glm::distance(place, to), 0.15f)
            << from.x << ' ' << from.y << ' ' << from.z << " to " << place.x << ' ' << place.y << ' ' << place.z;
        walker->Move({0, 0, 0});
        EXPECT_LT(glm::distance(place, walker->Transform().Position()), 1e-3f) << "it was not quite out";
        DestroyNow(&walker->Owner());
    }
}

TEST_F(Characters, KnowWhatTheyTouchAndWhereTheyStand)
{
    Make<BoxCollider>({0, -5, 0}, {10, 10, 10});
    Make<BoxCollider>({0, 5, 0}, {10, 1, 10});
    auto *walker = Make<CharacterController>({0, 1, 0});
    walker->Owner().Add<CapsuleCollider>(); // its own doesn't stop it
    EXPECT_FALSE(walker->IsOnGround());
    EXPECT_TRUE(walker->Move({0, -1000, 0}).Below);
    EXPECT_TRUE(walker->IsOnGround());
    EXPECT_NEAR(walker->Transform().Position().y, 0, NEAR);

    CharacterTouch touch = walker->Move({0, 0.01f, 0});
    EXPECT_FALSE(touch.Below || touch.Above || touch.Sides || walker->IsOnGround()) << "it jumps";
    EXPECT_TRUE(walker->Move({0, 50, 0}).Above);
    // The box above has its underside at 4.5, and the walker is 2 high.
    EXPECT_NEAR(walker->Transform().Position().y, 2.5f, NEAR);

    walker->Move({0, -50, 0});
    // The ground ends at x 5, so at 20 there is nothing below, and the next 50 units down are gone
    // in full.
    EXPECT_FALSE(walker->Move({20, 0, 0}).Below) << "there is no ground beyond the edge";
    EXPECT_NEAR(walker->Transform().Position().x, 20, 1e-3f);
    walker->Move({0, -50, 0});
    EXPECT_NEAR(walker->Transform().Position().y, -50, NEAR);
    walker->SetEnabled(false);
    walker->Move({5, 0, 0});
    EXPECT_NEAR(walker->Transform().Position().x, 20, 1e-3f);
}

TEST_F(Characters, ObeyScripts)
{
    LuaEnvironment lua;
    // One slanting move has to land and still go the whole 3 units sideways. Then 36 controllers
    // take an odd value as a size or limit, as a way and as a scale, where getting through without
    // an error is enough. At the end, Move has to be allowed even after Destroy was asked for.
    lua.Run(R"lua(
        local ground = Engine.SceneObject("Ground"):Add(Engine.BoxCollider)
        ground.Size, ground.Center = Engine.Vector3(100, 1, 100), Engine.Vector3(0, -0.5, 0)
        local hero = Engine.SceneObject("Hero"):Add(Engine.CharacterController)
        local touch = hero:Move(Engine.Vector3(3, -1, 0))
        assert(touch.Below and not touch.Sides and not touch.Above and hero.IsOnGround)
        assert(math.abs(hero.Transform.Position.x - 3) < 0.001)

        local values = { 0, -1, 0 / 0, math.huge, -math.huge, 1e-30, 1e30, 90, 400 }
        for _, field in ipairs { "Radius", "Height", "StepHeight", "SlopeLimit" } do
            for _, value in ipairs(values) do
                local odd = Engine.SceneObject("Odd"):Add(Engine.CharacterController)
                odd[field] = value
                for _ = 1, 3 do odd:Move(Engine.Vector3(1, -1, 1)) end
                odd:Move(Engine.Vector3(value, 0, value))
                odd.Owner.Transform.LocalScale = Engine.Vector3(value, 1, value)
                odd:Move(Engine.Vector3(1, -1, 1))
            end
        end
        hero.Owner:Destroy()
        hero:Move(Engine.Vector3(1, 0, 0))
    )lua",
            "hero");
}
