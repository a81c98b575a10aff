// Ships that wander over a sea of cells, and how they find their ways.

#include "Sea.h"
#include "engine/core/Time.h"
#include "engine/render/MeshRenderer.h"
#include "tests/support/Console.h"

#include <algorithm>
#include <random>

using namespace Engine;

namespace
{
class Walkers : public Sea
{
protected:
    std::vector<MoveHero *> Leaders() const
    {
        // Looked up afresh each time, since scripts destroy leaders during a test.
        return mScene->Transform().Find("Leaders")->Owner().GetAllBelow<MoveHero>();
    }
    /// Each leader has one or two cells for itself, and the manager knows that.
    void ExpectOrder(const HeroMoveManager &aSea, const std::vector<int32_t> &aClosed = {}) const
    {
        // Closed cells count as taken from the start, so a ship on one of them shows up as a
        // double below.
        std::vector<int32_t> taken = aClosed, free;
        for (const MoveHero *leader : Leaders())
        {
            // One that was given no manager holds no cell.
            if (!leader->moveMgr) continue;
            const auto number = [](const Vector2 &aCell) { return int32_t(aCell.y + 5 * aCell.x); };
            taken.push_back(number(leader->currPosition));
            // While under way a ship holds both the cell it leaves and the one it goes to. At rest
            // the two are the same, and adding it twice would look like a collision.
            if (leader->curTarget != leader->currPosition) taken.push_back(number(leader->curTarget));
        }
        std::ranges::sort(taken);
        ASSERT_EQ(std::ranges::adjacent_find(taken), taken.end()) << "two in one place";
        for (int32_t cell = 0; cell < 25; ++cell)
        {
            const bool isTaken = std::ranges::binary_search(taken, cell);
            ASSERT_EQ(aSea.Positions()[size_t(cell)], isTaken) << cell;
            if (!isTaken) free.push_back(cell);
        }
        // The manager's list of free cells may be in any order, but must have each free cell once
        // and no other.
        std::vector<int32_t> listed = aSea.RandomRange();
        std::ranges::sort(listed);
        ASSERT_EQ(listed, free);
    }
};
}

TEST(Ways, AreFoundInTheToldOrder)
{
    struct Case
    {
        // The group is x and the place within it is y, so in the second map the closed cell is (0,
        // 1).
        const char *Map; // column by column
        Vector2 From, To;
        const char *Way;
    };
    // Some are longer than need be: those who know a sea expect just these.
    for (const auto &[map, from, to, way] :
         std::initializer_list<Case>{{"..... ..... ..... ..... .....", {0, 0}, {2, 2}, "11 22"},
                                     {".#... ..... ..... ..... .....", {0, 0}, {0, 2}, "11 02"},
                                     {"..#.. ..... ..... ..... .....", {0, 0}, {0, 2}, ""},
                                     {"..... ..... ..... ..... .....", {3, 1}, {3, 1}, "31"},
                                     {"#.... ..... ..... ..... .....", {0, 0}, {4, 1}, "11 21 31 41"},
                                     {"...#. .##.# ..... ##.## .#...", {2, 0}, {0, 4}, "10 01 02 13 04"},
                                     {"..... .#.#. ....# .###. ..#..", {0, 4}, {3, 0}, "14 23 22 21 30"},
                                     {"....# #..## #.#.. #.#.. .....", {4, 3}, {0, 1}, "42 31 21 11 01"},
                                     {"...#. ..... ..#.# #..#. .##..", {0, 0}, {3, 4}, "11 21 32 43 34"},
                                     {"..... ..... ..... ..... .....", {-9, 0}, {1, 1}, ""},
                                     {"..... ..... ..... ..... .....", {0, 0}, {1e30f, 1}, ""}})
    {
        std::vector<int32_t> cells;
        // Without the blanks, the cell at (x, y) has the index 5 * x + y, as on the sea.
        for (const char cell : std::string_view(map))
            if (cell != ' ') cells.push_back(cell == '#');
        std::string found;
        for (const auto &step : BFS().search(cells, {5, 5}, from, to))
            found += (found.empty() ? "" : " ") + std::to_string(int(step->pos.x)) + std::to_string(int(step->pos.y));
        EXPECT_EQ(found, way) << map;
    }
}

