#include "client/world/maps/NationalWarMapRuntime.h"

#include "client/ui/ScriptDesk.h"
#include "client/world/maps/AdventureMapRuntime.h"

#include <cmath>

using namespace Engine;
using Quillmark::Game::Adventure::AdventureUtils;
using Quillmark::Game::NationalWar::NationalWarMapUtil;

struct Fields : ScriptDesk
{
};

TEST_F(Fields, LieWhereTheirNumbersSay)
{
    for (const auto &[x, y, place] : {std::tuple(0, 0, Vector2(0, 0)),
                                      {1, 0, {1.5, -0.75}},
                                      {0, 1, {1.5, 0.75}},
                                      {1, 1, {3, 0}},
                                      {-2, 199, {295.5, 150.75}}})
    {
        EXPECT_EQ(Vector2(NationalWarMapUtil::GridToWorld(x, y)), place);
        EXPECT_TRUE(Same(Vector2(AdventureUtils::GridToWorld(x, y)), place - Vector2(0, 0.15)));
        // All of the diamond is the field's, corners and edges aside.
        for (int corner = 0; corner < 4; ++corner)
        {
            const Vector2 way = corner % 2 ? Vector2(0, corner - 2) * 0.75f : Vector2(corner - 1, 0) * 1.5f;
            const Vector2 point = place + way * 0.99f;
            EXPECT_EQ(NationalWarMapUtil::WorldToGrid(point.x, point.y), Vector2(x, y)) << corner;
        }
    }
    Run(R"(local Util = Quillmark.Game.NationalWar.NationalWarMapUtil
        assert(Util.WorldToGrid(1.5, 0) == Engine.Vector2(1, 1)) -- a corner
        assert(Util.WorldToGrid(Engine.Vector3(1.5, -0.75, 8)) == Engine.Vector2(1, 0))
        assert(Util.GridToWorld(Engine.Vector2(1.9, -0.9)) == Engine.Vector3(1.5, -0.75, 0))
        assert(Util.GetOrnamentInstanceId(3, 258) == 196866)
        assert(Util.GetOrnamentGridIdx(196866) == 258 and Util.GetOrnamentIdByInstanceId(196866) == 3)
        assert(Util.GetOrnamentIdByInstanceId(Util.GetOrnamentInstanceId(-3, 65535)) == -3))");
}
