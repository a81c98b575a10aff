/*
 * Tests the fields, slabs, water, march lines and borders that scripts put on the maps. Scripts
 * make each object and then move or change it, a picture is drawn, and single pixels are compared
 * with numbers worked out by hand. Small shaders write texture coordinates, vertex colours or
 * properties as colours, so that a pixel tells what the mesh handed over. Look must follow each
 * change, because At reads the last picture taken and not the scene.
 */
#include "client/assets/AssetMgr.h"
#include "client/world/maps/AdventureMapRuntime.h"
#include "client/world/maps/NationalWarMapRuntime.h"
#include "tests/client/assets/Shop.h"
#include "tests/client/ui/ScriptDesk.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Game::Adventure::AdventureUtils;
using Quillmark::Game::NationalWar::NationalWarMapUtil;

/// A world of 20 x 20 units with the origin in the middle, whose scripts make fields.
class Fields : public ScriptDesk
{
protected:
    Fields()
    {
        mCamera->Height = 20;
        Run(R"(Map, Util = Quillmark.Game.NationalWar.NationalWarMapRuntime, Quillmark.Game.NationalWar.NationalWarMapUtil
            Slabs = Quillmark.Game.Adventure.AdventureMapRuntime)");
    }

    /// Scripts know it as `material`.
    void Use(const std::string &aShader)
    {
        Lua().Globals().Set("material", MaterialOf("#pragma queue 3000\n" + aShader));
    }
    /// The first three numbers of a pixel of the last picture, from 0 to 1.
    Vector3 At(Vector2 aPoint) const
    {
        // A unit is 20 pixels and the origin lies at pixel (200, 200), so (1.5, -0.75) is read at
        // (230, 185).
        const Pixel pixel = mPicture.At(int32_t(200 + aPoint.x * 20), int32_t(200 + aPoint.y * 20));
        return Vector3(pixel.r, pixel.g, pixel.b) / 255.0f;
    }
    void Look() { mPicture = Draw(); }

    Camera *mCamera = AddCamera();
    Picture mPicture{1, 1};
};

TEST_F(Fields, LieWhereTheirNumbersSay)
{
    // A step in x goes 1.5 right and 0.75 down, a step in y 1.5 right and 0.75 up. For (-2, 199)
    // that makes 1.5 * 197 = 295.5 and 0.75 * 201 = 150.75. The adventure map has the same grid,
    // 0.15 lower.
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
            // Goes round the diamond's corners: left, bottom, right, top. The factor 0.99 stays
            // just inside, as a corner itself is shared with other fields.
            const Vector2 way = corner % 2 ? Vector2(0, corner - 2) * 0.75f : Vector2(corner - 1, 0) * 1.5f;
            const Vector2 point = place + way * 0.99f;
            EXPECT_EQ(NationalWarMapUtil::WorldToGrid(point.x, point.y), Vector2(x, y)) << corner;
        }
    }
    // Fractions of a grid place are cut towards zero, so (1.9, -0.9) means (1, 0). An instance id
    // holds the ornament above the lower 16 bits and the grid index within them: 3 * 65536 + 258 =
    // 196866. A negative ornament must survive the way there and back.
    Run(R"(assert(Util.WorldToGrid(1.5, 0) == Engine.Vector2(1, 1)) -- a corner
        assert(Util.WorldToGrid(Engine.Vector3(1.5, -0.75, 8)) == Engine.Vector2(1, 0))
        assert(Util.GridToWorld(Engine.Vector2(1.9, -0.9)) == Engine.Vector3(1.5, -0.75, 0))
        Util.GridToWorld(Engine.Vector2(1e30, 0 / 0))
        assert(Util.GetOrnamentInstanceId(3, 258) == 196866)
        assert(Util.GetOrnamentGridIdx(196866) == 258 and Util.GetOrnamentIdByInstanceId(196866) == 3)
        assert(Util.GetOrnamentIdByInstanceId(Util.GetOrnamentInstanceId(-3, 65535)) == -3))");
}

