/*
 * Checks the flat physics: which shapes touch, what listeners are told and in what order, and how
 * bodies fall, bounce and carry child shapes. Make gives its objects an Ear, which writes a line
 * for each begin and end into one text shared by all ears. A test changes the scene, calls Step,
 * which clears that text and runs one fixed step, and compares what was written, order included.
 * Ends that come from switching off or DestroyNow are heard at once, outside a step, so there the
 * text is cleared by hand.
 */
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/physics/FlatBody.h"
#include "engine/physics/FlatBox.h"
#include "engine/physics/FlatCapsule.h"
#include "engine/physics/FlatCircle.h"
#include "engine/physics/FlatPolygon.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <limits>
#include <random>
#include <set>

using namespace Engine;

namespace
{
/// Writes down what it hears, and may do something then.
class Ear : public Component, public IFlatListener
{
public:
    static std::string Heard;
    std::function<void(const FlatContact &)> Then;

    std::set<std::pair<int32_t, int32_t>> Touching; // the own one's number, and the other's

    void OnTouch(const FlatContact &aContact) override
    {
        // A second begin without an end between fails here, and OnPart fails on an end without a
        // begin, so each test with ears checks this besides its own text.
        EXPECT_TRUE(Touching.emplace(aContact.Own->InstanceId(), aContact.Other->InstanceId()).second)
            << "it touches already";
        Hear(aContact.IsSolid ? " hits " : " meets ", aContact);
    }
    void OnPart(const FlatContact &aContact) override
    {
        EXPECT_TRUE(Touching.erase({aContact.Own->InstanceId(), aContact.Other->InstanceId()})) << "it has not touched";
        Hear(aContact.IsSolid ? " frees " : " leaves ", aContact);
    }
    void OnDisable() override
    {
        // Enabled() is false when the ear itself was switched off. When just its object goes
        // inactive, the ends are still told and empty the set one by one.
        if (!Enabled()) Touching.clear(); // it won't hear of the end
    }

private:
    void Hear(const std::string &aWhat, const FlatContact &aContact)
    {
        Heard += Name() + aWhat + aContact.Other->Name() + "\n";
        // Comes last, since it may destroy this very ear, and nothing of it is used afterwards.
        if (Then) Then(aContact);
    }
};
std::string Ear::Heard;
const auto description = Describe<Ear, Component>("Test.Ear");

class Flat : public testing::Test
{
protected:
    ~Flat() override
    {
        Application::End();
        Ear::Heard.clear();
    }

    template <class T>
    static T &Make(const std::string &aName, const Vector3 &aPosition, bool aIsTrigger = true)
    {
        SceneObject *object = SceneObject::Make(aName);
        object->Transform().SetPosition(aPosition);
        object->Add<Ear>();
        T *collider = object->Add<T>();
        collider->SetIsTrigger(aIsTrigger);
        return *collider;
    }
    template <class T>
    static T &MakeMoved(const std::string &aName, const Vector3 &aPosition, bool aIsTrigger = true)
    {
        T &collider = Make<T>(aName, aPosition, aIsTrigger);
        // Shapes without a body aren't told of each other. A kinematic body takes part in touches
        // but stays where the test puts it.
        collider.Owner().template Add<FlatBody>()->SetIsKinematic(true);
        return collider;
    }

    /// What is heard in one physics step.
    static std::string Step()
    {
        Ear::Heard.clear();
        Frame::Run(Time::FixedStep);
        return Ear::Heard;
    }
};

constexpr float NOWHERE = std::numeric_limits<float>::quiet_NaN();
}

