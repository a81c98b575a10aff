/*
 * Checks how a director moves and switches objects by a timeline: sampled at chosen moments, run
 * by frames, changed from within its own events and driven from Lua. The fixture reads two clips,
 * a timeline and a stage from JSON, copies the stage and keeps the copy's director. SetTime with
 * Sample, or frames, then move the hero and switch the flag, while a static log in the hero's
 * component records what the clips call. Once the fixture has ended, no object may be left.
 */
#include "engine/animation/Animation.h"
#include "engine/animation/Director.h"
#include "engine/assets/DataAsset.h"
#include "engine/core/Describe.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Template.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Engine;

namespace
{
// Logs what the clips call on the hero. Log and callback are static, so a test can still use them
// when the component is gone.
class Ear : public Component
{
public:
    static inline std::string Heard;
    static inline std::function<void(const std::string &)> WhenHeard;

    void Hear(const std::string &aText)
    {
        Heard += aText + ' ';
        // Comes last, because a test may destroy this very component in it; nothing of the object
        // is touched afterwards.
        if (WhenHeard) WhenHeard(aText);
    }
};
// Clips call Hear by its name and the template asks for Test.Ear by its name, so both have to be
// described.
const auto ears = Describe<Ear, Component>("Test.Ear").Members<&Ear::Hear>();

/// A stage with a hero and a flag, made of a template as artists write it.
class Directors : public testing::Test
{
protected:
    Directors()
    {
        // Statics outlive a test, and the callback of the one before may still hold that test's
        // fixture.
        Ear::Heard.clear();
        Ear::WhenHeard = nullptr;
        // Order matters from here on: the clips come before the timeline and the timeline before
        // the stage, as each names earlier ones that mFinder has to find.
        Add("walk",
            R"({ "type": "Engine.AnimationClip", "Motions": [{ "Positions": [[0, [0, 0, 0]], [1, [10, 0, 0]]] }],
            "Events": [{ "Time": 0, "Method": "Hear", "Argument": "go" }, { "Time": 1, "Method": "Hear", "Argument": "there" }] })");
        Add("jump", R"({ "type": "Engine.AnimationClip", "Wrap": "PING_PONG",
            "Motions": [{ "Positions": [[0, [20, 0, 0]], [0.5, [20, 4, 0]]] }] })");
        // The hero's clips do not stand in order of time: the jump, at index 0, lasts from 2.5 to
        // 4, and the walk from 0.5 to 1.5, taking its own length of 1 because none is given.
        Add("show", R"({ "type": "Engine.Timeline", "Tracks": [
            { "Name": "Flag", "Kind": "ACTIVATION", "Clips": [{ "Start": 1.5, "Length": 1 }, { "Start": 3, "Length": 1 }] },
            { "Name": "Hero", "Clips": [{ "Start": 2.5, "Animation": "Assets/jump", "Length": 1.5 },
                                        { "Start": 0.5, "Animation": "Assets/walk" }] }] })");
        SceneObject *pattern = ReadTemplate(ParseJson(R"({ "name": "Stage",
            "components": [{ "type": "Engine.Director", "Timeline": "Assets/show", "Bound": { "Hero": "@Hero:Test.Ear", "Flag": "@Flag" } }],
            "children": [{ "name": "Hero", "components": [{ "type": "Test.Ear" }] }, { "name": "Flag" }] })"),
                                            mFinder);
        mAssets["stage"] = pattern;
        // The copy is what the tests play with. The pattern stays among the assets and is
        // destroyed with them.
        mDirector = SceneObject::Copy(*pattern)->Get<Director>();
    }
    ~Directors() override
    {
        for (const auto &[name, asset] : mAssets) DestroyNow(asset);
        Application::End();
        EXPECT_EQ(Objects::Count(), 0u);
    }

    void Add(const std::string &aName, const char *aJson)
    {
        mAssets[aName] = ReadObject(ParseJson(aJson), mFinder);
        mAssets[aName]->SetName(aName);
    }
    // The child has to exist, since what Find gives is used unchecked.
    SceneObject &At(const char *aName) const { return mDirector->Transform().Find(aName)->Owner(); }
    Vector3 Hero() const { return At("Hero").Transform().LocalPosition(); }

    std::unordered_map<std::string, Ref<Object>> mAssets;
    // Looks up what follows the last slash, so "Assets/walk" finds "walk", and a name without a
    // slash is taken whole. An unknown name leaves an empty entry in the map.
    const AssetFinder mFinder = [this](std::string_view aName, const Class &)
    { return mAssets[std::string(aName.substr(aName.rfind('/') + 1))].Get(); };
    Director *mDirector;
};
}