TEST_F(Fields, ShowTheirPartOfAPicture)
{
    // Red and green are the texture coordinates; blue is 1 wherever a field was drawn, which tells
    // it from the black background.
    Use("#pragma fragment\nvoid main() { result = vec4(uv, 1, 1); }");
    // Each is made elsewhere with another part first.
    Run(R"(local flat = Map.CreateNormalGrid(0, 4, 0.2, 0.2, 0.1, 0.1, material)
        Map.ChangeNormalGridPos(flat, 1, 0, 0.4, 0.6, 0.5, 0.7)
        local slab = Slabs.CreateNormalGrid(0, 4, 0.2, 0.2, 0.1, 0.1, 0.1, material)
        Slabs.ChangeNormalGridPos(slab, -2, -1, 0.4, 0.6, 0.5, 0.72, 0.12))");
    Look();
    const auto check = [&](Vector2 aMiddle, Vector2 aSize, std::initializer_list<Vector2> aCorners)
    {
        // Corners are read at nine tenths of the way, to stay off the edges. The top one of the
        // flat field expects (0.4, 0.6 + 0.5 * 0.7 * 0.9), so (0.4, 0.915). The slab's height of
        // 0.72 differs from this by at most 0.009, well within the 0.03 allowed.
        for (const Vector2 corner : aCorners) // as shares of the field's size
        {
            const Vector3 seen = At(aMiddle + corner * aSize * 0.9f);
            const Vector2 uv = Vector2(0.4, 0.6) + corner * Vector2(0.5, 0.7) * 0.9f;
            EXPECT_LT(glm::distance(Vector2(seen), uv), 0.03) << corner.x << " " << corner.y;
            EXPECT_EQ(seen.z, 1);
        }
    };
    check({1.5, -0.75}, {3, 1.5}, {{0, 0.5}, {0.5, 0}, {0, -0.5}, {-0.5, 0}});
    // The slab is 0.3 higher than the flat diamond, 1.8 instead of 1.5, so its left and right
    // corners become edges from 0.15 above the middle to 0.15 below, here as a share of the
    // height.
    const float side = 0.15f / 1.8f;
    check({-4.5, 0.6}, {3, 1.8}, {{0, 0.5}, {0.5, side}, {0.5, -side}, {0, -0.5}, {-0.5, -side}, {-0.5, side}});
    EXPECT_EQ(At({6, 3}), Vector3(0)) << "where they were";
}

