/*
 * Checks that clips write the right values into described members at the right times. A clip is
 * sampled directly, played and faded by an Animation, or chosen by an Animator that follows the
 * states of a controller, and scripts can do the same. The fixture holds a post with a lamp below
 * it, and tracks reach the lamp by path, type and member. Clips are read from JSON, time moves by
 * Frame::Run or Advance, and the lamp's members tell the result. The fixture destroys its assets
 * and expects that no object is left.
 */
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/assets/DataAsset.h"
#include "engine/core/Describe.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/scene/Frame.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Engine;

namespace
{
class Lamp : public Component
{
public:
    float Glow = 0;
    bool IsLit = false;
    Color Shade;
    Ref<AnimationClip> Shown;
    std::vector<std::string> Heard;
    int Animated = 0;
    // The hooks start out as empty functions, because they are called without a check and an empty
    // std::function would throw.
    std::function<void()> WhenHeard = [] {}, WhenSwitchedOff = [] {};

    void Hear(const std::string &aText)
    {
        Heard.push_back(aText);
        WhenHeard();
    }
    void OnAnimated() override { ++Animated; }
    void OnDisable() override { WhenSwitchedOff(); }
};
const auto lamps = Describe<Lamp, Component>("Test.Lamp")
                       .Members<&Lamp::Glow, &Lamp::IsLit, &Lamp::Shade, &Lamp::Shown, &Lamp::Hear>();

class Clips : public testing::Test
{
protected:
    // Assets go first, then the scene. The count makes a test fail if it leaves any object behind.
    ~Clips() override
    {
        for (const Ref<Object> &asset : mAssets) DestroyNow(asset);
        Application::End();
        EXPECT_EQ(Objects::Count(), 0u);
    }

    // Puts the given members into the JSON of a clip and keeps the clip for the destructor. Every
    // reference in it resolves to the first asset read, whatever path it names, so a clip with
    // references needs another one read before it.
    AnimationClip *Read(const char *aName, const std::string &aJson)
    {
        auto *clip = static_cast<AnimationClip *>(
            ReadObject(ParseJson("{ \"type\": \"Engine.AnimationClip\", " + aJson + " }"),
                       [this](std::string_view, const Class &) { return mAssets.front().Get(); }));
        clip->SetName(aName);
        mAssets.emplace_back(clip);
        return clip;
    }
    /// A second long: a member goes from one value to another, evenly.
    AnimationClip *Ramp(const char *aName, const std::string &aMember, float aFrom, float aTo, const char *aRest = "")
    {
        // A key is time, value and the slopes on both sides. Over one second the slope equals the
        // difference, which makes the line straight: from 0 to 10 the keys are 0, 0, 10, 10 and 1,
        // 10, 10, 10. The rest follows the tracks in the same object, so it has to begin with a
        // comma.
        const std::string slope = std::to_string(aTo - aFrom);
        return Read(aName, R"("Tracks": [{ "Path": "Lamp", "Type": "Test.Lamp", "Member": ")" + aMember +
                               R"(", "Curve": { "Keys": [[0, )" + std::to_string(aFrom) + ", " + slope + ", " + slope +
                               "], [1, " + std::to_string(aTo) + ", " + slope + ", " + slope + "]] } }]" + aRest);
    }

    Animator *Steer(std::vector<AnimatorController::State> aStates,
                    std::vector<AnimatorController::Transition> aTransitions)
    {
        auto *controller = New<AnimatorController>();
        mAssets.emplace_back(controller);
        controller->States = std::move(aStates);
        controller->Transitions = std::move(aTransitions);
        auto *animator = mPost->Add<Animator>();
        animator->Controller = controller;
        return animator;
    }

    std::vector<Ref<Object>> mAssets;
    // The post has to be declared before the lamp, whose initializer puts it below the post.
    SceneObject *mPost = SceneObject::Make("Post");
    Lamp *mLamp = SceneObject::Make("Lamp", &mPost->Transform())->Add<Lamp>();
};
}

TEST_F(Clips, MoveWhateverIsDescribed)
{
    // Tracks may write a part of a member and leave the rest: x keeps the 1 set below, and the
    // colour changes only its alpha. A track without a path means the sampled object itself.
    AnimationClip *clip = Read("all", R"("Tracks": [
        { "Path": "Lamp", "Type": "Engine.Transform", "Member": "LocalPosition.y", "Curve": { "Keys": [[0, 5, 0, 0]] } },
        { "Path": "Lamp", "Type": "Engine.Transform", "Member": "LocalPosition.z", "Curve": { "Keys": [[0, 6, 0, 0]] } },
        { "Path": "Lamp", "Type": "Test.Lamp", "Member": "Shade.a", "Curve": { "Keys": [[0, 0.25, 0, 0]] } },
        { "Path": "Lamp", "Type": "Test.Lamp", "Member": "IsLit", "Curve": { "Keys": [[0, 1, 0, 0]] } },
        { "Type": "Engine.SceneObject", "Member": "Active", "Curve": { "Keys": [[0, 1, 0, 0], [2, 0, 0, 0]] } }])");
    AnimationClip *steps = Read(
        "steps",
        R"("Tracks": [{ "Path": "Lamp", "Type": "Test.Lamp", "Member": "Shown", "Steps": [{ "Time": 0.5, "Object": "Assets/all" }] }])");
    mLamp->Transform().SetLocalPosition({1, 2, 3});
    clip->Sample(*mPost, 0);
    EXPECT_EQ(mLamp->Transform().LocalPosition(), Vector3(1, 5, 6));
    EXPECT_EQ(mLamp->Shade, (Color{1, 1, 1, 0.25f}));
    EXPECT_TRUE(mLamp->IsLit);
    EXPECT_EQ(mLamp->Animated, 1); // once, whatever was written
    // At 0.6 the step at 0.5 has been passed, so the reference is set. It is the first clip, as
    // Read resolves it.
    steps->Sample(*mPost, 0.6f);
    EXPECT_EQ(mLamp->Shown, Ref(clip));
    clip->Sample(*mPost, 2);
    EXPECT_FALSE(mPost->Active());
}

