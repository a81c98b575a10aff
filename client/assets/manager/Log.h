// The asset manager's own; all others want `client/core/Log.h`.
#pragma once

#include "engine/core/Caller.h"

#include <functional>
#include <string>

namespace Quillmark::AssetManager
{
/// The asset manager's own log, which goes where its host wants it. Until then, to the engine's console. From any
/// thread.
class Log
{
public:
    using LogFunc = std::function<void(const std::string &aCallerMemberName, const std::string &aCallerFilePath,
                                       int32_t aCallerLineNumber, const std::string &aMsg)>;
    using Caller = Engine::Caller;

    /// Takes a function that gives the text, since to put it together takes longer than most loads.
    template <class F>
    static void Debug(const F &aMsg, const Caller &aCaller = Caller::Here())
    {
        if (IsDebugWanted()) DebugInternal(aMsg(), aCaller);
    }
    static void Info(const std::string &aMsg, const Caller &aCaller = Caller::Here());
    static void Warn(const std::string &aMsg, const Caller &aCaller = Caller::Here());
    static void Fatal(const std::string &aMsg, const Caller &aCaller = Caller::Here());

    /// Sets where lines go. An empty function leaves its level out.
    static void SetLogFunc(LogFunc aDebug, LogFunc aInfo, LogFunc aWarn, LogFunc aFatal);
    static std::function<bool()> IsDebugWanted;

    /// "[client/assets/manager/AssetMgr.cpp:12@Init]text", as a line, a warning and an error of the console.
    static void DebugLogToEngine(const std::string &aCallerMemberName, const std::string &aCallerFilePath,
                                 int32_t aCallerLineNumber, const std::string &aMsg);
    static void WarnLogToEngine(const std::string &aCallerMemberName, const std::string &aCallerFilePath,
                                int32_t aCallerLineNumber, const std::string &aMsg);
    static void FatalLogToEngine(const std::string &aCallerMemberName, const std::string &aCallerFilePath,
                                 int32_t aCallerLineNumber, const std::string &aMsg);

private:
    static void DebugInternal(const std::string &aMsg, const Caller &aCaller);
};
}
