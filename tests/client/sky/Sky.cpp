/*
 * Tests how the hour of a clock turns the sun and the moon, decides which of their lights shines
 * and ends up in the global shader values, where most checks read it back. The parts find one
 * another through static instances, so several tests put up a second sky and look at which one
 * counts after either is switched on, off or destroyed. Changes come from C++ calls, scripts or an
 * animation clip, with frames run in between where the effect may take them. The last two tests
 * need no scene and check astronomy and the dome's mesh.
 */
#include "client/sky/Heavens.h"
#include "client/sky/SkyBody.h"
#include "client/sky/TODManager.h"
#include "client/sky/uNimbDomeData.h"
#include "client/sky/uNimbReflectionProbeUpdater.h"
#include "client/sky/values/HashDataCollect.h"
#include "engine/animation/Animation.h"
#include "engine/animation/AnimationClip.h"
#include "engine/assets/DataAsset.h"
#include "engine/core/Json.h"
#include "tests/client/ui/ScriptDesk.h"

#include <cmath>
#include <nlohmann/json.hpp>

using namespace Engine;
using Names = HashDataCollect;

class Sky : public ScriptDesk
{
protected:
    template <class T>
    static T *Add()
    {
        return SceneObject::Make(std::string(ClassOf<T>().Name))->Add<T>();
    }
    static Vector4 Vector(const PropertyName &aName) { return ShaderValues::Global.Vectors[aName]; }

    /// All parts of one, with a zenith that goes from black at midnight to white at the next. Scripts know its clock.
    SceneObject *AddSky(float aHour)
    {
        // The gradient makes the hour readable: the zenith's grey grows evenly over the day, so at
        // 18 the shaders get 18 / 24 = 0.75, from which ShownHour() makes 18 again. Later tests
        // find both lights by the names of these children.
        return AddFor("clock",
                      R"({ "name": "Sky", "components": [
            { "type": "uNimbTimeline", "timeline": )" +
                          std::to_string(aHour) + R"( },
            { "type": "uNimbPro" },
            { "type": "uNimbLighting",
              "Sky": { "useGradientMode": true, "DayZenithColor": [[0, "#000000"], [1, "#ffffff"]] },
              "SceneLight": { "useGradientMode": true } }],
          "children": [
            { "name": "Sun", "components": [{ "type": "Engine.Light" }, { "type": "uNimbSun" }] },
            { "name": "Moon", "components": [{ "type": "Engine.Light" }, { "type": "uNimbMoon" }] }] })",
                      "uNimbTimeline");
    }
    /// The hour by what shaders see.
    static float ShownHour() { return Vector(Names::UNimbDayZenithColor).x * 24; }
};

TEST_F(Sky, TurnsSunAndMoonByTheHour)
{
    auto *sun = Add<uNimbSun>();
    auto *moon = Add<uNimbMoon>();
    auto *clock = Add<uNimbTimeline>();
    // The sun's expected path is a circle with the angle (hour - 6) * 15 degrees: 6 gives (1, 0),
    // 12 gives (0, 1) and 18 gives (-1, 0). The moon stands opposite, hence the minus before its
    // height.
    for (const auto &[hour, east, up] :
         {std::tuple(6.0f, 1.0f, 0.0f), {12, 0, 1}, {18, -1, 0}, {24, 0, -1}, {-1, 0, -1}})
    {
        clock->SetTimeline(hour);
        EXPECT_TRUE(glm::distance(sun->Direction(), Vector3(east, up, 0)) < 1e-4f) << hour;
        EXPECT_NEAR(moon->Direction().y, -up, 1e-4f) << hour;
    }
    // The loop ended with -1, which has become the end of the day, 24. Setting 24 itself gives 0,
    // so the same midnight can be read as either.
    EXPECT_EQ(clock->Timeline(), 24);
    clock->SetTimeline(24);
    EXPECT_EQ(clock->Timeline(), 0);
}