TEST_F(Clips, PlayFadeAndLayer)
{
    Ramp("up", "Glow", 0, 10);
    Ramp("down", "Glow", 20, 20);
    Ramp("red", "Shade.r", 0, 1);
    auto *animation = mPost->Add<Animation>();
    animation->Clips = {static_cast<AnimationClip *>(mAssets[0].Get()), static_cast<AnimationClip *>(mAssets[1].Get()),
                        static_cast<AnimationClip *>(mAssets[2].Get())};
    Frame::Run(0.25); // starts with the first
    EXPECT_NEAR(mLamp->Glow, 2.5f, 1e-4f);
    // On a layer of its own, red doesn't stop up, which plays on layer 0. At speed 2 it gets to
    // 0.5 in a quarter of a second.
    animation->Find("red")->Layer = 1;
    animation->Find("red")->SetSpeed(2);
    EXPECT_TRUE(animation->Play("red"));
    EXPECT_TRUE(animation->IsPlaying("up"));
    Frame::Run(0.25);
    EXPECT_NEAR(mLamp->Glow, 5, 1e-4f);
    EXPECT_NEAR(mLamp->Shade.r, 0.5f, 1e-4f);
    animation->CrossFade("down", 0.5f);
    // Halfway through the fade up has got to 7.5 and down stands at 20, so equal weights give
    // 13.75.
    Frame::Run(0.25);
    EXPECT_NEAR(mLamp->Glow, (7.5f + 20) / 2, 1e-3f);
    Frame::Run(0.25);
    EXPECT_NEAR(mLamp->Glow, 20, 1e-3f);
    EXPECT_FALSE(animation->IsPlaying("up"));
    EXPECT_FALSE(animation->IsPlaying("red")); // over
    EXPECT_FALSE(animation->Play("none"));
    Frame::Run(1);
    // An empty name asks whether anything plays at all. By now down has run 1.5 seconds, longer
    // than its length.
    EXPECT_FALSE(animation->IsPlaying(""));

    animation->Play("up");
    animation->Find("up")->SetNormalizedTime(0.3f);
    // Writes the values of the time just set without a frame, so 0.3 of the way gives 3.
    animation->Sample();
    EXPECT_NEAR(mLamp->Glow, 3, 1e-4f);
}

