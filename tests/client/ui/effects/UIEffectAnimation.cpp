/*
 * Flies coins to a counter in timed groups and checks where they are, which effects show and which
 * callbacks come. The fixture builds two groups in Lua and waits until the coins' effects are
 * loaded, so that loading doesn't disturb the times. Tests start a flight, let seconds pass and
 * compare the rounded positions from Places(). Flights end by themselves or by StopAnim, and the
 * coins return to their start.
 */
#include "EffectPage.h"

#include "tests/support/Console.h"

namespace
{
/// A page with two coins that fly to a counter, which stands 100 to their right and 100 above, and one that doesn't
/// fly.
class Flights : public EffectPage
{
protected:
    Flights()
    {
        // Group 0 lasts one second and holds a straight flight of one second and a curved one of
        // two; group 1 lasts half a second and its coin has no target. So the second coin is still
        // in the air when the last group is over.
        Run(R"lua(
            function info(coin, time, smooth)
                local element = UI.EffectAnimationInfo()
                element.UIEffectObj, element.MoveTime = coin.Owner, time
                if time > 0 then element.TargetTrans = counter end
                if smooth then element.MoveType, element.ControllPoint = UI.EMoveType.SMOOTH, Engine.Vector2(0, 1) end
                return element
            end
            function group(time, ...)
                local own = UI.GroupInfo()
                own.GroupTime, own.AnimInfoArr = time, { ... }
                return own
            end
            counter = place().Transform
            flight = place(UI.UIEffectAnimation)
            coins = { place(), place(), place() }
            for _, coin in ipairs(coins) do
                coin.mDefaultAssetPath = "Effect/UI/haze.objtpl"
                coin:PreviousCreateEffObject(coin.mDefaultAssetPath)
                coin.Transform.Position = Engine.Vector3(0, 0, 30)
            end
            counter.Position = Engine.Vector3(100, 100, 30)
            flight.mGroupInfoArr = {
                group(1, info(coins[1], 1), info(coins[2], 2, true)), group(0.5, info(coins[3], 0)) }
            function tellGroup(index) hear("group", index) end
            function tellEnd() hear("end") end
        )lua");
        Until("coins[1].mEffObject and coins[2].mEffObject and coins[3].mEffObject");
    }
    /// Where the coins are, in whole pixels.
    static std::string Places()
    {
        // Adding a half and dividing by 1 with // rounds to the nearest whole number; `| 0` makes
        // it an integer, which prints as 50 and not 50.0.
        Run("for i = 1, 2 do local p = coins[i].Transform.Position; hear((p.x + 0.5) // 1 | 0, (p.y + 0.5) // 1 | 0) "
            "end");
        return Heard();
    }
};
}

TEST_F(Flights, TakeTheirWaysAndReturnForTheNextTime)
{
    Run("flight:PlayAnim(tellEnd, 0, tellGroup)");
    Pass(0.5);
    // The first coin is half way. The second is at a quarter of a curve bent through (0, 100): x
    // is 100 / 16 = 6.25, and y is 2 * 0.25 * 0.75 * 100 + 6.25 = 43.75.
    EXPECT_EQ(Places(), "50 50 6 44 ") << "one straight, one up first";
    Run("assert(coins[1].mEffObject.Active)");
    Pass(0.6);
    Run("assert(not coins[1].mEffObject.Active and coins[2].mEffObject.Active)");
    EXPECT_EQ(Heard(), "group 0 ");
    Pass(0.6);
    Run("assert(coins[3].mEffObject.Active)");
    EXPECT_EQ(Heard(), "group 1 ");
    // Now at 2.2 seconds. The groups were over at about 1.5, but the end waits for the second
    // coin, which lands at 2.
    Pass(0.5);
    EXPECT_EQ(Heard(), "end ") << "after the last has landed";
    EXPECT_EQ(Places(), "0 0 0 0 ");
    Run("for i = 1, 2 do assert(coins[i].Transform.Position.z == 30) end");

    Run("flight:PlayAnim(function() flight:PlayAnim(tellEnd, 1) end)"); // which plays on from its own end
    Pass(0.2);
    // With true, stopping calls the end callback, which starts group 1 from within the stop. That
    // short group is over 0.7 seconds later and tells the single end.
    Run("flight:StopAnim(true)");
    EXPECT_EQ(Places(), "0 0 0 0 ");
    Pass(0.7);
    EXPECT_EQ(Heard(), "end ");
}