TEST_F(Flat, ShapesReachAsFarAsTheirTransformsMakeThem)
{
    MakeMoved<FlatCircle>("Probe", {}).SetRadius(0.01f);
    // With its centre at x 1 the box reaches from 0 to 2 in x, so a mirrored or turned one is told
    // from the plain one. The z of 5, and the capsule's -9, must not matter to a probe at z 0.
    auto &box = Make<FlatBox>("Box", {10, 0, 5});
    box.SetSize({2, 4});
    box.SetCenter({1, 0});
    Make<FlatCapsule>("Capsule", {20, 0, -9}).SetSize({4, 2});
    Make<FlatPolygon>("Arrow", {30, 0, 0}).SetPoints({{0, 2}, {-2, -2}, {0, -1}, {2, -2}}); // hollow below
    std::vector<Vector2> star; // of more points than the library takes, the other way round
    for (int i = 0; i < 20; ++i)
        star.push_back(Vector2(std::sin(i * 0.314159f), std::cos(i * 0.314159f)) * (i % 2 ? 1.0f : 3.0f));
    Make<FlatPolygon>("Star", {40, 0, 0}).SetPoints(star);

    struct Case
    {
        const char *Shape;
        Vector3 Angles, Scale;
        Vector2 Inside, Outside; // from the object, and no farther from each other than the probe is wide
    };
    // Scale comes before the turn: 3 by 0.5 makes the box 6 by 2, and 90 degrees stand it up to y
    // 6. A turn of 60 about y halves its width, as cos 60 is 0.5. Scaled by 3 in y the capsule is
    // 4 by 6, so its long axis changes to y and its radius becomes 2. The outer points of arrow
    // and star lie in their hollows, which a hull around them would fill.
    const Case cases[] = {
        {"Box", {}, {1, 1, 1}, {1.99f, 1.99f}, {2.02f, 1.99f}},
        {"Box", {0, 0, 90}, {1, 1, 1}, {1.99f, 1.99f}, {1.99f, 2.02f}},
        {"Box", {0, 0, 90}, {3, 0.5f, 1}, {0.99f, 5.99f}, {0.99f, 6.02f}},
        {"Box", {}, {-1, 1, 1}, {-1.99f, 0}, {0.02f, 0}},
        {"Box", {0, 180, 0}, {1, 1, 1}, {-1.99f, 0}, {0.02f, 0}},
        {"Box", {0, 60, 0}, {1, 1, 1}, {0.99f, 0}, {1.02f, 0}},
        {"Capsule", {}, {1, 1, 1}, {1.99f, 0}, {1.9f, 0.5f}},
        {"Capsule", {0, 0, 45}, {1, 1, 1}, {1.4f, 1.4f}, {1.43f, 1.43f}},
        {"Capsule", {}, {1, 3, 1}, {0, 2.99f}, {1.9f, 1.9f}},
        {"Arrow", {}, {1, 1, 1}, {0, -0.98f}, {0, -1.02f}},
        {"Arrow", {}, {1, -1, 1}, {0, 0.98f}, {0, 1.02f}},
        {"Star", {}, {1, 1, 1}, {0, 2.98f}, {0.9f, 2.5f}},
        {"Star", {0, 0, 18}, {1, 1, 1}, {0, 0.98f}, {0, 1.03f}},
    };
    Transform &probe = SceneObject::Find("Probe")->Transform();
    for (const auto &[shape, angles, scale, inside, outside] : cases)
    {
        Transform &transform = SceneObject::Find(shape)->Transform();
        const std::string name =
            shape + std::string(" at ") + std::to_string(angles.z) + " with " + std::to_string(scale.x);
        transform.SetLocalAngles(angles);
        transform.SetLocalScale(scale);
        const auto heard = [&](const Vector2 &aPoint)
        {
            probe.SetPosition({Vector2(transform.Position()) + aPoint, 0});
            return Step();
        };
        const std::string one = "Probe", other = shape;
        EXPECT_EQ(heard(inside), one + " meets " + other + "\n" + other + " meets " + one + "\n") << name;
        EXPECT_EQ(heard(outside), one + " leaves " + other + "\n" + other + " leaves " + one + "\n") << name;

        heard(inside);
        // A scale of zero, of no number or far too large leaves no shape, so the touch ends; with
        // the old scale back it has to begin again.
        for (const Vector3 &nothing : {Vector3(0), Vector3(NOWHERE), Vector3(1e30f)})
        {
            transform.SetLocalScale(nothing);
            EXPECT_NE(Step(), "") << name << " is still there";
            transform.SetLocalScale(scale);
            EXPECT_NE(Step(), "") << name << " is not back";
        }
        // Parks the probe far off, so the next case begins without a touch and its new turn and
        // scale aren't heard.
        heard({0, 99});
    }
}