TEST_F(Clips, CallMethodsAtTheirTimesInEachRound)
{
    AnimationClip *clip = Ramp("tick", "Glow", 0, 1, R"(, "Wrap": "LOOP",
        "Events": [{ "Time": 0, "Method": "Hear", "Argument": "tick" }, { "Time": 0.5, "Method": "Hear", "Argument": "tock" }])");
    auto *animation = mLamp->Owner().Add<Animation>();
    // This animation sits on the lamp itself, so the path that Ramp wrote has to be emptied.
    clip->Tracks[0].Path = "";
    animation->Clips = {clip};
    Frame::Run(0.25);
    EXPECT_EQ(mLamp->Heard, (std::vector<std::string>{"tick"}));
    // Ends at 2.25 seconds: ticks at 0, 1 and 2, tocks at 0.5 and 1.5. An event at 0 is heard
    // again in each round.
    for (int i = 0; i < 8; ++i) Frame::Run(0.25);
    EXPECT_EQ(mLamp->Heard, (std::vector<std::string>{"tick", "tock", "tick", "tock", "tick"}));
    EXPECT_NEAR(mLamp->Glow, 0.25f, 1e-4f);
    clip->Wrap = EAnimationWrap::PING_PONG;
    // After the turn at 1 the clip runs back: 1.25 is 0.25 past it, which leaves 0.75.
    EXPECT_NEAR(TimeAt(1.25, clip->Length(), clip->Wrap), 0.75f, 1e-5f);
    clip->Wrap = EAnimationWrap::HOLD;
    EXPECT_EQ(TimeAt(5, clip->Length(), clip->Wrap), 1);
}

TEST_F(Clips, FollowAControllersStates)
{
    AnimationClip *rest = Ramp("rest", "Glow", 1, 1), *run = Ramp("run", "Glow", 0, 10);
    Animator *animator =
        Steer({{"Rest", rest}, {"Run", run, 2}}, {{.To = "Run", .Parameter = "Speed", .Above = 0.5f, .Seconds = 0.2f},
                                                  {.From = "Run", .To = "Rest", .Trigger = "Halt"}});
    animator->Controller->Parameters["Speed"] = 0.0;
    Frame::Run(0.1);
    EXPECT_EQ(animator->State(), "Rest");
    EXPECT_NEAR(mLamp->Glow, 1, 1e-4f);
    animator->Set("Speed", 1);
    // Run plays at speed 2, so 0.1 seconds bring it to 0.2 and a glow of 2. The fade takes 0.2
    // seconds and is half done.
    Frame::Run(0.1);
    EXPECT_EQ(animator->State(), "Run");
    EXPECT_NEAR(mLamp->Glow, (2 + 1) / 2.0f, 1e-3f); // halfway over
    // With Speed still at 1, the transition to Run would be taken again as soon as the animator
    // rests.
    animator->Set("Speed", 0);
    animator->SetTrigger("Halt");
    Frame::Run(0.1);
    Frame::Run(0.1);
    EXPECT_EQ(animator->State(), "Rest"); // the trigger is used up

    {
        auto *confused = mLamp->Owner().Add<Animator>();
        confused->Controller = animator->Controller;
        // Text can't be compared with the number in the transition. The error is told with the
        // name of the object, and the frame goes on.
        confused->Set("Speed", "fast");
        const ExpectedLine line("Engine.Animator.Advance on \"Lamp\"");
        Frame::Run(0.1);
        DestroyNow(confused);
    }
    // At speed 0 time stands still, but Advance still writes the values of the state and time that
    // Play chose.
    animator->Speed = 0;
    EXPECT_TRUE(animator->Play("Run", 0.7f));
    EXPECT_FALSE(animator->Play("Swim", 0));
    animator->Advance(0);
    EXPECT_NEAR(mLamp->Glow, 7, 1e-3f);
    Frame::Run(1);
    EXPECT_NEAR(mLamp->Glow, 7, 1e-3f);
    EXPECT_EQ(animator->Length(), 1);
    EXPECT_EQ(animator->Clips(), (std::vector{rest, run}));
}

