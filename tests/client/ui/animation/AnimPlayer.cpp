/*
 * Tests AnimPlayer through Lua, the way scripts use it. The fixture builds one player with two
 * groups of states; states of one group replace each other, while different groups play side by
 * side. Tests start states with callbacks that write to the Lua global `heard`, let frames pass,
 * and compare that log and the positions of the moving objects. The rule behind most of them is
 * that each callback is called exactly once, with true if its state came to its end and with false
 * if it was refused, replaced or dropped.
 */
#include "client/ui/animation/AnimPlayer.h"

#include "Noises.h"

#include "client/lua/LuaGlobalState.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Framework::UI::AnimPlayer;

namespace
{
/// A castle of squares on the desk: the door of its gate goes from 0 to 100 pixels within a second, the bridge from 0
/// to 250 within 2.5, and a flag goes up and down beside them. Scripts know its player as `castle`.
class Castles : public ScriptDesk
{
protected:
    // The castle is built inactive, because its clips are added only after the template has been
    // copied. Activating it as the last step means that the player finds its clips, and `heard`
    // and `note` exist, before anything plays. "Open" stands in both groups on purpose: asking for
    // it by name finds the one in the first group.
    Castles()
    {
        mCastle = AddFor("castle", R"json({ "name": "Castle", "active": false, "rect": {}, "components": [
            { "type": "Engine.Animation", "PlaysAtStart": false },
            { "type": "Quillmark.Framework.UI.AnimPlayer", "GroupInfoList": [
                { "DefaultStateName": "Shut", "StateInfoList": [
                    { "Name": "Shut", "AnimationClipNameList": ["shut"],
                      "VisibleInfoList": [{ "Name": "Lamp/Light", "Visible": false }] },
                    { "Name": "Open", "AnimationClipNameList": ["door", "bridge"], "AudioEvent": "Splash",
                      "VisibleInfoList": [{ "Name": "Lamp/Light", "Visible": true }] },
                    { "Name": "Still" }] },
                { "StateInfoList": [{ "Name": "Wave", "AnimationClipNameList": ["flag"] },
                                    { "Name": "Open", "AnimationClipNameList": ["flag"] }] }] }],
            "children": [{ "name": "Door", "rect": {} }, { "name": "Bridge", "rect": {} }, { "name": "Flag", "rect": {} },
                         { "name": "Lamp", "children": [{ "name": "Light", "active": false }] }] })json",
                         "Quillmark.Framework.UI.AnimPlayer");
        auto *clips = mCastle->Get<Animation>();
        // The first tuple fixes the element type, and the braced entries after it are converted to
        // that.
        for (const auto &[name, object, length] : {std::tuple("door", "Door", 1.0f),
                                                   {"bridge", "Bridge", 2.5f},
                                                   {"shut", "Door", 0.0f},
                                                   {"flag", "Flag", 1.0f}})
        {
            auto *clip = New<AnimationClip>();
            clip->SetName(name);
            AnimationClip::Motion motion;
            motion.Path = object;
            // The end lies at 100 pixels per second of length, so a position tells how long a clip
            // has run: the bridge at 110 has played for 1.1 seconds. "shut" has length 0 and puts
            // the door at 0 at once.
            motion.Positions = {{0, {}}, {length, {length * 100, 0, 0}}};
            clip->SetMotions({motion});
            clips->Clips.emplace_back(clip);
            Keep(clip);
        }
        Run(R"lua(
            heard = ""
            function note(text)
                return function(isDone) heard = heard .. text .. (isDone and "+ " or "- ") end
            end)lua");
        mCastle->SetActive(true);
    }

    /// How far these have come.
    std::string Places()
    {
        std::string places;
        for (const char *name : {"Door", "Bridge", "Flag"})
            places += std::to_string(std::lround(mCastle->Transform().Find(name)->LocalPosition().x)) + " ";
        return places;
    }
    // Empties the log after reading it, so each check sees just the callbacks since the check
    // before.
    static std::string Heard()
    {
        const auto heard = Lua().Globals().Get<std::string>("heard");
        Run("heard = ''");
        return heard;
    }

    Noises mNoises;
    Ref<SceneObject> mCastle;
};
}

