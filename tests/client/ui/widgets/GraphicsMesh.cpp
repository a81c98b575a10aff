/*
 * Draws polygons that scripts hand over as lists of points and compares the picture, pixel by
 * pixel, with an independent test of what lies inside. `shape` fills `sourceList`, the next `Draw`
 * turns it into triangles and empties it, and `CountWrong` judges the result. Further tests cover
 * lists that make no polygon, the texture over the rect, and the triangulation and classification
 * on their own.
 */
#include "client/ui/widgets/GraphicsMesh.h"

#include "engine/render/FrameCost.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;
using Polygon = GraphicsMesh::Polygon;

namespace
{
/// All over the screen, red, and drawn by scripts.
class Polygons : public ScriptDesk
{
protected:
    Polygons()
    {
        mMesh->SetColor({1, 0, 0});
        Lua().Globals().Set("mesh", mMesh);
        // Points count from the upper left corner with y going up, so a screen height of 50
        // becomes 50 - 400 = -350. Tests can thus use the same numbers here as in `CountWrong`.
        Run(R"lua(
            function shape(...)
                local points, numbers = {}, {...}
                for i = 1, #numbers, 2 do points[#points + 1] = Engine.Vector3(numbers[i], numbers[i + 1] - 400, 0) end
                mesh.sourceList = points
            end)lua");
    }
    /// How many pixels are red that shouldn't be, or the other way round: those that the polygon holds.
    static int CountWrong(const Picture &aPicture, const std::vector<Vector2> &aPoints)
    {
        int wrong = 0;
        for (int y = 0; y < 400; ++y)
            for (int x = 0; x < 400; ++x)
            {
                const Vector2 place(float(x) + 0.5f, float(y) + 0.5f);
                bool isInside = false;
                for (size_t i = 0; i < aPoints.size(); ++i)
                {
                    const Vector2 &from = aPoints[i], &to = aPoints[(i + 1) % aPoints.size()];
                    // Comparing both ends with the same `>` counts a corner shared by two sides
                    // once, and it skips level sides, which would divide by zero below.
                    if ((from.y > place.y) == (to.y > place.y)) continue;
                    if (place.x < from.x + (to.x - from.x) * (place.y - from.y) / (to.y - from.y)) isInside = !isInside;
                }
                wrong += isInside != (aPicture.At(x, y).r > 100);
            }
        return wrong;
    }

    GraphicsMesh *mMesh = AddPart<GraphicsMesh>({0, 0}, {400, 400});
};
}

TEST_F(Polygons, AreFilledWithinTheirSides)
{
    EXPECT_EQ(CountWrong(Draw(), {{0, 0}, {400, 0}, {400, 400}, {0, 400}}), 0) << "the whole rect, without one";

    // The lake of the third shape is the square from 150 to 250: a ray from 200, 200 crosses the
    // sides at x = 250 and x = 350, an even count, so it stays empty.
    const std::pair<const char *, std::vector<Vector2>> shapes[] = {
        {"an L", {{50, 50}, {350, 50}, {350, 150}, {150, 150}, {150, 350}, {50, 350}}},
        {"a sail, most of whose corners turn the other way",
         {{20, 20}, {380, 20}, {230, 50}, {130, 90}, {90, 130}, {50, 230}, {20, 380}}},
        {"a border of tiles that touches itself where it goes around a lake",
         {{150, 50},
          {350, 50},
          {350, 350},
          {50, 350},
          {50, 150},
          {150, 150},
          {150, 250},
          {250, 250},
          {250, 150},
          {150, 150}}},
        {"a border that ends where it began", {{50, 50}, {50, 50}, {300, 80}, {200, 350}, {50, 50}}},
    };
    // The points are a copy, reversed after the first pass, so each shape is drawn in both
    // directions.
    for (auto [name, points] : shapes)
        for (int way = 0; way < 2; ++way)
        {
            std::string numbers;
            for (const Vector2 &point : points)
                numbers += (numbers.empty() ? "" : ",") + std::to_string(point.x) + "," + std::to_string(point.y);
            Run("shape(" + numbers + ")");
            // Slanted sides may round differently from the ray test, so a few pixels are let pass.
            EXPECT_LT(CountWrong(Draw(), points), 10) << name << (way ? ", backwards" : "");
            Run("assert(#mesh.sourceList == 0)");
            std::ranges::reverse(points);
        }
}