TEST_F(Sky, ShowsTheNewHourAtOnceAndThenKeepsStill)
{
    AddSky(18);
    EXPECT_NEAR(ShownHour(), 18, 0.01f) << "already in the frame in which it was made";
    auto *updater = SceneObject::Make("Probe")->Add<uNimbReflectionProbeUpdater>();
    EXPECT_TRUE(updater->m_bNeedUpdateProbe);
    Run("clock.Timeline = 6");
    EXPECT_NEAR(ShownHour(), 6, 0.01f);
    EXPECT_TRUE(Same(uNimbSun::DirectionNow(), {1, 0, 0}));
    EXPECT_TRUE(uNimbSun::instance->Light()->Enabled());
    EXPECT_FALSE(uNimbMoon::instance->Light()->Enabled());
    Run("clock.sunAndMoon.moonShadowRotation = 30; clock.Timeline = 6");
    // The vector holds the sine, the cosine and the angle itself: for 30 degrees 0.5, 0.866 and
    // 30.
    EXPECT_TRUE(Same(Vector3(Vector(Names::UNimbMoonShadowRotation)), {0.5f, 0.8660254f, 30}));
    // Run in each frame below, as a script might do. Turning the moon to the angles it already has
    // must not count as a change.
    constexpr const char *TURN = "uNimbMoon.instance.Owner.Transform.Angles = Engine.Vector3(10, 168, 0)";
    Run(TURN);
    Frame::Run(0.02);
    Frame::Run(0.02);

    int32_t events = 0;
    const Delegate<void()> count = [&] { ++events; };
    using Hub = uNimbInternal;
    Hub::Event *const all[] = {&Hub::UpdateAtmosphereEvent, &Hub::UpdateTimelineEvent, &Hub::UpdateCycleEvent,
                               &Hub::UpdateLightingEvent,   &Hub::UpdateProbeEvent,    &Hub::UpdatePrecomputeEvent};
    for (Hub::Event *event : all) *event += count;
    const ShaderValues &values = ShaderValues::Global;
    const auto versions = [&] { return std::tuple(values.Floats.Version(), values.Textures.Version()); };
    const auto before = versions();
    for (int32_t i = 0; i < 30; ++i)
    {
        Run(TURN);
        Frame::Run(0.02);
    }
    EXPECT_EQ(events, 0) << "the hour is the same";
    EXPECT_EQ(versions(), before);
    // A speed of 1 is an hour per second, so one second leads from 6 to 7.
    Run("clock.PlayAtRuntime, clock.PlaySpeed = true, 1");
    Pass(1);
    EXPECT_GT(events, 50);
    EXPECT_NEAR(ShownHour(), 7, 0.05f);
    // The events are static and outlive this test, while the delegate writes to a local variable,
    // so it has to be taken out again.
    for (Hub::Event *event : all) *event -= count;
}

TEST_F(Sky, GoesOnWhenAnotherOneEnds)
{
    AddSky(6)->Get<uNimbPro>()->nightSkyMode = uNimbPro::ENightSky::Static;
    const Ref<uNimbMoon> moon = uNimbMoon::instance;
    moon->Transform().SetRotation(FromEuler({10, 168, 0}));
    const Vector3 toMoon = moon->Direction();
    SceneObject *battle = AddSky(18);
    Frame::Run(0.02);
    EXPECT_NEAR(ShownHour(), 18, 0.01f) << "the last one counts";
    battle->SetActive(false);
    // After the last sky is switched off or destroyed, two frames are run before the first one
    // must show. Switching it on again has to work without any.
    Frame::Run(0.02);
    Frame::Run(0.02);
    EXPECT_NEAR(ShownHour(), 6, 0.01f);
    EXPECT_TRUE(Same(uNimbSun::DirectionNow(), {1, 0, 0}));
    battle->SetActive(true);
    EXPECT_NEAR(ShownHour(), 18, 0.01f);
    DestroyNow(battle);
    Frame::Run(0.02);
    Frame::Run(0.02);
    EXPECT_NEAR(ShownHour(), 6, 0.01f);
    EXPECT_TRUE(Same(uNimbMoon::DirectionNow(), toMoon)) << "no other clock has turned it";
}