TEST_F(Flat, BodiesTouchAllAndGroundOnlyBodies)
{
    Make<FlatBox>("Floor", {0, 0, 0}, false);
    Make<FlatBox>("Wall", {0.5f, 0, 0}, false);
    Make<FlatBox>("Door", {0.5f, 0, 0});
    EXPECT_EQ(Step(), "");
    FlatBox &first = MakeMoved<FlatBox>("First", {9, 0, 0}), &second = MakeMoved<FlatBox>("Second", {9, 0.9f, 0});
    EXPECT_EQ(Step(), "First meets Second\nSecond meets First\n");
    EXPECT_EQ(Step(), "");

    // A shape that changes while it touches goes on touching; another kind of touch is another touch.
    first.SetSize({3, 3});
    first.Transform().SetLocalScale({1, 2, 1});
    EXPECT_EQ(Step(), "");
    // A touch is solid when neither side is a trigger. A change of kind is told as an end and then
    // a begin.
    first.SetIsTrigger(false);
    second.SetIsTrigger(false);
    EXPECT_EQ(Step(), "First leaves Second\nFirst hits Second\nSecond leaves First\nSecond hits First\n");
    second.Transform().SetPosition({5, 50, 0});
    // The end may come in either of the two steps. The other has nothing to say, so it doesn't
    // matter which call runs first.
    EXPECT_EQ(Step() + Step(), "First frees Second\nSecond frees First\n");

    first.SetSize({1, 1});
    // With a height of 2 it reaches down to -0.4, well into the floor, whose top is at 0.5. It is
    // told of this but not pushed out, as the last line of the test checks.
    first.Transform().SetPosition({0, 0.6f, 0});
    // Lines are grouped by who hears them, in the order the objects were made, and then by the
    // other one.
    EXPECT_EQ(Step(), "Floor hits First\nWall hits First\nDoor meets First\n"
                      "First hits Floor\nFirst hits Wall\nFirst meets Door\n");
    for (int i = 0; i < 100; ++i) EXPECT_EQ(Step(), "") << "all has come to rest";
    Transform &door = SceneObject::Find("Door")->Transform();
    door.Move({9, 0, 0});
    EXPECT_EQ(Step(), "Door leaves First\nFirst leaves Door\n");
    for (int i = 0; i < 100; ++i) Step();
    door.Move({-9, 0, 0});
    EXPECT_EQ(Step(), "Door meets First\nFirst meets Door\n");
    // Without an active body First is ground as well, and ground isn't told of ground, so all
    // three touches end.
    first.Owner().Get<FlatBody>()->SetEnabled(false);
    EXPECT_EQ(Step(), "Floor frees First\nWall frees First\nDoor leaves First\n"
                      "First frees Floor\nFirst frees Wall\nFirst leaves Door\n");
    EXPECT_EQ(first.Transform().Position(), Vector3(0, 0.6f, 0)) << "code alone moves it";
}

TEST_F(Flat, WhatEndsWhileItTouchesIsTold)
{
    FlatBox &gate = Make<FlatBox>("Gate", {});
    gate.SetSize({10, 10});
    std::vector<SceneObject *> ships;
    for (const char *name : {"Ann", "Bob", "Cat", "Dan"})
    {
        ships.push_back(&MakeMoved<FlatBox>(name, {}).Owner());
        ships.back()->Transform().SetPosition({3 * float(ships.size()) - 7, 0, 0});
    }
    EXPECT_EQ(Step(), "Gate meets Ann\nGate meets Bob\nGate meets Cat\nGate meets Dan\n"
                      "Ann meets Gate\nBob meets Gate\nCat meets Gate\nDan meets Gate\n");
    Ear::Heard.clear();
    // Three ways to end a touch without a step. Bob is destroyed and isn't told himself, while
    // Ann, made inactive, and Cat, who loses just the collider, still hear it.
    ships[0]->SetActive(false);
    DestroyNow(ships[1]);
    ships[2]->Get<FlatBox>()->SetEnabled(false);
    EXPECT_EQ(Ear::Heard, "Ann leaves Gate\nGate leaves Ann\nGate leaves Bob\nCat leaves Gate\nGate leaves Cat\n");
    ships[0]->SetActive(true);
    // Destroy waits for the frame, so Ann's begin comes before Dan's end.
    Destroy(ships[3]);
    EXPECT_EQ(Step(), "Gate meets Ann\nAnn meets Gate\nGate leaves Dan\n");
    Ear::Heard.clear();
    gate.Owner().SetActive(false);
    EXPECT_EQ(Ear::Heard, "Gate leaves Ann\nAnn leaves Gate\n");
    EXPECT_EQ(Step(), "");
}

