/*
 * Checks the tweens that move, fade, turn and scale objects, the ones that play others, and what
 * they tell their listeners, scripts and sounds. Most tests add a tween to an object, start it
 * with Play, let frames go by with Pass and compare its value; Sample sets a point of the way
 * without any time passing. Tweens that play others get their parts through DoInsert before they
 * start. The end of a tween may come within Play itself, and EndUse brings an object to where its
 * tweens would have ended without telling anybody.
 */
#include "client/audio/SoundManager.h"
#include "client/ui/tween/CompositeTweens.h"
#include "client/ui/tween/TweenPosition.h"
#include "client/ui/tween/ValueTweens.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "tests/client/assets/Shop.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::UI;
using Method = UITweener::Method;
using Style = UITweener::Style;

namespace
{
class Movements : public testing::Test
{
protected:
    // Also after a test that stopped halfway, the next one finds the usual speed and no objects of
    // this one.
    ~Movements() override
    {
        Time::Scale = 1;
        Scene::EndAll();
        Objects::Sweep();
    }

    static void Pass(double aSeconds)
    {
        // An eighth of a second has no rounding error in binary, so sums of frames are exact.
        // Other times are rounded to whole frames.
        for (int i = 0; i < int(std::lround(aSeconds / 0.125)); ++i) Frame::Run(0.125);
    }
    template <class T>
    T *Add()
    {
        SceneObject *object = SceneObject::Make("Thing");
        Pass(0.125); // its first frame is over
        return object->Add<T>();
    }
};

/// With the game's own curves and sounds.
class GameMovements : public Shop
{
protected:
    GameMovements()
    {
        // The keys are time, value, and the slopes before and behind: the curve leaves 0 with
        // slope 1 and reaches 2 with slope 3.
        Pack({{"AnimationCurve/jump.asset", R"({ "type": "Quillmark.UIAnimationCurve.AnimationCurveData",
                                                 "animationCurve": { "Keys": [[0, 0, 0, 1], [1, 2, 3, 0]] } })"},
              {"settings/soundbanksinfoprofile.asset", R"({ "type": "ScrObjData.SoundBanksInfoProfile" })"}});
        Begin();
    }
};
}

TEST_F(Movements, TakeTheirTimeAndTellTheirEnd)
{
    auto *tween = Add<TweenPosition>();
    Pass(0.125);
    tween->to = {8, 0, 4};
    tween->delay = 0.5f;
    std::string told;
    tween->SetOnFinished([&] { told += "end "; });
    tween->SetOneShotOnFinishedEx([&] { told += "once "; });
    // Adds a listener while the end is being told. It must not be called in the same round, hence
    // "end once " first and "new" only at the next end. The one for once is gone by then.
    tween->AddOnFinished([&, tween] { tween->AddOnFinished([&] { told += "new "; }); });

    tween->Play(true, "", true);
    Pass(0.375);
    EXPECT_EQ(tween->value(), Vector3()) << "it waits";
    Pass(0.5);
    EXPECT_GT(tween->value().x, 2);
    EXPECT_LT(tween->value().x, 6);
    Pass(1);
    EXPECT_EQ(tween->value(), Vector3(8, 0, 4));
    EXPECT_FALSE(tween->isPlaying());
    EXPECT_EQ(told, "end once ");

    told.clear();
    tween->Play(false, "", true); // back from where it is, without a delay
    Pass(2);
    EXPECT_EQ(tween->value(), Vector3());
    EXPECT_EQ(told, "new end ");

    // It turns at both ends and never finishes. Frames needn't meet the turning point exactly, so
    // the greatest value seen may fall a little short of 8.
    tween->style = Style::PingPong;
    tween->Play(true, "", true);
    float most = 0;
    for (int i = 0; i < 40; ++i)
    {
        Pass(0.125);
        most = std::max(most, tween->value().x);
        EXPECT_GE(tween->value().x, 0);
    }
    EXPECT_NEAR(most, 8, 1.1);
    EXPECT_TRUE(tween->isPlaying());

    // A frame moves the factor by only 1.25e-8, less than half the distance between neighbouring
    // floats at 0.5, about 6e-8. Added to a float, each step would be lost; after 100 seconds they
    // must make 1e-5.
    tween->duration = 1e7f; // it moves with each frame then, too
    tween->SetTweenFactor(0.5f);
    tween->PlayLogic(true, "", true);
    Pass(100);
    EXPECT_NEAR(tween->tweenFactor() - 0.5f, 1e-5f, 1e-6f);
}