TEST_F(Polygons, KeepTheirLastShapeIfTheNextIsNone)
{
    const std::vector<Vector2> triangle{{100, 100}, {300, 100}, {200, 300}};
    Run("shape(100, 100, 300, 100, 200, 300)");
    Draw();
    // Two points, a NaN and an infinity make no polygon. The last list has four good points, but
    // its sides cross at 120, 120.
    for (const auto &[script, reason] :
         {std::pair("shape(0, 0, 100, 100)", "非多边形"),
          {"shape(0, 0, 0/0, 100, 100, 0)", "非多边形"},
          {"shape(0, 0, 1e999, 100, 100, 0)", "非多边形"},
          {"shape(0, 0, 300, 300, 300, 0, 0, 200)", "点位非逆时针排布或围成图形非简单多边形"}})
    {
        {
            const ExpectedLine line(reason);
            Run(script);
            EXPECT_LT(CountWrong(Draw(), triangle), 10) << script;
        }
        mMesh->MarkMesh();
        Draw(); // says nothing again
    }
    Run("shape()");
    EXPECT_LT(CountWrong(Draw(), triangle), 10) << "no points are no news";

    // The fourth point, 0, 0, is the upper left corner and completes the square.
    Run(R"lua(
        shape(0, 0, 400, 0, 400, 400)
        mesh.sourceList[4] = Engine.Vector3(0, 0, 0))lua");
    EXPECT_EQ(CountWrong(Draw(), {{0, 0}, {400, 0}, {400, 400}, {0, 400}}), 0) << "points may come one by one";
}

TEST_F(Polygons, ShowTheirPictureOverTheWholeRectAndRestWithoutNews)
{
    Picture colors(2, 2, Pixel(0, 0, 0, 255)); // green in the upper left, blue in the lower right
    colors.At(0, 1).g = colors.At(1, 0).b = 255;
    mMesh->SetTexture(ToSprite(colors)->Texture.Get());
    mMesh->Texture()->IsSmooth = false;
    mMesh->SetColor({});
    // The pivot lies 400 * 0.3 = 120 above the lower edge and on the right one, so the rect still
    // fills the screen while points and picture can no longer lean on a pivot in the corner.
    mMesh->Rect().SetPivot({1, 0.3f});
    mMesh->Rect().SetAnchoredPosition({400, 120});
    // The first triangle holds 300, 300 and the second doesn't, so that pixel also tells that only
    // the last list counts.
    Run("shape(0, 400, 400, 0, 400, 400, 0, 400) shape(10, 390, 390, 10, 20, 10)");
    const Picture picture = Draw();
    EXPECT_GT(picture.At(30, 300).g, 200);
    EXPECT_GT(picture.At(300, 50).b, 200);
    EXPECT_EQ(picture.At(300, 300), picture.At(399, 399)) << "outside";
    Draw();
    EXPECT_EQ(FrameCost::Last.Uploaded, 0);

    // The right edge stays at 400, so the rect now starts at 200. The pixel is 130 into it, which
    // is 0.65 of the new width and in the blue half; of the old width it would be 0.325.
    mMesh->Rect().SetSizeDelta({200, 400});
    EXPECT_GT(Draw().At(330, 50).b, 200) << "the shape stays as large, its picture doesn't";
}

TEST(PolygonTriangles, AreThoseOfItsCorners)
{
    const std::vector<Vector3> square{{0, 0, 0}, {0, -1, 0}, {1, -1, 0}, {1, 0, 0}},
        line{{0, 0, 0}, {1, 1, 0}, {2, 2, 0}}, notch{{0, 0, 0}, {4, 0, 0}, {1, 1, 0}, {0, 4, 0}};
    // Both ways cut the square along corners 1 and 3 and list the triangles clockwise, though the
    // corners run counterclockwise; only the order of indices in the second triangle differs.
    EXPECT_EQ(Polygon(square).Triangulation(), (std::vector{3, 1, 0, 3, 2, 1}));
    EXPECT_EQ(Polygon(square).SimpleTriangulation(), (std::vector{3, 1, 0, 1, 3, 2}));
    EXPECT_EQ(Polygon(line).Triangulation().size(), 3u);
    // The notch is concave at 1, 1, which lies inside the line from 4, 0 to 0, 4. The flag
    // reverses the direction found for the same corners.
    EXPECT_EQ(Polygon::CalculatePolygonType(square, false), Polygon::PolygonType::Convex);
    EXPECT_EQ(Polygon::CalculatePolygonType(notch, true), Polygon::PolygonType::Concave);
    EXPECT_EQ(Polygon::CalculatePolygonType(line, false), Polygon::PolygonType::None);
    EXPECT_EQ(Polygon::CalculateClockDirection(notch, false), Polygon::ClockDirection::Counterclockwise);
    EXPECT_EQ(Polygon::CalculateClockDirection(notch, true), Polygon::ClockDirection::Clockwise);
    EXPECT_EQ(Polygon::CalculateClockDirection({}, false), Polygon::ClockDirection::None);
}
