/*
 * Plays particle systems for known times and compares what the camera sees, or how many particles
 * live, with values that can be worked out by hand. Most tests go through a table of cases: each
 * adds a system with a few template fields, runs some frames, checks and destroys the object
 * before the next. That last step matters, because all systems are drawn into the same picture and
 * a leftover would spoil the next count.
 */
#include "Harbour.h"

#include "engine/core/Time.h"

using namespace Engine;

namespace
{
class Particles : public Harbour
{
protected:
    static void ExpectNear(Vector2 aFound, Vector2 aWanted, float aTolerance, const std::string &aCase)
    {
        EXPECT_NEAR(aFound.x, aWanted.x, aTolerance) << aCase;
        EXPECT_NEAR(aFound.y, aWanted.y, aTolerance) << aCase;
    }
};
}

TEST_F(Particles, ShowThemselvesWithoutAnySettings)
{
    auto *system = SceneObject::Make("Effect")->Add<ParticleSystem>();
    system->Transform().SetLocalScale(Vector3(6));
    system->Transform().SetPosition({0, -9, 0});
    const Picture picture = After(2, 30);
    EXPECT_GT(Lit(picture), 10);
    // The object is at -9, so a middle above -8 means that the light has moved up from it.
    EXPECT_GT(Middle(picture).y, -8) << "they rise";
    system->Visible = false;
    EXPECT_EQ(Lit(After(0.1)), 0);
    system->Visible = true;
    EXPECT_GT(Lit(After(0.1)), 10);
    system->SetEnabled(false);
    EXPECT_EQ(Lit(After(0.1)), 0);
}

TEST_F(Particles, GoWhereTheirSettingsLead)
{
    struct Case
    {
        std::string Fields;
        Vector2 Place; // after a second
        float Tolerance = 0.3f;
    };
    // Speed goes straight into the distance, while gravity and force give half their value after a
    // second: 10 leads to 5, and 10 * 0.8 to 4. The velocity from 70 to -70 turns within a tenth
    // of the ten-second life, which is one second, and so cancels out. The strong damping cuts 50
    // down to the limit almost at once, hence the wider tolerance; a limit on X leaves the 8 along
    // y alone.
    for (const Case &each : {
             Case{"", {0, 0}},
             Case{R"(, "StartSpeed": 5)", {0, 5}},
             Case{R"(, "StartSpeed": 6, "Speed": 0.5)", {0, 3}},
             Case{R"(, "Gravity": 10)", {0, -5}},
             Case{R"(, "Gravity": { "From": 10, "To": 10, "Factor": 0.8 })", {0, -4}},
             Case{R"(, "Velocity": [7, -3, 0])", {7, -3}},
             Case{R"(, "Velocity": [[[0, 70], [0.1, -70]], 0, 0])", {0, 0}}, // there, and back again
             Case{R"(, "Force": [10, 0, 0])", {5, 0}},
             Case{R"(, "Velocity": [50, 0, 0], "Limit": { "Speed": 8, "Damping": 1000 })", {8, 0}, 1},
             Case{R"(, "Velocity": [50, 8, 0], "Limit": { "X": 5, "Damping": 1000 })", {5, 8}, 1},
             Case{R"(, "Velocity": [9, 0, 0], "Limit": { "Damping": 1000 })", {9, 0}},
             Case{R"(, "StartSpeed": 5, "Shape": { "Kind": "CONE", "Radius": 0, "Angle": 0 })", {0, 5}},
             Case{R"(, "StartSpeed": 5, "Shape": { "Kind": "EDGE", "Size": [0, 0, 0] })", {0, 5}},
         })
    {
        ParticleSystem *system = AddOne(each.Fields);
        ExpectNear(Middle(After(1, 20)), each.Place, each.Tolerance, each.Fields);
        DestroyNow(&system->Owner());
    }

    // All ways from a point, and from all over a box.
    ParticleSystem *ring = AddOne(R"(, "Bursts": [{ "Count": 900 }], "StartSpeed": 8, "Shape": { "Kind": "POINT" })");
    Picture picture = After(1, 5);
    ExpectNear(Middle(picture), {0, 0}, 0.7f, "point");
    EXPECT_GT(Lit(picture), 150);
    // Column 31 is 11 units from the middle, beyond the 8 units of flight and half a particle.
    EXPECT_EQ(picture.At(31, 10), BLACK);
    DestroyNow(&ring->Owner());
    AddOne(R"(, "Bursts": [{ "Count": 900 }], "Shape": { "Kind": "BOX", "Size": [20, 6, 0] })");
    picture = After(0.1);
    // The squares reach one unit past the box on each side, so 20 by 6 becomes 22 by 8. Row 15 is
    // 5 above the middle, where the box with its squares ends at 4.
    EXPECT_NEAR(Lit(picture), 22 * 8, 20);
    EXPECT_EQ(picture.At(20, 15), BLACK);
}