TEST_F(Movements, EaseInManyWays)
{
    auto *tween = Add<TweenValue>();
    tween->to = 1;
    struct Case
    {
        Method How;
        bool IsSteep;
        float Quarter, Half;
    };
    // EaseIn at a quarter is 1 - sin(67.5 degrees) = 0.0761, and the steeper one is its square,
    // 0.0058. The two bounces mirror each other, as 0.7656 and 0.2344 at the half show.
    for (const auto &[how, isSteep, quarter, half] : {Case{Method::Linear, false, 0.25f, 0.5f},
                                                      {Method::EaseIn, false, 0.0761f, 0.2929f},
                                                      {Method::EaseIn, true, 0.0058f, 0.0858f},
                                                      {Method::EaseOut, false, 0.3827f, 0.7071f},
                                                      {Method::EaseOut, true, 0.6189f, 0.9142f},
                                                      {Method::EaseInOut, false, 0.0908f, 0.5f},
                                                      {Method::EaseInOut, true, 0.0165f, 0.5f},
                                                      {Method::BounceIn, false, 0.473f, 0.7656f},
                                                      {Method::BounceOut, false, 0.0273f, 0.2344f}})
    {
        tween->method = how;
        tween->steeperCurves = isSteep;
        tween->Sample(0.25f, false);
        EXPECT_NEAR(tween->value, quarter, 1e-3f) << int(how) << isSteep;
        tween->Sample(0.5f, false);
        EXPECT_NEAR(tween->value, half, 1e-3f) << int(how) << isSteep;
        // A factor beyond the end is held at 1.
        tween->Sample(2, false);
        EXPECT_NEAR(tween->value, 1, 1e-3f);
    }
}

TEST_F(Movements, MoveWhatIsThere)
{
    auto *alpha = Add<TweenAlpha>();
    EXPECT_EQ(alpha->value(), 0) << "there is nothing to fade";
    SceneObject &card = *SceneObject::Make("Card");
    auto *image = card.Add<Image>();
    TweenAlpha::Begin(card, 0, 0.5f);
    EXPECT_EQ(image->Color().a, 0.5f);
    auto *group = card.Add<CanvasGroup>();
    // The tween made for the Image has to go before Begin can make one that finds the CanvasGroup.
    // That one is preferred, and the Image keeps its 0.5.
    DestroyNow(card.Get<TweenAlpha>());
    TweenAlpha::Begin(card, 0, 0.25f);
    EXPECT_EQ(group->Alpha, 0.25f);
    EXPECT_EQ(image->Color().a, 0.5f);

    card.MakeRect().SetAnchoredPosition3D({1, 1, 7});
    // The depth of 9 asked for is not taken over; only x and y move.
    auto *position = TweenPosition::Begin(card, 0.25f, {9, 9, 9}, false);
    Pass(1);
    EXPECT_EQ(position->value(), Vector3(9, 9, 7)) << "rects keep their depth";
    TweenRotation::Begin(card, 0, FromEuler({0, 0, 90}));
    EXPECT_NEAR(card.Transform().LocalAngles().z, 90, 1e-3);

    LuaEnvironment lua;
    lua.Globals().Set("card", &card);
    // A duration of 0 puts the scale at 2 within Begin, so the script can check it without a
    // frame; the second Begin takes its time from there. Without a curve for y the path is
    // straight and ends at 5, 3.
    lua.Run(R"lua(
        local tween = Quillmark.UI.TweenScale.Begin(card, 0, Engine.Vector3(2, 2, 2))
        assert(tween.value.x == 2 and card.Transform.LocalScale.y == 2)
        Quillmark.UI.TweenScale.Begin(card, 0.25, Engine.Vector3(3, 3, 3))
        local number, heard = card:Add(TweenValue), 0
        number.to = 5
        number:SetGetter(function(value) heard = value end)
        number:Sample(1, true)
        assert(heard == 5)

        local curve = Quillmark.UI.TweenCurve.Begin(card, 0.25, Engine.Vector3(5, 3, 0))
        curve.mPathCurveY = nil -- straight
        curve:PlayCurve(true, nil, nil, nil))lua",
            "test");
    Pass(0.5);
    EXPECT_EQ(card.MakeRect().AnchoredPosition(), Vector2(5, 3));
    EXPECT_EQ(card.Transform().LocalScale(), Vector3(3)) << "it had been put there at once before";

    auto *world = Add<TweenPosition>();
    world->worldSpace = true;
    lua.Globals().Set("thing", &world->Owner());
    // Begin leaves worldSpace as the tween already on the object has it, unless the last argument
    // says otherwise.
    lua.Run("assert(Quillmark.UI.TweenPosition.Begin(thing, 1, Engine.Vector3(1, 1, 1)).worldSpace)", "test");
    lua.Run("assert(not Quillmark.UI.TweenPosition.Begin(thing, 1, Engine.Vector3(1, 1, 1), false).worldSpace)",
            "test");

    SceneObject &hidden = *SceneObject::Make("Hidden");
    hidden.Add<Image>();
    hidden.SetActive(false);
    // The object is inactive, yet Begin reads from the Image where the fading starts.
    EXPECT_EQ(TweenAlpha::Begin(hidden, 1, 0)->from, 1);
}