TEST_F(Sky, IsLitByItsOwnSunAndMoonAlone)
{
    SceneObject *harbour = AddSky(12);
    const auto shining = [] { return Light::Active(); };
    const auto lightOf = [](const SceneObject &aSky, const char *aBody)
    { return std::vector{aSky.Transform().Find(aBody)->Owner().Get<Light>()}; };
    EXPECT_EQ(shining(), lightOf(*harbour, "Sun"));
    SceneObject *battle = AddSky(22);
    EXPECT_EQ(shining(), lightOf(*battle, "Moon"));
    battle->SetActive(false);
    EXPECT_EQ(shining(), lightOf(*harbour, "Sun"));
    battle->SetActive(true);
    harbour->SetActive(false);
    harbour->SetActive(true);
    EXPECT_EQ(shining(), lightOf(*harbour, "Sun"));
    DestroyNow(harbour);
    EXPECT_EQ(shining(), lightOf(*battle, "Moon"));

    // One that stands alone, such as a scene's own, takes the place of theirs, too.
    auto *sun = Add<Light>();
    sun->Owner().Add<uNimbSun>();
    uNimbTimeline::instance->SetTimeline(12);
    EXPECT_EQ(shining(), std::vector{sun});

    // Also if it is a copy of one whose light is out just now.
    DestroyNow(battle);
    // Both copies are made of `sun`. In the second round the first copy has already put out its
    // light, and the new copy must shine all the same.
    for (int i = 0; i < 2; ++i)
    {
        auto *copy = SceneObject::Copy(sun->Owner())->Get<Light>();
        EXPECT_EQ(shining(), std::vector{copy});
    }
}

TEST_F(Sky, IsDrawnByItsOwnMaterialHoweverOthersComeAndGo)
{
    // Two separate materials per sky let a check tell whose sky is drawn and whether it is by
    // night. They are assigned after the component is added, so SetSkyboxMaterial() has to apply
    // them.
    const auto add = [&](Transform *aParent)
    {
        SceneObject *sky = SceneObject::Make("Sky", aParent);
        uNimbPro::OtherSettings &looks = sky->Add<uNimbPro>()->other;
        for (Ref<Material> *look : {&looks.SkyboxMaterial_All, &looks.SkyboxMaterial_Night})
        {
            *look = Material::Of(nullptr);
            Keep(look->Get());
        }
        sky->Get<uNimbPro>()->SetSkyboxMaterial();
        return sky->Get<uNimbPro>();
    };
    const auto shown = []
    {
        Frame::Run(0.02);
        return SceneLight::Current()->Skybox;
    };
    const uNimbPro *harbour = add(nullptr);
    auto *states = harbour->Owner().Add<TODManager>();
    states->CurrentState = DayNightState::Other;
    EXPECT_EQ(shown(), harbour->other.SkyboxMaterial_All);

    SceneObject *scene = SceneObject::Make("Battle");
    scene->SetActive(false);
    const uNimbPro *battle = add(&scene->Transform());
    SceneObject::Make("Light", &scene->Transform())->Add<SceneLight>(); // is switched on and off after its sky
    scene->SetActive(true);
    SceneLight::Current()->Skybox = battle->other.SkyboxMaterial_All;
    scene->SetActive(false);
    EXPECT_EQ(shown(), harbour->other.SkyboxMaterial_All);

    scene->SetActive(true);
    // The harbour's state changes while the battle's sky is shown. That must not disturb the
    // picture, yet the night has to be there once the scene is gone.
    states->SetNight();
    EXPECT_EQ(shown(), battle->other.SkyboxMaterial_All) << "evening falls below it";
    DestroyNow(scene);
    EXPECT_EQ(shown(), harbour->other.SkyboxMaterial_Night);
}

// A disabled component still becomes the instance when its object is switched on and there is no
// other, so a script can find it. Once a sky with an enabled one has come, switching the object
// off and on must not win the place back.
TEST_F(Sky, IsKnownToThoseWhoSwitchItOn)
{
    SceneObject *sky = SceneObject::Make("Sky");
    sky->SetActive(false);
    sky->Add<uNimbLighting>()->SetEnabled(false);
    sky->SetActive(true);
    EXPECT_EQ(uNimbLighting::instance, sky->Get<uNimbLighting>());
    AddSky(12);
    sky->SetActive(false);
    sky->SetActive(true);
    EXPECT_NE(uNimbLighting::instance, sky->Get<uNimbLighting>()) << "another one counts";
}