TEST_F(Particles, MoveWithTheirObjectOrStay)
{
    struct Case
    {
        std::string Fields;
        Vector2 Place;
        int Size; // in pixels
    };
    // Speed 2 on a doubled object gives a way of 4 upwards. In local space the quarter turn makes
    // that 4 to the left, and the ship's move adds 6 to the height; in the world the particle
    // stays at (0, 4). With "SHAPE" neither the way nor the size is doubled, so a square covers 2
    // * 2 pixels instead of 4 * 4.
    for (const Case &each : {
             Case{R"(, "Space": "LOCAL")", {-4, 10 - 4}, 16}, // turned by a quarter, twice as large
             Case{R"(, "Space": "WORLD")", {0, 4}, 16},
             Case{R"(, "Space": "LOCAL", "Scaling": "SHAPE")", {-2, 10 - 4}, 4},
             Case{R"(, "Space": "WORLD", "Scaling": "SHAPE")", {0, 2}, 4},
         })
    {
        SceneObject *above = SceneObject::Make("Ship");
        ParticleSystem *system = AddOne(R"(, "StartSpeed": 2)" + each.Fields);
        system->Transform().SetParent(&above->Transform());
        above->Transform().SetLocalScale(Vector3(2));
        After(1, 10);
        // The ship moves only after the flight, and no time passes before the picture, so the two
        // spaces differ by this move alone.
        above->Transform().SetPosition({0, 6, 0});
        above->Transform().SetAngles({0, 0, 90});
        const Picture picture = After(0);
        ExpectNear(Middle(picture), each.Place, 0.6f, each.Fields);
        EXPECT_NEAR(Lit(picture), each.Size, 4) << each.Fields;
        DestroyNow(above);
    }
}

TEST_F(Particles, BeginWhereTheirObjectIsPutFirst)
{
    for (const char *space : {"LOCAL", "WORLD"})
    {
        ParticleSystem *system = AddOne(std::string(R"(, "Space": ")") + space + '"');
        // The object already exists at the origin when it is moved here. Its first particle must
        // still start from this place, in the world's space too.
        system->Transform().SetPosition({8, 3, 0});
        ExpectNear(Middle(After(1.0 / 60)), {8, 3}, 0.1f, space);
        DestroyNow(&system->Owner());
    }
}

TEST_F(Particles, AreTheSameAtAnyFrameRate)
{
    const std::string fields = R"(, "Rate": 60, "Lifetime": [0.5, 2], "StartSpeed": [2, 12], "StartSize": [1, 3],
        "Gravity": [3, 8], "Force": [[-4, 4], 0, 0], "Limit": { "Speed": 7, "Damping": 3 }, "Spin": [-90, 90],
        "Velocity": [[[0, 0], [1, 6]], 0, 0], "SizeOverLife": [[0, 0], [0.3, 1], [1, 0]],
        "SizeBySpeed": { "Value": [[0, 1], [1, 2]], "Speeds": [0, 8] }, "Bursts": [{ "Time": 0.4, "Count": [5, 20], "Rounds": 3, "Every": 0.5 }],
        "StartColor": ["#ff0000", "#00ffff"], "Duration": 1.5, "Seed": )";
    std::vector<Picture> pictures;
    // The same three seconds are cut into anything from one frame to 300. The last entry repeats
    // 30 frames but gets the other seed.
    for (const int frames : {1, 7, 30, 120, 300, 30})
    {
        ParticleSystem *system = Add(fields + (pictures.size() == 5 ? "2" : "1"));
        After(3, frames);
        pictures.push_back(After(0, 3));
        DestroyNow(&system->Owner());
    }
    // Counts pixels, not channels: the first channel that is off by more than 12 ends the look at
    // that pixel.
    const auto differing = [&](const Picture &aPicture)
    {
        int count = 0;
        for (size_t i = 0; i < aPicture.Pixels().size(); ++i)
            for (int part = 0; part < 3; ++part)
                if (std::abs(aPicture.Pixels()[i][part] - pictures[0].Pixels()[i][part]) > 12)
                {
                    ++count;
                    break;
                }
        return count;
    };
    EXPECT_GT(Lit(pictures[0]), 60);
    for (size_t i = 1; i < 5; ++i) EXPECT_LE(differing(pictures[i]), 8) << i;
    // Without this, pictures that hardly depend on the particles would pass the comparison above.
    EXPECT_GT(differing(pictures[5]), 50) << "another seed";
}