TEST_F(Castles, PlayStatesOfSeveralClipsSideBySide)
{
    Run("castle:Play('Open', note('open')); castle:Play('Wave', note('wave'))");
    EXPECT_TRUE(mCastle->Transform().Find("Lamp/Light")->Owner().Active());
    EXPECT_STREQ(Noises::Heard(), "Splash");
    Pass(0.48);
    EXPECT_EQ(Places(), "50 50 50 ");
    EXPECT_EQ(Heard(), "");
    Pass(0.6);
    // After about 1.1 seconds the door and the flag have reached their ends, but the bridge has
    // not. Wave is answered, while Open has to wait for the longer of its two clips.
    EXPECT_EQ(Places(), "100 110 100 ");
    EXPECT_EQ(Heard(), "wave+ ");
    Pass(1.6);
    EXPECT_EQ(Places(), "100 250 100 ");
    EXPECT_EQ(Heard(), "open+ ");
    // Shut takes the place of Open in the first group, and Wave stays in the second. The clip of
    // Shut moves just the door, so the bridge remains at 250.
    Run(R"lua(
        castle:Play("Shut")
        assert(table.concat(castle:GetRuntimeStateNames(), " ") == "Shut Wave"))lua");
    Pass(0.1);
    EXPECT_EQ(Places(), "0 250 100 ");
    EXPECT_FALSE(mCastle->Transform().Find("Lamp/Light")->Owner().Active());
}

// The steps build on each other: each one starts from what the former left behind, so they cannot
// be reordered or run alone. Asking again for the state a group is in, playing or finished, is
// refused with false unless it is forced, which is why some steps pass true. The last step
// destroys the castle.
TEST_F(Castles, AnswerEachCallbackOnce)
{
    const struct
    {
        // AtOnce is the log directly after the script, before any frame; Later is what the
        // following Seconds add to it.
        const char *Script, *AtOnce;
        double Seconds;
        const char *Later;
    } steps[] = {
        {"play('Open', 'a'); play('Open', 'b')", "b- ", 1, ""},
        {"play('Open', 'c', true)", "a- ", 1, ""},
        {"play('Shut', 'd')", "c- ", 0.1, "d+ "},
        {"play('Shut', 'e')", "e- ", 1, ""}, // it has played already
        {"play('Still', 'f')", "", 0.04, "f+ "},
        {"play('Open', 'g'); castle:Clean(); castle:Clean()", "g- ", 0.1, ""},
        {"play('Open', 'h')", "", 0.1, ""},
        // Whatever waits is told when the object appears again, and the default state plays.
        {"castle.Owner.Active = false", "", 3, ""},
        {"castle.Owner.Active = true; assert(castle:GetRuntimeStateNames()[1] == 'Shut')", "h- ", 1, ""},
        // Of what is asked for meanwhile, each group keeps the latest.
        {"play('Wave', 'i'); castle.Owner.Active = false; play('Shut', 'j'); play('Open', 'k')", "j- ", 1, ""},
        {"castle.Owner.Active = true; assert(#castle:GetRuntimeStateNames() == 1)", "i- ", 3, "k+ "},
        // The same while the player alone is switched off.
        {"play('Wave', 'l'); castle.Enabled = false; play('Wave', 'm')", "", 2, ""},
        {"castle.Enabled = true", "l- ", 1.1, "m+ "},
        // What others do to the clips counts, too.
        {"play('Open', 'n', true); castle.Owner:Get(Engine.Animation):Stop()", "", 0.1, "n+ "},
        {"play('Wave', 'o', true); play('Open', 'p', true); castle.Owner:Destroy()", "", 0.1, "p- o- "},
    };
    Run("function play(state, text, isForced) castle:Play(state, note(text), isForced) end");
    for (const auto &[script, atOnce, seconds, later] : steps)
    {
        Run(script);
        EXPECT_EQ(Heard(), atOnce) << script;
        Pass(seconds);
        EXPECT_EQ(Heard(), later) << script;
    }
}

// The object is never active, so the state that is asked for can never start and its callback just
// waits. Destroying the object has to answer it with false instead of losing it.
TEST_F(Castles, AnswerEvenIfTheyNeverAppear)
{
    Run(R"lua(
        local Player, object = Quillmark.Framework.UI.AnimPlayer, Engine.SceneObject("Ruin")
        local group, state = Player.AnimGroupInfo(), Player.AnimStateInfo()
        state.Name, state.AnimationClipNameList, group.StateInfoList = "Open", { "door" }, { state }
        object.Active = false
        local player = object:Add(Player)
        player.GroupInfoList = { group }
        player:Play("Open", note("a"))
        player.Owner:Destroy())lua");
    Pass(0.04);
    EXPECT_EQ(Heard(), "a- ");
}

