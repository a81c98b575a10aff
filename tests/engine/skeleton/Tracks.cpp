/*
 * Checks how animations on numbered tracks follow, mix with and cover each other, what they tell
 * their listeners and how they stand up to odd calls from Lua. The fixture shows one figure with
 * two bones; the tests put animations on its tracks, let time pass through Run and read the
 * outcome back as the angle of a bone or as a text of what was heard. Expected values follow from
 * the lengths and angles in HANDS, so a change there changes the numbers below.
 */
#include "Puppet.h"

#include "engine/lua/LuaEnvironment.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
/// Two bones, and animations that turn them.
const std::string HANDS = R"(
    'Bones': [{ 'Name': 'Left' }, { 'Name': 'Right' }],
    'Slots': [{ 'Name': 'Left' }],
    'Skins': [{ 'Pictures': [{ 'Slot': 'Left', 'Sprite': 'red' }] }],
    'Animations': [
        { 'Name': 'Spin', 'Angles': { 'Left': [{ 'Way': 'EVEN' }, { 'Time': 1, 'Value': 360 }] },
          'Events': [{ 'Time': 0.5, 'Name': 'half' }, { 'Name': 'start', 'Argument': 5 }] },
        { 'Name': 'Low', 'Length': 0.4, 'Angles': { 'Left': [{ 'Value': -170 }] } },
        { 'Name': 'High', 'Length': 0.3, 'Angles': { 'Left': [{ 'Value': 170 }], 'Right': [{ 'Value': 90 }] } },
        { 'Name': 'Still' }])";

// Its members are set up in the order they stand in: the figure has to be there before its tracks
// can be asked for.
class Tracks : public Puppet
{
protected:
    /// From 0 to 360.
    float Angle(int32_t aBone = 0) const
    {
        // The direction of the bone's own x axis tells how far it is turned. atan2 gives -180 to
        // 180, so -170 comes out as 190; a hair below 0 stays as it is, or a bone at rest might be
        // taken for one at 360.
        const Vector2 way = mFigure->Pose()->PlaceOf(aBone).X;
        const float angle = glm::degrees(std::atan2(way.y, way.x));
        return angle < -0.1f ? angle + 360 : angle;
    }
    void Run(float aSeconds, float aStep)
    {
        // Whole steps come first and the rest last, so that the sum is the same for each step
        // size. A step longer than the time makes a single Advance of the whole time.
        float left = aSeconds;
        for (; left > aStep; left -= aStep) mFigure->Advance(aStep);
        mFigure->Advance(left);
    }

    SkeletonRenderer *mFigure = Show(HANDS);
    // Shared ownership keeps the tracks usable after the figure is destroyed, which the last test
    // relies on.
    const std::shared_ptr<SkeletonTracks> mTracks = mFigure->Tracks();
};
}

TEST_F(Tracks, GoOverTheShortWay)
{
    // The outcome must not depend on how finely time is cut, hence two steps that divide the times
    // differently.
    for (const float step : {0.1f, 0.013f})
    {
        mFigure->Restart();
        mFigure->Tracks()->Set(0, "Low", true);
        Run(0.5f, step);
        // Low holds -170, which is 190 here.
        EXPECT_NEAR(Angle(), 190, 0.1f);
        mTracks->Set(0, "High", true);
        Run(0.05f, step);
        // A quarter of the way from 190 to 170 after 0.05 s, so a mix takes 0.2 s unless told
        // otherwise. The right bone has likewise come a quarter of its 90 degrees.
        EXPECT_NEAR(Angle(), 185, 0.1f);
        EXPECT_NEAR(Angle(1), 22.5f, 0.1f) << "what the last one left at rest";
        mTracks->Set(0, "Low", true)->Mix = 0.1f;
        Run(0.05f, step);
        // The mix from Low to High goes on below the new one and is half done by now, at 180. The
        // new mix of 0.1 s is half done as well, which gives 185 between 180 and 190.
        EXPECT_NEAR(Angle(), 185, 0.1f) << "from 180, where the others have come meanwhile";
        Run(0.15f, step);
        EXPECT_NEAR(Angle(1), 0, 0.1f);
    }

    // Nothing jumps, though the way becomes the longer one while it turns.
    mTracks->Stop(0, 0);
    mTracks->Set(0, "Spin", true);
    Run(0.4f, 0.1f);
    // Spin makes 360 degrees in its second, so it has come to 144 when Low begins to take over.
    mTracks->Set(0, "Low", true)->Mix = 0.5f;
    float last = Angle();
    for (int i = 0; i < 60; ++i)
    {
        mFigure->Advance(0.01f);
        // The remainder is the nearest difference, so going from 359 to 1 counts as 2 degrees and
        // not as -358. Spin alone turns by 3.6 degrees in each of these steps.
        EXPECT_NEAR(std::remainder(Angle() - last, 360), 0, 8) << i;
        last = Angle();
    }
    EXPECT_NEAR(last, 190, 0.1f);
}

