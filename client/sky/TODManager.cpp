/*
 * Switches the sky between states by two tables: STATES tells which fields hold the hours, speed
 * and pictures of a state, LOOKS how sun disk and HDR are set for each mode. SwitchTOD applies
 * both, first to the sky and then to the clock. After that a passage runs by the clock's own speed
 * until OnUpdate stops it, while morning and afternoon move only when LongDayNightTimeDrive is
 * called. Sky and clock are looked up when needed, and each step is left out where its part is
 * missing.
 */
#include "client/sky/TODManager.h"

#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using T = TODManager;

static const auto modes =
    Describe<TODMode>("TODMode")
        .Members<TODMode::Normal, TODMode::Boss, TODMode::HomeScene, TODMode::Sunset, TODMode::LongDayNight>();
static const auto slots =
    Describe<TextureData>("TextureData")
        .Members<&TextureData::originalTex, &TextureData::customTexH, &TextureData::customTexL, &TextureData::Clear>()
        .Constructor<>();
// SwitchTOD has two overloads, so the cast has to pick one: the one that takes a plain number.
constexpr auto SWITCH = static_cast<void (T::*)(int32_t, float)>(&T::SwitchTOD);
static const auto description =
    Describe<T, Component>("TODManager")
        .Members<&T::instance, &T::uNimb, &T::uTimeline, &T::uLighting, &T::V2, &T::todMode, &T::CurrentState>()
        .Members<&T::NoonStartTime, &T::NoonInscatter2D, &T::NoonInscatter2DName, &T::AfternoonStartTime,
                 &T::AfternoonEndTime, &T::AfternoonInscatter2D, &T::AfternoonInscatter2DName, &T::Day2NightStartTime,
                 &T::Day2NightEndTime, &T::Day2NightSpeed, &T::Day2NightInscatter2D, &T::Day2NightInscatter2DName,
                 &T::NightStartTime, &T::NightInscatter2D, &T::NightInscatter2DName, &T::MorningStartTime,
                 &T::MorningEndTime, &T::MorningInscatter2D, &T::MorningInscatter2DName, &T::Night2DayStartTime,
                 &T::Night2DayEndTime, &T::Night2DaySpeed, &T::Night2DayInscatter2D, &T::Night2DayInscatter2DName,
                 &T::BattleDay2NightStartTime, &T::BattleDay2NightEndTime, &T::BattleDay2NightSpeed,
                 &T::BattleDay2NightInscatter2D, &T::BattleDay2NightInscatter2DName, &T::BattleNight2DayStartTime,
                 &T::BattleNight2DayEndTime, &T::BattleNight2DaySpeed, &T::BattleNight2DayInscatter2D,
                 &T::BattleNight2DayInscatter2DName>()
        .Members<SWITCH, &T::SetNoon, &T::SetAfternoon, &T::SetDay2Night, &T::SetNight, &T::SetMorning,
                 &T::SetNight2Day, &T::SetBattleDay2Night, &T::SetBattleNight2Day, &T::LongDayNightTimeDrive,
                 &T::SetHDRMode, &T::DisableSkySunDisk, &T::SetInscatter, &T::SetSunSpeclarEnable,
                 &T::EnablePostProcessEffects>()
        .Defaults<SWITCH>({0});

namespace
{
/// How the sky looks: with the sun's disk or bare, and whether it may be brighter than white.
enum ELook : uint8_t
{
    // BARE and HDR are separate bits, which SwitchTOD tests with &. SUN is merely the lack of BARE
    // and can't be tested that way.
    SUN = 0,
    BARE = 1,
    HDR = 2,
    SUN_HDR = SUN | HDR,
    BARE_HDR = BARE | HDR,
};

/// What the sky looks like, by mode, in each state.
constexpr ELook LOOKS[][5] = {
    {SUN, BARE_HDR, SUN, SUN, SUN},                 // Noon
    {SUN, BARE_HDR, SUN, SUN, SUN},                 // Afternoon
    {SUN_HDR, BARE_HDR, SUN, SUN, SUN},             // Day2Night
    {BARE, BARE, BARE, BARE, BARE},                 // Night
    {BARE, BARE, BARE, BARE, BARE},                 // Morning
    {SUN_HDR, BARE_HDR, BARE, SUN_HDR, SUN_HDR},    // Night2Day
    {SUN_HDR, BARE_HDR, SUN, SUN, SUN_HDR},         // Battle_Day2Night
    {BARE_HDR, BARE_HDR, BARE, BARE_HDR, BARE_HDR}, // Battle_Night2Day
};
}