TEST_F(Particles, AreBornAndDieInTime)
{
    struct Case
    {
        std::string Fields;
        std::vector<int> Counts; // after 0, 1, 2, 3 and 4 seconds and a half
    };
    const std::string none = R"(, "Rate": 0, "Duration": 2, "Lifetime": 0.9, "Bursts": )";
    // The first particle comes at time 0, so a rate of 10 gives 6 after half a second. A burst at
    // 1 is half a second old at 1.5 and dead at 2.5, as it lives for 0.9; with a duration of 2 it
    // comes again at 3. Two rounds of 3, 0.2 seconds apart, make 6.
    for (const Case &each : {
             Case{R"(, "Rate": 10, "Lifetime": 100)", {6, 16, 26, 36, 46}},
             Case{R"(, "Rate": 10, "Lifetime": 100, "MaxCount": 20)", {6, 16, 20, 20, 20}},
             Case{R"(, "Rate": 10, "Lifetime": 100, "Loops": false, "Duration": 2)", {6, 16, 21, 21, 21}},
             Case{R"(, "Rate": 10, "Lifetime": 1)", {6, 10, 10, 10, 10}},
             Case{R"(, "Rate": 10, "Lifetime": 1, "Prewarmed": true)", {10, 10, 10, 10, 10}},
             Case{none + R"([{ "Time": 1, "Count": 7 }])", {0, 7, 0, 7, 0}},
             Case{none + R"([{ "Count": 7 }, { "Time": 1, "Count": 5 }], "Loops": false)", {7, 5, 0, 0, 0}},
             Case{none + R"([{ "Count": 3, "Rounds": 2, "Every": 0.2 }])", {6, 0, 6, 0, 6}},
             Case{R"(, "Lifetime": 0)", {0, 0, 0, 0, 0}},
         })
    {
        ParticleSystem *system = Add(each.Fields);
        std::vector<int> counts;
        for (size_t i = 0; i < each.Counts.size(); ++i)
        {
            After(i == 0 ? 0.5 : 1, 10);
            counts.push_back(system->Count());
        }
        // One more or less is allowed, since a birth or death may fall right on the moment of
        // counting.
        for (size_t i = 0; i < counts.size(); ++i) EXPECT_NEAR(counts[i], each.Counts[i], 1) << each.Fields << i;
        DestroyNow(&system->Owner());
    }
}

