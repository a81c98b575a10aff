#pragma once

#include "client/core/EnvPathString.h"
#include "client/core/Hook.h"
#include "engine/core/Caller.h"

#include <atomic>
#include <string_view>

namespace Quillmark::Framework
{
/// The client's log, for all of its code and for scripts: to the console and the log file, and from a level up to the
/// platform's log service. From any thread.
///
/// Messages are logged as they are: whoever wants something filled in does so first.
class Log
{
public:
    enum class LogLevel : int32_t
    {
        Debug,
        Info,
        Warn,
        Fatal,
        None,
    };
    /// As settings and shortcuts write the levels.
    static constexpr std::string_view LEVELS[] = {"Debug", "Info", "Warn", "Fatal", "None"};
    using Caller = Engine::Caller;

    static void Debug(std::string_view aMsg, const Caller &aCaller = Caller::Here())
    {
        LogInternal(aMsg, LogLevel::Debug, aCaller);
    }
    static void Info(std::string_view aMsg, const Caller &aCaller = Caller::Here())
    {
        LogInternal(aMsg, LogLevel::Info, aCaller);
    }
    static void Warn(std::string_view aMsg, const Caller &aCaller = Caller::Here())
    {
        LogInternal(aMsg, LogLevel::Warn, aCaller);
    }
    static void Fatal(std::string_view aMsg, const Caller &aCaller = Caller::Here())
    {
        LogInternal(aMsg, LogLevel::Fatal, aCaller);
    }
    /// Logs only; the result is what was asserted.
    static bool Assert(bool aAssertion, std::string_view aMsg, const Caller &aCaller = Caller::Here())
    {
        if (!aAssertion) Fatal(aMsg, aCaller);
        return aAssertion;
    }
    static void LogInternal(std::string_view aMsg, LogLevel aLogLevel, const Caller &aCaller)
    {
        if (aLogLevel >= OutputLevel.load(std::memory_order_relaxed))
            Write(aMsg, aLogLevel, aCaller.File, aCaller.Line);
    }

    /// A line under a name of the script's choosing.
    static void DebugForLua(const std::string &aName, std::string_view aMsg);
    static void InfoForLua(const std::string &aName, std::string_view aMsg);
    static void WarnForLua(const std::string &aName, std::string_view aMsg);
    static void FatalForLua(const std::string &aName, std::string_view aMsg);
    static bool AssertForLua(bool anAssertion, const std::string &aName, std::string_view aMsg);
    /// A script's error, under the file and line in its trace that tell most.
    static void FatalWithLua(const std::string &aMsg);

    /// What lies below it is dropped everywhere.
    static std::atomic<LogLevel> OutputLevel;
    static void GmSetLogLevel(LogLevel aLevel) { OutputLevel = aLevel; }
    static int32_t OutputLevelInt() { return int32_t(OutputLevel.load()); }
    /// Whether lines go to the console, and from there to the log file.
    static std::atomic<bool> OutputToConsole;
    /// The lowest level that goes to the platform's log service.
    static std::atomic<LogLevel> UploadLevel;
    /// Milliseconds between two lines of the same name that go to that service.
    static float UploadInterval;
    /// The lowest level that the native library logs.
    static LogLevel NativeLogLevel;

    /// Where log files and reports are sent; nowhere if it is empty. And the kind of build to name there.
    static std::string LogServerUrl, VersionType;

    /// The folder of the log files.
    static Enviornment::EnvPathString LogPath();
    /// Milliseconds between two writes to the file, and days for which earlier runs' files are kept.
    static int32_t WriteInterval, CleanInterval;

    /// How far the server's clock is ahead, in seconds.
    static int32_t SvrDeltaTime;

    /// "[2024-03-05 07:05:09.0123][Info]text", by the device's own time.
    static std::string Line(LogLevel aLevel, std::string_view aMsg);
    static const char *GetLevelDesc(LogLevel aLevel);

    /// `LogUpload` tells more: to the log server go the log files, and a report; the native library logs here too.
    static void UploadLogFile(const Engine::Delegate<void(bool)> &aCallback, bool aOnlyLastFile);
    static void UploadLog(const std::string &aLogStr, const std::string &aLogMsg);
    static void InitNativeLog(LogLevel aLevel);

    /// The platform's own logs of errors: the line and how many of its lines name it; a name and the bare message.
    static Hook<void(const std::string &aLog, int32_t aNameLines)> SendLog_CS;
    static Hook<void(const std::string &aLogName, const std::string &aLog)> SendLog_lua;

private:
    static void Write(std::string_view aMsg, LogLevel aLogLevel, const char *aFilePath, uint32_t aLineNumber);
    static void LogLuaInternal(const std::string &aName, std::string_view aMsg, LogLevel aLogLevel);
};
}