TEST_F(Clips, SayWhatTheyCannotMove)
{
    const ExpectedLine line("Post: an animation can't move \"Lamp\" Test.Lamp.Heat: there is no such member");
    AnimationClip *clip = Ramp("wrong", "Heat", 0, 1);
    clip->Sample(*mPost, 0.5f);
    clip->Sample(*mPost, 0.7f); // told once
}

TEST_F(Clips, SayWhichNamesNobodyKnows)
{
    mPost->Transform().SetParent(&SceneObject::Make("Quay")->Transform());
    // The names Hera and Rset match nothing and are to be told. An event with an empty method is
    // passed over without a word.
    Animator *animator = Steer({{"Rest", Read("rest", R"("Wrap": "LOOP", "Events": [
                                             { "Time": 0.1, "Method": "Hera" }, { "Time": 0.2, "Method": "" }])")}},
                               {{.To = "Rest", .Trigger = "Halt"}, {.To = "Rset", .Parameter = "Speed", .Above = 9}});
    animator->Controller->Parameters["Mood"] = 0.0;
    mPost->Add<Lamp>()->SetEnabled(false); // which would hear it otherwise
    animator->Set("Speed", 1);
    animator->Set("Mood", 1);
    animator->SetTrigger("Halt");
    // Unlike SetTrigger, OfferTrigger keeps silent about a name the controller doesn't know.
    for (const char *name : {"", "Hatl"}) animator->OfferTrigger(name);
    for (const auto &[part, act] :
         std::initializer_list<std::pair<const char *, std::function<void()>>>{
             {"has no state \"Rset\"", [&] { animator->State(); }},
             {"no component has the method \"Hera\"", [] { Frame::Run(0.15); }},
             {"has no trigger or parameter \"Hatl\"", [&] { animator->SetTrigger("Hatl"); }},
             {"has no trigger or parameter \"Sped\"", [&] { animator->Set("Sped", 1); }}})
    {
        {
            const ExpectedLine line(std::string("Quay/Post: ") + (*part == 'h' ? "its animator " : "") + part);
            act();
        }
        // The expected line is out of scope by now, so a second telling would stand out. For the
        // event this frame goes on to 0.3 and also passes the empty method at 0.2.
        act(); // told once
    }
    animator->SetTrigger("");
}

TEST_F(Clips, FindNewChildrenAndForgetTheOldOnes)
{
    AnimationClip *clip = Ramp("up", "Glow", 0, 10);
    clip->Wrap = EAnimationWrap::HOLD;
    mPost->Add<Animation>()->Clips = {clip};
    Frame::Run(0.5);
    DestroyNow(&mLamp->Owner());
    // The new lamp has the same path as the old one, and the animation has to find it while
    // playing: 0.5 and 0.25 seconds make 7.5.
    mLamp = SceneObject::Make("Lamp", &mPost->Transform())->Add<Lamp>();
    Frame::Run(0.25);
    EXPECT_NEAR(mLamp->Glow, 7.5f, 1e-4f);
}

TEST_F(Clips, CallEachMethodOncePerRoundInBothDirections)
{
    using enum EAnimationWrap;
    // The events are out of order here, and must still be heard by their times.
    AnimationClip *clip = Ramp("tick", "Glow", 0, 1, R"(, "Events": [
        { "Time": 1, "Method": "Hear", "Argument": "end" }, { "Time": 0, "Method": "Hear", "Argument": "begin" },
        { "Time": 0.6, "Method": "Hear", "Argument": "late" }, { "Time": 0.3, "Method": "Hear", "Argument": "soon" }])");
    clip->Tracks[0].Path = "";
    auto *animation = mLamp->Owner().Add<Animation>();
    animation->PlaysAtStart = false;
    animation->Clips = {clip};
    struct Case
    {
        EAnimationWrap Wrap;
        float Speed, Step;
        std::vector<std::string> Heard; // in two seconds
    };
    const Case cases[] = {
        {ONCE, 1, 0.25f, {"begin", "soon", "late", "end"}},
        {ONCE, -1, 0.25f, {"end", "late", "soon", "begin"}},
        {HOLD, 1, 0.5f, {"begin", "soon", "late", "end"}},
        {HOLD, -1, 0.5f, {"end", "late", "soon", "begin"}},
        {LOOP, 1, 0.25f, {"begin", "soon", "late", "end", "begin", "soon", "late", "end", "begin"}},
        {LOOP, -1, 0.25f, {"end", "late", "soon", "begin", "end", "late", "soon", "begin", "end"}},
        {PING_PONG, 1, 0.25f, {"begin", "soon", "late", "end", "late", "soon", "begin"}},
        {PING_PONG, 1, 0.5f, {"begin", "soon", "late", "end", "late", "soon", "begin"}},
    };
    // Backwards a clip begins at its end, so end is heard first. Two seconds of LOOP touch 0, 1
    // and 2: at each seam both end and begin are heard, three times begin in all. PING_PONG hears
    // end once at its turn, also with steps of 0.5, where late and end fall into one frame.
    for (const Case &item : cases)
    {
        mLamp->Heard.clear();
        clip->Wrap = item.Wrap;
        animation->Find("")->SetSpeed(item.Speed);
        animation->Play("");
        // Steps of 0.25 and 0.5 are exact in binary, so the sum gets to 2 after exactly 8 or 4
        // frames.
        for (float time = 0; time < 2; time += item.Step) Frame::Run(item.Step);
        EXPECT_EQ(mLamp->Heard, item.Heard) << int(item.Wrap) << ' ' << item.Speed << ' ' << item.Step;
    }
}

