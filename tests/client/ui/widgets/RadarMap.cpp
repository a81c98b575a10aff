/*
 * Checks a radar map by the pixels it draws for values given from C++ and Lua. The fixture puts
 * one map with a plain red filling on a small surface; its helpers measure how far the shape
 * reaches along an axis, or count the pixels it covers. The tests go from exact shapes and the
 * line around them to gliding between values, and end with counts and values out of range.
 */
#include "client/ui/widgets/RadarMap.h"

#include "engine/lua/LuaEnvironment.h"
#include "tests/engine/ui/Desk.h"
#include "tests/support/Console.h"

#include <cmath>
#include <limits>
#include <numbers>

using namespace Engine;
using Quillmark::UI::RadarMap;

namespace
{
/// One in the middle of 200 x 200 pixels: values from 0 to 1 reach up to 80 of them.
class Radars : public Desk
{
protected:
    Radars()
    {
        mSurface->Resize(200, 200);
        mMap->m_Radius = 80;
        mMap->m_MinValue = 0;
        mMap->m_FromColor = mMap->m_toColor = {1, 0, 0};
        mLua.Globals().Set("map", mMap);
    }
    void Run(const std::string &aScript) { mLua.Run(aScript, "test"); }
    /// How far it reaches along an axis, to a part of a pixel.
    static float Reach(const Picture &aPicture, size_t aAxis, size_t aCount)
    {
        // Axis 0 points straight up and the others follow clockwise: axis 1 of 4 has the direction
        // (1, 0). The walk comes in from 99, which is still inside the picture, so the first
        // bright pixel is the outer end.
        const float angle = 2 * std::numbers::pi_v<float> * float(aAxis) / float(aCount);
        for (float way = 99; way > 0; way -= 0.5f)
        {
            const Vector2 place = Vector2(100) + way * Vector2(std::sin(angle), std::cos(angle));
            if (aPicture.At(int32_t(place.x), int32_t(place.y)).r > 100) return way;
        }
        return 0;
    }
    static int64_t CountSeen(const Picture &aPicture)
    {
        return std::ranges::count_if(aPicture.Pixels(), [](Pixel aPixel) { return aPixel.r > 0; });
    }

    RadarMap *mMap = Add(R"({ "rect": {}, "components": [{ "type": "Quillmark.UI.RadarMap" }] })")->Get<RadarMap>();
    LuaEnvironment mLua;
};
}

TEST_F(Radars, ReachAsFarAsTheirValues)
{
    for (const std::vector<float> &values : {std::vector{1.f, 0.5f, 0.75f},
                                             {0.5f, 1, 0.5f, 1, 0.5f},
                                             {1, 0.6f, 0.7f, 0.8f, 0.9f, 0.5f},
                                             {1, 0.9f, 0.8f, 0.7f, 0.8f, 0.9f, 1, 0.9f, 0.8f, 0.7f, 0.8f, 0.9f}})
    {
        mMap->SetSideCount(int32_t(values.size()));
        mMap->SetData(values, false);
        const Picture picture = Draw();
        for (size_t i = 0; i < values.size(); ++i)
            EXPECT_NEAR(Reach(picture, i, values.size()), 80 * values[i], 3) << i << " of " << values.size();
    }
}

TEST_F(Radars, HaveALineOfOneWidthThatFadesOutwards)
{
    mMap->sideLine_Width = 6;
    mMap->SetSideCount(4);
    mMap->SetData({1, 0.3f, 1, 0.3f}, false); // two sharp corners, above and below
    const Picture picture = Draw();
    // Rows cross the sides at an angle.
    const float width = 6 * std::hypot(1.f, 0.3f);
    for (int y : {120, 130, 140, 75, 60})
    {
        float line = 0;
        for (int x = 100; x < 200; ++x) line += float(picture.At(x, y).g) / 255; // white, beside red
        EXPECT_NEAR(line, width, 0.3f) << "in row " << y;
    }
    // The filling and the white line are both full in red, so the other shades come from the outer
    // edge.
    std::set<int> shades;
    for (int y = 110; y < 150; ++y)
        for (int x = 110; x < 130; ++x) shades.insert(picture.At(x, y).r);
    EXPECT_GT(shades.size(), 6u) << "its edges are smooth";
}