TEST_F(Sky, BearsWhatScriptsDoToIt)
{
    AddSky(12);
    Run("sky, light = uNimbPro.instance, uNimbLighting.instance");
    for (const char *slip : {
             "clock.timeline = 0 / 0",
             "clock.Timeline = 0 / 0",
             "clock.timeline = 1e30",
             "clock.PlaySpeed = 0 / 0",
             "clock.PlaySpeed = 1e30",
             "clock.dayNightCycle.cycleSpeedCurve = Engine.AnimationCurve()",
             "clock.SunDirection = 0 / 0",
             "clock.type = uNimbTimeline.ETime.Realistic; clock.locationAndDate.latitude = 0 / 0",
             "clock.locationAndDate.month = 13; clock.locationAndDate.day = 2147483647; clock.Timeline = 23.99",
             "clock.locationAndDate.year = -2147483648",
             "sky.exposure, sky.moonSize, sky.precomputeParams.atmosphereThickness = 0 / 0, 0, -1",
             "sky.other.SkyboxMaterial_All = nil; sky:SetSkyboxMaterial()",
             "light.SceneLight.MainLightColor = Engine.Gradient(); light.lightingColor.lightIntensity = 0 / 0",
         })
    {
        Run("clock.PlayAtRuntime = true");
        Run(slip);
        Pass(0.1);
        // Only the fields named here are put right. The date, the latitude, the curve and others
        // stay as the slips have left them, so later rounds run on top of earlier damage and must
        // still bring the sun to the east at 6.
        Run(R"(clock.PlayAtRuntime, clock.PlaySpeed, clock.SunDirection, clock.type = false, 1, 0, 0
            clock.Timeline = 6 sky.exposure = 1)");
        Pass(0.04);
        EXPECT_TRUE(Same(uNimbSun::DirectionNow(), {1, 0, 0})) << slip;
        EXPECT_NEAR(ShownHour(), 6, 0.01f) << slip;
    }
    // Sets another hour and switches the sky off from within an event that the outer assignment of
    // 12 raises. The inner 18 must stand when the outer one has ended.
    const Delegate<void()> again = [] { Run("clock.Timeline = 18; sky.Owner.Active = false"); };
    uNimbInternal::UpdateCycleEvent += again;
    Run("clock.Timeline = 12");
    uNimbInternal::UpdateCycleEvent -= again;
    EXPECT_EQ(uNimbTimeline::instance->Timeline(), 18) << "what is set amid an event holds";
}

TEST_F(Sky, MayTakeARealDay)
{
    auto *clock = Add<uNimbTimeline>();
    clock->SetTimeline(20);
    // One hour in 3600 seconds. A frame then adds about 2.3e-6 hours, while floats near 20 lie
    // 1.9e-6 apart. Added to a float each time, the step would be rounded and 4320 frames would
    // end near 20.008 instead of 20 + 36 / 3600 = 20.01.
    clock->SetPlaySpeed(1 / 3600.0f);
    clock->SetPlayAtRuntime(true);
    for (int32_t i = 0; i < 120 * 36; ++i) Frame::Run(1 / 120.0);
    EXPECT_NEAR(clock->Timeline(), 20.01f, 1e-4f);
    const int32_t day = clock->Day();
    clock->SetTimeline(23.99999f);
    for (int32_t i = 0; i < 8; ++i) Frame::Run(1 / 120.0);
    EXPECT_EQ(clock->Day(), day + 1);
}

