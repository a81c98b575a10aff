/*
 * Plays effects in places on a page and in the world, and checks what shows, what callbacks hear
 * and what is left over. Scripts act on the global `glow`; their callbacks write through hear or
 * tell into a text that Heard() hands over and empties. Loading takes time, so the tests wait with
 * Until for mEffObject before they look, while an answer that must come at once is read without a
 * wait.
 */
#include "EffectPage.h"

#include "client/assets/instances/AssetManager.h"
#include "tests/support/Console.h"

namespace
{
/// A place on the page that scripts know as `glow`.
class UIEffects : public EffectPage
{
protected:
    // The default path is what Play(-1) plays; PlayWithPath names another one.
    UIEffects() { Run("glow = place(); glow.mDefaultAssetPath = 'Effect/UI/glow.objtpl'"); }
};
}

TEST_F(UIEffects, PlayOnThePageUntilTheirTimeIsOver)
{
    Run("glow:Initialize('Bag')");
    // The instance id differs from run to run, so it is replaced by ID. The brackets around gsub
    // drop its second result, the number of replacements, which hear would otherwise note too.
    Run("function onEvent(name, text) hear(name, (text:gsub(glow.Owner.InstanceId, 'ID'))) end");
    EXPECT_FALSE(Shines());
    Run("glow:Play(-1, tell)");
    Until("glow.mEffObject");
    EXPECT_EQ(Heard(), "GlobalEvent.UIEffectUpdate Bag,Effect/UI/glow.objtpl,ID,0 ");
    EXPECT_TRUE(Shines());
    Run("assert(glow:GetEffChildTrans('Part').Name == 'Part')");
    // 1.8 seconds are too short and 2.1 are enough: the effect lasts about two seconds. Its end
    // sends the event with 1 in place of 0 and calls back with true.
    Pass(1.8);
    EXPECT_EQ(Heard(), "");
    Pass(0.3);
    EXPECT_EQ(Heard(), "GlobalEvent.UIEffectUpdate Bag,ID,1 true ");
    EXPECT_FALSE(Shines());

    Run("effect = glow.mEffObject; glow:Play(); assert(glow.mEffObject == effect)");
    EXPECT_TRUE(Shines()) << "it was loaded already";
    // Playing again also undoes a pause, as the speed is back at 1.
    Run("glow.mEffectExtended:Pause(); glow:Play(); assert(glow.mEffectExtended.Speed == 1)");
    Run("glow:ActiveEffect(false)");
    Pass(3);
    EXPECT_TRUE(Shines()) << "nobody has asked for its end";
}

TEST_F(UIEffects, FadeWhateverTheyAreMadeOf)
{
    for (const std::string effect : {"haze", "coin"})
    {
        Run("glow:SetTransparency(1); glow:PlayWithPath('Effect/UI/" + effect + ".objtpl')");
        Until("glow.mEffObject");
        // Light is what transparency leaves of 255: at 0.75 a quarter remains, 63.75, which rounds
        // to 64.
        for (const auto &[transparency, light] : {std::pair("1", 0), {"0.75", 64}, {"0", 255}})
        {
            Run(std::string("glow:SetTransparency(") + transparency + ")");
            EXPECT_NEAR(Look().r, light, 2) << effect << transparency;
        }
    }
}

TEST_F(UIEffects, AnswerAtOnceWhereThereIsNothingToPlay)
{
    const ExpectedLine index("Invalid Effect Index 1, MaxLength 1!"), below("Invalid Effect Index -2"),
        empty("Place Play uiEffect failed. AssetPath is null or empty!"),
        ahead("Place previous create eff object err. AssetPath is null or empty!"), missing("none.objtpl not found"),
        part("GetEffChildTrans fail. Current has no eff object!");
    // A list of one blank path, so index 1 is already too high and index 0 is valid but finds a
    // path that counts as empty.
    Run("glow.mAssetPathArr = { ' ' }");
    for (const char *call : {"Play(1, tell)", "Play(-2, tell)", "Play(0, tell)", "PlayWithPath(nil, tell)",
                             "PreviousCreateEffObject('', tell)"})
    {
        Run(std::string("glow:") + call);
        // No frame runs between call and check, so the callback has to come from within the call.
        EXPECT_EQ(Heard(), "false ") << call;
    }
    Run("assert(not glow:GetEffChildTrans('Part'))");
    for (int round = 0; round < 2; ++round) // it isn't kept from trying again
    {
        // The answer is cleared first, or the second round would be content with the false of the
        // first.
        Run("answer = nil; glow:PlayWithPath('Effect/UI/none.objtpl', function(isDone) answer = isDone end)");
        Until("answer == false");
    }
    Run("glow:PlayWithPath('Effect/UI/flag.objtpl', tell)");
    Until("glow.mEffObject");
    EXPECT_EQ(Heard(), "true ") << "it has no time that one could wait for";
}

