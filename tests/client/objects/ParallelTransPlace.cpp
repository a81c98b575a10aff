/*
 * Checks a placer that collects transform writes and applies them together later in the frame.
 * Setters store a value, getters return the stored one, doPlace starts the batch and LateUpdate
 * ends it; Step does both in that order. The placer's state is static and shared, so the fixture
 * calls Init before each test and Destroy after it. The tests cover which write wins, equality
 * with direct writes, a full store, the one batch per frame, switching off, and transforms that
 * are destroyed or replaced meanwhile.
 */
#include "client/objects/ParallelTransPlace.h"

#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Frame.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <numeric>
#include <random>

using namespace Engine;

namespace
{
using Placer = ParallelTransPlace;

class TransformPlacer : public testing::Test
{
protected:
    TransformPlacer() { Placer::Init(); }
    // The placer lets go first, then the scene ends, and only then can the count be 0. Objects
    // local to a test, such as its Lua environment, are already gone by now.
    ~TransformPlacer() override
    {
        Placer::Destroy();
        Application::End();
        EXPECT_EQ(Objects::Count(), 0u);
    }

    static Transform &Make(Transform *aParent = nullptr) { return SceneObject::Make("Ship", aParent)->Transform(); }

    static void Step()
    {
        Placer::doPlace();
        Placer::LateUpdate();
    }
};

const Vector3 HERE{1, 2, 3}, THERE{4, 5, 6}, NOWHERE{};
}

TEST_F(TransformPlacer, PlacesWhatWasWrittenLast)
{
    Transform &sea = Make(), &ship = Make(&sea);
    // With a moved and turned parent, world and local values differ, so mixing them up would show.
    sea.SetPosition({10, 0, 0});
    sea.SetAngles({0, 90, 0});
    const Quaternion turn = FromEuler({0, 30, 0});

    Placer::setPosition(ship, THERE);
    Placer::setPosition(ship, HERE);
    Placer::setRotation(ship, turn);
    Placer::setLocalScale(ship, {2, 2, 2});
    EXPECT_EQ(Placer::getPosition(ship), HERE);
    EXPECT_EQ(Placer::getRotation(ship), turn);
    // A getter returns a stored value just for what was stored; a pending world position does not
    // change the local one.
    EXPECT_EQ(Placer::getLocalPosition(ship), NOWHERE) << "that was not written";
    EXPECT_EQ(ship.LocalPosition(), NOWHERE);
    Step();
    EXPECT_LT(glm::distance(ship.Position(), HERE), 1e-5f);
    EXPECT_LT(glm::distance(ship.Angles(), Vector3(0, 30, 0)), 1e-4f);
    EXPECT_EQ(ship.LocalScale(), Vector3(2, 2, 2));

    // Local values win, whichever came first.
    Placer::setLocalPosition(ship, THERE);
    Placer::setPosition(ship, HERE);
    Placer::setLocalEulerAngles(ship, {0, 60, 0});
    Placer::setEulerAngles(ship, {0, 10, 0});
    // Until the step the getter returns the world angles as written, although the local ones will
    // win.
    EXPECT_LT(glm::distance(Placer::getEulerAngles(ship), Vector3(0, 10, 0)), 1e-4f);
    Step();
    EXPECT_EQ(ship.LocalPosition(), THERE);
    EXPECT_LT(glm::distance(Placer::getLocalEulerAngles(ship), Vector3(0, 60, 0)), 1e-4f);
}

TEST_F(TransformPlacer, PlacesAHierarchyAsSingleWritesWould)
{
    // A fixed seed keeps the tree and the values the same in each run.
    std::mt19937 dice(7);
    const auto random = [&] { return float(dice() % 100) / 10 - 5; };
    constexpr size_t COUNT = 300;
    std::vector<size_t> order(COUNT);
    std::iota(order.begin(), order.end(), 0);
    std::vector<Transform *> placed, written;
    for (size_t i = 0; i < COUNT; ++i)
    {
        // Parents come from 0 to i, and drawing i itself makes a root, as it must for the first
        // ship. One draw serves both fleets, so their trees are alike.
        const size_t parent = dice() % (i + 1);
        for (auto *fleet : {&placed, &written}) fleet->push_back(&Make(parent == i ? nullptr : (*fleet)[parent]));
    }
    for (int frame = 0; frame < 3; ++frame)
    {
        // Writes half of the ships in shuffled order, so a child may be written before its parent,
        // which then carries it along. The batch has to end exactly where the direct writes in
        // this order do, to the last bit.
        std::shuffle(order.begin(), order.end(), dice);
        for (size_t i = 0; i < COUNT / 2; ++i)
        {
            const size_t ship = order[i];
            const Vector3 position{random(), random(), random()}, angles{random(), random(), random()};
            Placer::setPosition(*placed[ship], position);
            Placer::setEulerAngles(*placed[ship], angles);
            written[ship]->SetPosition(position);
            written[ship]->SetAngles(angles);
        }
        Step();
        for (size_t i = 0; i < COUNT; ++i) EXPECT_EQ(placed[i]->ToWorld(), written[i]->ToWorld()) << i;
    }
}