TEST_F(Movements, FadeMeshes)
{
    auto *paint = Material::Of(nullptr);
    paint->Colors["_Color"] = {1, 0.5f, 0.25f};
    SceneObject &buoy = *SceneObject::Make("Buoy");
    auto *look = buoy.Add<MeshRenderer>();
    look->SetMaterial(paint);
    SceneObject::Make("Other")->Add<MeshRenderer>()->SetMaterial(paint);
    // Two renderers share the material, so fading one must give it a material of its own. Its
    // colour keeps red, green and blue, and only alpha falls to 0.5.
    const auto *tween = TweenAlpha::Begin(buoy, 1, 0.5f);
    EXPECT_EQ(tween->from, 1);
    Pass(2);
    EXPECT_EQ(tween->value(), 0.5f);
    EXPECT_EQ(*look->Material()->Colors.Find("_Color"), Color(1, 0.5f, 0.25f, 0.5f));
    EXPECT_TRUE(look->Material()->IsSeenThrough());
    EXPECT_EQ(paint->Colors.Find("_Color")->a, 1) << "others stay as they are";
    TweenAlpha::Begin(buoy, 1, 1);
    Pass(2);
    EXPECT_FALSE(look->Material()->IsSeenThrough()) << "it has its shadows again";
    // Made by the test itself and not with an object, so it is taken away here.
    DestroyNow(paint);
}

TEST_F(Movements, TellScriptsOfTheirEndAndTheirTurns)
{
    LuaEnvironment lua;
    lua.Globals().Set("tween", Add<TweenValue>());
    // Of the listeners only the first is left at the end: it is removed and added again, the
    // second is removed through an EventDelegate of its own, and print and nil were never there.
    // The turn to -1 raises an error, but the tween runs back and tells its end all the same.
    lua.Run(R"lua(
        heard = ""
        local function first() heard = heard .. "first " end
        local function second() heard = heard .. "second " end
        tween.duration = 0.5
        tween:AddOnFinished(first)
        tween:AddOnFinished(second)
        tween:RemoveOnFinished(first)
        tween:RemoveOnFinished(print)
        tween:RemoveOnFinished(nil)
        tween:AddOnFinished(first)
        tween:RemoveOnFinished(EventDelegate(second))
        tween.changeDirEvent = function(way)
            heard = heard .. way .. " "
            if way < 0 then error("it turns") end
        end
        tween:Play(true, "", true))lua",
            "test");
    Pass(1);
    const ExpectedLine line("it turns");
    lua.Run("tween:Play(false, '', true)", "test");
    Pass(1);
    // The way is the same as in the last run, so no further -1 is heard, only the end.
    lua.Run("tween:ResetToBeginning() tween:Play(false, '', true)", "test"); // the same way as before
    Pass(1);
    EXPECT_EQ(lua.Globals().Get<std::string>("heard"), "1 first -1 first first ");
}

TEST_F(Movements, EndWhateverTheirListenersDo)
{
    auto *tween = Add<TweenValue>();
    tween->to = 1;
    tween->SetGetter([](float) { throw std::runtime_error("no such bar"); });
    const ExpectedLine line("no such bar");
    bool isOver = false;
    tween->SetOnFinished([&] { isOver = true; });
    tween->Play(true, "", true);
    Pass(2);
    EXPECT_FALSE(tween->isPlaying());
    EXPECT_TRUE(isOver);

    auto *other = Add<TweenValue>();
    // Names the method to call on the other tween, which must be stopped when this one ends.
    const auto ended = std::make_shared<EventDelegate>(other, "Stop");
    tween->SetOnFinished(ended);
    tween->SetGetter({});
    other->Play(true, "", true);
    // The tween already stands at its end, so it ends within this call, and the other is stopped
    // without a frame in between.
    tween->Play(true, "", true);
    EXPECT_FALSE(other->isPlaying());
    tween->RemoveOnFinished(*ended);
    EXPECT_TRUE(tween->onFinished.empty());
}