TEST_F(Fields, OfWaterTellShadersWhichTheyAre)
{
    // Each vertex colour carries the field's x and y and, twice, the number of its corner.
    // Dividing by 10 and adding 0.5 brings negative places into a colour's range: (-4, 1) becomes
    // (0.1, 0.6). Blue falls to 0 where the two corner numbers differ.
    Use(R"(#pragma vertex
        out vec4 numbers;
        void main() { Place(); numbers = color; }
        #pragma fragment
        in vec4 numbers;
        void main() { result = vec4(numbers.xy / 10.0 + 0.5, numbers.z == numbers.w ? numbers.z / 3.0 : 0.0, 1); })");
    Run(R"(Map.CreateWaterGrid(3, 2, material)
        Map.ChangeWaterGridPos(Map.CreateWaterGrid(0, 0, material), -4, 1))");
    Look();
    EXPECT_EQ(At({0, 0}), Vector3(0)) << "where one was";
    for (const Vector2 field : {Vector2(3, 2), Vector2(-4, 1)})
    {
        // The corners count clockwise from the top, so blue should rise from 0 through 1/3 and 2/3
        // to 1.
        const Vector2 middle(NationalWarMapUtil::GridToWorld(field)), corners[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
        for (int i = 0; i < 4; ++i)
        {
            const Vector3 seen = At(middle + corners[i] * Vector2(1.5, 0.75) * 0.9f);
            EXPECT_LT(glm::distance(Vector2(seen), field / 10.0f + 0.5f), 0.01);
            EXPECT_NEAR(seen.z, float(i) / 3, 0.12) << i;
        }
    }
}

TEST_F(Fields, HaveWaysOfAnyLengthBetweenThem)
{
    // Red shows the place across the line, green a tenth of the distance along it, and blue the
    // speed given for that line.
    Use(R"(#pragma property float _Speed
        #pragma fragment
        void main() { result = vec4(uv.x, uv.y / 10.0, _Speed, 1); })");
    // A line that ends where it begins has no direction or length, and must show nothing.
    Run(R"(long, short = Map.CreateMarchLine(material), Map.CreateMarchLine(material)
        Map.ChangeMarchLinePos(long, -4, 5, 4, 5, 0.2, 0)
        Map.ChangeMarchLinePos(short, 2, 4, 2, 6, 0.6, 1)
        none = Map.CreateMarchLine(material)
        Map.ChangeMarchLinePos(none, -5, -5, -5, -5, 1, 2))");
    Look();
    // The texture begins at the goal, and repeats with each unit.
    const auto check = [&](Vector2 aPoint, Vector3 aSeen)
    { EXPECT_LT(glm::distance(At(aPoint), aSeen), 0.03) << aPoint.x << " " << aPoint.y; };
    // At x = -3 the goal at x = 4 is 7 units away, hence 0.7. A quarter of a unit off the middle
    // changes red by 0.25, so the line is one unit wide.
    check({-3, 5}, {0.5, 0.7, 0.2});
    check({-3, 5.25}, {0.25, 0.7, 0.2});
    check({3, 5}, {0.5, 0.1, 0.2});
    check({2, 4.5}, {0.5, 0.15, 0.6}); // lies over the other
    check({2.25, 5.5}, {0.75, 0.05, 0.6});
    check({-5, -5}, Vector3(0));

    // The same objects are used again: the empty line gets a length and the short one loses its
    // own, which must uncover the long line at (2, 5).
    Run("Map.ChangeMarchLinePos(none, -5, -5, -5, -9, 1, 2) Map.ChangeMarchLinePos(short, 2, 6, 2, 6, 0.6, 1)");
    Look();
    check({-5, -8}, {0.5, 0.1, 1});
    check({-5.25, -6}, {0.75, 0.3, 1}); // turned half round
    check({2, 5}, {0.5, 0.2, 0.2});
}

TEST_F(Fields, TakeWhateverScriptsGive)
{
    // Odd numbers, missing materials and objects without a mesh are borne quietly. Nil, a flat
    // field given as a slab and a destroyed line must instead raise an error that the script can
    // catch.
    Run(R"(local field, line = Map.CreateWaterGrid(), Map.CreateMarchLine()
        Map.ChangeWaterGridPos(field, 2147483647, -2147483648)
        for _, number in ipairs({ 0 / 0, 1 / 0, 1e30, -1 }) do
            Map.ChangeMarchLinePos(line, number, 0, 1, number, number, 2147483647)
            Map.CreateNormalGrid(1, 1, number, number, number, number)
        end
        Map.ChangeWaterGridPos(Engine.SceneObject("Bare"), 1, 2)
        Map.ChangeMarchLinePos(Engine.SceneObject("Bare"), 1, 2, 3, 4, 5, 6)
        assert(not pcall(Map.ChangeWaterGridPos, nil, 1, 2))
        assert(not pcall(Slabs.ChangeNormalGridPos, field, 1, 2, 0, 0, 1, 1, 1)) -- a flat one
        field:Destroy()
        Engine.SceneObject.DestroyNow(line)
        local done, why = pcall(Map.ChangeMarchLinePos, line, 1, 2, 3, 4, 5, 6)
        assert(not done and why:find("ended"), why))");
    Look();
}

/// Its package has the border's shader.
class ChosenFields : public Fields
{
protected:
    // Runs before mPackage is destroyed, so the assets are released while their package is still
    // there.
    ~ChosenFields() override { AssetMgr::releaseAssetReference(); }

    class Package : public Shop
    {
    public:
        Package()
        {
            const std::string shader = "Shaders/slg/BorderStroke.shader";
            Pack({{shader, Files::ReadText(Source("content/Assets/GameResources/" + shader))}});
            Begin();
        }
        void TestBody() override {}
    };
    const Package mPackage;
};

TEST_F(ChosenFields, HaveABorderForAsLongAsTheyAreThere)
{
    Run(R"(local field = Engine.SceneObject("Chosen")
        field.Transform.Position = Util.GridToWorld(1, 2)
        local border = field:Add(Quillmark.Game.NationalWar.NationalWarHighlightGrid)
        assert(border.strokeColor == Engine.Color(1, 1, 1, 1) and border.fillColor.a == 0.5)
        border.fillColor, border.strokeColor = Engine.Color(1, 0, 0, 0.5), Engine.Color(0, 1, 0)
        border.size, border.strength = 0.2, 100)");
    Frame::Run(0);
    // The border must keep its shader alive by itself, since the picture is drawn only after the
    // references are released and the collector has run.
    AssetMgr::releaseAssetReference(); // as when all pages have closed
    AssetMgr::Instance->GC();
    Look();
    const auto check = [&](Vector2 aPlace, Vector3 aSeen)
    { EXPECT_LT(glm::distance(At(Vector2(4.5, 0.75) + aPlace), aSeen), 0.02) << aPlace.x << " " << aPlace.y; };
    // Half transparent red over black gives 0.5. The diamond reaches 1.5 sideways and 0.75 up from
    // its middle, so 1.2 lies in the stroke, 0.8 in the filling and 1.6 outside.
    check({0, 0}, {0.5, 0, 0});
    for (const Vector2 way : {Vector2(1, 0), {0, 0.5}, {-1, 0}, {0, -0.5}})
    {
        check(way * 1.2f, {0, 1, 0});
        check(way * 0.8f, {0.5, 0, 0});
        check(way * 1.6f, Vector3(0));
    }
}
