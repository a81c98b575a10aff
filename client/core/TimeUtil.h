#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

/// The server's clock, and who wants the game to run slower or faster. Main thread only.
class TimeUtil
{
public:
    /// One request for another speed: whoever made it changes or withdraws it by this.
    struct RecordTimeScale
    {
        float timeScale = 1;
    };
    using Record = std::shared_ptr<RecordTimeScale>;

    /// The latest request counts. When all are withdrawn, the game runs at its usual speed.
    static Record SetTimeScale(float aNewTimeScale);
    static void ResetTimeScale(const Record &aGameAnimSpeed, float aNewTimeScale);
    static void DeleteTimeScale(const Record &aRecord);
    static void ClearAllTimeScale();
    /// The speeds asked for, the oldest first: "0.5,2,".
    static std::string GetTimeReccords();

    /// Whole seconds of real time since the start.
    static int32_t GetCurrentRunningTime();

    /// The server says what time it is, in seconds since 1970; 0 says nothing.
    static void SetServerDiffTime(uint32_t aTime);
    /// Seconds since 1970 by the server's clock; by the device's until the server has told its own.
    static uint32_t GetServerTime();

private:
    static std::vector<Record> sRecords;
    static uint32_t sServerTime, sServerTimeAt;
};
