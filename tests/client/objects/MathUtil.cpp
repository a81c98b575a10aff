/*
 * Checks plane geometry and number helpers against tables of hand-picked cases, many of them just
 * on either side of a border. The polygon and distance tests also vary the height, which must not
 * matter in the XZ plane.
 */
#include "client/objects/MathUtil.h"

#include <gtest/gtest.h>

using Quillmark::Framework::MathUtil;

TEST(MathUtil, TellsWhatLiesWithin)
{
    const auto inTriangle = [](float x, float y) { return MathUtil::IsPointInTriangle(x, y, 0, 0, 4, 0, 0, 4); };
    // Points on a side count as inside. (6, -2) and (-2, 6) also satisfy x + y = 4, the line of
    // the slanted side, but lie beyond its ends.
    const std::tuple<float, float, bool> points[] = {
        {1, 1, true},   {2, 2, true},   {0, 3, true},  {3, 3, false},
        {-1, 1, false}, {6, -2, false}, {-2, 6, false}}; // on a side's line
    for (const auto &[x, y, isIn] : points) EXPECT_EQ(inTriangle(x, y), isIn) << x << ", " << y;

    const std::vector<Engine::Vector3> horseshoe{{0, 5, 0}, {6, 0, 0}, {6, 1, 6}, {4, 0, 6},
                                                 {4, 0, 2}, {2, 0, 2}, {2, 0, 6}, {0, 0, 6}};
    // (3, 4) lies in the gap between the two arms, within the outline's bounding box but outside
    // the shape.
    const std::tuple<float, float, bool> places[] = {
        {1, 5, true}, {3, 1, true}, {3, 4, false}, {5, 5, true}, {7, 1, false}};
    for (const auto &[x, z, isIn] : places)
        EXPECT_EQ(MathUtil::PolygonContainsPointXZ(horseshoe, {x, 9, z}), isIn) << x << ", " << z;
    EXPECT_FALSE(MathUtil::PolygonContainsPointXZ({}, {0, 0, 0}));
}

TEST(MathUtil, TellsWhatCirclesMeet)
{
    const auto meetsLine = [](float x, float y, float r)
    { return MathUtil::IsCircleIntersectLineSeg(x, y, r, -10, 0, 10, 0); };
    EXPECT_FALSE(meetsLine(0, 5, 1));
    EXPECT_TRUE(meetsLine(0, 5, 6));
    // The centre is on the segment's line but 2 past its end at x = 10, so 1.5 misses and 2.5
    // reaches.
    EXPECT_FALSE(meetsLine(12, 0, 1.5f));
    EXPECT_TRUE(meetsLine(12, 0, 2.5f));

    // By the angle of the fan, which looks up and is 10 long, and where a circle of radius 1 is.
    const std::tuple<float, float, float, bool> fans[] = {
        {90, 0, 5, true},    {90, 0, 10.5f, true}, {90, 0, 11.5f, false}, {90, 5, 0, false},  {90, 0, -0.5f, true},
        {90, 5, 4, true},    {180, 5, 1, true},    {180, 0, -5, false},   {270, 5, -3, true}, {270, -5, -3, true},
        {270, 0, -5, false}, {360, 0, -5, true},   {500, 0, -5, true}};
    for (const auto &[angle, x, y, meets] : fans)
        EXPECT_EQ(MathUtil::IsCircleIntersectFan(x, y, 1, 0, 0, 0, 10, angle * MathUtil::piDivide180), meets)
            << angle << ": " << x << ", " << y;
}

TEST(MathUtil, MeasuresWays)
{
    // Angles grow clockwise with y pointing up. An equal vector gives 0, but a longer one in the
    // same direction gives 360.
    const std::tuple<Engine::Vector2, float> turns[] = {
        {{0, -1}, 90}, {{0, 1}, 270}, {{1, 0}, 0}, {{2, 0}, 360}, {{-1, 0}, 180}};
    for (const auto &[way, angle] : turns) EXPECT_FLOAT_EQ(MathUtil::VectorAngle({1, 0}, way), angle);
    EXPECT_FLOAT_EQ(MathUtil::GetDistanceXZ({1, 50, 2}, {4, -50, 6}), 5);
    // The product with the true root is ideally 1, which makes 0.002 a relative error whatever the
    // size of x.
    for (const float x : {1e-6f, 0.3f, 2.0f, 1e10f}) EXPECT_NEAR(MathUtil::InverseSqrtFast(x) * std::sqrt(x), 1, 0.002);
    // The bits have to survive as a float: converting its tiny value to an integer would give 0.
    EXPECT_EQ(MathUtil::ChangingEndianness(MathUtil::IntBitsToFloat(0x11223344)), 0x44332211);
}
