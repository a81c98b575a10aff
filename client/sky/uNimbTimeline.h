#pragma once

#include "client/sky/Heavens.h"
#include "client/sky/SkyPart.h"
#include "engine/animation/AnimationCurve.h"

#include <array>

/// The sky's clock and calendar: turns sun, moon and stars by the hour.
class uNimbTimeline : public SkyPart<uNimbTimeline>
{
public:
    enum class ETime : int32_t
    {
        Default,   // the sun rises at 6 and sets at 18, and the moon follows it
        Realistic, // as both stand at that place on that date
    };

    /// In degrees. The sun rises in the east, along x, unless it is turned.
    struct SunAndMoon
    {
        float sunDirection = 0;
        /// How far its way is from going through the zenith.
        float sunEquatorOffset = 0;
        /// How far the moon's way is turned from the sun's.
        float moonDirectionOffset = 110;
        /// How far the moon is from being full. Each new date sets it.
        float moonShadowAngle = 0;
        float moonShadowRotation = 0;
    };
    struct LocationAndDate
    {
        /// In degrees to the north and to the east.
        float latitude = 0, longitude = 0;
        int32_t day = 0, month = 1, year = 2019;
        /// Hours that the clock is ahead of Greenwich.
        int32_t GMTOffset = 0;
    };
    struct DayNightCycle
    {
        bool playAtRuntime = false;
        /// How fast it goes, over the day from 0 to 1.
        Engine::AnimationCurve cycleSpeedCurve = Engine::AnimationCurve::Constant(1);
        /// Hours per second.
        float playSpeed = 1;
        /// Seconds from one change of the sky to the next.
        float steppedInterval = 0;
    };

    ETime type = ETime::Default;
    /// From 0 to 24.
    float timeline = 17;
    SunAndMoon sunAndMoon;
    LocationAndDate locationAndDate;
    DayNightCycle dayNightCycle;

    /// The hour. From 24 on it is 0, and below 0 it is 24. The whole sky follows at once.
    float Timeline() const { return timeline; }
    void SetTimeline(float aHour);

    float SunDirection() const { return sunAndMoon.sunDirection; }
    void SetSunDirection(float aDegrees) { sunAndMoon.sunDirection = aDegrees; }
    float MoonDirectionOffset() const { return sunAndMoon.moonDirectionOffset; }
    void SetMoonDirectionOffset(float aDegrees) { sunAndMoon.moonDirectionOffset = aDegrees; }
    int32_t Day() const { return locationAndDate.day; }
    int32_t Month() const { return locationAndDate.month; }
    int32_t Year() const { return locationAndDate.year; }
    /// Whether time goes by.
    bool PlayAtRuntime() const { return dayNightCycle.playAtRuntime; }
    void SetPlayAtRuntime(bool aPlays) { dayNightCycle.playAtRuntime = aPlays; }
    float PlaySpeed() const { return dayNightCycle.playSpeed; }
    void SetPlaySpeed(float aHoursPerSecond) { dayNightCycle.playSpeed = aHoursPerSecond; }

    void UpdateSunAndMoonDirection();
    /// The hour is another one: time goes on from there.
    void UpdateTimelineState()
    {
        if (float(mRunningHour) != timeline) mRunningHour = timeline;
    }

    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;

protected:
    void Begin() override;

private:
    /// Tells the sky how all that is now.
    void Push();
    Heavens HeavensAt(float aHour) const;
    void NextDay();

    float mElapsed = 0;
    double mRunningHour = 0;        // a day as long as a real one passes in steps too small for `timeline`
    std::array<int32_t, 3> mDate{}; // for which the moon's shadow was chosen
};
