/*
 * Sends log lines of four levels to replaceable functions, which at first write to the engine's
 * console. A line goes from the level's method through Write to its function, along with the place
 * that logged it. The default functions put that place in front of the text with Line.
 */
#include "client/assets/manager/Log.h"

#include "engine/core/Console.h"

namespace Quillmark::AssetManager
{
namespace
{
// Debug and info share a function, so by default both reach the console as Info and can't be told
// apart there.
Log::LogFunc debugLogFunc = &Log::DebugLogToEngine, infoLogFunc = &Log::DebugLogToEngine,
             warnLogFunc = &Log::WarnLogToEngine, fatalLogFunc = &Log::FatalLogToEngine;

void Write(const Log::LogFunc &aSink, const std::string &aMsg, const Log::Caller &aCaller)
{
    // An empty function drops the line here, which is how SetLogFunc can silence a level.
    if (aSink) aSink(aCaller.Member, aCaller.File, int32_t(aCaller.Line), aMsg);
}

std::string Line(const std::string &aMember, const std::string &aFile, int32_t aLine, const std::string &aMsg)
{
    return "[" + aFile + ":" + std::to_string(aLine) + "@" + aMember + "]" + aMsg;
}
}

// Log::Debug asks this before it builds the text, so false saves that work. Unlike the level
// functions it is called unchecked, and an empty std::function throws when called.
std::function<bool()> Log::IsDebugWanted = [] { return true; };

void Log::DebugInternal(const std::string &aMsg, const Caller &aCaller) { Write(debugLogFunc, aMsg, aCaller); }
void Log::Info(const std::string &aMsg, const Caller &aCaller) { Write(infoLogFunc, aMsg, aCaller); }
void Log::Warn(const std::string &aMsg, const Caller &aCaller) { Write(warnLogFunc, aMsg, aCaller); }
void Log::Fatal(const std::string &aMsg, const Caller &aCaller) { Write(fatalLogFunc, aMsg, aCaller); }

// Replaces all four at once: a level that should stay on the console must be given its default
// function again.
void Log::SetLogFunc(LogFunc aDebug, LogFunc aInfo, LogFunc aWarn, LogFunc aFatal)
{
    debugLogFunc = std::move(aDebug);
    infoLogFunc = std::move(aInfo);
    warnLogFunc = std::move(aWarn);
    fatalLogFunc = std::move(aFatal);
}

void Log::DebugLogToEngine(const std::string &aCallerMemberName, const std::string &aCallerFilePath,
                           int32_t aCallerLineNumber, const std::string &aMsg)
{
    Engine::Console::Info(Line(aCallerMemberName, aCallerFilePath, aCallerLineNumber, aMsg));
}

void Log::WarnLogToEngine(const std::string &aCallerMemberName, const std::string &aCallerFilePath,
                          int32_t aCallerLineNumber, const std::string &aMsg)
{
    Engine::Console::Warn(Line(aCallerMemberName, aCallerFilePath, aCallerLineNumber, aMsg));
}

void Log::FatalLogToEngine(const std::string &aCallerMemberName, const std::string &aCallerFilePath,
                           int32_t aCallerLineNumber, const std::string &aMsg)
{
    Engine::Console::Error(Line(aCallerMemberName, aCallerFilePath, aCallerLineNumber, aMsg));
}
}