TEST_F(Clips, MayBePlayedAgainByTheirOwnEvents)
{
    AnimationClip *clip =
        Ramp("tick", "Glow", 0, 1, R"(, "Events": [{ "Time": 1, "Method": "Hear", "Argument": "end" }])");
    clip->Tracks[0].Path = "";
    auto *animation = mLamp->Owner().Add<Animation>();
    animation->Clips = {clip};
    // The event at the end starts the clip again while it is ending. The new start must last: 0.25
    // seconds later the glow is 0.25 and not that of a finished clip.
    mLamp->WhenHeard = [&] { animation->Play(""); };
    Frame::Run(1);
    EXPECT_TRUE(animation->IsPlaying(""));
    Frame::Run(0.25);
    EXPECT_NEAR(mLamp->Glow, 0.25f, 1e-4f);

    // Now the event destroys the object that holds both the lamp and the animation that is calling
    // it.
    mLamp->WhenHeard = [&] { DestroyNow(&mLamp->Owner()); };
    Frame::Run(1);
    EXPECT_EQ(mPost->Transform().ChildCount(), 0);
}

TEST_F(Clips, LetSettersDoWhatTheyLike)
{
    AnimationClip *clip = Read("off", R"("Wrap": "HOLD", "Tracks": [
        { "Path": "Lamp", "Type": "Engine.SceneObject", "Member": "Active", "Curve": { "Keys": [[0, 0, 0, 0]] } },
        { "Path": "Lamp", "Type": "Test.Lamp", "Member": "Glow", "Curve": { "Keys": [[0, 5, 0, 0]] } }])");
    auto *animation = mPost->Add<Animation>();
    animation->Clips = {clip};
    // The first track switches the lamp off, and this hook then adds a child and samples again
    // while the values are still being written. The second track must get through all the same.
    mLamp->WhenSwitchedOff = [&]
    {
        SceneObject::Make("New", &mPost->Transform());
        animation->Sample();
    };
    Frame::Run(0.1);
    Frame::Run(0.1);
    EXPECT_FALSE(mLamp->Owner().Active());
    EXPECT_EQ(mLamp->Glow, 5);
}

TEST_F(Clips, DisturbNothingWhileTheyStandStill)
{
    AnimationClip *clip = Ramp("up", "Glow", 0, 10, R"(, "Wrap": "HOLD")");
    mPost->Add<Animation>()->Clips = {clip};
    // Only the frames at 0.5 and 1 second change the glow. The clip then holds its end, and equal
    // values don't count as a change.
    for (int i = 0; i < 5; ++i) Frame::Run(0.5);
    EXPECT_EQ(mLamp->Animated, 2);
    // The clip still holds, so the next frame puts its 10 back over a value from outside, and that
    // does count.
    mLamp->Glow = 3; // by somebody else
    Frame::Run(0.5);
    EXPECT_EQ(mLamp->Glow, 10);
    EXPECT_EQ(mLamp->Animated, 3);
}