TEST_F(Flights, ReachTheirTargetAndComeBackWhateverMovesMeanwhile)
{
    const auto expect = [](const std::string &aPlaces)
    {
        EXPECT_EQ(Places(), aPlaces);
        Run("flight:StopAnim()");
        Run("for i = 1, 2 do assert(coins[i].Transform.LocalPosition:Distance(homes[i]) < 0.01) end");
    };
    // Homes are local positions, because the page itself moves below and world positions would
    // move with it.
    Run("homes = { coins[1].Transform.LocalPosition, coins[2].Transform.LocalPosition }");
    Run("flight:PlayAnim()");
    Pass(0.5);
    Run("counter.Position = Engine.Vector3(200, 0, 30)");
    Pass(0.45);
    // At 0.95 seconds the way counts to where the target is now: 95% of 200 is 190. The second
    // coin has 0.475 of its way, and 0.475 squared times 200 is 45.
    expect("190 0 45 0 ");

    // What lies on a page that moves in goes along.
    Run("counter.Position = Engine.Vector3(100, 100, 30) flight:PlayAnim()");
    Pass(0.5);
    Run("page.Transform.Position = page.Transform.Position + Engine.Vector3(40, 0, 0)");
    Pass(0.45);
    // The same flight 40 further right: 40 + 95 = 135 and 40 + 22.6 = 63.
    expect("135 95 63 72 ");
    Run("flight:PlayAnim()");
    Pass(0.5);
    Run("counter.Owner:DestroyNow()");
    Pass(0.45);
    // With the counter gone, the coins fly on to the place it had last, so the numbers are the
    // same.
    expect("135 95 63 72 ");
}

TEST_F(Flights, BeginAnewFromTheirStart)
{
    Run("flight.mGroupInfoArr = { group(0.2, info(coins[1], 1)), group(0.2, info(coins[1], 1)) } flight:PlayAnim()");
    Pass(0.5);
    // Both groups fly the same coin. At 25 it has flown a quarter of a second, so the second group
    // began anew; the first flight would be at 50.
    EXPECT_EQ(Places(), "25 25 0 0 ");
    Run("flight:StopAnim() counter:SetParent(coins[1].Transform) flight:PlayAnim()");
    Pass(0.5);
    EXPECT_EQ(Places(), "25 25 0 0 ") << "the target goes along";
    Pass(1);
    EXPECT_EQ(Places(), "0 0 0 0 ");
}

TEST_F(Flights, LeaveOutWhatScriptsDontWant)
{
    // Groups count from 0, as in PlayAnim, but the elements in the list from 1: this leaves out
    // the first coin.
    Run("flight:DeactiveGroupElement(0, { 1 }); flight:PlayAnim(tellEnd)");
    Pass(0.5);
    EXPECT_EQ(Places(), "0 0 6 44 ");
    Run("flight:StopAnim(); flight:DeactiveGroupElement(0, { 2, 1 }); flight:PlayAnim(tellEnd, 0, tellGroup)");
    Pass(0.05);
    EXPECT_EQ(Heard(), "group 0 ") << "there is nothing to wait for";

    const ExpectedLine plays("Current is playing effect anim"), start("there is no group 2"),
        none("Group info is null!"), indices("IndexArr is null!"),
        range("GroupIndex out of range! GrpIndex 2 GroupArrCount 2.");
    Run("flight:PlayAnim(tellEnd); flight:StopAnim(); flight:PlayAnim(tellEnd, 2); flight:DeactiveGroupElement(2, {})");
    Run("flight:DeactiveGroupElement(0, nil)");
    Run("flight.mGroupInfoArr = {}; flight:PlayAnim(tellEnd)");
    Pass(1);
    // Neither refused plays nor a plain StopAnim call the end callback.
    EXPECT_EQ(Heard(), "");
}
