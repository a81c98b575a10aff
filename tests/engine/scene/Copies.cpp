/*
 * Copies scene trees with SceneObject::Copy and checks where the references in the copy lead. A
 * reference to something inside the tree must lead to its counterpart in the copy, and one that
 * leads out must stay as it was. The source is first a template read from SHIP, then a living
 * ship, then an inactive object whose hooks are held back.
 */
#include "Recorder.h"
#include "Sailor.h"
#include "engine/scene/Template.h"

using namespace Engine;

namespace
{
using Copies = SceneTest;

// The result of Find is used unchecked, so the tree must have a direct child "Deck".
Sailor *MateOf(const SceneObject &aShip) { return aShip.Transform().Find("Deck")->Owner().Get<Sailor>(); }
}

TEST_F(Copies, HaveTheSameFieldsAndReferencesOfTheirOwn)
{
    SceneObject *pattern = ReadTemplate(SHIP, "ship.objtpl"), *island = Make("Island");
    Sailor *original = pattern->Get<Sailor>();
    SceneObject *ship = SceneObject::Copy(*pattern, &island->Transform());
    EXPECT_EQ(ship->Transform().Parent(), &island->Transform());
    ExpectShip(*ship);
    // ExpectShip raised Arrived on the copy. Had its listeners still aimed at the template's mate,
    // the days would be counted here.
    EXPECT_EQ(MateOf(*pattern)->Rested, 0);

    // The keys are references too, so a copy has to hash its new keys afresh, or the comparison
    // below would not find them.
    original->Debts = {{original, 5}, {MateOf(*pattern), 7}};
    original->Anything = Value(pattern);
    original->First.Then[0].Where = pattern;
    original->Secret->Where = island; // it leads out of the template, and stays
    original->Secret->Then.push_back({"", pattern, {}});
    ship = SceneObject::Copy(*pattern);
    Sailor *sailor = ship->Get<Sailor>();
    EXPECT_EQ(sailor->Debts, (std::unordered_map<Ref<Sailor>, int>{{sailor, 5}, {MateOf(*ship), 7}}));
    EXPECT_EQ(sailor->Anything, Value(ship));
    EXPECT_EQ(sailor->First.Then[0].Where.Get(), ship);
    // A shared pointer is not shared between source and copy: the copy gets an Order of its own.
    EXPECT_NE(sailor->Secret, original->Secret);
    EXPECT_EQ(sailor->Secret->Where.Get(), island);
    EXPECT_EQ(sailor->Secret->Then[0].Where.Get(), ship);
    DestroyNow(pattern);
}

TEST_F(Copies, OfLivingObjectsLeaveOutWhatListensToThem)
{
    SceneObject *pattern = ReadTemplate(SHIP, "ship.objtpl"), *ship = SceneObject::Copy(*pattern);
    // The template ends before the ship is used, so the ship can't lean on anything in it.
    DestroyNow(pattern);
    Sailor *sailor = ship->Get<Sailor>();
    int heard = 0;
    sailor->Arrived.Add([&](int) { ++heard; });
    sailor->Called = [&] { ++heard; };
    sailor->Speed = 8;
    ship->SetActive(false);

    SceneObject *other = SceneObject::Copy(*ship);
    Sailor *twin = other->Get<Sailor>();
    EXPECT_FALSE(other->Active());
    EXPECT_EQ(twin->Speed, 8);
    EXPECT_FALSE(twin->Called);
    // The two listeners from the template are still copied: one rests 3 days, the other the 1
    // given here, which makes the 4 below. The lambda added to the ship is not among them, so
    // heard stays 0.
    twin->Arrived.Raise(1);
    EXPECT_EQ(heard, 0);
    EXPECT_EQ(MateOf(*other)->Rested, 4);
    EXPECT_EQ(MateOf(*ship)->Rested, 0);
}

TEST_F(Copies, OfInactiveObjectsAreCreatedOnceActive)
{
    SceneObject *ship = Make("Ship");
    ship->SetActive(false);
    // Drops the lines of the original, which was active when its recorder was added.
    Heard();
    SceneObject *copy = SceneObject::Copy(*ship);
    EXPECT_EQ(Heard(), Lines());
    copy->SetActive(true);
    EXPECT_EQ(Heard(), (Lines{"OnCreate Ship", "OnEnable Ship"}));
}