TEST_F(Walkers, WanderForAnHourWithoutMeeting)
{
    // Eight ships hold 16 cells at most, and 23 are open, so at least 7 stay free to go to.
    const HeroMoveManager &sea = *Begin(R"(, "disableMapPos": [12, 0])", std::vector<std::string>(8));
    // A fixed seed, and no distribution, whose results may differ between standard libraries: each
    // run has the same frame times.
    std::minstd_rand chance(1);
    std::vector<int> arrivals(8);
    std::vector<Vector2> last(8);
    for (int frame = 0; frame < 100'000; ++frame)
    {
        // Ten frames last ten seconds each, long enough for a ship to get past several cells at
        // once. The first half otherwise runs evenly, about 28 minutes, and the second in frames
        // of 0.01 to 0.059 s.
        if (frame % 10'000 == 9'999) Frame::Run(10);
        else Frame::Run(frame < 50'000 ? 1.0 / 30 : 0.01 + 0.001 * double(chance() % 50));
        // An ASSERT leaves just the function it is in, so without this wrapper the loop would go
        // on after a failure.
        ASSERT_NO_FATAL_FAILURE(ExpectOrder(sea, {0, 12})) << frame;
        const auto leaders = Leaders();
        for (size_t i = 0; i < leaders.size(); ++i)
            arrivals[i] += std::exchange(last[i], leaders[i]->currPosition) != leaders[i]->currPosition;
    }
    // Order alone would also be kept by ships that stand still, so each has to have changed its
    // cell often.
    for (const int count : arrivals) EXPECT_GT(count, 1000);
}

TEST_F(Walkers, LeadTheirShips)
{
    Begin("", std::vector<std::string>(1));
    MoveHero &leader = *Leaders()[0];
    // The model that follows the leader, not the leader's own object.
    const Transform &ship = leader.controller->Transform();
    EXPECT_EQ(ship.Position(), leader.Transform().Position());
    EXPECT_EQ(ship.Position().y, 3);
    // The leader takes x and z from its cell but keeps its own height of 3, where the cells are at
    // 1.
    EXPECT_EQ(leader.Transform().Position(), Vector3(10 * leader.currPosition.x, 3, 10 * leader.currPosition.y));
    for (int frame = 0; frame < 10; ++frame) Frame::Run(0.05);
    // Cells are at least 10 units apart and the leader has gone 6 in its half second, so
    // currPosition is still the cell it started from.
    const Vector3 start(10 * leader.currPosition.x, 3, 10 * leader.currPosition.y);
    EXPECT_NEAR(glm::distance(leader.Transform().Position(), start), 6, 0.01f) << "12 units a second";
    EXPECT_NEAR(glm::distance(ship.Position(), start), 0.5f, 0.1f) << "1 unit a second at most";
}

TEST_F(Walkers, BeginWhereTheyAreTold)
{
    struct Case
    {
        int32_t Wanted;
        bool IsThere;
    };
    // The second who wants 7 finds it taken, 12 is closed, and -1 and 99 are off the map: these
    // get some other cell. 24 is the last valid number.
    const std::vector<Case> cases{{-1, false}, {7, true}, {7, false}, {12, false}, {99, false}, {24, true}};
    std::vector<std::string> fields;
    for (const Case &leader : cases) fields.push_back(R"(, "initPositionIndex": )" + std::to_string(leader.Wanted));
    const HeroMoveManager &sea = *Begin(R"(, "disableMapPos": [12, 40])", fields);
    const auto all = Leaders();
    for (size_t i = 0; i < cases.size(); ++i)
    {
        const int32_t cell = int32_t(all[i]->currPosition.y + 5 * all[i]->currPosition.x);
        EXPECT_EQ(cell == cases[i].Wanted, cases[i].IsThere) << i;
        EXPECT_NE(cell, 12);
    }
    // Closing cell 40, which does not exist, changes nothing, so 25 - 1 remain. Cells with ships
    // on them count here, unlike in RandomRange.
    EXPECT_EQ(sea.RandomEffectRange().size(), 24u);
}

TEST_F(Walkers, GoOnWhateverScriptsDo)
{
    const HeroMoveManager &sea = *Begin("", std::vector<std::string>(6));
    Lua().Globals().Set("ship", Leaders()[0]);
    Lua().Globals().Set("other", Leaders()[1]);
    // Run in this order on one sea: the odd speeds are put right by the next script, and the
    // objects are destroyed last. Cell 7 is (1, 2) on the map and so (10, 1, 20) in the world; the
    // numbers just outside, -1 and 25, have to give the same answer as each other.
    for (const char *script : {
             "ship:Move()",
             "ship:SetTarget(other.currPosition)",
             "ship:SetTarget(Engine.Vector2(99, -1)) ship:SetTarget(Engine.Vector2(0/0, 1e30))",
             "ship.speed, ship.chaseSpeed = -3, 1e30",
             "ship.speed, ship.chaseSpeed = 10, 1",
             "sea:ReleasePosition(Engine.Vector2(-1, 0)) sea:TakePosition(Engine.Vector2(5, 5))",
             "assert(sea:GetRealPosition(7) == Engine.Vector3(10, 1, 20) and sea:GetRealPosition(Engine.Vector2(1, "
             "2)).z == 20)",
             "assert(sea:GetRealPosition(-1) == sea:GetRealPosition(25))",
             "ship:PrintPath(BFS():search(sea.Positions, sea.MapSize, ship.currPosition, Engine.Vector2(4, 4)))",
             "ship:PrintPath({})",
             "ship:Init(sea:RandomPosition(), sea)",
             "ship.controller.Owner:Destroy()",
             "other.Owner:Destroy()",
         })
    {
        Run(script);
        // 2.5 seconds, so that a script's effect on later steps is seen too. Once the other ship
        // is gone, its cells must be free again.
        for (int frame = 0; frame < 50; ++frame) Frame::Run(0.05);
        ASSERT_NO_FATAL_FAILURE(ExpectOrder(sea)) << script;
    }
    {
        const ExpectedLine map(",\n"), lost("MoveHero not init /Object");
        Run("ship:PrintMap()");
        // Without a manager the ship drops out of the count in ExpectOrder, so the cells it held
        // must be back among the free ones.
        Run("ship:Init(Engine.Vector2(0, 0), nil)");
        Frame::Run(0.1);
        ASSERT_NO_FATAL_FAILURE(ExpectOrder(sea));
    }
}

TEST_F(Walkers, FindNoRoomBeforeTheSeaIsThere)
{
    // The object is switched off before it gets its components, and the manager is told of no
    // cells. No place is free then, and RandomPosition answers (-1, -1), which is off the map.
    // Init and SetTarget have to put up with that.
    Run(R"(
        local object = Engine.SceneObject("Sea")
        object.Active = false
        local sea, ship = object:Add(HeroMoveManager), object:Add(MoveHero)
        ship:Init(Engine.Vector2(0, 2), sea)
        ship:SetTarget(Engine.Vector2(1, 2))
        assert(not sea:IsFree(Engine.Vector2(0, 2)) and sea:RandomPosition() == Engine.Vector2(-1, -1)))");
}

TEST_F(Walkers, ColourTheCellsThatTheyTake)
{
    const HeroMoveManager &sea = *Begin("", std::vector<std::string>(3));
    for (int frame = 0; frame < 200; ++frame)
    {
        // A copy from before the frame, as ships may take and leave cells during it while the
        // colours show how things stood at its beginning.
        const std::vector<int32_t> taken = sea.Positions();
        Frame::Run(0.05);
        for (size_t cell = 0; cell < 25; ++cell)
        {
            const Material *shown = sea.Map()[cell]->Owner().Get<MeshRenderer>()->Material();
            ASSERT_TRUE(shown);
            // Free cells are blue, taken ones black.
            EXPECT_EQ(*shown->Colors.Find("_Color"), (Color{0, 0, taken[cell] ? 0.0f : 1.0f, 1}));
        }
    }
}
