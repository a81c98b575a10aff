// Scenery that passes by without end.

#include "client/world/battle/MoveManager.h"
#include "client/world/battle/MoveTileControl.h"
#include "engine/core/Time.h"
#include "engine/physics/BoxCollider.h"
#include "tests/client/world/effects/Field.h"
#include "tests/support/Console.h"

#include <algorithm>

using namespace Engine;

namespace
{
// Lays out lanes of pieces between two points and reads their places back. Templates are made by
// the test and given to the scene by name, so they must be added before Begin().
class Scenery : public Field
{
protected:
    ~Scenery() override
    {
        // The templates belong to the fixture and not to the scene that is made from them.
        for (SceneObject *piece : mTemplates) DestroyNow(piece);
    }

    void AddTemplate(const std::string &aName, float aDepth, float aScale = 1)
    {
        SceneObject *piece = mTemplates.emplace_back(SceneObject::MakeTemplate(aName));
        // A depth of 0 means no collider at all. The scale stretches the depth: 30 at 1.5 makes a
        // piece 45 deep.
        if (aDepth) piece->Add<BoxCollider>()->SetSize({1, 1, aDepth});
        piece->Transform().SetLocalScale({1, 1, aScale});
        mNamed[aName] = piece;
    }
    MoveManager *Begin(const std::string &aFields)
    {
        // aFields comes last, so a test can name a field again, such as sceneStartPoint, and have
        // its own value count.
        return Put("scenery",
                   R"({ "components": [{ "type": "MoveManager", "sceneStartPoint": "@Near", "sceneEndPoint": "@Far",
                "leftRoot": "@Left", "rightRoot": "@Right", )" +
                       aFields + R"( }],
            "children": [{ "name": "Near" }, { "name": "Far", "position": [0, 0, 100] },
                         { "name": "Left", "position": [-20, 3, 0] }, { "name": "Right", "position": [30, 0, 0] }] })",
                   "MoveManager")
            ->Get<MoveManager>();
    }
    /// Where the pieces of a lane are, the nearest first.
    static std::vector<int> Lane(const MoveManager &aManager, int32_t aLane)
    {
        std::vector<int> places;
        // Lane 0 is the left one and lane 2 the right one. Places are rounded to whole units,
        // which hides the small errors that moving adds up.
        for (const auto &piece : aManager.moveObjectList)
            if (piece->groupIndex == aLane) places.push_back(int(std::lround(piece->Transform().Position().z)));
        std::ranges::sort(places);
        return places;
    }
    using Places = std::vector<int>;

private:
    std::vector<SceneObject *> mTemplates;
};
}

TEST_F(Scenery, FillsItsLanesAndMovesOn)
{
    AddTemplate("islet", 10);
    const MoveManager &manager = *Begin(R"("templateLeft": ["islet"], "templateRight": ["islet"])");
    // A piece of depth 10 and a space of 5 make steps of 15. The first centre is at 0 + 5 + 5 =
    // 10, and seven pieces reach 100. The right lane is the same, 50 further on.
    EXPECT_EQ(Lane(manager, 0), (Places{10, 25, 40, 55, 70, 85, 100}));
    EXPECT_EQ(Lane(manager, 2), (Places{60, 75, 90, 105, 120, 135, 150}));
    // Takes x from its root but not the height: the left root is at 3 and the piece at 0.
    EXPECT_EQ(manager.moveObjectList.front()->Transform().Position(), Vector3(-20, 0, 10));
    EXPECT_EQ(manager.moveObjectList.back()->Transform().Position(), Vector3(30, 0, 150));
    // At 10 units a second this moves the first piece from 10 to -9.
    Frame::Run(1.9);
    EXPECT_EQ(Lane(manager, 0), (Places{-9, 6, 21, 36, 51, 66, 81})) << "it is still there in part";
    Frame::Run(0.2);
    // The first piece would be at -11 now and is gone. Its successor came in at 110 and moved by 2
    // in the same frame, to 108.
    EXPECT_EQ(Lane(manager, 0), (Places{4, 19, 34, 49, 64, 79, 108})) << "the new one has moved, too";
    EXPECT_EQ(Lane(manager, 2).front(), 39);
    const SceneObject *copy = SceneObject::Copy(manager.Owner());
    // A copy keeps the pieces as they are and doesn't fill its lanes a second time.
    for (const int32_t lane : {0, 2}) EXPECT_EQ(Lane(*copy->Get<MoveManager>(), lane), Lane(manager, lane));
}

