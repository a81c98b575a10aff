/*
 * Describes the sailor's types to the engine, holds a ship as template text, and checks a ship
 * made from that text. The text can fill only what is described here, so a new field needs an
 * entry in the description, a value in SHIP and a check in ExpectShip. The check also raises an
 * event that changes the mate, so it passes only once for the same ship.
 */
#include "Sailor.h"

#include "engine/core/Describe.h"
#include "engine/scene/RectTransform.h"

#include "Recorder.h"

using namespace Engine;

static const auto moods = Describe<EMood>("Test.EMood").Members<EMood::CALM, EMood::WILD>();
static const auto orders =
    Describe<Order>("Test.Order").Constructor<>().Members<&Order::Text, &Order::Where, &Order::Then>();
// Rank and Captain have private fields and so go through their getters and setters. Rested and
// Waves are left out: they only count what listeners do.
static const auto sailors =
    Describe<Sailor, Component>("Test.Sailor")
        .Members<&Sailor::Awake, &Sailor::Age, &Sailor::Number, &Sailor::Speed, &Sailor::Mood, &Sailor::Motto,
                 &Sailor::Place, &Sailor::Coat, &Sailor::Turn, &Sailor::Cabin, &Sailor::Mast, &Sailor::Mate,
                 &Sailor::Crew, &Sailor::Ports, &Sailor::Posts, &Sailor::Debts, &Sailor::First, &Sailor::Secret,
                 &Sailor::Anything, &Sailor::Trade, &Sailor::Arrived, &Sailor::Left, &Sailor::Called, &Sailor::Rest,
                 &Sailor::Wave>()
        .Property<&Sailor::Rank, &Sailor::SetRank>()
        .Property<&Sailor::Captain, &Sailor::SetCaptain>();

// In a field that holds a reference, "@" leads to the root, "@Deck/Mast" along a path from it, and
// "@Deck:Test.Sailor" to a component there. What "@Deck" gives depends on the field: the sailor
// for Mate, the object for Where. Motto is plain text, so its "@sea" stays as it is. Number is the
// largest value of 64 bits, which a detour through a double would change.
const std::string_view SHIP = R"json({
    "name": "Ship", "layer": 5, "position": [0, 1, 0], "rotation": [0, 90, 0], "scale": [2, 2, 2],
    "components": [
        {
            "type": "Test.Sailor", "Enabled": false,
            "Awake": true, "Age": -5, "Number": 18446744073709551615, "Speed": 2.5, "Mood": "WILD", "Motto": "@sea",
            "Place": [1, 2, 3], "Coat": "#ff000080", "Turn": [0, 180, 0], "Cabin": [[1, 2], [3, 4]],
            "Mast": "@Deck/Mast", "Mate": "@Deck", "Crew": ["@", "@Deck:Test.Sailor", null],
            "Ports": ["Lisbon", "Goa"], "Posts": { "bow": "@Deck" },
            "First": { "Text": "Sail", "Where": "@Deck", "Then": [{ "Text": "Rest" }] }, "Secret": { "Text": "Gold" },
            "Anything": 7, "Trade": "Test.Recorder",
            "Arrived": [{ "Target": "@Deck:Test.Sailor", "Method": "Rest", "Argument": 3 },
                        { "Target": "@Deck:Test.Sailor", "Method": "Rest" }], // with what the event gives
            "Rank": "captain", "Captain": "@"
        }
    ],
    "children": [
        { "name": "Deck", "components": [{ "type": "Test.Sailor", "Coat": [0, 0.5, 1] }],
          "children": [{ "name": "Mast", "active": false }] },
        { "name": "Title", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "SizeDelta": [20, 40] },
          "position": [0, 0, 9] }
    ]
})json";

// The mate is taken from this very tree, so a reference that leads into another ship fails the
// comparisons below.
void ExpectShip(const SceneObject &aShip)
{
    Sailor *sailor = aShip.Get<Sailor>(), *mate = aShip.Transform().Find("Deck")->Owner().Get<Sailor>();
    EXPECT_EQ(aShip.Name(), "Ship");
    EXPECT_EQ(aShip.Layer(), 5);
    EXPECT_EQ(aShip.Transform().LocalPosition(), Vector3(0, 1, 0));
    EXPECT_EQ(aShip.Transform().LocalAngles(), Vector3(0, 90, 0));
    EXPECT_EQ(aShip.Transform().LocalScale(), Vector3(2, 2, 2));

    EXPECT_FALSE(sailor->Enabled());
    EXPECT_TRUE(sailor->Awake);
    EXPECT_EQ(sailor->Age, -5);
    EXPECT_EQ(sailor->Number, UINT64_MAX);
    EXPECT_EQ(sailor->Speed, 2.5f);
    EXPECT_EQ(sailor->Mood, EMood::WILD);
    EXPECT_EQ(sailor->Motto, "@sea");
    EXPECT_EQ(sailor->Place, Vector3(1, 2, 3));
    // The last two digits are the alpha: hexadecimal 80 is 128, of 255.
    EXPECT_EQ(sailor->Coat, (Color{1, 0, 0, 128 / 255.0f}));
    // Three numbers instead of four leave the alpha at 1.
    EXPECT_EQ(mate->Coat, (Color{0, 0.5f, 1, 1}));
    EXPECT_EQ(ToEuler(sailor->Turn), Vector3(0, 180, 0));
    // The text gives position and size, so the far corner is (1 + 3, 2 + 4).
    EXPECT_EQ(sailor->Cabin.Max(), Vector2(4, 6));
    EXPECT_EQ(sailor->Mast.Get(), &aShip.Transform().Find("Deck/Mast")->Owner());
    EXPECT_FALSE(sailor->Mast->Active());
    EXPECT_EQ(sailor->Mate.Get(), mate);
    EXPECT_EQ(sailor->Crew, (std::vector<Ref<Sailor>>{sailor, mate, {}}));
    EXPECT_EQ(sailor->Ports, (std::vector<std::string>{"Lisbon", "Goa"}));
    EXPECT_EQ(sailor->Posts.at("bow").Get(), mate);
    EXPECT_EQ(sailor->First.Where.Get(), &mate->Owner());
    EXPECT_EQ(sailor->First.Then.at(0).Text, "Rest");
    EXPECT_EQ(sailor->Secret->Text, "Gold");
    EXPECT_EQ(sailor->Anything, Value(7));
    EXPECT_EQ(sailor->Trade, &ClassOf<Recorder>());
    EXPECT_EQ(sailor->Rank(), "captain");
    EXPECT_EQ(sailor->Captain(), sailor);

    sailor->Arrived.Raise(10);
    // One listener brings its own argument 3, the other passes on the 10 of the event.
    EXPECT_EQ(mate->Rested, 13);

    auto *title = aShip.Transform().Find("Title")->AsRect();
    ASSERT_TRUE(title);
    // The anchors span the width from 0 to 1, but the ship above is given no rect, so the size is
    // just SizeDelta.
    EXPECT_EQ(title->Size(), Vector2(20, 40));
    // For an object with a rect, "position" in the text is the anchored position.
    EXPECT_EQ(title->AnchoredPosition3D(), Vector3(0, 0, 9));
}