TEST_F(Tracks, TellEverythingOnceInItsOrder)
{
    std::string heard;
    mTracks->OnComplete = [&](const SkeletonTracks::Play &aPlay) { heard += aPlay->Name() + ". "; };
    mTracks->OnEvent = [&](const std::string &aName, const Value &aArgument, const SkeletonTracks::Play &)
    { heard += aName + aArgument.ToText() + " "; };
    for (const float step : {0.1f, 0.017f, 0.37f, 9.0f})
    {
        heard.clear();
        mFigure->Restart();
        // The listener of a single play is heard before the one for all tracks: "own" comes ahead
        // of "Spin."
        mFigure->Tracks()->Set(0, "Spin", true)->OnComplete = [&](const auto &) { heard += "own "; };
        // A delay above 0 counts from the start of the play before, one of 0 or less from its end:
        // 1 + 0.7 = 1.7 for High, and 1.7 + 0.3 - 0.1 = 1.9 for Still. High is thus replaced
        // before its end at 2 s and never told as complete.
        mTracks->Add(0, "Low", false, 0);      // at 1 s
        mTracks->Add(0, "High", true, 0.7f);   // at 1.7 s
        mTracks->Add(0, "Still", true, -0.1f); // at 1.9 s
        // Nothing plays on this track yet, so the delay counts from now. At 1.65 + 0.9 = 2.55 s
        // this play is 0.6 s old, past "half" but not complete.
        mTracks->Add(2, "Spin", false, 1.95f);
        Run(1.65f, step);
        EXPECT_EQ(heard, "start5 half own Spin. Low. ") << step;
        Run(0.9f, step);
        EXPECT_EQ(heard, "start5 half own Spin. Low. Still. start5 half ") << step;
        EXPECT_EQ(mFigure->CurrentAnimation(), "Still");
        EXPECT_NEAR(mTracks->Current(2)->Time(), 0.6f, 1e-5f);
    }
    heard.clear();
    // Going back to 0 makes the event at 0 due once more, while 0.1 s is too short for the one at
    // 0.5.
    mTracks->Current(2)->SetTime(0);
    Run(0.1f, 1);
    EXPECT_EQ(heard, "start5 ");
}

TEST_F(Tracks, LieOverEachOtherAndFade)
{
    mTracks->Set(0, "Spin", true);
    mTracks->Set(1, "High", true);
    mTracks->Set(5, "Low", false);
    Run(0.25f, 1);
    // The highest track wins where it has a say: Low on 5 turns the left bone, while the right
    // one, which Low doesn't mention, gets its 90 from track 1.
    EXPECT_NEAR(Angle(), 190, 0.1f);
    EXPECT_NEAR(Angle(1), 90, 0.1f);
    mTracks->Stop(5, 0.2f);
    Run(0.1f, 1);
    // Halfway through the fade, between Low's 190 and the 170 of High below it.
    EXPECT_NEAR(Angle(), 180, 0.1f);
    mTracks->Stop(1, 0.1f);
    Run(0.15f, 1);
    // Both upper tracks have faded out, and Spin, 0.5 s old, has gone on turning below them.
    EXPECT_NEAR(Angle(), 180, 0.1f) << "the spin is there";
    EXPECT_NEAR(Angle(1), 0, 0.1f);
    EXPECT_EQ(mTracks->All().size(), 1u);
    EXPECT_EQ(mTracks->Current(5), nullptr);
    mTracks->Stop(0, 0);
    mTracks->Add(0, "High", false, 0.3f);
    Run(0.2f, 1);
    EXPECT_NEAR(Angle(), 0, 0.1f);
    EXPECT_EQ(mFigure->CurrentAnimation(), "");
    Run(0.11f, 1);
    // High is only 0.01 s old but has its full angle, as there was nothing on the track to mix it
    // with.
    EXPECT_NEAR(Angle(), 170, 0.1f);
    Run(5, 1);
    mTracks->Add(0, "Low", false, 0.2f);
    Run(0.15f, 1);
    EXPECT_EQ(mFigure->CurrentAnimation(), "High") << "from now on, however long that has stood there";
    Run(0.3f, 1);
    EXPECT_NEAR(Angle(), 190, 0.1f);
}