TEST_F(GameMovements, FollowCurvesByTheirNames)
{
    auto *tween = SceneObject::Make("Ball")->Add<TweenValue>();
    tween->to = 1;
    tween->PlayLogic(true, "jump", true);
    tween->Sample(0.5f, false);
    // Halfway the curve has 2 / 2 + (1 - 3) / 8 = 0.75. At the end it gives 2, so the value goes
    // past the tween's own goal of 1.
    EXPECT_NEAR(tween->value, 0.75f, 1e-3f);
    tween->Sample(1, false);
    EXPECT_EQ(tween->value, 2);
    auto *curve = SceneObject::Make("Ball")->Add<TweenCurve>();
    curve->to = {1, 1, 1};
    curve->SetCurve("", "jump", nullptr);
    curve->Sample(1, false);
    EXPECT_EQ(curve->value(), Vector3(1, 2, 0));
}

TEST_F(GameMovements, SoundWhereTheyPass)
{
    std::string heard;
    const Delegate<void(const std::string &, const std::string &, ELine)> listener =
        [&](const std::string &aLine, const std::string &, ELine)
    {
        const size_t name = aLine.find("eventName:");
        // "eventName:" has ten letters, and the length takes in the blank behind the name, so the
        // names heard stay apart.
        if (name != aLine.npos) heard += aLine.substr(name + 10, aLine.find(' ', name) - name - 9);
    };
    // Kept in a variable because the same delegate is needed to take it off again; it writes to a
    // string that ends with this test.
    Console::OnLine += listener;
    SoundManager::Instance().MuteAudio(true); // which tells what would be heard

    SceneObject &door = *SceneObject::Make("Door");
    auto *trigger = door.Add<AudioEventTrigger>();
    trigger->componentType = AudioEventTrigger::ComponentType::Tween;
    // Each sound has the part of the way where it is heard. "Shut" is marked false and is heard
    // only on the way back, where the others are silent.
    trigger->tweenTypeList = {{{"Creak"}, 0}, {{"Squeak"}, 0.5f}, {{"Bang"}, 1}, {{"Shut"}, 0.25f, false}};
    auto *tween = door.Add<TweenValue>();
    tween->Play(true, "", true);
    Run(20);
    EXPECT_EQ(heard, "") << "nobody has asked for sounds";
    tween->playForwardAudio = true;
    tween->ResetToBeginning();
    tween->Play(true, "", true);
    // "Creak" lies at 0 and is heard within Play, before any frame. Each exchange empties the
    // string for the next step.
    EXPECT_EQ(std::exchange(heard, ""), "Creak ");
    Run(20);
    EXPECT_EQ(std::exchange(heard, ""), "Squeak Bang ");
    tween->Play(false, "", true);
    Run(20);
    EXPECT_EQ(std::exchange(heard, ""), "Shut ");
    tween->style = Style::PingPong;
    tween->ResetToInit();
    tween->Play(true, "", true);
    Run(30);
    // Thirty frames hold a way there, one back and another there, so "Shut" comes once, between
    // two rounds of the others.
    EXPECT_EQ(std::exchange(heard, ""), "Creak Squeak Bang Shut Creak Squeak Bang ");

    SoundManager::Instance().MuteAudio(false);
    Console::OnLine -= listener;
}