TEST_F(Clips, RunEvenlyForDays)
{
    AnimationClip *clip = Ramp("up", "Glow", 0, 1, R"(, "Wrap": "LOOP")");
    auto *animation = mPost->Add<Animation>();
    animation->Clips = {clip};
    Frame::Run(0);
    // Time has to be finer than a float, whose steps at 300,000 are 1/32 second. Each frame of
    // 1/60 would be rounded up to that, and 30 frames would give 0.94 instead of 0.5.
    animation->Find("up")->SetTime(300'000);
    for (int i = 0; i < 30; ++i) Frame::Run(1.0 / 60);
    EXPECT_NEAR(mLamp->Glow, 0.5f, 1e-3f);
}

TEST_F(Clips, FadeInAtTheirEndIfTheyRunBackwards)
{
    Ramp("still", "Glow", 0, 0);
    Ramp("up", "Glow", 0, 10);
    auto *animation = mPost->Add<Animation>();
    animation->Clips = {static_cast<AnimationClip *>(mAssets[0].Get()), static_cast<AnimationClip *>(mAssets[1].Get())};
    Frame::Run(0.1);
    animation->Find("up")->SetSpeed(-1);
    // At speed -1 the clip begins at its end and not at 0, so after 0.2 seconds it stands at 8.
    animation->CrossFade("up", 0.2f);
    Frame::Run(0.2);
    EXPECT_TRUE(animation->IsPlaying("up"));
    EXPECT_NEAR(mLamp->Glow, 8, 1e-3f);

    // Otherwise the animation would go on writing the same glow as the animator below.
    animation->Stop("");
    Animator *animator = Steer({{"Still", animation->Clips[0]}, {"Back", animation->Clips[1], -1}},
                               {{.To = "Back", .Trigger = "Go", .Seconds = 0.2f},
                                {.From = "Back", .To = "Still", .AtEnd = true},
                                {.From = "Back", .To = "Back", .Trigger = "Again"}});
    animator->SetTrigger("Go");
    Frame::Run(0.2);
    EXPECT_NEAR(mLamp->Glow, 8, 1e-3f);
    // A transition from a state to itself starts it anew, here at the end again: 0.5 seconds back
    // from 10 gives 5, not 3.
    animator->SetTrigger("Again");
    Frame::Run(0.5);
    EXPECT_NEAR(mLamp->Glow, 5, 1e-3f);
    // This frame brings the clip to its beginning, which is its end when played backwards. The
    // transition for it is only taken in the next frame.
    Frame::Run(0.5);
    EXPECT_EQ(animator->State(), "Back");
    Frame::Run(0.1);
    EXPECT_EQ(animator->State(), "Still");
    // The speed of the state is still -1, so Back begins at its end. The two minus signs then run
    // it forwards from there, and it stays at 10.
    animator->Speed = -1; // backwards as a whole
    animator->SetTrigger("Go");
    Frame::Run(0.2);
    EXPECT_EQ(animator->State(), "Back");
    EXPECT_NEAR(mLamp->Glow, 10, 1e-3f);
}

TEST_F(Clips, FadeOnFromWhereAFadeWasBrokenOff)
{
    AnimationClip *low = Ramp("low", "Glow", 0, 0), *high = Ramp("high", "Glow", 10, 10);
    auto *animation = mPost->Add<Animation>();
    animation->Clips = {low, high};
    Frame::Run(0);
    animation->CrossFade("high", 0.2f);
    Frame::Run(0.1);
    // The broken fade stood at 5, and the new one starts from there: after 0.01 of 0.2 seconds 5 *
    // 0.95 = 4.75. Starting from the whole high clip would give 9.5.
    animation->CrossFade("low", 0.2f);
    Frame::Run(0.01);
    EXPECT_NEAR(mLamp->Glow, 4.75f, 1e-3f);
    animation->Stop("");

    Animator *animator =
        Steer({{"Low", low}, {"High", high}}, {{.From = "Low", .To = "High", .Trigger = "Up", .Seconds = 0.2f},
                                               {.From = "High", .To = "Low", .Trigger = "Down", .Seconds = 0.2f}});
    animator->SetTrigger("Up");
    Frame::Run(0.1);
    EXPECT_NEAR(mLamp->Glow, 5, 1e-3f);
    animator->SetTrigger("Down");
    Frame::Run(0.01);
    EXPECT_NEAR(mLamp->Glow, 4.75f, 1e-3f);
    Frame::Run(0.19);
    EXPECT_NEAR(mLamp->Glow, 0, 1e-3f);
}

TEST_F(Clips, TurnBonesAsAWhole)
{
    Transform &lamp = mLamp->Transform();
    // Keys may come out of order, and the latest one, at 2, gives the length. Turning from 350 to
    // 10 degrees goes the short way through 0: at 0.125, a quarter of the way, it is 355. With
    // Jumps a value holds until the next key, so the post is still at 1 at 0.99 seconds.
    AnimationClip *clip = Read("nod", R"("Motions": [
        { "Path": "Lamp", "Positions": [[2, [4, 0, 0]], [0, [0, 0, 0]]], "Scales": [[0, [2, 2, 2]]],
          "Rotations": [[0, [0, 350, 0]], [0.5, [0, 10, 0]], [2, [0, 10, 0]]] },
        { "Path": "", "Positions": [[0, [1, 0, 0]], [1, [2, 0, 0]]], "Jumps": true }])");
    EXPECT_EQ(clip->Length(), 2);
    struct Case
    {
        float Time, Turn, X, OwnX;
    };
    for (const auto &[time, turn, x, ownX] :
         {Case{-1, 350, 0, 1}, {0.125f, 355, 0.25f, 1}, {0.25f, 0, 0.5f, 1}, {0.99f, 10, 1.98f, 1}, {5, 10, 4, 2}})
    {
        clip->Sample(*mPost, time);
        // Compares where the turned x axis points, since the same rotation can be written with
        // different angles.
        EXPECT_LT(glm::distance(lamp.LocalRotation() * Vector3(1, 0, 0), FromEuler({0, turn, 0}) * Vector3(1, 0, 0)),
                  1e-3f)
            << time;
        EXPECT_NEAR(lamp.LocalPosition().x, x, 1e-5f) << time;
        EXPECT_EQ(mPost->Transform().LocalPosition().x, ownX) << time;
        EXPECT_EQ(lamp.LocalScale(), Vector3(2));
    }

    AnimationClip *other = Read("other", R"("Motions": [{ "Path": "Lamp", "Rotations": [[0, [0, 270, 0]]] }])");
    AnimationPose pose(*mPost);
    pose.Add(*clip, 2, 0.5f); // 10 degrees
    // Halfway between 10 and 270 degrees by the short way, -90, is -40 or 320. Only the first clip
    // has positions, so its weight of a half counts as the whole there and x is 4, not 2.
    pose.Add(*other, 0, 0.5f);
    pose.Write();
    EXPECT_NEAR(lamp.LocalAngles().y, 320, 1e-2f);
    EXPECT_NEAR(lamp.LocalPosition().x, 4, 1e-5f); // alone in saying so
    const int animated = mLamp->Animated;
    pose.Add(*other, 0, 1);
    pose.Write();
    const uint32_t version = lamp.Version();
    // The clip has a single key, so time 1 gives the same rotation as time 0. Writing it again
    // must neither call OnAnimated nor raise the version of the transform.
    pose.Add(*other, 1, 1);
    pose.Write();
    EXPECT_EQ(mLamp->Animated, animated + 1); // the second changed nothing
    EXPECT_EQ(lamp.Version(), version);
}