TEST_F(Tracks, BearWhateverScriptsDoToThem)
{
    const Ref<SkeletonRenderer> other = Show(HANDS);
    LuaEnvironment lua;
    lua.Globals().Set("figure", mFigure);
    lua.Globals().Set("other", other);
    lua.Globals().Set("data", Read("'Bones': [{ 'Name': 'Tail' }], 'Animations': [{ 'Name': 'Wag', 'Length': 1 }]"));
    const auto run = [&](const char *aScript) { lua.Run(aScript, "test"); };
    {
        const ExpectedLine unknown(
            "Figure (Engine.SkeletonRenderer) has no animation \"Jump\", only Spin, Low, High, Still");
        run(R"(
            local tracks = figure.Tracks
            assert(tracks == figure.Tracks and tracks.Current(tracks, 0) == nil and tracks.OnComplete == nil)
            assert(tracks:Set(0).Name == "Spin" and not tracks:Current(0).Loops, "the first one")
            assert(tracks:Set(0, "Jump", true) == nil and figure.CurrentAnimation == "Spin")
            tracks:Stop(-7)
            tracks:Stop(0, 0 / 0)
            tracks:Set(-7, "Still", true).Mix = 0 / 0
            tracks:Add(-7, "Spin", "yes", -math.huge)
            tracks:Add(-7, "Spin", true, 0 / 0).Mix = -1
            tracks:Current(-7).Time = -5
            tracks:Set(1e9 // 1, "Spin", true).Time = math.huge
            for _, play in pairs(tracks:All()) do assert(play.Length >= 0) end
            figure.Skin = "Nobody's"
        )");
    }
    // The unknown skin is awaited from here on, where the figure is drawn, and not while the
    // script sets its name.
    const ExpectedLine skin("Figure: its skeleton has no skin \"Nobody's\"");
    for (const char *speed : {"0 / 0", "-1", "1e38", "math.huge", "1"})
    {
        run((std::string("figure.Speed = ") + speed).c_str());
        Draw();
    }
    // After the odd speeds an ordinary one must still give the usual picture, with the red square
    // over the origin.
    EXPECT_EQ(At(Draw()), RED);

    // From inside what it tells.
    run(R"(
        heard = ""
        local function hear(text) heard = heard .. text .. " " end
        figure:Restart()
        figure.Tracks.OnEvent = function(name, argument, play)
            hear(name)
            if name ~= "half" then return end
            play.OnComplete = function() hear("never") end
            figure.Tracks:Set(0, "High").OnComplete = function(play)
                hear(play.Name)
                figure.Data = data
                hear(figure.CurrentAnimation .. "!")
                figure.Tracks:Set(0, "Wag", true).OnComplete = function()
                    hear("Wag")
                    other.Owner:Destroy()
                    figure.Owner:Destroy()
                    error("on purpose")
                end
            end
        end
        figure.Tracks:Set(0, "Spin", true)
    )");
    const ExpectedLine error("on purpose");
    for (int i = 0; i < 4; ++i) Frame::Run(1.1);
    // "never" stays out because High replaces Spin before that is complete. The lone "!" shows
    // that no animation is current right after the data was exchanged.
    EXPECT_EQ(lua.Globals().Get<std::string>("heard"), "start half High ! Wag ");
    EXPECT_FALSE(other);
    const ExpectedLine gone("a figure that has ended has no skeleton to play \"Wag\"");
    // The figure has been destroyed by its own listener, yet its tracks still answer, with a line
    // in the log.
    mTracks->Set(0, "Wag", true);
}