TEST_F(Sky, TurnsItsCalendar)
{
    AddSky(0);
    auto &clock = *uNimbTimeline::instance;
    clock.SetPlayAtRuntime(true);
    // The last day of 2099 leads back to the first day of the same year. 2024 has a 29 February,
    // while 2100, divisible by 100 but not by 400, has none.
    for (const auto &[day, month, year, next] : {std::tuple(31, 12, 2098, std::array{1, 1, 2099}),
                                                 {31, 12, 2099, {1, 1, 2099}},
                                                 {28, 2, 2024, {29, 2, 2024}},
                                                 {28, 2, 2100, {1, 3, 2100}}})
    {
        clock.locationAndDate = {.day = day, .month = month, .year = year};
        clock.SetTimeline(23.99f);
        // One frame passes midnight, and what it runs beyond is dropped: the new day begins at
        // exactly 0.
        Frame::Run(0.02);
        EXPECT_EQ((std::array{clock.Day(), clock.Month(), clock.Year()}), next);
        EXPECT_EQ(clock.Timeline(), 0);
    }
}

TEST_F(Sky, FollowsAnArtistsClip)
{
    SceneObject *sky = AddSky(0);
    // The slopes in the keys equal the rise in the one second between them, 12 - 6 and 3 - 1, so
    // both curves are straight. The clip refers to no assets, hence the resolver that returns
    // null.
    Ref<AnimationClip> clip(
        static_cast<AnimationClip *>(ReadObject(ParseJson(R"({ "type": "Engine.AnimationClip", "Tracks": [
            { "Type": "uNimbTimeline", "Member": "timeline", "Curve": { "Keys": [[0, 6, 6, 6], [1, 12, 6, 6]] } },
            { "Type": "uNimbPro", "Member": "sunSize", "Curve": { "Keys": [[0, 1, 2, 2], [1, 3, 2, 2]] } }] })"),
                                                [](std::string_view, const Class &) -> Object * { return nullptr; })));
    sky->Add<Animation>()->Clips = {clip.Get()};
    // Twice the length of the clip, so the values of its last keys, hour 12 and size 3, have to
    // hold after its end.
    Pass(2);
    EXPECT_NEAR(ShownHour(), 12, 0.01f);
    EXPECT_TRUE(glm::distance(uNimbSun::DirectionNow(), Vector3(0, 1, 0)) < 1e-3f);
    EXPECT_NEAR(Vector(Names::UNimbSunDirSize).w, 3, 0.01f);
    DestroyNow(clip);
}

/// The states of a day, with the parts that they steer.
class DayStates : public Sky
{
protected:
    // Stays the first member, as the next two are initialised from it.
    SceneObject &mAll = *AddSky(17);
    uNimbPro &mSky = *mAll.Get<uNimbPro>();
    uNimbTimeline &mClock = *mAll.Get<uNimbTimeline>();
    TODManager *mManager = Add<TODManager>();
};

TEST_F(DayStates, SteerSkyAndClock)
{
    struct Row
    {
        const char *Call;
        float Hour, Speed;      // none: the hour stays
        std::string_view Looks; // by mode: the sun's disk is shown or hidden, in capitals with HDR
    };
    using enum DayNightState;
    // The rows follow the numbering of the states, so counting them from 1 gives what
    // `currentDayNightState` must be after each call.
    for (int32_t state = 0;
         const Row &row : {Row{"SetNoon()", 12, 0, "sHsss"}, Row{"SetAfternoon(9)", 15, 0, "sHsss"},
                           Row{"SetDay2Night()", 15, 1, "SHsss"}, Row{"SetNight()", 20, 0, "hhhhh"},
                           Row{"SetMorning(9)", 5, 0, "hhhhh"}, Row{"SetNight2Day()", 5, 0.2f, "SHhSS"},
                           Row{"SetBattleDay2Night()", 15, 1, "SHssS"}, Row{"SetBattleNight2Day()", 5, 0.3f, "HHhHH"}})
    {
        ++state;
        // Each letter stands for one mode, beginning with TODMode(1). In "sHsss" only mode 2 hides
        // the disk, and only it has HDR.
        for (size_t mode = 0; mode < row.Looks.size(); ++mode)
        {
            mManager->todMode = TODMode(mode + 1);
            Run("TODManager.instance:" + std::string(row.Call));
            EXPECT_EQ(mSky.disableSunDisk, std::tolower(row.Looks[mode]) == 'h') << row.Call << mode;
            EXPECT_EQ(mSky.HDRMode(), std::isupper(row.Looks[mode]) != 0) << row.Call << mode;
        }
        EXPECT_EQ(int32_t(mSky.other.currentDayNightState), state);
        EXPECT_EQ(mClock.Timeline(), row.Hour) << row.Call;
        EXPECT_EQ(mClock.PlayAtRuntime(), row.Speed > 0) << row.Call;
        if (row.Speed > 0)
        {
            EXPECT_EQ(mClock.PlaySpeed(), row.Speed) << row.Call;
        }
    }
    mManager->V2 = true;
    mManager->todMode = TODMode(6);
    Run("TODManager.instance:SwitchTOD(DayNightState.Noon)");
    // These numbers lie on either side of the eight states and must leave everything as noon has
    // set it.
    Run("for _, none in ipairs({ 0, 9 }) do TODManager.instance:SwitchTOD(none) end");
    EXPECT_TRUE(mSky.disableSunDisk);
    EXPECT_EQ(mClock.Timeline(), 12);
}

