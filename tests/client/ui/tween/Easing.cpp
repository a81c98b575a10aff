/*
 * Checks the curves of Ease at a few points, and then a Tween that scripts start, which reports
 * each value with its step and tells when it is there. The first test needs no scene, the second
 * runs frames on a ScriptDesk.
 */
#include "client/ui/tween/Easing.h"
#include "engine/core/Time.h"
#include "tests/client/ui/ScriptDesk.h"

#include <gtest/gtest.h>

using SlidewellUI::Slidewell::Ease;
using SlidewellUI::Slidewell::TweenType;

TEST(Easing, FollowsItsCurves)
{
    struct Case
    {
        TweenType Type;
        double Quarter, Half, ThreeQuarters;
    };
    for (const Case &way : {Case{TweenType::linear, 0.25, 0.5, 0.75},
                            {TweenType::spring, 0.6633, 1.0510, 0.9863},
                            {TweenType::easeInQuad, 0.0625, 0.25, 0.5625},
                            {TweenType::easeOutCubic, 0.578125, 0.875, 0.984375},
                            {TweenType::easeInOutQuart, 0.03125, 0.5, 0.96875},
                            {TweenType::easeInQuint, 0.0009766, 0.03125, 0.2373},
                            {TweenType::easeOutSine, 0.3827, 0.7071, 0.9239},
                            {TweenType::easeInOutExpo, 0.015625, 0.5, 0.984375},
                            {TweenType::easeInCirc, 0.0318, 0.134, 0.3386},
                            {TweenType::easeOutBounce, 0.47265625, 0.765625, 0.97265625},
                            {TweenType::easeInOutBack, -0.0997, 0.5, 1.0997},
                            {TweenType::easeOutElastic, 0.9116, 1.0156, 1.0055}})
    {
        // Running from 10 to 30 shows that both ends count; the result is brought back to a part
        // of the way. For easeInQuad a quarter gives 11.25, thus 0.0625.
        const auto at = [&](double aPart) { return (Ease(way.Type, 10, 30, aPart) - 10) / 20; };
        EXPECT_NEAR(at(0.25), way.Quarter, 6e-4) << int(way.Type);
        EXPECT_NEAR(at(0.5), way.Half, 6e-4) << int(way.Type);
        EXPECT_NEAR(at(0.75), way.ThreeQuarters, 6e-4) << int(way.Type);
        // The wider tolerance admits curves that stop about a thousandth short of their end.
        EXPECT_NEAR(at(1), 1, 2e-3) << int(way.Type);
    }
}

TEST_F(ScriptDesk, TakesNumbersFromOneValueToAnother)
{
    Pass(0.02);
    Run(R"lua(
        local tween = Engine.SceneObject("Counter"):Add(SlidewellUI.Slidewell.Tween)
        local kinds = SlidewellUI.Slidewell.Tween.TweenType
        seen = ""
        local function note(value, delta) seen = seen .. string.format("%g+%g ", value, delta) end
        tween:TweenPosition(kinds.immediate, 2, 1, 5, note, function() seen = seen .. "there " end)
        tween:TweenPosition(kinds.linear, 0.09, 10, 19, note, function() seen = seen .. "there" end)
        curve = tween.easeInQuad(0, 8, 0.5) + tween.linear(0, 8, 0.5)
    )lua");
    // The tween has to run on in a halted game. From 10 to 19 in 0.09 seconds makes 2 for each
    // frame of 0.02, and the last step is cut at 19.
    Engine::Time::Scale = 0; // of the game, not of this
    Pass(0.3);
    Engine::Time::Scale = 1;
    EXPECT_EQ(Lua().Globals().Get<std::string>("seen"), "5+0 there 10+10 12+2 14+2 16+2 18+2 19+0 there");
    EXPECT_EQ(Lua().Globals().Get<double>("curve"), 6);
}
