/*
 * Draws skeleton figures given as JSON and compares single pixels with the places where the bones
 * should carry the pictures. Bones place slots, slots show pictures from the skins, and an
 * animation changes angles, positions, scales, pictures, colours and order over time. Expect stops
 * the figure's own clock, sets the time and draws, so the results don't depend on how long a frame
 * takes. Two tests repeat their looks with a SkeletonGraphic, after disabling the renderer so that
 * its pixels can't answer for the graphic's.
 */
#include "Puppet.h"

#include "engine/render/FrameCost.h"
#include "engine/skeleton/BoneFollower.h"
#include "tests/support/Console.h"

#include <nlohmann/json.hpp>

using namespace Engine;

namespace
{
/// An arm of 10 units with a hand at its end.
const std::string ARM = R"(
    'Bones': [{ 'Name': 'Arm', 'Length': 10 }, { 'Name': 'Hand', 'Parent': 'Arm' }],
    'Slots': [{ 'Name': 'Arm' }, { 'Name': 'Hand' }],
    'Skins': [{ 'Pictures': [{ 'Slot': 'Arm', 'Sprite': 'red', 'Position': [5, 0], 'Scale': [5, 2] },
                             { 'Slot': 'Hand', 'Sprite': 'green', 'Scale': [2, 2] },
                             { 'Slot': 'Hand', 'Name': 'Fist', 'Sprite': 'blue', 'Scale': [2, 2] }],
                'Boxes': [{ 'Name': 'Palm', 'Bone': 'Hand', 'Points': [[-1, -1], [1, -1], [0, 1]] }] },
              { 'Name': 'Glove', 'Pictures': [{ 'Slot': 'Hand', 'Sprite': 'white', 'Scale': [2, 2] }] }])";

class Figures : public Puppet
{
protected:
    struct Look
    {
        float Time;
        Vector2 Place;
        Pixel Color;
    };
    /// What the first animation shows at those times.
    void Expect(SkeletonFigure &aFigure, std::initializer_list<Look> aLooks)
    {
        // At speed 0 drawing doesn't advance the time set below. The figure stays stopped after
        // the call, too.
        aFigure.Speed = 0;
        for (const auto &[time, place, color] : aLooks)
        {
            aFigure.Tracks()->Current(0)->SetTime(time);
            EXPECT_EQ(At(Draw(), place), color) << "at " << time << " s: " << place.x << ", " << place.y;
        }
    }
};
}

TEST_F(Figures, MoveByTheirBones)
{
    // ARM has no outer braces, so a test can append its animations to it. The hand's position
    // jumps at 0.9 s while its scale runs from 0.6 to 0.9; the arm turns evenly to 90 degrees
    // within 1 s.
    SkeletonRenderer *figure = Show(ARM + R"(, 'Animations': [{ 'Name': 'Raise',
        'Angles': { 'Arm': [{ 'Way': 'EVEN' }, { 'Time': 1, 'Value': 90 }] },
        'Positions': { 'Hand': [{ 'Way': 'JUMP' }, { 'Time': 0.9, 'Value': [5, 0] }] },
        'Scales': { 'Hand': [{}, { 'Time': 0.6 }, { 'Time': 0.9, 'Value': [2, 0.5] }] } }])",
                                    "Raise");
    // With loops, the look at 9 s would not be sure to show the animation's last state.
    figure->Loops = false;
    // A picture reaches its scale to either side, so the arm covers 0 to 10 and the hand 8 to 12,
    // drawn above it. At 0.5 s the arm stands at 45 degrees, and (3, 0) lies 2.1 from its middle
    // line, just outside its half width of 2. At the end the hand is at 10 + 5 = 15, reaching 2 *
    // 2 = 4 along the arm and 2 * 0.5 = 1 across.
    const std::initializer_list<Look> looks = {{0, {3, 0}, RED},          {0, {10, 0}, GREEN},   {0, {13, 0}, BLACK},
                                               {0.5f, {3.5f, 3.5f}, RED}, {0.5f, {7, 7}, GREEN}, {0.5f, {3, 0}, BLACK},
                                               {9, {0, 5}, RED},          {9, {0, 15}, GREEN},   {9, {0, 18}, GREEN},
                                               {9, {1.5f, 15}, BLACK}};
    Expect(*figure, looks);

    // The same on a canvas, where a hundred units are one of the world.
    figure->SetEnabled(false);
    auto *graphic = AddPart<SkeletonGraphic>({100, 50}, {10, 10});
    graphic->Rect().SetLocalScale({0.01f, 0.01f, 1});
    graphic->FirstAnimation = "Raise";
    graphic->Loops = false;
    graphic->SetData(figure->Data());
    Expect(*graphic, looks);
    graphic->SetColor({0, 1, 1, 1});
    // Colours multiply: red by a colour without red gives black.
    EXPECT_EQ(At(Draw(), {0, 5}), BLACK);
    AddPart<SkeletonGraphic>({50, 50}, {10, 10})->SetData(figure->Data());
    Draw();
    EXPECT_EQ(FrameCost::Last.DrawCalls, 1) << "those of one sheet are drawn together";
}