TEST_F(DayStates, PassByThemselves)
{
    mManager->CurrentState = DayNightState::Day2Night;
    Pass(4);
    EXPECT_NEAR(mClock.Timeline(), 19, 0.1f);
    EXPECT_TRUE(mClock.PlayAtRuntime());
    Pass(2);
    EXPECT_NEAR(mClock.Timeline(), 20, 0.05f);
    // From 15, six seconds would lead to 21. The clock is stopped by the frame that passes 20 and
    // isn't set back, so it rests slightly above, and the state doesn't turn into night.
    EXPECT_GT(mClock.Timeline(), 20);
    EXPECT_FALSE(mClock.PlayAtRuntime());
    EXPECT_EQ(mManager->CurrentState, DayNightState::Day2Night);
}

TEST_F(DayStates, LastAsLongAsMorningsAndAfternoonsDo)
{
    mManager->SetMorning(60);
    Frame::Run(0.02); // the first one doesn't begin it anew
    // The rows fit a rise of 1.2 hours in 60 seconds: 20 seconds give 5 + 1.2 * 20 / 60 = 5.4.
    // After 20.1 seconds that would be 5.402, outside the tolerance, so so small a step must not
    // move the clock. Far past the end it stays where it was last.
    for (const auto &[seconds, hour] : {std::pair(20.0f, 5.4f), {20.1f, 5.4f}, {40, 5.8f}, {1e9f, 5.8f}})
    {
        mManager->LongDayNightTimeDrive(seconds);
        EXPECT_NEAR(mClock.Timeline(), hour, 0.001f) << seconds;
    }
    // A length of 0 must not bring 0 / 0 into the hour: at 0 seconds the afternoon is at its
    // start, a second later at its end.
    mManager->SetAfternoon(0);
    mManager->LongDayNightTimeDrive(0);
    EXPECT_EQ(mClock.Timeline(), 15);
    mManager->LongDayNightTimeDrive(1);
    EXPECT_EQ(mClock.Timeline(), 17.5f) << "though the morning was over too";
}

TEST_F(DayStates, BringTheirPictures)
{
    const Ref<Texture> own = New<Texture>("own", Picture(1, 1)), loaded = New<Texture>("loaded", Picture(1, 1));
    Add<TODManager>();
    TODManager &manager = *ReadTemplate(R"({ "name": "States", "components": [
        { "type": "TODManager", "NightInscatter2DName": "night" }] })",
                                        "states", {})
                               ->Get<TODManager>();
    const Ref<SceneObject> copy = SceneObject::Copy(manager.Owner());
    DestroyNow(&manager.Owner());
    auto &states = *copy->Get<TODManager>();
    states.NoonInscatter2D = std::make_shared<TextureData>(TextureData{own, {}, {}});
    // Shared pointers held by the test, so both entries can still be looked at when the manager is
    // gone.
    const auto noon = states.NoonInscatter2D, night = states.NightInscatter2D;

    Ref<Texture> &shown = mSky.precomputeParams.PrecomputedInscatter;
    states.SetNoon();
    EXPECT_EQ(shown, own);
    states.SetDay2Night();
    EXPECT_EQ(shown, own) << "without pictures, the sky keeps its own";
    states.SetNight();
    EXPECT_FALSE(shown) << "it is still to be loaded by its name";
    night->originalTex = loaded;
    states.SetNight();
    EXPECT_EQ(shown, loaded);
    // Destroying the manager lets go of the picture that belongs to a name, but not of the one put
    // in from outside.
    DestroyNow(copy);
    EXPECT_FALSE(night->originalTex);
    EXPECT_TRUE(noon->originalTex);
    DestroyNow(own);
    DestroyNow(loaded);
}

