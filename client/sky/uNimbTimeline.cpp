/*
 * Keeps the hour and date of the sky and turns sun, moon and stars by them. An update hands the
 * public fields to uNimbInternal through Push and, while time plays, advances mRunningHour, which
 * reaches timeline through SetTimeline once steppedInterval has passed. UpdateSunAndMoonDirection,
 * bound to UpdateTimelineEvent, does the turning, from a plain daily circle or from Heavens, and
 * only then raises the events for lighting and atmosphere.
 */
#include "client/sky/uNimbTimeline.h"

#include "client/sky/SkyBody.h"
#include "client/sky/uNimbPro.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <chrono>
#include <cmath>

using namespace Engine;

static const auto times = Describe<uNimbTimeline::ETime>("uNimbTimeline.ETime")
                              .Members<uNimbTimeline::ETime::Default, uNimbTimeline::ETime::Realistic>();
static const auto sunAndMoon =
    Describe<uNimbTimeline::SunAndMoon>("uNimbTimeline.SunAndMoon")
        .Members<&uNimbTimeline::SunAndMoon::sunDirection, &uNimbTimeline::SunAndMoon::sunEquatorOffset,
                 &uNimbTimeline::SunAndMoon::moonDirectionOffset, &uNimbTimeline::SunAndMoon::moonShadowAngle,
                 &uNimbTimeline::SunAndMoon::moonShadowRotation>();
static const auto locationAndDate =
    Describe<uNimbTimeline::LocationAndDate>("uNimbTimeline.LocationAndDate")
        .Members<&uNimbTimeline::LocationAndDate::latitude, &uNimbTimeline::LocationAndDate::longitude,
                 &uNimbTimeline::LocationAndDate::day, &uNimbTimeline::LocationAndDate::month,
                 &uNimbTimeline::LocationAndDate::year, &uNimbTimeline::LocationAndDate::GMTOffset>();
static const auto dayNightCycle =
    Describe<uNimbTimeline::DayNightCycle>("uNimbTimeline.DayNightCycle")
        .Members<&uNimbTimeline::DayNightCycle::playAtRuntime, &uNimbTimeline::DayNightCycle::cycleSpeedCurve,
                 &uNimbTimeline::DayNightCycle::playSpeed, &uNimbTimeline::DayNightCycle::steppedInterval>();
static const auto description =
    Describe<uNimbTimeline, Component>("uNimbTimeline")
        .Members<&uNimbTimeline::instance, &uNimbTimeline::type, &uNimbTimeline::timeline, &uNimbTimeline::sunAndMoon,
                 &uNimbTimeline::locationAndDate, &uNimbTimeline::dayNightCycle>()
        .Derived<&uNimbTimeline::Timeline, &uNimbTimeline::SetTimeline>()
        .Derived<&uNimbTimeline::SunDirection, &uNimbTimeline::SetSunDirection>()
        .Derived<&uNimbTimeline::MoonDirectionOffset, &uNimbTimeline::SetMoonDirectionOffset>()
        .Derived<&uNimbTimeline::Day>()
        .Derived<&uNimbTimeline::Month>()
        .Derived<&uNimbTimeline::Year>()
        .Derived<&uNimbTimeline::PlayAtRuntime, &uNimbTimeline::SetPlayAtRuntime>()
        .Derived<&uNimbTimeline::PlaySpeed, &uNimbTimeline::SetPlaySpeed>();

void uNimbTimeline::SetTimeline(float aHour)
{
    if (aHour != aHour) return; // no number, with which sun and moon would be lost for good
    timeline = aHour >= 24 ? 0 : aHour < 0 ? 24 : aHour;
    // Moves mRunningHour only if it differs as a float, so a call from OnUpdate keeps the finer
    // fraction that the double has gathered.
    UpdateTimelineState();
    Push();
}

void uNimbTimeline::Push()
{
    if (!Counts()) return;
    const std::array date{Year(), Month(), Day()};
    // Comes before the setters below, so that Default mode hands on the new date's angle. One set
    // by hand lasts until the date changes.
    if (std::exchange(mDate, date) != date) sunAndMoon.moonShadowAngle = HeavensAt(24).MoonAngle();
    uNimbInternal::SetTimeMode(int32_t(type));
    uNimbInternal::SetTimeline(timeline);
    if (type == ETime::Default)
    {
        uNimbInternal::SetSunDirection(sunAndMoon.sunDirection);
        uNimbInternal::SetSunEquatorOffset(sunAndMoon.sunEquatorOffset);
        uNimbInternal::SetMoonDirection(sunAndMoon.moonDirectionOffset);
        uNimbInternal::SetMoonShadowAngle(sunAndMoon.moonShadowAngle);
        uNimbInternal::SetMoonShadowRotation(sunAndMoon.moonShadowRotation);
        return;
    }
    uNimbInternal::SetLatitude(locationAndDate.latitude);
    uNimbInternal::SetLongitude(locationAndDate.longitude);
    uNimbInternal::SetDay(locationAndDate.day);
    uNimbInternal::SetMonth(locationAndDate.month);
    uNimbInternal::SetYear(locationAndDate.year);
    uNimbInternal::SetGMTOffset(locationAndDate.GMTOffset);
}

