#include "client/ui/widgets/TweenSkewImage.h"

#include "engine/lua/LuaEnvironment.h"
#include "tests/engine/ui/Desk.h"

using namespace Engine;

namespace
{
using SkewImages = Desk;
}

TEST_F(SkewImages, MoveTheirCorners)
{
    // A square of 40 x 40 whose top goes 20 to the right, while its lower right corner comes in.
    SceneObject *ribbon = Add(R"({ "name": "Ribbon", "rect": { "Pivot": [0, 0], "AnchorMin": [0, 0],
        "AnchorMax": [0, 0], "SizeDelta": [40, 40] }, "components": [
            { "type": "Quillmark.UI.SkewImage", "Color": "#ff0000" },
            { "type": "Quillmark.UI.TweenSkewImage", "to": [[20, 0, 0], [20, 0, 0], [0, 0, 0], [-20, 0, 0]] }] })");
    auto *tween = ribbon->Get<Quillmark::UI::TweenSkewImage>();
    // From where to where a row is red.
    const auto row = [this](int32_t aY)
    {
        const Picture picture = Draw();
        std::pair<int32_t, int32_t> ends(-1, -1);
        for (int32_t x = 0; x < 200; ++x)
            if (picture.At(x, aY) == RED) ends = {ends.first < 0 ? x : ends.first, x + 1};
        return ends;
    };
    using Ends = std::pair<int32_t, int32_t>;
    EXPECT_EQ(row(39), Ends(0, 40));
    tween->Sample(1, true);
    EXPECT_EQ(row(39), Ends(20, 59));
    EXPECT_EQ(row(0), Ends(0, 20));
    tween->Sample(0.5f, false);
    EXPECT_EQ(row(39), Ends(10, 50));

    tween->SetStartToCurrentValue();
    EXPECT_EQ(tween->from[3], Vector3(-10, 0, 0));
    tween->to = {{5, 0, 0}}; // the others stay where the image has them
    tween->ShowEnd();
    EXPECT_EQ(row(39), Ends(5, 40));
    LuaEnvironment lua;
    lua.Globals().Set("image", ribbon->Get<Image>());
    lua.Run("image.OffsetLeftTop = Engine.Vector3(12, 0, 0) assert(image:GetOffsetVector(1).x == 12)", "test");
    EXPECT_EQ(row(39), Ends(12, 40));
    DestroyNow(ribbon->Get<Image>());
    tween->Sample(1, true);
}
