/*
 * Plays a packed timeline from Lua and checks which object each track moves or shows. The director
 * doesn't start by itself; the script function at sets its time and samples it, so every position
 * belongs to an exact moment. Objects are told apart by the x of the clip that moves them: 10 or
 * 20 from the timeline, 30 from the hero's own.
 */
#include "Scenery.h"
#include "client/assets/instances/AssetManager.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
struct Timelines : Scenery
{
    Timelines()
    {
        Run(R"lua(
            Utils = Quillmark.Framework.TimelineUtils
            templates = ResourceManager.AssetManager.instance
            play = templates:SyncLoadObj("Play/play.objtpl")
            deck = play.Transform:Find("Deck")
            director = play:Get(Engine.Director)
            function at(time) director.Time = time director:Sample() end)lua");
    }
};
}

TEST_F(Timelines, PlayWithModelsThatTakeEachOthersPlace)
{
    // The model takes the place of Deck's child, Dummy at first, and its own position of (5, 6, 7)
    // is reset to zero. Binding again makes a new object instead of keeping the first.
    Run(R"lua(
        assert(Utils.TimelineBindTo(director, "Hero/hero.objtpl", "Deck", "Foe") == nil)
        local first = deck:Child(0)
        assert(deck.ChildCount == 1 and first.Name == "Hero" and first.LocalPosition == Engine.Vector3())
        at(0.5)
        assert(first.LocalPosition.x == 10)
        Utils.TimelineBindTo(director, "Hero/hero.objtpl", "Deck", "Foe")
        hero = deck:Child(0)
        assert(deck.ChildCount == 1 and hero ~= first)
        at(0.5)
        assert(hero.LocalPosition.x == 10))lua");
    // The place is looked up before anything is replaced, so an unknown one leaves the old hero
    // there.
    const ExpectedLine noPlace("to timeline track failed, there is no Nowhere below Play");
    Run("Utils.TimelineBindTo(director, 'Hero/hero.objtpl', 'Nowhere', 'Foe') assert(deck:Child(0) == hero)");
    EXPECT_EQ(HoldersOf("hero/hero.objtpl"), 1);

    // Track names are case-sensitive. A wrong one is noticed only after the new model has taken
    // its place, and a template that can't be loaded leaves Deck empty.
    const ExpectedLine noTrack("bind object Hero/hero.objtpl to timeline track failed, track foe was not found");
    Run("Utils.TimelineBindTo(director, 'Hero/hero.objtpl', 'Deck', 'foe') assert(deck:Child(0) ~= hero)");
    const ExpectedLine missing("nobody.objtpl not found"), noModel("loadSync failed AssetNotFound");
    Run("Utils.TimelineBindTo(director, 'Hero/nobody.objtpl', 'Deck', 'Foe') assert(deck.ChildCount == 0)");
    EXPECT_EQ(HoldersOf("hero/hero.objtpl"), 0);
}

TEST_F(Timelines, PlayWithWhatIsThere)
{
    // Two tracks are named Hero. TimelineBindTo takes the first, which shows its object from
    // second 1 to 3; TimelineBindAnimation takes the one with clips. There the hero's own attack
    // replaces the timeline's, giving 30 and not 10, while rest has no counterpart and stays at
    // 20. The replacement is made in the director's tracks, not in the shared asset.
    Run(R"lua(
        assert(table.concat(Utils.TimelineTrackNameArr(director), " ") == "Hero Hero Foe")
        hero = templates:SyncLoadObj("Hero/hero.objtpl")
        animator = hero:Get(Engine.Animator)
        Utils.TimelineBindTo(director, animator, "Hero") -- the first of that name: when it is there
        at(0.5)
        assert(not hero.Active and hero.Transform.Position.x == 5)
        at(1.5)
        assert(hero.Active)
        Utils.TimelineBindTo(director, nil, "Hero")

        Utils.TimelineBindAnimation(director, animator, "Hero") -- the one that moves it, in its own way
        at(0.5)
        assert(hero.Active and hero.Transform.Position.x == 30)
        at(2.5)
        assert(hero.Transform.Position.x == 20)
        Utils.TimelineBindTo(director, hero, "Foe")
        at(0.5)
        assert(director.Timeline.Tracks[2].Clips[1].Animation ~= director.Tracks[2].Clips[1].Animation))lua");

    const ExpectedLine noObject("bind object Hero (Engine.SceneObject) to timeline track failed, track hero was not");
    const ExpectedLine noAnimator("bind object Hero (Engine.Animator) to timeline track failed, track  was not found");
    Run("Utils.TimelineBindTo(director, hero, 'hero') Utils.TimelineBindAnimation(director, animator)");

    // Both functions are nil until a script defines them, and are set back to nil at the end.
    Run(R"lua(
        assert(Utils.PlayVideo == nil and Utils.BattleCameraSync == nil)
        function Utils.PlayVideo(path) return #path end
        function Utils.BattleCameraSync(place, rotation) seen = place end
        assert(Utils.PlayVideo("movie") == 5)
        Utils.BattleCameraSync(Engine.Vector3(1, 2, 3), Engine.Quaternion())
        assert(seen.z == 3)
        Utils.PlayVideo, Utils.BattleCameraSync = nil, nil)lua");
}
