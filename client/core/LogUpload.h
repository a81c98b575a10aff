#pragma once

#include "client/core/Log.h"

namespace Quillmark::Framework
{
/// What `Log` reports beyond the device: grave lines to the platform's log service, and on request the log files to the
/// game's own log server. Callers go by `Log`'s functions of the same names. Main thread only.
class LogUpload
{
public:
    /// Sends a line to the platform's log service, unless one of that name went there within `Log::UploadInterval`.
    static void SendLog(const std::string &aEnv, const std::string &aName, const std::string &aMsg);

    /// The file of this run, those that ended within the last quarter of an hour unless only the last one is wanted,
    /// and records of battles. The callback gets true if it failed.
    static void UploadLogFile(const Engine::Delegate<void(bool)> &aCallback, bool aOnlyLastFile);
    static void LuaSendLogFile() { UploadLogFile({}, true); }
    /// Sends a report, then the log files. The time in front of the message is left out; `aLogStr` is not used.
    static void UploadLog(const std::string &aLogStr, const std::string &aLogMsg);
    /// Describes the device, once, for all uploads.
    static void CheckInit();

    /// Lets the native library log here too, from the level up.
    static void InitNativeLog(Log::LogLevel aLevel);
    /// Takes one of its lines, from any thread. Those of other levels than its own three are dropped.
    static void LogFuncForNative(int32_t aLogLevel, const char *aMsg);

    /// Takes a record as JSON; throws if that fails.
    static Hook<void(const std::string &aJson)> Service;
    /// The versions of the resources in use, and of the app.
    static Hook<std::string()> HotfixVersion, PackageVersion;
    /// Whether the debug console is there: without it there are no reports.
    static Hook<bool()> HasConsole;
};
}