TEST_F(Figures, ChangePicturesColoursAndOrder)
{
    SkeletonRenderer *figure = Show(ARM + R"(, 'Animations': [{ 'Name': 'Box',
        'Pictures': { 'Hand': [{ 'Time': 1, 'Value': 'Fist' }, { 'Time': 2 }] },
        'Colors': { 'Arm': [{}, { 'Time': 2, 'Value': '#ff000000' }] },
        'Order': [{ 'Time': 1, 'Value': ['Hand', 'Arm'] }, { 'Time': 1.5 }] }])",
                                    "Box");
    // (9, 0) is covered by both pictures, (11, 0) by the hand alone. At 1 s the arm is drawn last
    // and its colour is halfway to full transparency, so red and blue mix half and half. At 1.5 s
    // the entry without a value brings back the first order.
    Expect(*figure,
           {{0, {9, 0}, GREEN}, {1, {11, 0}, BLUE}, {1, {9, 0}, Pixel(128, 0, 127, 255)}, {1.5f, {9, 0}, BLUE}});
    EXPECT_EQ(figure->CurrentAnimation(), "Box");
    figure->SetSkin("Glove");
    // Glove has a picture for the hand but none for the arm, nor a Fist, so both of these come
    // from the first skin.
    Expect(*figure, {{0, {11, 0}, WHITE}, {0, {3, 0}, RED}, {1, {11, 0}, BLUE}});
    figure->Color = {0, 0, 1, 1};
    Expect(*figure, {{0, {11, 0}, BLUE}});
    figure->SetSkin("");
    Expect(*figure, {{0, {11, 0}, BLACK}});
}

TEST_F(Figures, MayHavePicturesFromSeveralFiles)
{
    const auto picture = [](const char *aSlot, const char *aSprite, int aPlace)
    {
        return std::string("{ 'Slot': '") + aSlot + "', 'Sprite': '" + aSprite + "', 'Scale': [4, 1], 'Position': [" +
               std::to_string(aPlace) + ", 0] }";
    };
    SkeletonRenderer *figure =
        Show("'Bones': [{ 'Name': 'A' }], 'Slots': [{ 'Name': 'A' }, { 'Name': 'B', 'Bone': 'A' },"
             "{ 'Name': 'C', 'Bone': 'A' }], 'Skins': [{ 'Pictures': [" +
             picture("A", "red", 0) + "," + picture("B", "grey", 4) + "," + picture("C", "green", 8) + "] }]");
    const auto expect = [&]
    {
        const Picture drawn = Draw();
        // The pictures cover -4 to 4, 0 to 8 and 4 to 12, so 2 and 6 lie where two overlap: the
        // later slot must win even where the file changes between them.
        for (const auto &[x, color] : {std::pair(-2, RED), {2, GREY}, {6, GREEN}, {10, GREEN}, {13, BLACK}})
            EXPECT_EQ(At(drawn, {x, 0}), color) << x;
    };
    expect();
    figure->SetEnabled(false);
    auto *graphic = AddPart<SkeletonGraphic>({100, 50}, {10, 10});
    graphic->Rect().SetLocalScale({0.01f, 0.01f, 1});
    graphic->SetData(figure->Data());
    expect();
}