TEST_F(Flat, HooksMayEndAndMoveAll)
{
    for (int round = 0; round < 4; ++round)
    {
        FlatBox &gate = Make<FlatBox>("Gate", {});
        FlatBox &ann = MakeMoved<FlatBox>("Ann", {0.9f, 0, 0}), &bob = MakeMoved<FlatBox>("Bob", {-0.9f, 0, 0});
        gate.Owner().Get<Ear>()->Then = [&](const FlatContact &aContact)
        {
            // The hook hears Ann's end as well, so in rounds 1 and 2 it does its work twice, with
            // the same result.
            if (aContact.Other.Get() != &ann) return;
            if (round == 0) DestroyNow(&bob.Owner());
            if (round == 1) gate.SetEnabled(false);
            if (round == 2) ann.Transform().SetPosition({50, 0, 0});
            if (round == 3) DestroyNow(&gate.Owner());
        };
        // The hook acts on the first line of each round. Bob, once destroyed, is neither told nor
        // named. The gate that switches itself off hears its own end, but Ann, who hasn't heard a
        // begin, hears no end. A move counts from the next step, so this one still tells
        // everything. With the gate destroyed nothing more is said.
        const char *heard[] = {
            "Gate meets Ann\nAnn meets Gate\n",
            "Gate meets Ann\nGate leaves Ann\n",
            "Gate meets Ann\nGate meets Bob\nAnn meets Gate\nBob meets Gate\n",
            "Gate meets Ann\n",
        };
        EXPECT_EQ(Step(), heard[round]) << round;
        EXPECT_EQ(Step(), round == 2 ? "Gate leaves Ann\nAnn leaves Gate\n" : "") << round;
        for (const char *name : {"Gate", "Ann", "Bob"}) DestroyNow(SceneObject::Find(name));
    }
}