TEST_F(Clips, TellWhatPlaysAndTakeOtherClips)
{
    AnimationClip *up = Ramp("up", "Glow", 0, 10), *red = Ramp("red", "Shade.r", 0, 1);
    auto *animation = mPost->Add<Animation>();
    animation->Clips = {up, red};
    animation->PlaysAtStart = false;
    animation->SetWrap(EAnimationWrap::LOOP); // whatever the clips say
    for (const auto &state : animation->States()) state->SetSpeed(0.5f);
    EXPECT_EQ(animation->Current(), nullptr);
    animation->Play("up");
    // With true, red joins up instead of stopping it. At speed 0.5, 2.5 seconds are 1.25, which
    // LOOP turns into 0.25.
    animation->Play("red", true);
    Frame::Run(2.5);
    EXPECT_NEAR(mLamp->Glow, 2.5f, 1e-4f);
    EXPECT_NEAR(mLamp->Shade.r, 0.25f, 1e-4f);
    animation->CrossFade("red", 1);
    EXPECT_EQ(animation->Current()->Name, "red");

    const auto state = animation->Find("up");
    AnimationClip *higher = Ramp("up", "Glow", 100, 200);
    // With an empty name the clip goes by its own, up, and takes the place of the old clip in the
    // same state. Its speed of 0.5 stays, so a second later the glow is 150. Another name makes
    // another state of the same clip.
    animation->AddClip(higher, "");
    animation->AddClip(red, "glow red");
    animation->Play("up");
    Frame::Run(1);
    EXPECT_NEAR(mLamp->Glow, 150, 1e-3f);
    EXPECT_EQ(animation->Find("up"), state);
    EXPECT_EQ(animation->States().size(), 3u);
    animation->Stop("");

    Animator *animator = Steer({{"Rest", red}, {"up", up}}, {});
    EXPECT_EQ(animator->Clip(), red); // before its first frame
    animator->Play("up", 0);
    Frame::Run(0.5);
    // The state takes the other clip where it stands: 0.5 and 0.25 seconds lead to 175, not back
    // to the start.
    animator->Controller->States[1].Clip = higher;
    Frame::Run(0.25);
    EXPECT_EQ(animator->State(), "up");
    EXPECT_NEAR(mLamp->Glow, 175, 1e-3f);
}