TEST_F(Figures, BendPicturesBetweenBones)
{
    // A flag of 20 x 4 units, whose free end hangs down.
    const SkeletonRenderer *figure = Show(R"(
        'Bones': [{ 'Name': 'Flag', 'Length': 10 }, { 'Name': 'End', 'Parent': 'Flag', 'Angle': 0 }],
        'Slots': [{ 'Name': 'Flag' }],
        'Skins': [{ 'Pictures': [{ 'Slot': 'Flag', 'Sprite': 'red', 'Position': [10, 0], 'Scale': [10, 2],
            'Points': [{ 'At': [0, 0], 'Bones': { 'Flag': 1 } }, { 'At': [0, 1], 'Bones': { 'Flag': 1 } },
                       { 'At': [0.5, 1], 'Bones': { 'Flag': 2, 'End': 2 } },
                       { 'At': [0.5, 0], 'Bones': { 'Flag': 2, 'End': 2 } },
                       { 'At': [1, 1], 'Bones': { 'End': 1 } }, { 'At': [1, 0], 'Bones': { 'End': 1 } }],
            'Triangles': [0, 1, 2, 2, 3, 0, 3, 2, 4, 4, 5, 3] }] }],
        'Animations': [{ 'Name': 'Hang', 'Angles': { 'End': [{ 'Value': -90 }] } }])",
                                          "Hang");
    const Picture drawn = Draw();
    // The middle points count both bones alike, 2 and 2 being a half each: (10, 2) stays there for
    // Flag, goes to (12, 0) for End, and lands between them at (11, 1). That bend cuts off the
    // corner at (12, 1), and the hanging end covers x 8 to 12 down to y -10.
    for (const Vector2 place : {Vector2(1, 1), {8, -1}, {10, -5}, {10, -9}, {8.5f, -9}})
        EXPECT_EQ(At(drawn, place), RED);
    for (const Vector2 place : {Vector2(13, 0), {12, 1}, {5, -4}, {10, -11}}) EXPECT_EQ(At(drawn, place), BLACK);
    // The four triangles go in pairs into two quads.
    EXPECT_EQ(figure->Pose()->Quads().size(), 2u);
}

TEST_F(Figures, LeadWhatFollowsTheirBones)
{
    SkeletonRenderer *figure = Show(ARM + R"(, 'Animations': [{ 'Name': 'Raise', 
        'Angles': { 'Arm': [{ 'Value': 90 }] }, 'Scales': { 'Arm': [{ 'Value': [2, 1] }] } }])",
                                    "Raise");
    figure->Transform().SetLocalPosition({5, 0, 0});
    Transform &bones = figure->MakeBones()->Transform();
    EXPECT_EQ(figure->MakeBones(), &bones.Owner());
    Transform *hand = bones.Find("Hand");
    ASSERT_NE(hand, nullptr);
    // The arm is 10 long and stretched by 2, so its end is 20 up from the figure at x 5. Hand
    // stands directly below bones, not below an Arm, so its local angle and scale hold what the
    // arm passes on.
    EXPECT_TRUE(Same(hand->Position(), {5, 20, 0}));
    EXPECT_TRUE(Same(hand->LocalAngles(), {0, 0, 90}));
    EXPECT_TRUE(Same(hand->LocalScale(), {2, 1, 1}));

    // Something in the hand, below an object that stands elsewhere.
    SceneObject *shelf = SceneObject::Make("Shelf", &figure->Transform());
    shelf->Transform().SetLocalPosition({3, 3, 0});
    shelf->Transform().SetLocalScale({2, 2, 1});
    SpriteRenderer *lamp = AddSprite({}, BLUE, 6);
    lamp->Transform().SetParent(&shelf->Transform(), false);
    lamp->Order = 1;
    // The follower decides the lamp's place in the world, so the shelf's position doesn't count;
    // Order 1 puts the lamp above the hand's green picture.
    lamp->Owner().Add<BoneFollower>()->Bone = "Hand";
    EXPECT_EQ(At(Draw(), {5, 20}), BLUE);

    // A box's points are in its bone's own space, so the raised and stretched arm leaves them as
    // they are in the file. Glove has no boxes of its own, and the first skin's Palm remains.
    ASSERT_EQ(figure->Boxes().size(), 1u);
    EXPECT_EQ(figure->Boxes()[0].Points[2], Vector2(0, 1));
    figure->SetSkin("Glove");
    EXPECT_EQ(figure->Boxes()[0].Bone, "Hand");

    // Names that it doesn't have are told once, and leave all as it is.
    {
        const ExpectedLine skin("its skeleton has no skin \"Golve\""), bone("has no bone \"Hnad\"");
        figure->SetSkin("Golve");
        lamp->Owner().Get<BoneFollower>()->Bone = "Hnad";
        Draw();
    }
    EXPECT_EQ(At(Draw(), {5, 20}), BLUE);

    // Another figure leads them from its first moment.
    figure->FirstAnimation = "";
    figure->SetData(Read(ARM));
    figure->Tracks();
    bones.Owner().SetActive(false);
    bones.Owner().SetActive(true);
    // ARM alone has no animations, so the hand is at rest: 5 + 10 = 15. The pointer from before
    // the new data still serves, as the object of the bones is used again.
    EXPECT_TRUE(Same(hand->Position(), {15, 0, 0}));
}