TEST_F(Radars, GlideToNewValuesAndStopForOthers)
{
    const auto reach = [this](int aFrames)
    {
        // Starts at 1 because Draw() counts as the last frame. 25 frames of 0.02 s are half of the
        // second that a glide takes: 0.2 has come to 0.6, and 0.6 * 80 = 48.
        for (int i = 1; i < aFrames; ++i) Frame::Run(0.02);
        return Reach(Draw(), 0, 4);
    };
    mMap->SetSideCount(4);
    mMap->SetData({0.2f, 1, 1, 1}, false);
    Run("map:SetData({ 1, 1, 1, 1 }, true)");
    EXPECT_NEAR(reach(25), 48, 4) << "half the way";
    EXPECT_NEAR(reach(26), 80, 2);
    Run("map:SetData({ 0.2, 1, 1, 1 }, true) map:SetData({ 0.5, 1, 1, 1 })");
    EXPECT_NEAR(reach(60), 40, 2);
    // Going inactive ends the glide at its target, so a single frame is enough to see 80.
    Run("map:SetData({ 1, 1, 1, 1 }, true) map.Owner.Active = false map.Owner.Active = true");
    EXPECT_NEAR(reach(1), 80, 2) << "nobody saw it on its way";
    Run("map:SetData({ 0.5, 1, 1, 1 }, true) map.SideCount = 2 map.SideCount = 4");
    EXPECT_NEAR(reach(60), 40, 2);

    // Three values for four sides bring this line, and the side count follows the values.
    const ExpectedLine other("数据应尽量和雷达图边数保持一致");
    Run("map:SetData({ 0.5, 1, 1 }, true) assert(map.SideCount == 3)");
    EXPECT_NEAR(reach(60), 40, 2);
}

TEST_F(Radars, TakeWhateverTheyGet)
{
    Run("hidden = Engine.SceneObject('Hidden') hidden.Active = false "
        "hidden:Add(Quillmark.UI.RadarMap):SetData({ 1, 1, 1, 1, 1, 1 })"); // right, though nobody has ever seen it
    for (const char *values : {"{ 0/0, 1, 1, 1 }", "{ math.huge, 1, 1, 1 }", "{ 1e38, -1e38, 1, 1 }", "{ 0, 0, 0, 0 }"})
    {
        Run("map.SideCount = 4 map:SetData(" + std::string(values) + ")");
        EXPECT_GT(CountSeen(Draw()), 0) << values;
    }
    // Fewer than three sides enclose nothing, so nothing is drawn. Counts of 1 and 2 are kept all
    // the same; a negative one becomes 0.
    for (const int32_t count : {2, 1, 0, -3})
    {
        Run("map.SideCount = " + std::to_string(count));
        EXPECT_EQ(CountSeen(Draw()), 0) << count;
        EXPECT_EQ(mMap->SideCount(), std::max(count, 0));
    }
    Run("map.SideCount = 2000000000");
    EXPECT_GT(CountSeen(Draw()), 0);
    // The range is now 0 and the line's width not a number. Nothing is expected of the picture;
    // drawing it only has to come through.
    mMap->m_MaxValue = mMap->m_MinValue;
    mMap->sideLine_Width = std::numeric_limits<float>::quiet_NaN();
    Run("map.Radius = 50 map.Split, map.Width, map.LineColor = 7, 9, Engine.Color(1, 1, 1)");
    Draw();

    const ExpectedLine other("数据应尽量和雷达图边数保持一致");
    Run("map:SetData({}, true)");
    EXPECT_EQ(CountSeen(Draw()), 0);
}
