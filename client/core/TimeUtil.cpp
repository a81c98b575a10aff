/*
 * Keeps the requests for game speeds and the server's time. The requests form a list in order of
 * making, whose last entry sets `Time::Scale`; changes to the list therefore set the scale again.
 * The server's time is stored with the running time at which it came, and later readings add what
 * has passed since.
 */
#include "client/core/TimeUtil.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>
#include <cmath>
#include <ctime>

using Engine::Time;

static const auto request = Engine::Describe<TimeUtil::RecordTimeScale>("TimeUtil.RecordTimeScale")
                                .Members<&TimeUtil::RecordTimeScale::timeScale>();
static const auto description =
    Engine::Describe<TimeUtil>("TimeUtil")
        .Members<&TimeUtil::SetTimeScale, &TimeUtil::ResetTimeScale, &TimeUtil::DeleteTimeScale,
                 &TimeUtil::ClearAllTimeScale, &TimeUtil::GetTimeReccords, &TimeUtil::GetCurrentRunningTime,
                 &TimeUtil::SetServerDiffTime, &TimeUtil::GetServerTime>();
static const bool registered = (Engine::GameEnd::On(Engine::EGameEnd::SETTINGS, &TimeUtil::ClearAllTimeScale),
                                Engine::GameEnd::Restore<&Time::FixedStep, &Time::TargetFrameRate>(), true);

std::vector<TimeUtil::Record> TimeUtil::sRecords;
uint32_t TimeUtil::sServerTime = 0, TimeUtil::sServerTimeAt = 0;

/// The game's clock would never recover from a step that is no number.
static void Check(float aTimeScale)
{
    if (!(aTimeScale >= 0 && std::isfinite(aTimeScale)))
        throw std::invalid_argument("a time scale is a number from 0 on, not " + Engine::Value(aTimeScale).ToText());
}

TimeUtil::Record TimeUtil::SetTimeScale(float aNewTimeScale)
{
    // Comes before any change, so that a refused value leaves the list and the scale as they were.
    Check(aNewTimeScale);
    sRecords.push_back(std::make_shared<RecordTimeScale>(RecordTimeScale{aNewTimeScale}));
    Time::Scale = aNewTimeScale;
    return sRecords.back();
}

void TimeUtil::ResetTimeScale(const Record &aGameAnimSpeed, float aNewTimeScale)
{
    Check(aNewTimeScale);
    // A request that was withdrawn or cleared may still be held by its maker; it must not touch
    // the scale any more.
    if (std::ranges::find(sRecords, aGameAnimSpeed) == sRecords.end()) return;
    aGameAnimSpeed->timeScale = aNewTimeScale;
    // An older request only notes its new speed, which counts once the later ones are gone.
    if (aGameAnimSpeed == sRecords.back()) Time::Scale = aNewTimeScale;
}

void TimeUtil::DeleteTimeScale(const Record &aRecord)
{
    if (!aRecord) return;
    std::erase(sRecords, aRecord);
    // With requests for 0.5 and then 2, deleting the second brings back 0.5, while deleting the
    // first leaves 2.
    Time::Scale = sRecords.empty() ? 1 : sRecords.back()->timeScale;
}

void TimeUtil::ClearAllTimeScale()
{
    sRecords.clear();
    Time::Scale = 1;
}

std::string TimeUtil::GetTimeReccords()
{
    std::string text;
    for (const Record &record : sRecords) text += Engine::Value(record->timeScale).ToText() + ",";
    return text;
}

/// Unlike the steady clock, this one goes on while the device sleeps.
static double SinceBoot()
{
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + 1e-9 * double(time.tv_nsec);
}
// Set while the program's statics are initialized, so running time counts from there and not from
// the first call.
static const double start = SinceBoot();

int32_t TimeUtil::GetCurrentRunningTime() { return int32_t(SinceBoot() - start); }

void TimeUtil::SetServerDiffTime(uint32_t aTime)
{
    // Zero must not be stored, since `GetServerTime` takes it to mean that the server has told
    // nothing yet.
    if (aTime == 0) return;
    sServerTime = aTime;
    sServerTimeAt = uint32_t(GetCurrentRunningTime());
}

uint32_t TimeUtil::GetServerTime()
{
    if (sServerTime == 0) return uint32_t(std::time(nullptr));
    // If the server said 1000 at second 20, then at second 50 this gives 50 + 1000 - 20 = 1030.
    return uint32_t(GetCurrentRunningTime()) + sServerTime - sServerTimeAt;
}