TEST_F(Figures, SayWhatIsWrongInTheirFiles)
{
    // Each string gives the cases a beginning without faults, so that the first one Read meets is
    // the one a case adds. IsEmpty spares the slot the complaint that no skin has a picture for
    // it. points and animation leave their brackets open, and the case closes them.
    const std::string bones = "'Bones': [{ 'Name': 'Arm' }, { 'Name': 'Hand', 'Parent': 'Arm' }], ",
                      slots = bones + "'Slots': [{ 'Name': 'Arm', 'IsEmpty': true }], ",
                      points = slots + "'Skins': [{ 'Pictures': [{ 'Slot': 'Arm', 'Points': [{ 'Bones': ",
                      animation = slots + "'Animations': [{ 'Name': 'Wave', ";
    const std::pair<std::string, const char *> cases[] = {
        {"'Bones': [{}]", "Bones[0].Name: must not be empty"},
        {"'Bones': [{ 'Name': 'Arm' }, { 'Name': 'Arm' }]", "Bones[1].Name: another one is called so, too"},
        {"'Bones': [{ 'Name': 'Arm', 'Parent': 'Hand' }, { 'Name': 'Hand' }]",
         "Bones[0].Parent: must stand before this bone"},
        {bones + "'Slots': [{ 'Name': 'Leg' }]", "Slots[0].Bone: there is no bone \"Leg\", only Arm, Hand"},
        {bones + "'Slots': [{ 'Name': 'Arm' }]", "Slots[0].Picture: no skin has a picture \"Arm\" for this slot"},
        {slots + "'Skins': [{ 'Pictures': [{ 'Sprite': 'red' }] }]",
         "Skins[0].Pictures[0].Slot: there is no slot \"\", only Arm"},
        {slots + "'Skins': [{ 'Pictures': [{ 'Slot': 'Arm' }, { 'Slot': 'Arm' }] }]",
         "Skins[0].Pictures[1]: the slot has another picture \"Arm\" in this skin"},
        {slots + "'Skins': [{ 'Boxes': [{ 'Name': 'Arm', 'Points': [[0, 0]] }] }]",
         "Skins[0].Boxes[0].Points: must be three or more"},
        {points + "{ 'Leg': 1 } }] }] }]", "Skins[0].Pictures[0].Points[0].Bones: there is no bone \"Leg\""},
        {points + "{} }] }] }]", "Skins[0].Pictures[0].Points[0].Bones: one of them must count more than 0"},
        {points + "{ 'Arm': 1 } }], 'Triangles': [0, 0, 1] }] }]",
         "Skins[0].Pictures[0].Triangles: there is no point 1"},
        {animation + "'Scales': { 'Leg': [{}] } }]", "Animations[0].Scales.Leg: there is no bone \"Leg\""},
        {animation + "'Angles': { 'Arm': [{}, { 'Time': -1 }] } }]",
         "Animations[0].Angles.Arm[1].Time: must not be below 0"},
        {animation + "'Pictures': { 'Arm': [{ 'Value': 'Fist' }] } }]",
         "Animations[0].Pictures.Arm[0].Value: no skin has a picture \"Fist\" for this slot"},
        {animation + "'Order': [{ 'Value': ['Arm', 'Arm'] }] }]",
         "Animations[0].Order[0].Value[1]: stands there twice"},
        {animation + "'Turns': 3 }]", "Animations[0].Turns: Engine.SkeletonData.Animation has no such field"},
    };
    for (const auto &[json, message] : cases) try
        {
            Read(json);
            ADD_FAILURE() << message;
        }
        catch (const JsonError &error)
        {
            EXPECT_EQ(std::string(error.what()).find(message), 0u) << message << "\n" << error.what();
        }
}