TEST_F(Clips, ObeyScripts)
{
    auto *animation = mPost->Add<Animation>();
    animation->Clips = {Ramp("up", "Glow", 0, 10), Ramp("down", "Glow", 20, 20)};
    LuaEnvironment lua;
    lua.Globals().Set("animation", animation);
    lua.Globals().Set("animator", Steer({{"Rest", animation->Clips[1]}, {"up", animation->Clips[0]}}, {}));
    lua.Globals().Set("lamp", mLamp);
    // No frames run here; the script moves time itself. Sample writes 7.5 but leaves the playing
    // time at 0.5, so 0.35 seconds at speed 2 lead to 1.2, which loops to 0.2 and a glow of 2. A
    // fade that lasts NaN seconds switches over at once, and times or speeds that aren't finite
    // must not spoil the 20. Without a controller the animator answers with nil, an empty name and
    // 0 instead of an error.
    lua.Run(R"(
        animation:Play()
        for _, state in ipairs(animation.States) do state.Speed = 2 end
        animation:Advance(0.25)
        assert(lamp.Glow == 5 and animation.Current.Name == "up" and animation.Current.NormalizedTime == 0.5)
        animation.Clips[1]:Sample(animation.Owner, 0.75)
        assert(lamp.Glow == 7.5)
        animation.Clips[1].Wrap = Engine.EAnimationWrap.LOOP
        animation:Advance(0.35)
        assert(math.abs(lamp.Glow - 2) < 0.001)

        animation:CrossFade("down", 0 / 0)
        assert(animation:IsPlaying("down") and not animation:IsPlaying("up"))
        animation:CrossFade("down", -1)
        assert(not animation:Play("none") and animation:Find(5) == nil)
        animation:AddClip(nil)
        animation.Current.Time = 0 / 0
        animation.Current.Speed = 1 / 0
        animation:Advance(0.1)
        assert(lamp.Glow == 20)
        animation:Stop()
        assert(animation.Current == nil)

        assert(animator.Clip.Name == "down" and animator:Play(animator:Clips()[2].Name))
        animator.Speed = 0.5
        animator:Advance(1)
        assert(lamp.Glow == 5 and animator.State == "up")
        animator.Controller = nil
        assert(animator.Clip == nil and animator.State == "" and animator.Length == 0)
        animator:Advance(1)
    )",
            "test");
}
