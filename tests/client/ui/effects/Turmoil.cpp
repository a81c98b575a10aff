#include "EffectPage.h"

#include "support/Console.h"

namespace
{
class Turmoil : public EffectPage
{
};
}

TEST_F(Turmoil, LeavesNoEffectAndNoCallbackBehind)
{
    const ExpectedLine missing("missing.objtpl not found");
    Run(R"lua(
        local dice = math.random
        dice(0); math.randomseed(SEED or 1)
        local paths = { "Effect/UI/glow.objtpl", "Effect/UI/haze.objtpl", "Effect/UI/flag.objtpl", "Effect/UI/missing.objtpl" }
        calls, places = {}, {}
        stats = { play = 0, ended = 0, broken = 0 }

        function lives(effect) return pcall(function() return effect.Name end) end
        function play(effect)
            local number = #calls + 1
            calls[number] = 0
            stats.play = stats.play + 1
            effect:PlayWithPath(paths[dice(#paths)], function(isDone)
                calls[number] = calls[number] + 1
                stats[isDone and "ended" or "broken"] = stats[isDone and "ended" or "broken"] + 1
                local act = dice(isCalm and 4 or 20) + (isCalm and 16 or 0)
                if not lives(effect) then return end
                if act < 5 then play(effect)
                elseif act == 5 then effect.Owner:Destroy()
                elseif act == 6 then effect.Owner:DestroyNow()
                elseif act == 7 then effect:Stop() end
            end)
        end

        local acts = {
            play, play, play,
            function(effect) effect:Stop() end,
            function(effect) if effect.mEffectExtended then effect.mEffectExtended:Pause() end end,
            function(effect) if effect.mEffectExtended then effect.mEffectExtended:Resume() end end,
            function(effect) if effect.mEffectExtended then effect.mEffectExtended:Hide() end end,
            function(effect) if effect.mEffectExtended then effect.mEffectExtended:Show() end end,
            function(effect) if effect.mEffectExtended then effect.mEffectExtended:SetSpeed(dice() * 3) end end,
            function(effect) effect.Owner.Active = not effect.Owner.Active end,
            function(effect)
                local number = #calls + 1
                calls[number] = 0
                effect:PreviousCreateEffObject(paths[dice(#paths)], function() calls[number] = calls[number] + 1 end)
            end,
            function(effect) if dice(3) == 1 then effect.Owner:Destroy() end end,
        }

        function placeAnew(i)
            if lives(places[i]) then return end
            local effect = place()
            effect.EffPlayListener = function() assert(effect.mEffectExtended.Speed > 0, "it stands still") end
            places[i] = effect
        end
        function act()
            for i = 1, 100 do
                placeAnew(i)
                if dice(10) == 1 then acts[dice(#acts)](places[i]) end
            end
        end
    )lua");
    if (const char *seed = getenv("SEED")) Run("math.randomseed(" + std::string(seed) + ")");
    for (int frame = 0; frame < 10 * 60 * 10; ++frame)
    {
        Run("act()");
        Run(1);
    }
    Run(R"lua(
        isCalm, shown, ends = true, 0, 0
        for i = 1, 100 do
            placeAnew(i)
            local effect = places[i]
            effect.Owner.Active = true
            if i > 50 then effect:PlayWithPath("Effect/UI/glow.objtpl", function(isDone) ends = ends + (isDone and 1 or 0) end) end
        end
    )lua");
    Load();
    Pass(3);
    Run(R"lua(
        assert(ends == 50, ends .. " of 50 have come to their end")
        for _, effect in ipairs(places) do
            local object = effect.mEffObject
            if object then shown = shown + 1 end
            if object and object.Active then
                effect.mEffectExtended:Resume()
                assert(effect.mEffectExtended.Speed > 0)
                assert(effect.mCurEffAssetPath == "Effect/UI/haze.objtpl")
            end
        end
        print('DBG', stats.play, stats.ended, stats.broken, shown)
    )lua");
    EXPECT_EQ(Effects(), mEffectsBefore + size_t(Lua().Globals().Get<int32_t>("shown")));
    Run("for _, effect in ipairs(places) do effect.Owner:Destroy() end");
    Run();
    Load();
    Run("for number, count in ipairs(calls) do assert(count == 1, number .. ' was called ' .. count .. ' times') end");
}