Heavens uNimbTimeline::HeavensAt(float aHour) const
{
    // The names bind by position, so they must keep the order of the fields in LocationAndDate;
    // ahead is GMTOffset.
    const auto &[latitude, longitude, day, month, year, ahead] = locationAndDate;
    return {year, month, day, aHour, ahead, latitude, longitude};
}

void uNimbTimeline::UpdateSunAndMoonDirection()
{
    if (!Counts()) return;
    const auto turn = [this](const auto &aBody, const Quaternion &aRotation)
    {
        const auto *clock = aBody ? aBody->Owner().template GetAbove<uNimbTimeline>() : nullptr;
        if (aBody && (!clock || clock == this)) aBody->Transform().SetRotation(aRotation); // others are another sky's
    };
    if (type == ETime::Realistic)
    {
        const Heavens heavens = HeavensAt(timeline);
        turn(uNimbSun::instance, LookAlong(-heavens.ToSun()));
        turn(uNimbMoon::instance, LookAlong(-heavens.ToMoon()));
        uNimbInternal::SetSpaceAndStarRotation(heavens.StarRotation());
    }
    else
    {
        // 15 degrees an hour: 6 gives 0, 12 gives 90 and 18 gives 180.
        const float angle = timeline * 360 / 24 - 90;
        // With a direction of 0 the heading is -90, which lays the path along x. The hour's angle
        // is a rotation of its own, so heading and tilt stay the same all day.
        const auto way = [&](float aDirection, float aAngle) {
            return FromEuler({0, aDirection - 90, sunAndMoon.sunEquatorOffset}) * FromEuler({aAngle, 0, 0});
        };
        const Quaternion sun = way(sunAndMoon.sunDirection, angle);
        if (uNimbSun::instance)
        {
            turn(uNimbSun::instance, sun);
            uNimbInternal::SetSpaceAndStarRotation(sun);
        }
        // The sky beside this clock decides before the shared instance does, and with neither the
        // moon moves. It runs half a turn from the sun: at 18 its angle is 360, which equals the
        // sun's 0 at 6.
        const uNimbPro *own = Owner().Get<uNimbPro>(), *sky = own ? own : uNimbPro::instance.Get();
        if (!sky || sky->nightSkyMode == uNimbPro::ENightSky::Rotation)
            turn(uNimbMoon::instance, way(sunAndMoon.sunDirection + sunAndMoon.moonDirectionOffset, angle + 180));
    }
    uNimbInternal::UpdateLightingEvent();
    uNimbInternal::UpdateAtmosphereEvent();
}

void uNimbTimeline::OnEnable()
{
    uNimbInternal::UpdateTimelineEvent += Bind(this, &uNimbTimeline::UpdateSunAndMoonDirection);
    uNimbInternal::UpdateCycleEvent += Bind(this, &uNimbTimeline::UpdateTimelineState);
    SkyPart::OnEnable();
}

void uNimbTimeline::Begin()
{
    // mRunningHour starts at 0, so without this a clock set to 17 would play on from midnight.
    UpdateTimelineState();
    Push();
}

void uNimbTimeline::OnDisable()
{
    uNimbInternal::UpdateTimelineEvent -= Bind(this, &uNimbTimeline::UpdateSunAndMoonDirection);
    uNimbInternal::UpdateCycleEvent -= Bind(this, &uNimbTimeline::UpdateTimelineState);
    SkyPart::OnDisable();
}

void uNimbTimeline::OnUpdate()
{
    if (!Counts()) return;
    if (!std::isfinite(timeline)) timeline = uNimbInternal::m_Timeline; // no number: a script's slip
    Push();
    if (!dayNightCycle.playAtRuntime) return;
    mElapsed += Time::Delta();
    // The curve is read at the part of the day gone by, so 18 reads it at 0.75. With playSpeed 1
    // and a flat curve at 1, a day takes 24 seconds.
    mRunningHour += Time::Delta() * dayNightCycle.playSpeed * dayNightCycle.cycleSpeedCurve.Evaluate(timeline / 24);
    if (!std::isfinite(mRunningHour)) UpdateTimelineState();
    // Compared as a float because SetTimeline gets a float: 23.9999999 rounds to 24 there and
    // would be wrapped to 0 without NextDay.
    if (float(mRunningHour) >= 24) // also at midnight itself, or a clock that meets it would lose a day
    {
        mRunningHour = 0;
        NextDay();
    }
    // The hours run on between steps: at one hour a second and an interval of 2, the sky jumps
    // about two hours every two seconds.
    if (mElapsed < dayNightCycle.steppedInterval) return;
    mElapsed = 0;
    SetTimeline(float(mRunningHour));
}

void uNimbTimeline::NextDay()
{
    auto &[latitude, longitude, day, month, year, ahead] = locationAndDate;
    using namespace std::chrono;
    month = std::clamp(month, 1, 12);
    const year_month_day_last end{std::chrono::year(year), month_day_last(std::chrono::month(unsigned(month)))};
    // A day at or past the month's end goes to the first of the next month: 28 February 2019
    // becomes 1 March.
    if (day < int32_t(unsigned(end.day()))) ++day;
    else
    {
        day = 1;
        if (++month > 12)
        {
            month = 1;
            // Outside this range the year repeats: 31 December 2099 is followed by 1 January 2099.
            if (year >= 1900 && year <= 2098) ++year;
        }
    }
}