TEST_F(Movements, PlayOthers)
{
    const auto makeParts = [](CompositeTween *aWhole)
    {
        std::vector<TweenValue *> parts;
        for (int i = 1; i <= 2; ++i)
        {
            parts.push_back(aWhole->Owner().Add<TweenValue>());
            parts.back()->to = 1;
            // The parts last 0.5 and 1 second. Together they take as long as the longest, 1; in a
            // row they take the sum, 1.5.
            parts.back()->duration = float(i) / 2;
        }
        return parts;
    };
    auto *together = Add<TweenParallel>();
    const auto both = makeParts(together);
    for (TweenValue *part : both) together->DoInsert(part);
    together->Play(true, "", true);
    EXPECT_EQ(together->GetTweenTime(), 1);
    Pass(0.25);
    EXPECT_GT(both[0]->value, 0);
    EXPECT_GT(both[1]->value, 0);
    Pass(2);
    EXPECT_EQ(both[1]->value, 1);

    auto *row = Add<TweenSequence>();
    const auto each = makeParts(row);
    for (TweenValue *part : each) row->DoInsert(part);
    Pass(0.125);
    row->Play(true, "", true);
    EXPECT_EQ(row->GetTweenTime(), 1.5f);
    Pass(0.25);
    EXPECT_GT(each[0]->value, 0);
    EXPECT_EQ(each[1]->value, 0) << "its turn has not come";
    // 0.875 seconds have passed now: the first part ended at 0.5, and the second is under way.
    Pass(0.625);
    EXPECT_EQ(each[0]->value, 1);
    EXPECT_GT(each[1]->value, 0);

    auto *group = Add<TweenGroup>();
    auto *member = group->Owner().Add<TweenValue>();
    member->tweenGroup = 3;
    member->to = 1;
    Pass(0.125);
    // The only member has the number 3, so starting 2 must leave it at 0.
    group->Begin(2);
    Pass(1);
    EXPECT_EQ(member->value, 0);
    group->Begin(3);
    Pass(2);
    EXPECT_EQ(member->value, 1);
}

TEST_F(Movements, LeaveAllAsAtTheirEndToWhoeverTheirRowServesNext)
{
    const struct
    {
        const char *What;
        Style Kind;
        float From, To;
        bool IsForward;
        float Delay, Speed, Wanted;
    } cases[] = {
        {"one that appears", Style::Once, 0, 1, true, 0, 1, 1},
        {"one that leaves", Style::Once, 1, 0, true, 0, 1, 0},
        {"one that appears backwards", Style::Once, 1, 0, false, 0, 1, 1},
        {"one that waits to appear", Style::Once, 0, 1, true, 1, 1, 1},
        {"one that appears as the game is halted", Style::Once, 0, 1, true, 0, 0, 1},
        {"one that pulses has no end", Style::PingPong, 1, 2, true, 0, 1, 1},
        {"nor has one that turns", Style::Loop, 1, 2, true, 0, 1, 1},
    };
    // What runs once has to come to rest at its end: at To when played forwards, at From when
    // played backwards, even if it still waits or the game is halted. What repeats has no end and
    // goes back to From.
    for (const auto &[what, kind, from, to, isForward, delay, speed, wanted] : cases)
    {
        SCOPED_TRACE(what);
        auto *tween = Add<TweenScale>();
        tween->style = kind;
        tween->from = Vector3(from);
        tween->to = Vector3(to);
        tween->delay = delay;
        // Fails the test when called, as an object given to a new use must not tell the old one of
        // an end.
        tween->SetOnFinished([] { ADD_FAILURE() << "told"; });
        isForward ? tween->ResetToBeginning() : tween->ResetToEnd();
        tween->PlayLogic(isForward, "", true);
        Pass(0.25);
        Time::Scale = speed;
        Pass(0.25);
        // Hidden before its use ends, as a row that leaves the sight; the frames after it is shown
        // again must not move it on.
        tween->Owner().SetActive(false);
        EndUse(tween->Owner());
        tween->Owner().SetActive(true);
        Time::Scale = 1;
        Pass(2);
        EXPECT_EQ(tween->value(), Vector3(wanted));
    }

    // Those of a row that have yet to begin, too, and a number that nobody hears of any more.
    auto *first = Add<TweenValue>();
    auto *next = first->Owner().Add<TweenScale>();
    next->from = Vector3(0);
    auto *whole = first->Owner().Add<TweenSequence>();
    for (UITweener *part : std::initializer_list<UITweener *>{first, next}) whole->DoInsert(part);
    first->to = 8;
    int told = 0;
    first->SetGetter([&](float) { ++told; });
    whole->Play(true, "", true);
    Pass(0.5);
    EXPECT_EQ(next->value(), Vector3(0));
    // Counted before EndUse, so neither that call nor later frames may tell the old listener
    // anything, although the number itself has not reached 8.
    const int before = told;
    EndUse(first->Owner());
    Pass(2);
    EXPECT_EQ(next->value(), Vector3(1));
    EXPECT_EQ(told, before);

    // In rows that stay in sight, such as a wheel's, some go on: what has no end, and how the row itself appears.
    for (const auto &[kind, isOfRow] : {std::pair(Style::PingPong, false), {Style::Once, true}})
    {
        // The object stays active here, unlike above. What repeats, and what plays by itself
        // through autoPlay, must then run on instead of jumping to its end.
        auto *tween = Add<TweenScale>();
        tween->style = kind;
        tween->autoPlay = isOfRow;
        tween->PlayLogic(true, "", true);
        Pass(0.25);
        EndUse(tween->Owner());
        EXPECT_TRUE(tween->isPlaying());
    }
}

