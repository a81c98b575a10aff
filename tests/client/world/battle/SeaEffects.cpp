// What appears on the sea while a staged battle is fought, and when.

#include "Sea.h"
#include "client/world/battle/FireRandomEffect.h"
#include "client/world/battle/HitRandomEffect.h"
#include "client/world/battle/MissileWaterEffect.h"
#include "tests/support/Console.h"

#include <set>

using namespace Engine;

namespace
{
class SeaEffects : public Sea
{
protected:
    /// With so many effects below it.
    template <class T>
    T *Add(const std::string &aFields, int aCount, const std::string &aEffect)
    {
        // The JSON needs the type by name, so it comes from the class itself and cannot drift away
        // from T.
        const std::string type(ClassOf<T>().Name);
        // Cell 24, the corner at (40, 40), is closed, which leaves 24 for the effects. aFields
        // comes after moveManager, so a test can name that field a second time to replace it.
        Begin(R"(, "disableMapPos": [24])", {},
              R"(, { "name": "Effects", "components": [{ "type": ")" + type + R"(", "moveManager": "@" )" + aFields +
                  R"( }], "children": [)" + Joined(std::vector<std::string>(size_t(aCount), aEffect)) + "] }");
        mEffects = &mScene->Transform().Find("Effects")->Owner();
        Frame::Run(0);
        // Scripts reach the same component under the name effects. Another Add replaces both this
        // and mEffects.
        Lua().Globals().Set("effects", mEffects->Get<T>());
        return mEffects->Get<T>();
    }
    static void Tell(EventManager::EventType aType) { EventManager::Instance()->NotifyEvent(aType); }

    /// Those that are switched on, after each half of a second.
    std::string PassAndNote(int aHalves) const
    {
        // One group of child numbers for each half second, with a space between groups. Nothing on
        // for three halves gives two spaces. The numbers run together, so this reads well for up
        // to ten children.
        std::string seen;
        for (int half = 0; half < aHalves; ++half)
        {
            // Four frames of 0.125 s make exactly 0.5 s, without rounding, so turns do not slip
            // from one group into the next.
            for (int frame = 0; frame < 4; ++frame) Frame::Run(0.125);
            if (half) seen += ' ';
            for (int32_t i = 0; i < mEffects->Transform().ChildCount(); ++i)
                if (mEffects->Transform().Child(i)->Owner().Active()) seen += std::to_string(i);
        }
        return seen;
    }

    const std::string SPLASH = R"({ "position": [0, 4, 0], "components": [{ "type": "Engine.Animator" }] })";
    // Plays when told to, and then gives a single particle that is gone after 0.7 s. A count of
    // particles thus tells how many systems have played lately.
    const std::string SPARKS = R"({ "type": "Engine.ParticleSystem", "PlaysAtStart": false, "Rate": 0, "Loops": false,
                                    "Duration": 0.1, "Lifetime": 0.7, "Bursts": [{ "Count": 1 }] })";
    SceneObject *mEffects = nullptr;
};
}

TEST_F(SeaEffects, TakeTurns)
{
    // The texts are what PassAndNote gives: First for five halves from the start of a battle,
    // After for four from its end, Second for four of the next battle. With 7 splashes, two come
    // on in each half: 01, 23, 45, then 6 and again 0. The next battle does not start over but
    // goes on with 12.
    struct Case
    {
        int Splashes;
        const char *Fields, *First, *After, *Second;
    };
    // The last ones stay for a while when the battle ends, and the next one's come at once: half a second is over.
    for (const auto &[splashes, fields, first, after, second] : std::initializer_list<Case>{
             {7, "", " 01 23 45 06", "06 06  ", "12 34 56 01"},
             {3, "", " 01 2 1 0", "0 0  ", "12 0 2 1"},
             {4, R"(, "interateCount": 1, "animDuration": 1.5)", " 0 01 12 23", "23 23 23 ", "0 01 12 23"},
             {0, "", "    ", "   ", "   "}})
    {
        Add<MissileWaterEffect>(fields, splashes, SPLASH);
        EXPECT_EQ(PassAndNote(3), "  ") << "before the battle";
        Tell(EventManager::EventType::BattleStart);
        EXPECT_EQ(PassAndNote(5), first) << splashes;
        Tell(EventManager::EventType::BattleEnd);
        EXPECT_EQ(PassAndNote(4), after) << splashes;
        Tell(EventManager::EventType::BattleStart);
        EXPECT_EQ(PassAndNote(4), second) << splashes;
        // The next case builds a sea of its own, with another EventManager, so this one goes
        // first.
        DestroyNow(mScene);
    }
}