// Holds pointers to members, not values, so one table serves every manager and changes to the
// fields take effect at the next use. A null End or Speed means that the state has none.
struct T::State
{
    float T::*Start;
    float T::*End;
    float T::*Speed; // how fast it goes, in states that pass by themselves
    Slot T::*Data;
    std::string T::*Name;
};

// The order has to be that of DayNightState, beginning with 1, and the same as in LOOKS, since
// both are indexed by the state less one. Each row with a Speed needs an End too, because OnUpdate
// reads it without a test.
const T::State T::STATES[] = {
    {&T::NoonStartTime, nullptr, nullptr, &T::NoonInscatter2D, &T::NoonInscatter2DName},
    {&T::AfternoonStartTime, &T::AfternoonEndTime, nullptr, &T::AfternoonInscatter2D, &T::AfternoonInscatter2DName},
    {&T::Day2NightStartTime, &T::Day2NightEndTime, &T::Day2NightSpeed, &T::Day2NightInscatter2D,
     &T::Day2NightInscatter2DName},
    {&T::NightStartTime, nullptr, nullptr, &T::NightInscatter2D, &T::NightInscatter2DName},
    {&T::MorningStartTime, &T::MorningEndTime, nullptr, &T::MorningInscatter2D, &T::MorningInscatter2DName},
    {&T::Night2DayStartTime, &T::Night2DayEndTime, &T::Night2DaySpeed, &T::Night2DayInscatter2D,
     &T::Night2DayInscatter2DName},
    {&T::BattleDay2NightStartTime, &T::BattleDay2NightEndTime, &T::BattleDay2NightSpeed, &T::BattleDay2NightInscatter2D,
     &T::BattleDay2NightInscatter2DName},
    {&T::BattleNight2DayStartTime, &T::BattleNight2DayEndTime, &T::BattleNight2DaySpeed, &T::BattleNight2DayInscatter2D,
     &T::BattleNight2DayInscatter2DName},
};

const TODManager::State *TODManager::Now() const
{
    // State 0 wraps round to the largest number, so the one comparison below turns it away as
    // well.
    const size_t place = size_t(CurrentState) - 1;
    return place < std::size(STATES) ? &STATES[place] : nullptr;
}

/// Takes the part of its own sky, or the one that counts, unless it has been given one.
template <class Part>
static void Take(Ref<Part> &aPart, const SceneObject &aOwner)
{
    // What is found is kept in the field, so a later change of the part that counts doesn't matter
    // while this one is held.
    if (!aPart) aPart = aOwner.Get<Part>();
    if (!aPart) aPart = Part::instance;
}

uNimbPro *TODManager::Sky()
{
    Take(uNimb, Owner());
    return uNimb.Get();
}

uNimbTimeline *TODManager::Clock()
{
    Take(uTimeline, Owner());
    // Reads the directions once for each clock. Read again at every call, they would take in
    // whatever had been changed since, and SwitchTOD could no longer go back to the first ones.
    if (uTimeline && mKnown != uTimeline)
    {
        mKnown = uTimeline;
        m_fOriginalSunDir = uTimeline->SunDirection();
        m_fOriginalMoonOffest = uTimeline->MoonDirectionOffset();
    }
    return uTimeline.Get();
}