TEST_F(Movements, PlayEachOfTheOthersOnceAndLastAsLongAsTheyDo)
{
    std::string ends;
    std::map<std::string, float> values;
    const auto named = [&](UITweener *aTween, const std::string &aName)
    {
        aTween->SetOnFinished([&, aName] { ends += aName + " "; });
        return aTween;
    };
    const auto part = [&](const std::string &aName, float aSeconds, float aDelay = 0)
    {
        auto *tween = SceneObject::Make(aName)->Add<TweenValue>();
        tween->duration = aSeconds;
        tween->delay = aDelay;
        tween->to = 1;
        // Within one run a value may only grow. The exchange stores the new one and returns the
        // last, so a part that is started twice falls back and is found out.
        tween->SetGetter([&, aName](float aValue)
                         { EXPECT_GE(aValue, std::exchange(values[aName], aValue)) << aName << " begins again"; });
        return named(tween, aName);
    };
    const auto all = [&]<class T>(T *aWhole, const std::string &aName, std::initializer_list<UITweener *> aParts)
    {
        for (UITweener *tween : aParts) aWhole->DoInsert(tween);
        return named(aWhole, aName);
    };
    const auto together = [&](const std::string &aName, std::initializer_list<UITweener *> aParts)
    { return all(SceneObject::Make(aName)->Add<TweenParallel>(), aName, aParts); };
    const auto row = [&](const std::string &aName, std::initializer_list<UITweener *> aParts)
    { return all(SceneObject::Make(aName)->Add<TweenSequence>(), aName, aParts); };

    const struct
    {
        const char *What;
        std::function<UITweener *()> Make;
        double Seconds;
        const char *Ends;
    } cases[] = {
        {"a row beside a longer one",
         [&] {
             return together("all", {row("row", {part("a", 0.2f), part("b", 0.2f)}), part("c", 1)});
         },
         1, "a b row c all "},
        {"one that lasts less than a second", [&] { return together("all", {together("both", {part("a", 0.3f)})}); },
         0.3, "a both all "},
        {"two that play others, one after the other",
         [&]
         {
             return row("all", {together("first", {part("a", 0.2f), part("b", 0.4f)}),
                                together("second", {part("c", 0.4f), part("d", 0.2f)})});
         },
         0.8, "a b first d c second all "},
        {"many short ones",
         [&] {
             return row("all", {part("a", 0), part("b", 0.01f), part("c", 0), part("d", 0.01f)});
         },
         0.02, "a b c d all "},
        {"those that wait",
         [&] {
             return row("all", {part("a", 0.2f, 0.3f), part("b", 0.2f, 0.3f)});
         },
         1, "a b all "},
        {"itself",
         [&]
         {
             auto *whole = static_cast<TweenParallel *>(together("all", {part("a", 0.3f)}));
             // Put into itself, it must neither play without end nor last longer than its other
             // part.
             whole->DoInsert(whole);
             return whole;
         },
         0.3, "a all "},
    };
    constexpr double FRAME = 0.02;
    for (const float scale : {0.f, 0.1f, 1.f, 10.f})
        for (const auto &[what, make, seconds, expected] : cases)
        {
            SCOPED_TRACE(std::string(what) + " at the speed " + std::to_string(scale));
            Time::Scale = scale;
            UITweener *whole = make();
            // Set on the outermost only, yet all its parts have to keep the same pace at each
            // speed, even at 0.
            whole->ignoreTimeScale = true;
            Frame::Run(FRAME);
            for (int i = 0; i < 2; ++i) // again, too
            {
                ends.clear();
                // The second run begins at 0 again, which would look like a part begun twice.
                values.clear();
                // The first run passes false here and the second true; both have to give the same
                // times and ends.
                whole->Play(true, "", i);
                double took = 0;
                // The limit of 5 seconds lets a tween that never ends fail the test instead of
                // hanging it.
                for (; whole->isPlaying() && took < 5; took += FRAME) Frame::Run(FRAME);
                EXPECT_NEAR(took, seconds, 2.1 * FRAME);
                // One more frame, so that an end told late or twice would show in the list.
                Frame::Run(FRAME);
                EXPECT_EQ(ends, expected);
            }
        }
}