TEST_F(Flat, WhatIsHeardIsTrueWhateverHappens)
{
    std::mt19937 random(3);
    const auto choose = [&](int aCount) { return int(random() % unsigned(aCount)); };
    std::vector<Ref<FlatCircle>> circles(30);
    int changes = 0;
    const std::function<void()> change = [&]
    {
        // Counts changes made from hooks too, so hooks that set off further hooks come to an end.
        if (--changes < 0) return;
        Ref<FlatCircle> &circle = circles[size_t(choose(30))];
        if (!circle)
        {
            circle = &MakeMoved<FlatCircle>("Circle", {choose(100) * 0.1f, choose(100) * 0.1f, 0}, choose(2));
            circle->Owner().Get<Ear>()->Then = [&](const FlatContact &) { change(); };
            return;
        }
        SceneObject &object = circle->Owner();
        // Both 7 and 8 land in default, so a move is twice as likely as each other change.
        switch (choose(9))
        {
        case 0: return DestroyNow(&object);
        case 1: return object.SetActive(!object.Active());
        case 2: return circle->SetEnabled(!circle->Enabled());
        case 3: return object.Get<FlatBody>()->SetEnabled(choose(4) > 0);
        case 4: return circle->SetRadius(0.2f + 0.1f * float(choose(10)));
        case 5: return object.Transform().SetLocalScale(Vector3(float(choose(3))));
        case 6: return circle->SetIsTrigger(choose(2));
        default: return object.Transform().SetPosition({choose(100) * 0.1f, choose(100) * 0.1f, 0});
        }
    };
    const auto reach = [](const FlatCircle &aCircle) { return aCircle.Radius() * aCircle.Transform().LocalScale().x; };
    const auto isMoved = [](const FlatCircle &aCircle) { return aCircle.Owner().Get<FlatBody>()->IsActive(); };
    int count = 0;
    for (int round = 0; round < 500; ++round)
    {
        // Ten changes are made here, which leaves up to ten for the hooks during the step.
        changes = 20;
        while (changes > 10) change(); // and the others from inside the hooks
        Step();
        // From here on hooks change nothing, and two more steps let their last changes be told
        // before the check.
        changes = 0;
        Step();
        Step();
        for (const Ref<FlatCircle> &own : circles)
            for (const Ref<FlatCircle> &other : circles)
            {
                if (own == other || !own || !other || !own->Owner().IsActiveInScene()) continue;
                const float distance = glm::distance(own->Transform().Position(), other->Transform().Position());
                const float gap = distance - reach(*own) - reach(*other);
                // Places and radii go in steps of 0.1, so circles that just touch are common, and
                // rounding may take those either way.
                if (std::abs(gap) < 1e-4f) continue;
                const bool touches = gap < 0 && reach(*own) > 0 && reach(*other) > 0 && own->IsActive() &&
                                     other->IsActive() && (isMoved(*own) || isMoved(*other));
                ASSERT_EQ(own->Owner().Get<Ear>()->Touching.contains({own->InstanceId(), other->InstanceId()}), touches)
                    << round;
                count += touches;
            }
    }
    // Keeps the test from passing with hardly a touch in it; a pair counts once from each side.
    EXPECT_GT(count, 1000);
}

TEST_F(Flat, BodiesFallBounceAndRest)
{
    FlatBox &floor = Make<FlatBox>("Floor", {0, -1, 0}, false);
    floor.SetSize({100, 0.1f});
    floor.SetBounce(0.8f);
    FlatCircle &ball = Make<FlatCircle>("Ball", {0, 3, 7}, false);
    auto *body = ball.Owner().Add<FlatBody>();
    FlatContact hit;
    ball.Owner().Get<Ear>()->Then = [&](const FlatContact &aContact)
    {
        // Keeps the first hit: Point is zero until one is stored, and a real one lies near y
        // -0.95.
        if (aContact.IsSolid && hit.Point == Vector2(0)) hit = aContact;
    };
    float lowest = 3, highest = -1;
    for (int i = 0; i < 100; ++i)
    {
        Step();
        const float y = ball.Transform().Position().y;
        lowest = std::min(lowest, y);
        if (hit.Own) highest = std::max(highest, y);
    }
    // From 3.45 over the floor it comes with 8.2 a second, and goes back to 0.64 of that.
    EXPECT_NEAR(lowest, -0.45f, 0.1f);
    // Height goes with the square of speed, so a bounce of 0.8 gives 0.64 of the 3.45, or 2.21
    // over the resting place at -0.45.
    EXPECT_NEAR(highest, 3.45f * 0.64f - 0.45f, 0.15f);
    // Positive though the ball falls: it is how the floor moves as seen from the ball. The normal
    // points from the floor to the ball.
    EXPECT_NEAR(hit.Velocity.y, 8.2f, 0.25f);
    EXPECT_NEAR(hit.Point.y, -0.95f, 0.03f);
    EXPECT_NEAR(hit.Normal.y, 1, 1e-3f);
    floor.SetBounce(0);
    for (int i = 0; i < 300; ++i) Step();
    EXPECT_NEAR(ball.Transform().Position().y, -0.45f, 0.01f);
    EXPECT_EQ(ball.Transform().Position().z, 7);
    EXPECT_EQ(body->Velocity(), Vector2(0));

    // It comes to rest, but not for good: the floor opens, and later something is moved onto it.
    floor.SetEnabled(false);
    // Fifty steps of 0.02 seconds are one second, or 4.9 units of fall, if the resting ball is
    // woken.
    for (int i = 0; i < 50; ++i) Step();
    const float y = ball.Transform().Position().y;
    EXPECT_LT(y, -3);
    body->SetIsKinematic(true);
    for (int i = 0; i < 10; ++i) Step();
    EXPECT_EQ(ball.Transform().Position().y, y) << "now only code moves it";
    body->SetIsKinematic(false);
    body->SetGravity({0, 0});
    body->SetVelocity({0, 0});
    for (int i = 0; i < 100; ++i) Step();
    const float x = ball.Transform().Position().x;
    MakeMoved<FlatBox>("Bat", ball.Transform().Position() - Vector3(2, 0, 0), false);
    for (int i = 0; i < 50; ++i)
    {
        // The bat is moved by its transform alone, and 0.05 in a step of 0.02 seconds is 2.5 a
        // second, so the physics has to get its speed from the change of place. The gap of 1 to
        // the ball takes 20 of the 50 steps.
        SceneObject::Find("Bat")->Transform().Move({0.05f, 0, 0});
        Step();
    }
    EXPECT_NEAR(body->Velocity().x, 2.5f, 0.1f) << "it flies as fast as the bat";
    EXPECT_GT(ball.Transform().Position().x, x + 0.9f);
}