TEST_F(TransformPlacer, WritesAtOnceWhatItHasNoRoomFor)
{
    std::vector<Transform *> fleet;
    // One ship more than there is room for, hence the <=. The last is written straight away.
    for (int i = 0; i <= Placer::maxLength; ++i) fleet.push_back(&Make());
    for (Transform *ship : fleet) Placer::setPosition(*ship, HERE);
    EXPECT_EQ(fleet.back()->Position(), HERE);
    // The first already has its place in the full store, so a new value replaces the old one and
    // still waits for the step.
    Placer::setPosition(*fleet.front(), THERE);
    EXPECT_EQ(fleet.front()->Position(), NOWHERE);
    Step();
    EXPECT_EQ(fleet.front()->Position(), THERE);
    EXPECT_EQ(fleet[Placer::maxLength - 1]->Position(), HERE);
}

TEST_F(TransformPlacer, TakesOneStepAFrame)
{
    Transform &ship = Make();
    Step();
    EXPECT_FALSE(Placer::jobPlacing()) << "there was nothing to place";

    Placer::setPosition(ship, HERE);
    Placer::doPlace();
    EXPECT_EQ(Placer::placingCount(), 1);
    EXPECT_EQ(ship.Position(), HERE) << "whoever looks from now on sees it";
    // A direct write after the batch has started counts as newer, and LateUpdate must not put the
    // batch's value back.
    ship.SetPosition(THERE);
    EXPECT_EQ(Placer::getPosition(ship), THERE);

    // The first batch is still open, so this doPlace starts none. The value stays stored until
    // LateUpdate has closed that batch and the next Step takes it.
    Placer::setPosition(ship, NOWHERE);
    Placer::doPlace();
    Placer::LateUpdate();
    EXPECT_EQ(ship.Position(), THERE) << "neither the second step nor the late one touches it";
    Step();
    EXPECT_EQ(ship.Position(), NOWHERE);
}

TEST_F(TransformPlacer, LeavesNothingBehindWhenSwitchedOff)
{
    Transform &ship = Make(), &other = Make();
    // One write is in a running batch and another is still waiting when Destroy comes. It ends the
    // batch and writes out the waiting one.
    Placer::setPosition(other, HERE);
    Placer::doPlace();
    Placer::setPosition(ship, HERE);
    Placer::Destroy();
    EXPECT_FALSE(Placer::isInited() || Placer::jobPlacing());
    EXPECT_EQ(ship.Position(), HERE);

    // While switched off, setters write through and getters read the transform itself.
    Placer::setPosition(ship, THERE);
    EXPECT_EQ(ship.Position(), THERE);
    EXPECT_EQ(Placer::getPosition(ship), THERE);
    // Repeated calls of Destroy and Init do no harm, and the new start brings back no old values.
    Placer::Destroy();
    Placer::Init();
    Placer::Init();
    Step();
    EXPECT_EQ(ship.Position(), THERE);
}

TEST_F(TransformPlacer, FollowsWhatBecomesOfTheTransforms)
{
    Transform &sunk = Make(), &ship = Make();
    Placer::setPosition(sunk, HERE);
    Placer::setPosition(ship, HERE);
    DestroyNow(&sunk.Owner());
    Transform &heir = Make(); // it has the sunk one's place in the table of objects
    // The write stored for the sunk transform must not pass to the heir that took over its place.
    EXPECT_EQ(Placer::getPosition(heir), NOWHERE);
    Placer::setPosition(heir, THERE);
    RectTransform &rect = ship.Owner().MakeRect();
    // The rectangle takes over the write that was waiting for the ship's former transform.
    EXPECT_EQ(Placer::getPosition(rect), HERE);
    Step();
    EXPECT_EQ(heir.Position(), THERE);
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(HERE));
}

TEST_F(TransformPlacer, ServesScripts)
{
    LuaEnvironment lua;
    // Within the script the getter already returns the new position while the transform still has
    // the old one; the step afterwards evens them out. A nil transform raises an error that names
    // the expected type.
    lua.Run(R"lua(
        local ship, here = Engine.SceneObject("Ship").Transform, Engine.Vector3(1, 2, 3)
        ParallelTransPlace.setPosition(ship, here)
        ParallelTransPlace.setLocalEulerAngles(ship, Engine.Vector3(0, 90, 0))
        assert(ParallelTransPlace.getPosition(ship) == here and ship.Position ~= here)
        local ok, message = pcall(ParallelTransPlace.setPosition, nil, here)
        assert(not ok and message:find("Transform"), message)
    )lua",
            "place");
    Step();
    EXPECT_EQ(SceneObject::Find("Ship")->Transform().Position(), HERE);
}