TEST_F(Scenery, StaysFilledForAnHour)
{
    AddTemplate("rock", 4);
    AddTemplate("island", 30, 1.5f);
    const MoveManager &manager =
        *Begin(R"("templateLeft": ["rock", "island"], "templateRight": ["island", "rock", "rock"])");
    // Counted after the lanes are filled: from here on, a piece that leaves must be replaced by
    // exactly one.
    const size_t count = manager.moveObjectList.size();
    const size_t objects = Objects::Count();
    for (int frame = 0; frame < 36'000; ++frame)
    {
        // 10 s move the pieces by 100 units, the whole way between the two points.
        Frame::Run(frame % 5000 == 4999 ? 10 : 0.1); // now and then, all of it passes at once
        ASSERT_EQ(manager.moveObjectList.size(), count);
        for (const int32_t lane : {0, 2})
        {
            std::vector<const MoveObject *> pieces;
            for (const auto &piece : manager.moveObjectList)
                if (piece->groupIndex == lane) pieces.push_back(piece.Get());
            // The end that faces the start point. Adding the depth gives the far end, from which
            // the gap to the next piece is measured.
            const auto nearEnd = [](const MoveObject *aPiece)
            { return aPiece->Transform().Position().z - aPiece->Depth() / 2; };
            // The list isn't sorted here, so this also checks that it keeps a lane's pieces from
            // near to far. The gap is 5, and 4.9 leaves room for rounding.
            for (size_t i = 1; i < pieces.size(); ++i)
                ASSERT_GE(nearEnd(pieces[i]), nearEnd(pieces[i - 1]) + pieces[i - 1]->Depth() + 4.9f) << frame;
            ASSERT_GT(nearEnd(pieces.front()), -60) << frame;
            // The deepest piece takes 45 + 5 = 50 units, so a lane can't reach further than this
            // unless gaps open up.
            ASSERT_LT(nearEnd(pieces.back()), 100 + 50 * float(pieces.size())) << frame;
        }
    }
    // Pieces that have left must really be destroyed; otherwise the number of objects would grow
    // for the whole hour.
    EXPECT_NEAR(double(Objects::Count()), double(objects), 10);
}

TEST_F(Scenery, EndsWhateverItIsGiven)
{
    AddTemplate("nothing", 0);
    AddTemplate("islet", 10);
    AddTemplate("grain", 0.000001f);
    // Gives the number of pieces right after the start, then runs one frame to see that such a
    // scene can also move.
    const auto count = [&](const std::string &aFields)
    {
        MoveManager *manager = Begin(aFields);
        const int pieces = int(manager->moveObjectList.size());
        Frame::Run(0.1);
        DestroyNow(&manager->Owner());
        return pieces;
    };
    EXPECT_EQ(count(R"("templateLeft": [null], "templateRight": [])"), 0);
    // With the start beyond the end there is no way to fill.
    EXPECT_EQ(count(R"("sceneStartPoint": "@Far", "sceneEndPoint": "@Near", "templateLeft": ["islet"])"), 0);
    EXPECT_EQ(count(R"("leftRoot": null, "templateLeft": ["islet"])"), 7);
    {
        const ExpectedLine noBox("needs a BoxCollider on \"nothing\""), noDepth("it has no depth"),
            noPlace("needs a sceneStartPoint");
        // Without depth the space alone makes the step, and 100 / 5 gives 20 pieces.
        EXPECT_EQ(count(R"("templateLeft": ["nothing"])"), 20);
        // No depth and no space give a step of 0, which would never reach the end, so filling
        // stops after one piece. A depth of 10 with a space of -10 comes to the same.
        EXPECT_EQ(count(R"("templateLeft": ["nothing"], "space": 0)"), 1);
        EXPECT_EQ(count(R"("templateLeft": ["grain"], "space": 0)"), 1);
        EXPECT_EQ(count(R"("templateLeft": ["islet"], "space": -10)"), 1);
        EXPECT_EQ(count(R"("templateLeft": ["islet"], "sceneStartPoint": null)"), 0);
    }
    Begin(R"("templateLeft": ["islet"], "templateRight": ["grain", "islet"])");
    // 0/0 is NaN and 1/0 is infinite in Lua. The last value is an ordinary speed again, with which
    // the scene must go on from wherever it was thrown.
    for (const char *value : {"0/0", "1e30", "-1e30", "1/0", "10"})
    {
        Run("scenery.speedZ = " + std::string(value));
        for (int i = 0; i < 3; ++i) Frame::Run(0.1);
    }
    // Scripts can reach the list and the methods directly: a piece is destroyed behind the
    // manager's back, lanes 99 and -3 don't exist, and in the end the left lane has no templates
    // to refill from.
    Run(R"(
        scenery.moveObjectList[1].Owner:Destroy()
        scenery.moveObjectList[2]:Init(nil, 7)
        scenery:RemoveMoveObject(nil, 5)
        scenery:AppendMoveObject({}, 0)
        scenery:AppendMoveObject(scenery.templateLeft, 99)
        scenery:InitCol(scenery.templateLeft, -3)
        scenery.templateLeft = {})");
    for (int i = 0; i < 100; ++i) Frame::Run(1);
}

TEST_F(Scenery, CyclesItsTiles)
{
    const auto tiles = [&](const std::string &aList)
    {
        return Put("tiles",
                   R"({ "components": [{ "type": "MoveTileControl", "speed": 20, "objList": [)" + aList + R"(] }],
            "children": [{ "name": "A", "position": [1, 2, 5] }, { "name": "B", "position": [0, 0, 30] }] })",
                   "MoveTileControl");
    };
    // A reference to the scene's own list, so later reads see where the tiles are now.
    const auto &children = tiles(R"("@A", "@B")")->Transform().Children();
    const auto after = [&](int aFrames)
    {
        for (int i = 0; i < aFrames; ++i) Frame::Run(i % 2 ? 0.01 : 1); // only their number counts
        return Vector2(children[0]->Position().z, children[1]->Position().z);
    };
    // One tile moves at a time, by 10 in a frame: A goes from 5 to -5 while B waits at 30.
    EXPECT_EQ(after(1), Vector2(-5, 30));
    // Now B moves, and A, which has passed, is set 30 further on: -5 + 30 = 25. Later B goes from
    // 0 to 30 in the same way.
    EXPECT_EQ(after(1), Vector2(25, 20));
    EXPECT_EQ(after(2), Vector2(25, 0));
    EXPECT_EQ(after(1), Vector2(15, 30));
    // An index outside the list and a destroyed tile must not stop the frames that follow.
    Run("tiles.index = -7; tiles.objList[1]:Destroy()");
    after(2);
    const ExpectedLine tooFew("needs at least two tiles");
    tiles(R"("@A")");
    after(2);
}