TEST_F(Castles, HaltAndGoOn)
{
    Run("castle:Play('Open', note('open')); castle:Play('Wave', note('wave'))");
    Pass(0.5);
    Run("castle:PauseAnim()");
    Pass(3);
    EXPECT_EQ(Places(), "50 50 50 ");
    // While halted, a new state still replaces the old one, whose callback gets false. The new one
    // is not answered until the player goes on, even though its clip has no length.
    Run("castle:Play('Shut', note('shut'))");
    Pass(1);
    EXPECT_EQ(Heard(), "open- ");
    Run("castle:ResumeAnim()");
    Pass(0.6);
    // Shut has put the door back, the bridge stays where Open was halted, and the flag goes on
    // from 50 and ends at 100.
    EXPECT_EQ(Places(), "0 50 100 ");
    EXPECT_EQ(Heard(), "shut+ wave+ ");
    // The clips of Open must run at their normal speed again; if they kept their halt, the bridge
    // would stay at 50.
    Run("castle:Play('Open', note('open'))"); // it was halted when it was replaced
    Pass(2.6);
    EXPECT_EQ(Places(), "100 250 100 ");
    EXPECT_EQ(Heard(), "open+ ");
}

TEST_F(Castles, ShowAnyMomentOfAState)
{
    // The moment is a share of each clip's own length, not a time: 0.5 puts the door at 50 and the
    // bridge at 125. Values outside 0 to 1 are limited, infinity counts as 1 and NaN (0/0) as 0.
    // The flag belongs to another state and stays at 0.
    const std::pair<const char *, const char *> cases[] = {
        {"0.5", "50 125 0 "}, {"1", "100 250 0 "}, {"0", "0 0 0 "},   {"0.2", "20 50 0 "},
        {"9", "100 250 0 "},  {"-1", "0 0 0 "},    {"0/0", "0 0 0 "}, {"1/0", "100 250 0 "},
    };
    Pass(0.1);
    for (const auto &[moment, places] : cases)
    {
        Run(std::string("castle:SampleAnim('Open', ") + moment + ")");
        EXPECT_EQ(Places(), places) << moment;
    }
    EXPECT_TRUE(mCastle->Transform().Find("Lamp/Light")->Owner().Active());
    Pass(0.1);
    EXPECT_EQ(Places(), "100 250 0 ") << "it stays so";
    // Sampling shows and hides objects like playing does, but does not raise the state's audio
    // event.
    EXPECT_STREQ(Noises::Heard(), "");

    // At 0.8 the bridge is at 2 of its 2.5 seconds, so 0.6 more are enough to finish. From the
    // start they would not be.
    Run("castle:Play('Open', note('open')); castle:SampleAnim('Open', 0.8)");
    Pass(0.6);
    EXPECT_EQ(Heard(), "open+ ") << "what plays goes on from there";
}

// Callbacks start states, switch the object off and on, destroy it and raise an error, all while
// the player is in the middle of calling them. The inner Still has to be forced, since it asks for
// the state that has just ended. Switching the object off and on drops Wave, hence "wave- ", and
// Open then plays to its end.
TEST_F(Castles, LetCallbacksDoAnything)
{
    Run(R"lua(
        local rounds = 0
        castle:Play("Still", function(isDone)
            castle:Play("Wave", note("wave"))
            castle:Play("Still", function(isDone)
                note("still")(isDone)
                castle.Owner.Active = false
                castle.Owner.Active = true
                castle:Play("Open", function(isDone)
                    note("open")(isDone)
                    castle.Owner:Destroy()
                    castle:Play("Wave", note("late"))
                    error("a slip")
                end)
            end, true)
        end))lua");
    Pass(0.06);
    EXPECT_EQ(Heard(), "still+ wave- ");
    // Has to exist before the frames in which the error is raised. The request made after Destroy
    // is still answered, with false.
    const ExpectedLine line("a slip");
    Pass(2.6);
    EXPECT_EQ(Heard(), "open+ late- ");
    EXPECT_FALSE(mCastle);
}

TEST_F(Castles, AreSilentInTheNextGame)
{
    // Open takes 2.5 seconds, so its callback is still waiting when Init is called again. The
    // frames, the switching off and on and the destruction are the moments at which it would be
    // answered; as it belongs to the former Lua state, it must not be called, and would raise an
    // error if it were.
    Run("castle:Play('Open', function() error('too late') end)");
    LuaGlobalState::Instance().Init(std::vector<std::string>{});
    Pass(1);
    mCastle->SetActive(false);
    mCastle->SetActive(true);
    DestroyNow(mCastle);
}