TEST_F(Sky, MissesNobody)
{
    Run(R"(local states = Engine.SceneObject("States"):Add(TODManager)
        states:SetDay2Night() states:SetMorning(3) states:LongDayNightTimeDrive(1) states:SetInscatter(nil))");
    for (const Class *part : {&ClassOf<uNimbLighting>(), &ClassOf<uNimbPro>(), &ClassOf<uNimbMoon>(),
                              &ClassOf<uNimbTimeline>(), &ClassOf<uNimbReflectionProbeUpdater>()})
    {
        // Frames run both with the part alone and after its end, when something might still refer
        // to it.
        SceneObject *alone = SceneObject::Make("Alone");
        alone->Add(*part);
        Pass(0.1);
        DestroyNow(alone);
        Pass(0.1);
    }
}

// At noon the sun's height is 90 - 51.5 degrees plus or minus the earth's tilt of about 23.4, and
// the y of its direction is the sine of that height.
TEST(Heavens, AreWhereAlmanacsHaveThem)
{
    // The sun over Greenwich at noon of the longest and of the shortest day.
    EXPECT_NEAR(Heavens(2024, 6, 20, 12, 0, 51.5f, 0).ToSun().y, std::sin(glm::radians(61.9f)), 0.003f);
    EXPECT_NEAR(Heavens(2024, 12, 21, 12, 0, 51.5f, 0).ToSun().y, std::sin(glm::radians(15.0f)), 0.003f);
    // The moon was full on 25 January 2024 at 17:54, and new on 8 April at 18:21.
    EXPECT_NEAR(Heavens(2024, 1, 25, 17.9f, 0, 0, 0).MoonAngle(), 0, 0.5f);
    // The angle is 0 at full moon and 180 at new moon, where either sign may come out. It changes
    // by about half a degree per hour, so the tolerance amounts to roughly an hour.
    EXPECT_NEAR(std::abs(Heavens(2024, 4, 8, 18.35f, 0, 0, 0).MoonAngle()), 180, 0.5f);
}

TEST(Dome, IsHalfASphereSeenFromInside)
{
    const uNimbDomeData dome;
    EXPECT_EQ(dome.vertices.size(), 359u);
    EXPECT_EQ(dome.triangles.size(), 1932u);
    EXPECT_TRUE(Same(dome.vertices[2], {0, 0.5f, 0}));
    EXPECT_LT(glm::distance(dome.vertices[0], Vector3(-0.0350f, 0.4964f, 0.0482f)), 1e-4f);
    EXPECT_LT(glm::distance(dome.UV0[1], Vector2(0.2f, 0.9239f)), 1e-4f);
    EXPECT_TRUE(std::ranges::any_of(dome.vertices,
                                    [](const Vector3 &aPoint) {
                                        return glm::distance(aPoint, {-0.0977f, 0.4893f, 0.0317f}) < 1e-4f;
                                    }));
    for (size_t i = 0; i < dome.triangles.size(); i += 3)
    {
        const auto at = [&](size_t aCorner) { return dome.vertices[size_t(dome.triangles[i + aCorner])]; };
        // The normal of the triangle. The dome's centre is the origin, so a negative product with
        // a corner means that it faces inwards; a triangle without area would give 0 and fail.
        const Vector3 facing = glm::cross(at(1) - at(0), at(2) - at(0));
        EXPECT_LT(glm::dot(facing, at(0)), 0) << i;
    }
}