void TODManager::SwitchTOD(DayNightState state, float totalTime)
{
    if (state < DayNightState::Noon || state > DayNightState::Battle_Night2Day) return;
    CurrentState = state;
    // Otherwise the first OnUpdate would switch once more, with a total time of 0 in place of the
    // one given here.
    m_firstRun = false;
    m_fLongDayNightTotalTime = totalTime;
    m_LastLerpRate = -1; // it was of another morning or afternoon
    const State &now = *Now();

    if (uNimbPro *sky = Sky())
    {
        // With a mode outside the table, disk and HDR stay as they are, but pictures and clock
        // still change.
        if (todMode >= TODMode::Normal && todMode <= TODMode::LongDayNight)
        {
            // For the third state in mode Normal this is LOOKS[2][0], SUN_HDR: the disk stays and
            // HDR goes on.
            const ELook look = LOOKS[size_t(state) - 1][size_t(todMode) - 1];
            DisableSkySunDisk(look & BARE);
            SetHDRMode(look & HDR);
        }
        // Comes before UpdatePrecomputeData, so that the new picture is already in place when that
        // runs.
        SetInscatter(this->*now.Data);
        sky->UpdatePrecomputeData();
        sky->other.currentDayNightState = state;
        sky->SetSkyboxMaterial();
    }
    if (uNimbTimeline *clock = Clock())
    {
        // This asks whether the state has a speed field, not what it holds: the clock is set
        // running even at a speed of 0.
        clock->SetPlayAtRuntime(now.Speed);
        clock->SetTimeline(this->*now.Start);
        if (now.Speed) return clock->SetPlaySpeed(this->*now.Speed);
        // Only states without a speed come this far; passages leave both directions as they are.
        clock->SetSunDirection(m_fOriginalSunDir);
        clock->SetMoonDirectionOffset(m_fOriginalMoonOffest);
    }
}

void TODManager::LongDayNightTimeDrive(float currentTime)
{
    // Of 60 seconds, 20 give 0.5 and 40 give 1.
    const float rate = std::clamp(currentTime * 1.5f / m_fLongDayNightTotalTime, 0.0f, 1.0f);
    // The comparison is with the last rate used, so small steps add up until they count. The
    // negated form also returns when the rate is no number, as 0 / 0 would make it.
    if (!(std::abs(rate - m_LastLerpRate) > 0.01f)) return;
    m_LastLerpRate = rate;
    const State *now = Now();
    uNimbTimeline *clock = Clock();
    // Holds only for morning and afternoon, which have an end but no speed. By the default hours,
    // an afternoon at 0.5 stands at 16.25.
    if (clock && now && now->End && !now->Speed)
        clock->SetTimeline(std::lerp(this->*now->Start, this->*now->End, rate));
}

void TODManager::SetHDRMode(bool v)
{
    if (uNimbPro *sky = Sky()) sky->SetHDRMode(v);
}

void TODManager::DisableSkySunDisk(bool v)
{
    if (uNimbPro *sky = Sky(); sky && !V2) sky->disableSunDisk = v;
}

void TODManager::SetInscatter(const Slot &data)
{
    // Only a missing slot keeps the old picture; one whose originalTex is empty still replaces it.
    if (uNimbPro *sky = Sky(); sky && data) sky->precomputeParams.PrecomputedInscatter = data->originalTex;
}

void TODManager::OnCreate()
{
    SkyPart::OnCreate();
    // Called for its side effect: it notes the first directions before a switch from here can set
    // them.
    Clock();
    // The new slot replaces one that was already set. Field and list share it, so OnDestroy also
    // clears what was loaded into it later.
    for (const State &state : STATES)
        if (!(this->*state.Name).empty()) m_Textures.push_back(this->*state.Data = std::make_shared<TextureData>());
}

void TODManager::OnUpdate()
{
    if (std::exchange(m_firstRun, false)) SwitchTOD(CurrentState);
    const State *now = Now();
    uNimbTimeline *clock = Clock();
    // The hour stays where the clock stopped, a little past the end. As the clock no longer plays,
    // this isn't done again until the next switch.
    if (clock && now && now->Speed && clock->PlayAtRuntime() && clock->Timeline() > this->*now->End)
        clock->SetPlayAtRuntime(false);
}

void TODManager::OnDestroy()
{
    for (const Slot &data : m_Textures) data->Clear();
    m_Textures.clear();
}
