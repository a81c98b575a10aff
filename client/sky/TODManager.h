#pragma once

#include "client/sky/uNimbLighting.h"
#include "client/sky/uNimbPro.h"
#include "client/sky/uNimbTimeline.h"

/// What decides whether the sun's disk is seen, and whether what is brighter than white stays so.
enum class TODMode : int32_t
{
    Normal = 1,
    Boss,
    HomeScene,
    Sunset,
    LongDayNight,
};

/// Pictures of how the air scatters light at some hour. The sky takes the first.
struct TextureData
{
    Engine::Ref<Engine::Texture> originalTex, customTexH, customTexL;

    void Clear() { *this = {}; }
};

/// Puts the sky into one of eight states: four hours that stay, and four passages that end by themselves.
class TODManager : public SkyPart<TODManager>
{
public:
    using Slot = std::shared_ptr<TextureData>;

    /// The parts of the sky that it works with. Where none is given, it takes those of the scene.
    Engine::Ref<uNimbPro> uNimb;
    Engine::Ref<uNimbTimeline> uTimeline;
    Engine::Ref<uNimbLighting> uLighting;

    /// Whether it leaves the sun's disk alone.
    bool V2 = false;
    TODMode todMode = TODMode::Normal;

    // Hours, hours per second, and what the sky shows then; without pictures, it keeps those that it has. A name makes
    // it begin with none, for whoever loads them by that name.
    float NoonStartTime = 12;
    Slot NoonInscatter2D;
    std::string NoonInscatter2DName;
    float AfternoonStartTime = 15, AfternoonEndTime = 17.5f;
    Slot AfternoonInscatter2D;
    std::string AfternoonInscatter2DName;
    float Day2NightStartTime = 15, Day2NightEndTime = 20, Day2NightSpeed = 1;
    Slot Day2NightInscatter2D;
    std::string Day2NightInscatter2DName;
    float NightStartTime = 20;
    Slot NightInscatter2D;
    std::string NightInscatter2DName;
    float MorningStartTime = 5, MorningEndTime = 5.8f;
    Slot MorningInscatter2D;
    std::string MorningInscatter2DName;
    float Night2DayStartTime = 5, Night2DayEndTime = 5.85f, Night2DaySpeed = 0.2f;
    Slot Night2DayInscatter2D;
    std::string Night2DayInscatter2DName;
    float BattleDay2NightStartTime = 15, BattleDay2NightEndTime = 20, BattleDay2NightSpeed = 1;
    Slot BattleDay2NightInscatter2D;
    std::string BattleDay2NightInscatter2DName;
    float BattleNight2DayStartTime = 5, BattleNight2DayEndTime = 5.85f, BattleNight2DaySpeed = 0.3f;
    Slot BattleNight2DayInscatter2D;
    std::string BattleNight2DayInscatter2DName;

    /// The state that the sky was last put into. The first frame begins with it.
    DayNightState CurrentState = DayNightState::Noon;

    /// Morning and afternoon last that many seconds, for `LongDayNightTimeDrive`.
    void SwitchTOD(DayNightState state, float totalTime = 0);
    /// For scripts, whose numbers may be of no state: then it does nothing.
    void SwitchTOD(int32_t state, float totalTime) { SwitchTOD(DayNightState(state), totalTime); }

    void SetNoon() { SwitchTOD(DayNightState::Noon); }
    void SetAfternoon(float totalTime) { SwitchTOD(DayNightState::Afternoon, totalTime); }
    void SetDay2Night() { SwitchTOD(DayNightState::Day2Night); }
    void SetNight() { SwitchTOD(DayNightState::Night); }
    void SetMorning(float totalTime) { SwitchTOD(DayNightState::Morning, totalTime); }
    void SetNight2Day() { SwitchTOD(DayNightState::Night2Day); }
    void SetBattleDay2Night() { SwitchTOD(DayNightState::Battle_Day2Night); }
    void SetBattleNight2Day() { SwitchTOD(DayNightState::Battle_Night2Day); }

    /// Moves the sun through morning or afternoon, so many seconds after that began. It is through after two thirds.
    void LongDayNightTimeDrive(float currentTime);

    void SetHDRMode(bool v);
    void DisableSkySunDisk(bool v);
    void SetInscatter(const Slot &data);
    // Older scenes still call them. They do nothing.
    void SetSunSpeclarEnable(bool) {}
    void EnablePostProcessEffects(bool) {}

    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    struct State;
    static const State STATES[];

    /// The values of the current state; none if that isn't one of the eight.
    const State *Now() const;
    uNimbPro *Sky();
    /// Keeps in mind how the ways of its sun and moon lie at first.
    uNimbTimeline *Clock();

    float m_fOriginalSunDir = 0, m_fOriginalMoonOffest = 0;
    Engine::Ref<uNimbTimeline> mKnown; // the clock that both were read from
    float m_fLongDayNightTotalTime = 0, m_LastLerpRate = -1;
    std::vector<Slot> m_Textures; // where textures were made, to be ended
    bool m_firstRun = true;
};