TEST_F(SeaEffects, AppearOnCellsOfTheirOwn)
{
    // 30 splashes are wanted at once, more than the 24 open cells.
    const auto *splashes =
        Add<MissileWaterEffect>(R"(, "moveSpeed": 4, "interateCount": 30, "effectInterval": 0.125)", 30, SPLASH);
    Tell(EventManager::EventType::BattleStart);
    Frame::Run(0.125);
    Frame::Run(0.125);
    std::set<std::pair<float, float>> places;
    for (const auto &splash : splashes->animators)
    {
        if (!splash->IsActive()) continue;
        const Vector3 place = splash->Transform().Position();
        // The height is the splash's own 4, not the 1 of the cells. At speed 4 a frame moves it by
        // half a unit, and such numbers are exact in binary, so plain equality will do.
        EXPECT_EQ(place.y, 4);
        EXPECT_EQ(std::fmod(place.x, 10), 0);
        EXPECT_EQ(std::fmod(place.z, 10), 1.5f) << "behind the middle, and on its way";
        places.emplace(place.x, place.z);
    }
    EXPECT_EQ(places.size(), 24u) << "as many as there are cells, one on the corner too";
    // The closed cell 24 is at (40, 40), and a splash there would be seen at z = 41.5.
    EXPECT_FALSE(places.contains({40, 41.5f})) << "nobody enters that one";
}

TEST_F(SeaEffects, ConsistOfParticles)
{
    // Takes the flat list of the fires as well as the list that belongs to a single hit.
    const auto count = [](const auto &aSystems)
    {
        int32_t all = 0;
        for (const auto &system : aSystems) all += system->Count();
        return all;
    };
    const auto *fires = Add<FireRandomEffect>("", 4, R"({ "active": false, "components": [)" + SPARKS + "] }");
    Tell(EventManager::EventType::BattleStart);
    // Unlike the splashes, fires stay switched on after their turn, so the objects add up while
    // their particles go.
    EXPECT_EQ(PassAndNote(3), " 01 0123");
    // The first pair came on before the second note and is older than 0.7 s by the third; the
    // second pair still has its particle each.
    EXPECT_EQ(count(fires->particles), 2) << "the first two have burnt down";
    EXPECT_NE(fires->particles[0]->Transform().Position(), Vector3(0));
    DestroyNow(mScene);

    // A hit has two systems, one below the other, so each that has had its turn shows 2 sparks.
    // The third is still waiting and shows none.
    const auto *hits = Add<HitRandomEffect>("", 3,
                                            R"({ "active": false, "children": [{ "components": [)" + SPARKS +
                                                R"(], "children": [{ "components": [)" + SPARKS + "] }] }] }");
    Tell(EventManager::EventType::BattleStart);
    EXPECT_EQ(PassAndNote(2), " 01");
    for (const auto &[hit, sparks] : {std::pair(0, 2), std::pair(1, 2), std::pair(2, 0)})
        EXPECT_EQ(count(hits->particles[size_t(hit)]), sparks) << hit;
    // The hit itself is moved to a cell; the object that holds them all stays where it was.
    EXPECT_NE(mEffects->Transform().Child(0)->Position(), Vector3(0));
    EXPECT_EQ(mEffects->Transform().Position(), Vector3(0));
}

TEST_F(SeaEffects, GoOnWhateverScriptsDo)
{
    // With an animator and particles on each part, the same children serve both kinds of effect.
    const std::string part = R"({ "components": [{ "type": "Engine.Animator" }, )" + SPARKS + "] }";
    const auto use = [&](const char *aParts)
    {
        Lua().Globals().Set("parts", aParts);
        Tell(EventManager::EventType::BattleStart);
        // The order matters, as each script works on what the ones before have left: the count of
        // 5 holds until a part is destroyed, and the list is emptied after it has had a hole. The
        // huge count, the NaN and the zero interval must not keep a frame from ending.
        for (const char *script : {
                 "assert(effects:Count() == 5) effects:RandomPosition(3) effects:RandomPosition(-1)",
                 "effects.interateCount = 2000000000",
                 "effects.effectInterval, effects.animDuration = 0/0, -1",
                 "effects.effectInterval, effects.animDuration = 0, 0",
                 "effects[parts][1].Owner:Destroy()",
                 "effects[parts] = { nil, effects[parts][2] }",
                 "effects:Clear()",
                 "effects[parts] = {}",
                 "effects.moveManager = nil",
             })
        {
            Run(script);
            // Two seconds, enough for several turns at the usual half second.
            for (int frame = 0; frame < 20; ++frame) Frame::Run(0.1);
        }
        Tell(EventManager::EventType::BattleEnd);
        for (int frame = 0; frame < 20; ++frame) Frame::Run(0.1);
        DestroyNow(mScene);
    };
    Add<MissileWaterEffect>("", 5, part);
    use("animators");
    Add<FireRandomEffect>("", 5, part);
    use("particles");
    // Made before the effect, so that it is there whenever the message comes.
    const ExpectedLine noSea("needs a moveManager");
    Add<FireRandomEffect>(R"(, "moveManager": null)", 5, part);
    PassAndNote(3);
}
