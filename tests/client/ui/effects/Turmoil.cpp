/*
 * Lets random scripts loose on a hundred effects and then checks that each callback came exactly
 * once and that each place kept a single effect. The script numbers its callbacks in `answers` and
 * counts the calls in `answered`; C++ drives it frame by frame through the global act(). At the
 * end isCalm stops the callbacks from acting, so that the counts can settle.
 */
#include "EffectPage.h"

#include "tests/support/Console.h"

namespace
{
/// Scripts that do anything, at any time, with a hundred effects.
constexpr const char *TURMOIL = R"lua(
    local dice = math.random
    local paths = { "Effect/UI/glow.objtpl", "Effect/UI/haze.objtpl", "Effect/UI/flag.objtpl", "Effect/UI/none.objtpl" }
    places, answers, answered, isCalm = {}, {}, 0, false

    local function lives(effect) return pcall(function() return effect.Name end) end

    -- A callback that counts its calls, and then often does something with the effect.
    local function answer(effect, act)
        local number = #answers + 1
        answers[number] = 0
        return function(isDone)
            answers[number], answered = answers[number] + 1, answered + 1
            if not isCalm and lives(effect) then act(effect, dice(20)) end
        end
    end

    local function play(effect)
        effect:PlayWithPath(paths[dice(#paths)], answer(effect, function(_, wish)
            if wish < 5 then play(effect)
            elseif wish == 5 then effect.Owner:Destroy()
            elseif wish == 6 then effect.Owner:DestroyNow()
            elseif wish == 7 then effect:Stop() end
        end))
    end
    local function withHandle(act)
        return function(effect) if effect.mEffectExtended then act(effect.mEffectExtended) end end
    end
    local acts = {
        play, play, play,
        function(effect) effect:PreviousCreateEffObject(paths[dice(#paths)], answer(effect, function() end)) end,
        function(effect) effect:Stop() end,
        withHandle(function(handle) handle:Pause() end),
        withHandle(function(handle) handle:Resume() end),
        withHandle(function(handle) handle:Hide() end),
        withHandle(function(handle) handle:Show() end),
        withHandle(function(handle) handle:SetSpeed(dice() * 3 + 0.1) end),
        function(effect) effect.Owner.Active = not effect.Owner.Active end,
        function(effect) if dice(3) == 1 then effect.Owner:Destroy() end end,
    }

    function replace(i)
        if lives(places[i]) then return end
        local effect = place()
        effect:SetEffPlayListener(function() assert(effect.mEffectExtended.Speed > 0, "it stands still") end)
        places[i] = effect
    end
    function act()
        for i = 1, 100 do
            replace(i)
            if dice(10) == 1 then acts[dice(#acts)](places[i]) end
        end
    end
)lua";

class Turmoil : public EffectPage
{
};
}

TEST_F(Turmoil, LeavesNoEffectAndNoCallbackBehind)
{
    const ExpectedLine missing("none.objtpl not found");
    // A fixed seed makes a failing run repeat the same throws.
    Run("math.randomseed(22)");
    // In a frame each place acts with a chance of one in ten, and three of the twelve acts are
    // plays. A callback throws a die of 20: 1 to 4 play again, 5 to 7 destroy or stop, and the
    // rest do nothing. Speeds lie between 0.1 and 3.1, never 0, which the listener's assertion
    // relies on.
    Run(TURMOIL);
    for (int frame = 0; frame < 10 * 60 * 10; ++frame) // ten minutes
    {
        Run("act()");
        Run(1);
    }

    // isCalm comes first, since stopping may call old callbacks that would otherwise start
    // something new. Dead places are made again and sleeping ones woken, so that all hundred can
    // reach their end.
    Run(R"lua(
        isCalm, ends, there = true, 0, 0
        for i = 1, 100 do
            replace(i)
            places[i].Owner.Active = true
            places[i]:Stop() -- also what is on its way
            places[i]:PlayWithPath("Effect/UI/glow.objtpl", function(isDone) ends = ends + (isDone and 1 or 0) end)
        end
    )lua");
    Until("ends == 100");
    Run("for _, effect in ipairs(places) do assert(not effect.mEffObject.Active) end");
    EXPECT_EQ(Effects(), mEffectsBefore + 100) << "of each place, only the last one";

    Run("for _, effect in ipairs(places) do effect.Owner:Destroy() end");
    // Destroyed places still owe answers, so this waits for the sum.
    Until("answered >= #answers");
    // The sum alone could hide one callback that came twice and another that never came; hence the
    // look at each number.
    Run("for number, count in ipairs(answers) do assert(count == 1, number .. ' came ' .. count .. ' times') end");
}