TEST_F(Directors, ShowEachMomentOfTheirTimeline)
{
    struct Case
    {
        float Time;
        Vector3 Hero;
        bool IsFlagOut;
    };
    const Case cases[] = {
        {0.25f, {-1, 0, 0}, false},                              // nothing has begun
        {0.75f, {2.5f, 0, 0}, false}, {2, {10, 0, 0}, true},     // stays where the clip left it
        {2.75f, {20, 2, 0}, false},   {3.25f, {20, 2, 0}, true}, // on the way back
        {4, {20, 4, 0}, true}, // the third way ends up there, and the last moment belongs to all
        {9, {20, 4, 0}, true},
    };
    mDirector->PlaysAtStart = false;
    // The end of the latest clip: 3 + 1 for the flag, 2.5 + 1.5 for the hero.
    EXPECT_EQ(mDirector->Length(), 4);
    for (const auto &[time, hero, isFlagOut] : cases)
    {
        // Put back before each case, so that a position can't be a leftover of the case before. At
        // 0.25 it must still be -1, as sampling leaves the hero alone until a clip has begun.
        At("Hero").Transform().SetLocalPosition({-1, 0, 0});
        mDirector->SetTime(time);
        mDirector->Sample();
        EXPECT_LT(glm::distance(Hero(), hero), 1e-4f) << time << ": " << Hero().x << ' ' << Hero().y;
        EXPECT_EQ(At("Flag").Active(), isFlagOut) << time;
    }
    mDirector->Find("Hero")->Clips[0]->Start = 1.25f; // before the walk has ended, at 1.5
    mDirector->SetTime(1.3125f);
    mDirector->Sample();
    // The jump now overlaps the walk from 1.25 to 1.5 and fades in over that time. At 1.3125 a
    // quarter of the overlap is over, so the jump's x of 20 counts for 0.25 and the walk's 8.125
    // for 0.75.
    EXPECT_NEAR(Hero().x, 20 * 0.25f + 8.125f * 0.75f, 1e-3f);
}

TEST_F(Directors, RunTheirTimelineAndLetGo)
{
    auto *own = At("Hero").Add<Animation>(); // plays beside it, and comes later
    own->Clips = {static_cast<AnimationClip *>(mAssets["jump"].Get())};
    for (int i = 0; i < 3; ++i) Frame::Run(0.25);
    // At 0.75 the walk is a quarter done. The other animation would have put x at 20, so the
    // director has the last word.
    EXPECT_NEAR(Hero().x, 2.5f, 1e-4f);
    mDirector->Pause();
    Frame::Run(0.25);
    // A paused director keeps hold of the hero; otherwise the jump beside it would show.
    EXPECT_NEAR(Hero().x, 2.5f, 1e-4f);
    mDirector->Play();
    Frame::Run(0.25);
    EXPECT_NEAR(Hero().x, 5, 1e-4f);
    mDirector->Stop();
    Frame::Run(0.25);
    // Stopping lets go of the hero, and the jump, whose x is 20 throughout, takes over.
    EXPECT_NEAR(Hero().x, 20, 1e-4f);
    DestroyNow(own);

    mDirector->Play();
    // One frame may go far past the end: the time stops at 4, and the next Play begins from 0
    // again. A second later the walk is half done, at 5.
    Frame::Run(5);
    EXPECT_FALSE(mDirector->IsPlaying());
    EXPECT_EQ(mDirector->Time(), 4);
    mDirector->Play();
    Frame::Run(1);
    EXPECT_NEAR(Hero().x, 5, 1e-4f);
    EXPECT_TRUE(mDirector->IsPlaying());

    // A copy goes on with objects of its own, as they are bound by now.
    mDirector->Find("Hero")->Bound = &At("Flag");
    auto *other = SceneObject::Copy(mDirector->Owner())->Get<Director>();
    EXPECT_EQ(other->Find("Hero")->Bound.Get(), &other->Transform().Find("Flag")->Owner());
}