TEST_F(Flat, NothingFallsThroughThinGround)
{
    for (const bool isMoved : {false, true})
    {
        FlatBox &floor =
            isMoved ? MakeMoved<FlatBox>("Lift", {50, 0, 0}, false) : Make<FlatBox>("Floor", {0, 0, 0}, false);
        floor.SetSize({30, 0.02f});
        for (int i = 0; i < 10; ++i)
        {
            SceneObject *stone = SceneObject::Make("Stone");
            stone->Transform().SetPosition({(isMoved ? 41 : -9) + 2 * i, 20 + 0.37f * float(i), 0});
            i % 2 ? (void)stone->Add<FlatBox>()->SetSize({0.2f, 0.2f}) : stone->Add<FlatCircle>()->SetRadius(0.1f);
            // At this speed one step would be a way of 20 million units, so looking at the places
            // before and after it would miss the thin plate.
            stone->Add<FlatBody>()->SetVelocity({0, -1e9f});
        }
    }
    for (int i = 0; i < 100; ++i) Step();
    // The lift has a body too and stays at exactly 0, so 0 itself has to pass.
    for (const Component *body : FindAll(ClassOf<FlatBody>()))
        EXPECT_GE(body->Transform().Position().y, 0) << body->Name() << body->Transform().Position().x;
}

TEST_F(Flat, ABodyIsAllThatIsBelowIt)
{
    SceneObject *harbour = SceneObject::Make("Harbour");
    harbour->Transform().SetPosition({100, 0, 0});
    harbour->Transform().SetLocalScale({2, 2, 2});
    SceneObject *ship = SceneObject::Make("Ship", &harbour->Transform());
    ship->Transform().SetPosition({100, 10, 0});
    ship->Transform().SetAngles({0, 0, 90});
    ship->Add<FlatBody>()->SetSpin(90);
    ship->Add<Ear>();
    for (const float x : {-1.0f, 1.0f})
    {
        FlatBox &part = Make<FlatBox>("Part", {}, false);
        // Keeps the local values, so the part takes on the ship's turn and the harbour's scale: it
        // is 2 wide and ends up 2 from the ship's middle, above or below it.
        part.Transform().SetParent(&ship->Transform(), false);
        part.Transform().SetLocalPosition({x, 0, 0});
    }
    MakeMoved<FlatBox>("Gate", {100, 10, 0}).SetSize({3, 9});
    // The parts don't push each other, though they would overlap; and the body hears for both.
    EXPECT_EQ(Step(), "Part meets Gate\nShip meets Gate\nPart meets Gate\nShip meets Gate\n"
                      "Gate meets Part\nGate meets Part\n");
    // With the step before these make one second: 90 degrees of turn, and a fall of about 5 from
    // 10.
    for (int i = 0; i < 49; ++i) Step();
    EXPECT_NEAR(ship->Transform().Angles().z, 180, 0.5f);
    EXPECT_NEAR(ship->Transform().Position().x, 100, 0.01f);
    EXPECT_NEAR(ship->Transform().Position().y, 5, 0.15f);
    EXPECT_NEAR(glm::distance(ship->Transform().Child(1)->Position(), ship->Transform().Position()), 2, 1e-3f);

    harbour->Transform().SetPosition({200, 0, 0}); // goes along, and falls on from there
    Step();
    EXPECT_NEAR(ship->Transform().Position().x, 200, 0.01f);
    // The speed of the first second is kept; starting anew, one step would give about 0.2.
    EXPECT_LT(ship->Get<FlatBody>()->Velocity().y, -9.8f);
}