TEST_F(UIEffects, MakeRoomForTheLatest)
{
    Run("function named(name) return function(isDone) hear(name, isDone) end end");
    Run("haze = 'Effect/UI/haze.objtpl'; glow:PlayWithPath(haze, named('first')); glow:Play(-1, named('second'))");
    EXPECT_EQ(Heard(), "first false ");
    Until("glow.mEffObject");
    // The haze that was overtaken while loading leaves no object behind.
    EXPECT_EQ(Effects(), mEffectsBefore + 1);
    Pass(2.1);
    EXPECT_EQ(Heard(), "second true ");

    // One load serves both, though neither hears of the end.
    Run("glow:PlayWithPath(haze, named('third')); glow:PlayWithPath(haze, named('fourth'))");
    // The fourth asks for what is already on its way. Its callback gets false at once, yet the
    // effect appears and shines.
    EXPECT_EQ(Heard(), "third false fourth false ");
    Until("glow.mEffObject");
    EXPECT_TRUE(Shines());

    Run("glow:PlayWithPath('Effect/UI/glow.objtpl', named('fifth')); glow:Stop()");
    Until("heard ~= ''");
    EXPECT_EQ(Heard(), "fifth false ");
    Run("assert(not glow.mEffObject)");

    // Loading ahead makes the object but keeps it hidden, and its callback gets false. The next
    // play of the same path then shows it without a wait.
    Run("glow:PreviousCreateEffObject(haze, named('sixth'))");
    Until("glow.mEffObject");
    EXPECT_EQ(Heard(), "sixth false ");
    EXPECT_FALSE(Shines());
    Run("glow:PlayWithPath(haze, named('seventh'))");
    EXPECT_TRUE(Shines());
    // Another path hides the old effect at once, before the new one has loaded.
    Run("old = glow.mEffObject; glow:Play(-1, named('eighth')); assert(not old.Active)");
    EXPECT_EQ(Heard(), "seventh false ");
}

TEST_F(UIEffects, EndWithTheirPlaceWhateverScriptsWishThen)
{
    // One that is never content, in a place that is never seen.
    Run("count = 0; function again() count = count + 1; glow:Play(-1, again) end");
    Run("glow.Owner.Active = false; glow:Play(-1, again)");
    Until("glow.mEffObject");
    Run("glow:Play(-1, again); assert(glow.mEffObject.Active); glow.Owner:Destroy()");
    // Destroy waits for the frame to run, unlike DestroyNow below. The callback that plays again
    // whenever it is answered must not leave a new effect by then.
    Run();
    EXPECT_EQ(Effects(), mEffectsBefore);

    Run("glow = place(); glow:PlayWithPath('Effect/UI/glow.objtpl', tell); glow.Owner:DestroyNow()");
    EXPECT_EQ(Heard(), "false ");
}

TEST_F(UIEffects, StayWithThePlaceThatPlaysThem)
{
    Run("glow:PlayWithPath('Effect/UI/haze.objtpl')");
    Until("glow.mEffObject");
    // The copy is made while an effect plays, but doesn't take it along: once the first place
    // goes, nothing shines until the copy plays for itself.
    Run("copy = Engine.SceneObject.Copy(glow.Owner, page.Transform); glow.Owner:Destroy()");
    EXPECT_FALSE(Shines());
    Run("copy:Get(UI.UIEffect):Play(-1, tell)");
    Until("copy:Get(UI.UIEffect).mEffObject");
    EXPECT_TRUE(Shines());
}

TEST_F(UIEffects, LetTheGameRestart)
{
    Run("glow:Play(-1)");
    Until("glow.mEffObject");
    ResourceManager::AssetManager::DestroyInstance(); // which ends all effects, before the pages close
    Pages().Shutdown();
    Run(2);
    // The counts taken at the start no longer hold once the manager and its effects have gone.
    mEffectsBefore = 0;
    mHeldBefore = 0;
}

TEST_F(UIEffects, InTheWorldAreThereUntilTheyAreStopped)
{
    const ExpectedLine empty("the path is empty"), missing("none.objtpl not found");
    Run("star = place(UI.UIEffect3D); star:Play(tell); star:PlayWithPath('Effect/UI/none.objtpl', tell)");
    Until("heard == 'false false '");
    Run("star.DefaultAssetPath = 'Effect/UI/glow.objtpl'; star:Play(tell); star:Play(tell)");
    Until("star.mEffObject");
    // Until compares the text without emptying it, so two of these are the earlier answers; the
    // third comes from the play that the next one replaced.
    EXPECT_EQ(Heard(), "false false false ");
    Pass(3);
    EXPECT_EQ(Heard(), "") << "its time doesn't run yet";
    Run("star:ActiveEffect()");
    Pass(2.1);
    EXPECT_EQ(Heard(), "true ");
    // Unlike an effect on the page, this one gives up its object at its end, so the play has to
    // load again and the stop meets it on its way.
    Run("assert(not star.mEffObject); star:Play(tell); star:Stop()");
    EXPECT_EQ(Heard(), "false ");
}