TEST_F(Directors, CallWhatTheirClipsNameInEachRound)
{
    using enum EAnimationWrap;
    struct Case
    {
        EAnimationWrap Wrap;
        float Step;
        const char *Heard; // in twelve seconds
    };
    // "go" falls at 0.5 and "there" at 1.5 of a round of 4 seconds, so twelve seconds hold three
    // rounds. With steps of 3, one frame can cross the end of a round and must still call both
    // sides in order. PING_PONG meets "there" before "go" on its way back, in the second round.
    for (const auto &[wrap, step, heard] : {Case{ONCE, 0.25f, "go there "},
                                            {HOLD, 0.4f, "go there "},
                                            {LOOP, 0.25f, "go there go there go there "},
                                            {LOOP, 3, "go there go there go there "},
                                            {PING_PONG, 0.4f, "go there there go go there "}})
    {
        Ear::Heard.clear();
        mDirector->Wrap = wrap;
        // Makes each case start from 0, wherever the last one ended.
        mDirector->Stop();
        mDirector->Play();
        // The bound lies a little below 12, so that rounding in the sum of steps can't add a
        // frame.
        for (float time = 0; time < 11.9f; time += step) Frame::Run(step);
        EXPECT_EQ(Ear::Heard, heard) << int(wrap) << ' ' << step;
    }
}

TEST_F(Directors, BearAnythingInTheirEvents)
{
    Add("short",
        R"({ "type": "Engine.Timeline", "Tracks": [{ "Name": "Hero", "Clips": [{ "Animation": "Assets/jump" }] }] })");
    // Swaps the timeline while the director is still busy with the event at 0.5.
    Ear::WhenHeard = [&](const std::string &)
    { mDirector->SetTimeline(static_cast<Timeline *>(mAssets["short"].Get())); };
    Frame::Run(0.75);
    // The new timeline lasts 0.5, the jump's own length, and at its end the jump is at its height
    // of 4.
    EXPECT_NEAR(Hero().y, 4, 1e-4f); // the hero stayed bound
    EXPECT_EQ(mDirector->Length(), 0.5f);

    mDirector->SetTimeline(static_cast<Timeline *>(mAssets["show"].Get()));
    mDirector->Stop();
    // Now the object whose clip is calling goes away in the call, and the second frame has to do
    // without it.
    Ear::WhenHeard = [&](const std::string &) { DestroyNow(&At("Hero")); };
    mDirector->Play();
    Frame::Run(0.75);
    Frame::Run(0.75);
    // A new hero needs a binding of its own: the track doesn't find it by name.
    SceneObject::Make("Hero", &mDirector->Transform())->Add<Ear>();
    mDirector->Find("Hero")->Bound = &At("Hero");
    mDirector->Stop();
    // Ends the director itself during its own frame, so mDirector must not be used after the next
    // one.
    Ear::WhenHeard = [&](const std::string &) { DestroyNow(&mDirector->Owner()); };
    mDirector->Play();
    Frame::Run(0.75);
    Frame::Run(0.75);
}

TEST_F(Directors, ObeyScripts)
{
    LuaEnvironment lua;
    lua.Globals().Set("director", mDirector);
    lua.Globals().Set("jump", static_cast<AnimationClip *>(mAssets["jump"].Get()));
    lua.Globals().Set("hero", &At("Hero"));
    // Lua counts from 1, so Clips[2] is the walk. With the jump in its place, time 1 is 0.5 into
    // it, at (20, 4, 0). The second half hands over holes, a time that is not a number and an
    // endless step back, then takes away hero and timeline; each call has to return, and without a
    // timeline there is no length and no track.
    lua.Run(R"(
        local names = {}
        for _, track in ipairs(director.Tracks) do names[#names + 1] = track.Name end
        assert(table.concat(names, " ") == "Flag Hero")
        assert(director.Tracks[2].Kind == Engine.Timeline.EKind.ANIMATION)

        director:Play()
        director.Time = 1
        director:Sample()
        assert(hero.Transform.LocalPosition == Engine.Vector3(5, 0, 0))
        director:Find("Hero").Clips[2].Animation = jump -- while it plays
        director:Sample()
        assert(hero.Transform.LocalPosition == Engine.Vector3(20, 4, 0))

        assert(director:Find("hero") == nil and director:Find() == nil)
        director:Find("Flag").Bound = jump -- no object of a scene
        director:Find("Hero").Clips[1] = nil
        director.Tracks = { director.Tracks[1], nil, director.Tracks[2] }
        director.Time = 0 / 0
        director:Sample()
        director:Advance(-1 / 0)
        director:Play()
        director:Find("Hero").Bound:Destroy()
        director.Timeline = nil
        director:Play()
        director:Advance(1)
        assert(director.Length == 0 and #director.Tracks == 0)
    )",
            "test");
    // A frame has to pass as well with what the script left behind.
    Frame::Run(0.1);
}