// The order of the cases matters: one changes the clips of Open, another the objects of Wave, and
// a later one switches the castle off.
TEST_F(Castles, SayWhatCannotBe)
{
    const std::pair<const char *, const char *> cases[] = {
        {"castle:Play(nil, note('a'))", "AnimPlayer: Castle play anim err! AnimName is empty."},
        {"castle:SampleAnim('')", "AnimPlayer: Castle play anim err! AnimName is empty."},
        {"castle:Play('Fly', note('b'))", "AnimPlayer: Castle don't contain state: Fly!"},
        {R"lua(
            local state, group = castle:GetStateInfo("Open")
            assert(group == 0 and castle:GetStateAnimName(state) == "bridge" and castle:GetStateAnimName(nil) == "")
            state.AnimationClipNameList = { "door", "gate" }
            castle:Play("Open", note("c")))lua",
         "door has empty animation clip! gate"},
        {R"lua(
            local moat = Quillmark.Framework.UI.AnimPlayer.VisibleInfo()
            moat.Name = "Moat"
            castle:GetStateInfo("Wave").VisibleInfoList = { moat }
            castle:Play("Wave"))lua",
         "Canvas/Castle: there is no \"Moat\" to show or hide in the state Wave"},
        {"castle.Owner.Active = false; castle:SampleAnim('Open', 1)", "Current object is not active Castle."},
        {"bare = Engine.SceneObject('Bare'):Add(Quillmark.Framework.UI.AnimPlayer); bare:PauseAnim(); "
         "bare:ResumeAnim()",
         "AnimPlayer Bare must has a Animation Component!"},
    };
    for (const auto &[script, message] : cases)
    {
        const ExpectedLine line(message);
        Run(script);
    }
    // Refused requests are answered with false at once. "c" is missing because a state with one
    // absent clip still plays the others, and no frame has run to finish it.
    EXPECT_EQ(Heard(), "a- b- ");
    Run("assert(select(2, castle:GetStateInfo('Fly')) == -1)");
}

// Plays at random with eight players, the castle and seven copies, and counts the calls of each
// callback. Callbacks act themselves, down to a depth of three, which keeps the chains finite. The
// castle is never replaced, because new copies are made from it. The fixed seed is there to repeat
// the same choices in each run.
TEST_F(Castles, AnswerEachCallbackOnceWhateverHappens)
{
    for (int i = 0; i < 7; ++i) SceneObject::Copy(*mCastle, &mCanvas->Transform());
    Run(R"lua(
        math.randomseed(1)
        local Player = Quillmark.Framework.UI.AnimPlayer
        local STATES = { "Shut", "Open", "Still", "Wave" }
        players, calls = {}, {}
        for _, child in ipairs(castle.Transform.Parent.Children) do players[#players + 1] = child.Owner:Get(Player) end

        function play(player, depth)
            local id = #calls + 1
            calls[id] = 0
            player:Play(STATES[math.random(#STATES)], function()
                calls[id] = calls[id] + 1
                if depth < 3 then act(depth + 1) end
            end, math.random() < 0.3)
        end
        local function switch(thing, name) thing[name] = not thing[name] end
        local acts = {
            play, play, play, play, play,
            function(player) switch(player.Owner, "Active") end,
            function(player) switch(player, "Enabled") end,
            function(player) player:PauseAnim() end,
            function(player) player:ResumeAnim() end,
            function(player) if player.Owner.Active then player:SampleAnim("Open", math.random()) end end,
            function(player) if math.random() < 0.1 then player:Clean() end end,
            function(player)
                if player == castle then return end
                for i, each in ipairs(players) do
                    if each == player then
                        players[i] = Engine.SceneObject.Copy(castle.Owner, castle.Transform.Parent):Get(Player)
                    end
                end
                player.Owner:Destroy()
            end,
        }
        function act(depth) acts[math.random(#acts)](players[math.random(#players)], depth) end)lua");
    // One act and one frame per turn, which makes 60 seconds of game time.
    for (int frame = 0; frame < 3'000; ++frame)
    {
        Run("act(0)");
        Frame::Run(0.02);
    }
    // First stops callbacks from starting anything new; this works because `act` is a global that
    // they look up when they are called. Then every player is switched on and resumed, so that
    // what still waits can end within the 3 seconds that follow, longer than the longest clip.
    Run(R"lua(
        act = function() end
        for _, player in ipairs(players) do
            player.Owner.Active, player.Enabled = true, true
            player:ResumeAnim()
        end)lua");
    Pass(3);
    // A count of 0 is a lost callback and 2 a repeated one. The demand for more than 1000 calls
    // keeps the test from passing with hardly anything played. The forced Open then shows that no
    // pause has left a player's clips standing still.
    Run(R"lua(
        for id, count in ipairs(calls) do assert(count == 1, id .. " of " .. #calls .. " was called " .. count .. " times") end
        assert(#calls > 1000)
        for _, player in ipairs(players) do player:Play("Open", nil, true) end)lua");
    Pass(2.6);
    Run(R"lua(
        for _, player in ipairs(players) do
            assert(player.Transform:Find("Bridge").LocalPosition.x == 250, "it is frozen")
        end)lua");
}