TEST_F(Flat, ScriptsHearAndMayAskForAnything)
{
    LuaEnvironment lua;
    // The handler stores its text before it raises the error, so both can be checked. Destroy
    // takes effect later in the same frame, and OnPart can still read the name of the one that
    // goes.
    lua.Run(R"lua(
        local function make(name, x, kind)
            local object = Engine.SceneObject(name)
            object.Transform.Position = Engine.Vector3(x, 0, 0)
            return object, object:Add(kind)
        end
        gate, area = make("Gate", 0, Engine.FlatCapsule)
        ship, hull = make("Ship", 5, Engine.FlatPolygon)
        area.IsTrigger = true
        ship:Add(Engine.FlatBody).IsKinematic = true
        hull.Points = { Engine.Vector2(0, 0), Engine.Vector2(1, 0), Engine.Vector2(0, 1) }
        area.OnTouch:Add(function(contact)
            heard = contact.Other.Name .. " " .. tostring(contact.Own == area and not contact.IsSolid)
            contact.Other.Owner:Destroy()
            error("a slip")
        end)
        area.OnPart:Add(function(contact) heard = heard .. " left by " .. contact.Other.Name end)
        ship.Transform.Position = Engine.Vector3(-0.5, 0, 0)
    )lua",
            "make");
    // Made before the step that raises the error, which goes to the console and stops neither the
    // step nor the other handler.
    const ExpectedLine slip("a slip");
    Step();
    EXPECT_EQ(lua.Globals().Get<std::string>("heard"), "Ship true left by Ship");

    // Four kinds with 7 times 7 pairs make 196 objects, each also asked for a second body. The
    // kinds have different fields, so one is read first and set if it is there.
    lua.Run(R"lua(
        gate:DestroyNow()
        local nan, huge = 0 / 0, math.huge
        local values = { 0, -1, nan, huge, -huge, 1e-30, 1e30 }
        for _, kind in ipairs { Engine.FlatBox, Engine.FlatCapsule, Engine.FlatCircle, Engine.FlatPolygon } do
            for _, a in ipairs(values) do
                for _, b in ipairs(values) do
                    local object = Engine.SceneObject("Odd")
                    local collider, body = object:Add(kind), object:Add(Engine.FlatBody)
                    object:Add(Engine.FlatBody)
                    local pair = Engine.Vector2(a, b)
                    if collider.Size then collider.Size = pair end
                    if collider.Center then collider.Center = Engine.Vector2(b, a) end
                    if collider.Radius then collider.Radius = a end
                    if collider.Points then collider.Points = { pair, pair, Engine.Vector2(b, a), Engine.Vector2(1, 0) } end
                    collider.Bounce, collider.Friction = a, b
                    body.Mass, body.Gravity, body.Velocity, body.Spin = a, pair, pair, b
                end
            end
        end
        local polygon = Engine.SceneObject("Odd"):Add(Engine.FlatPolygon)
        polygon.Points = {}
        polygon.Points = nil
    )lua",
            "odd");
    for (int i = 0; i < 100; ++i) Step();
    // A place that is no number fails as well, since it isn't less than anything.
    for (const Component *body : FindAll(ClassOf<FlatBody>()))
        EXPECT_LT(glm::length(body->Transform().Position()), 1e6f) << "is lost";
}
