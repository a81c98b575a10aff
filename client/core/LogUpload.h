#pragma once

#include "client/core/Hook.h"

#include <string>

namespace Quillmark::Framework
{
/// What `Log` reports beyond the device: grave lines to the platform's log service, and on request the log files to the
/// game's own log server. Main thread only.
class LogUpload
{
public:
    /// A line to the platform's log service, unless one of that name went there within `Log::UploadInterval`.
    static void SendLog(const std::string &aEnv, const std::string &aName, const std::string &aMsg);

    /// Takes a record as JSON; throws if that fails.
    static Hook<void(const std::string &aJson)> Service;
    /// Of the resources in use, and of the app.
    static Hook<std::string()> HotfixVersion, PackageVersion;
};
}