TEST_F(Particles, LookAsTheyAreTold)
{
    struct Case
    {
        std::string Fields;
        Pixel Early, Late;     // in the middle, after 1 and 9 seconds
        int EarlyLit, LateLit; // pixels
    };
    // After 1 and 9 of its 10 seconds a particle is at 0.1 and 0.9 of its life, outside the keys
    // at 0.4 and 0.6, so it has the first or last value unmixed. Sizes multiply: 2 * 2 covers 16
    // pixels and 2 * 5 covers 100. With six rounds of the sheet, 0.1 falls at 0.6 of a round, in
    // the green half, and 0.9 at 0.4, in the red one.
    for (const Case &each : {
             Case{R"(, "StartColor": "#ff0000", "StartSize": 4)", RED, RED, 16, 16},
             Case{R"(, "ColorOverLife": [[0.4, "#ff0000"], [0.6, "#00ff00"]])", RED, GREEN, 4, 4},
             Case{R"(, "ColorBySpeed": { "Colors": [[0, "#ff0000"], [1, "#00ff00"]], "Speeds": [1, 2] })", RED, RED, 4,
                  4},
             Case{R"(, "SizeOverLife": [[0.4, 2], [0.6, 5]])", WHITE, WHITE, 16, 100},
             Case{R"(, "Sprites": ["red", "green"])", RED, GREEN, 4, 4},
             Case{R"(, "Sprites": ["red", "green"], "Sheet": { "Rounds": 6 })", GREEN, RED, 4, 4},
             Case{R"(, "Look": "FLAT")", BLACK, BLACK, 0, 0}, // seen from its edge
         })
    {
        ParticleSystem *system = AddOne(each.Fields);
        Picture picture = After(1, 3);
        EXPECT_EQ(picture.At(20, 10), each.Early) << each.Fields;
        EXPECT_EQ(Lit(picture), each.EarlyLit) << each.Fields;
        picture = After(8, 3);
        EXPECT_EQ(picture.At(20, 10), each.Late) << each.Fields;
        EXPECT_EQ(Lit(picture), each.LateLit) << each.Fields;
        DestroyNow(&system->Owner());
    }

    // Along the way that they take, and turned clockwise.
    ParticleSystem *rain = AddOne(R"(, "Look": "STRETCHED", "Stretch": 1, "Velocity": [10, 0, 0])");
    Picture picture = After(0.5, 5);
    // The length is the size of 2 plus speed 10 times stretch 1, so 12, and the height stays 2.
    EXPECT_EQ(Lit(picture), 24);
    EXPECT_EQ(picture.At(20, 10), WHITE);
    EXPECT_EQ(picture.At(25, 12), BLACK);
    DestroyNow(&rain->Owner());
    Picture half(2, 2, BLACK);
    // Row 1 is the upper one, so the light's middle starts 2 above the centre of a square of 8.
    // The angle of 30 and a second of spin at 60 turn it by 90 degrees clockwise, which brings it
    // 2 to the right.
    half.At(0, 1) = half.At(1, 1) = WHITE;
    ParticleSystem *pointer = AddOne(R"(, "StartSize": 8, "StartAngle": 30, "Spin": 60)");
    pointer->Sprites = {ToSprite(half)};
    ExpectNear(Middle(After(1, 9)), {2, 0}, 0.5f, "turned");
}

TEST_F(Particles, CanBeMeshesThatCoverEachOther)
{
    auto *square = New<Mesh>("square");
    square->SetPoints({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
    square->SetTriangles({0, 1, 2, 2, 3, 0}, 0);
    Keep(square);
    ParticleSystem *system = AddOne(R"(, "Look": "MESH", "StartColor": "#00ff00", "StartSize": 3)");
    system->Mesh = square;
    Picture picture = After(1);
    EXPECT_EQ(picture.At(20, 10), GREEN);
    // The square is 2 wide and grows by the start size of 3 to 6 by 6 pixels.
    EXPECT_EQ(Lit(picture), 36);
    AddSprite({0, 0, 5}, RED, 4);
    EXPECT_EQ(After(0).At(20, 10), GREEN) << "it is nearer";
    system->Axis = {0, 1, 0};
    system->StartAngle = 180;
    // The burst has to come again, so that a particle is born with the new axis and angle.
    system->Clear(true);
    system->Play(true);
    EXPECT_EQ(After(0.1).At(20, 10), RED) << "from behind it isn't seen";
}

TEST_F(Particles, PlayAndStopWithThoseBelowOrAlone)
{
    ParticleSystem *above = Add(R"(, "Rate": 10, "Lifetime": 1)"), *below = Add(R"(, "Rate": 10, "Lifetime": 2)");
    below->Transform().SetParent(&above->Transform());
    After(3, 10);
    // After 1.5 seconds the upper one's particles, which live for 1, are gone, while the lower one
    // goes on and holds 10 * 2 = 20. Asked with true, the upper one still counts as alive because
    // of those below it.
    above->Stop(false);
    After(1.5, 10);
    EXPECT_EQ(above->Count(), 0);
    EXPECT_NEAR(below->Count(), 20, 1);
    EXPECT_FALSE(above->IsAlive(false));
    EXPECT_TRUE(above->IsAlive(true));
    // Clearing takes the particles away but doesn't stop the lower system, which has 5 new ones
    // half a second later.
    above->Clear(true);
    EXPECT_EQ(below->Count(), 0);
    After(0.5, 5);
    EXPECT_NEAR(below->Count(), 5, 1) << "more are born";
    above->Stop(true);
    After(3);
    EXPECT_FALSE(above->IsAlive(true));

    above->Play(true);
    After(0.5);
    EXPECT_NEAR(above->Count(), 6, 1);
    EXPECT_NEAR(below->Count(), 6, 1);
    EXPECT_NEAR(above->Time(), 0.5f, 0.001f);
    above->Play(true); // goes on
    EXPECT_NEAR(above->Time(), 0.5f, 0.001f);
    above->Emits = false;
    After(2);
    EXPECT_EQ(above->Count(), 0);
    // A system that plays is alive even with no particle left, so switching Emits off is not the
    // same as stopping it.
    EXPECT_TRUE(above->IsAlive(false));
    above->SetTime(0);
    above->Emits = true;
    After(0.2);
    EXPECT_NEAR(above->Count(), 3, 1);
    EXPECT_NEAR(above->Time(), 0.2f, 0.001f);

    // One shot after the other, and anew with its object.
    ParticleSystem *shot = AddOne(R"(, "Lifetime": 1)");
    After(0.5);
    // Unlike the looping system above, a single shot fires again, and its first particle is only
    // 0.6 seconds old at the count.
    shot->Play(true);
    After(0.1);
    EXPECT_EQ(shot->Count(), 2);
    After(2);
    EXPECT_FALSE(shot->IsAlive(true));
    shot->Loops = true;
    shot->Play(true);
    After(0.1);
    EXPECT_EQ(shot->Count(), 1);
    shot->Loops = false;
    shot->Owner().SetActive(false);
    shot->Owner().SetActive(true);
    After(0.1);
    // The particle from before would be 0.2 seconds old and still alive, so a count of one shows
    // that it was dropped and the burst came anew.
    EXPECT_EQ(shot->Count(), 1);
}

TEST_F(Particles, MakeUpForTheTimeWhenNobodyLooked)
{
    ParticleSystem *seen = Add(R"(, "Rate": 50, "StartSpeed": 5, "StartSize": 1)");
    After(10, 300);
    const Picture picture = After(0);
    DestroyNow(&seen->Owner());
    ParticleSystem *unseen = Add(R"(, "Rate": 50, "StartSpeed": 5, "StartSize": 1)");
    // Layers is a mask of bits: 1 admits layer 0 alone, and -1 admits every layer. Both systems
    // have the same seed and fields, which is why their pictures can be asked to match exactly.
    unseen->Owner().SetLayer(3);
    Camera::Main()->Layers = 1;
    After(10, 300);
    Camera::Main()->Layers = -1;
    const Picture after = After(0);
    EXPECT_GT(Lit(after), 20);
    EXPECT_TRUE(std::ranges::equal(picture.Pixels(), after.Pixels()));

    // A wake lies where the ship has been, though the ship itself has left the view.
    unseen->Owner().SetActive(false);
    ParticleSystem *wake =
        Add(R"(, "Rate": 50, "StartSpeed": 0, "StartSize": 2, "Lifetime": 5, "Space": "WORLD", "ColorOverLife": [])");
    wake->Transform().SetPosition({-60, 0, 0});
    After(0);
    // Three units every 0.05 seconds carry the ship from -60 to 60 in about two seconds, so what
    // was born in view still lives when it has left. At 50 a second the particles lie 1.2 units
    // apart, and squares of 2 close into a band.
    for (int i = 0; i <= 40; ++i)
    {
        wake->Transform().SetPosition({float(i) * 3 - 60, 0, 0});
        After(0.05);
    }
    EXPECT_GT(Lit(mSurface->Read()), 60);
}
