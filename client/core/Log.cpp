/*
 * Stamps messages from host code and scripts and hands them on. Host messages are checked against
 * OutputLevel before they reach Write, script messages in LogLuaInternal. Both paths start the log
 * file, build the line on the calling thread and give it to the console, which feeds the file.
 * Lines from UploadLevel up then go to LogUpload::SendLog by way of Send, which moves the work to
 * the main thread.
 */
#include "client/core/Log.h"

#include "client/core/LogFile.h"
#include "client/core/LogUpload.h"
#include "client/core/OwnPlace.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/MainThread.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <ctime>

using namespace Engine;

namespace Quillmark::Framework
{
using Level = Log::LogLevel;

static const auto levels = Describe<Level>("Quillmark.Framework.Log.LogLevel")
                               .Members<Level::Debug, Level::Info, Level::Warn, Level::Fatal, Level::None>();
static const auto description =
    Describe<Log>("Quillmark.Framework.Log")
        .Members<&Log::DebugForLua, &Log::InfoForLua, &Log::WarnForLua, &Log::FatalForLua, &Log::AssertForLua,
                 &Log::GmSetLogLevel, &Log::SvrDeltaTime, &LogUpload::LuaSendLogFile>()
        .Members<&Log::OutputLevel, &Log::OutputToConsole, &Log::UploadLevel, &Log::UploadInterval,
                 &Log::NativeLogLevel, &Log::LogServerUrl, &Log::VersionType, &Log::WriteInterval,
                 &Log::CleanInterval>()
        .Property<&Log::OutputLevelInt>()
        .Property<&Log::LogPath>();

std::atomic<Level> Log::OutputLevel = Level::Debug;
std::atomic<bool> Log::OutputToConsole = true;
std::atomic<Level> Log::UploadLevel = Level::Fatal;
float Log::UploadInterval = 0;
Level Log::NativeLogLevel = Level::Debug;
std::string Log::LogServerUrl, Log::VersionType;
int32_t Log::WriteInterval = 1000;
int32_t Log::CleanInterval = 0;
int32_t Log::SvrDeltaTime = 0;
Hook<void(const std::string &, int32_t)> Log::SendLog_CS{"the platform's log of host errors"};
Hook<void(const std::string &, const std::string &)> Log::SendLog_lua{"the platform's log of script errors"};

namespace
{
constexpr const char *HOST = "cpp"; // tells the log service that a line is the host's

void WriteToConsole(const std::string &aLine, Level aLevel)
{
    switch (aLevel)
    {
    case Level::Debug:
    case Level::Info: return Console::Info(aLine);
    case Level::Warn: return Console::Warn(aLine);
    case Level::Fatal: return Console::Error(aLine);
    case Level::None: return;
    }
}

/// Calls the platform's services, which belong to the main thread. What goes wrong there is logged, but not sent in
/// turn.
void Send(std::function<void()> aStep)
{
    // Other threads post the whole call, not the bare step, so the flag below is touched on the
    // main thread alone and needs no lock.
    if (!MainThread::IsCurrent()) return void(MainThread::Post([step = std::move(aStep)] { Send(step); }));
    static bool sending = false;
    // A step may log, as LogUpload::SendLog does with a Warn when the service throws. With
    // UploadLevel at Warn that line would come back here and could fail again without end, so a
    // nested call is dropped.
    if (std::exchange(sending, true)) return;
    Guard("a line is not sent to the platform", aStep);
    sending = false;
}
}

static const OwnPlace folder("Log");
Enviornment::EnvPathString Log::LogPath() { return folder.Path().native(); }

const char *Log::GetLevelDesc(LogLevel aLevel)
{
    static constexpr const char *NAMES[] = {"Debug", "Info", "Warning", "Fatal"};
    // As an unsigned number a negative level becomes huge, so one comparison turns it into None,
    // like 4 and above.
    return uint32_t(aLevel) < std::size(NAMES) ? NAMES[int(aLevel)] : "None";
}

std::string Log::Line(LogLevel aLevel, std::string_view aMsg)
{
    using namespace std::chrono;
    const auto now = system_clock::now().time_since_epoch();
    const time_t second = duration_cast<seconds>(now).count();
    // Each thread keeps the text of its last second, so the calendar work is done at most once for
    // a run of lines in one second, and without a lock.
    static thread_local time_t lastSecond = -1;
    static thread_local char time[sizeof "[yyyy-MM-dd HH:mm:ss."];
    if (second != lastSecond)
    {
        tm local{};
        localtime_r(&second, &local);
        std::strftime(time, sizeof time, "[%Y-%m-%d %H:%M:%S.", &local);
        lastSecond = second;
    }

    const char *name = GetLevelDesc(aLevel);
    std::string line;
    line.reserve(sizeof time + sizeof "ffff][Warning]" + aMsg.size());
    line += time;
    // Tenths of a millisecond within the second: 12345 microseconds past it give 123, which the
    // loop writes as 0123, leading zero included.
    const int64_t fraction = duration_cast<microseconds>(now).count() / 100 % 10000;
    for (int64_t unit = 1000; unit; unit /= 10) line += char('0' + fraction / unit % 10);
    return line.append("][").append(name).append("]").append(aMsg);
}

void Log::Write(std::string_view aMsg, LogLevel aLogLevel, const char *aFilePath, uint32_t aLineNumber)
{
    // Comes before the console write, since the file listens to the console and would miss its
    // first line otherwise.
    LogFile::Start();
    const std::string line = Line(aLogLevel, aMsg);
    if (OutputToConsole) WriteToConsole(line, aLogLevel);
    // Fatal lines pass even with UploadLevel at None, for SendLog_CS takes them whatever that
    // level is. With Warn there, Warn and Fatal pass.
    if (aLogLevel < std::min(UploadLevel.load(), LogLevel::Fatal)) return;

    // LogUpload spaces out lines by this name, so UploadInterval holds for each place in the code
    // apart.
    const std::string name = std::string(aFilePath) + ":" + std::to_string(aLineNumber);
    Send(
        [=]
        {
            if (aLogLevel >= UploadLevel) LogUpload::SendLog(HOST, name, line);
            if (aLogLevel == LogLevel::Fatal) SendLog_CS(line, 0);
        });
}

void Log::LogLuaInternal(const std::string &aName, std::string_view aMsg, LogLevel aLogLevel)
{
    if (aLogLevel < OutputLevel) return;
    LogFile::Start();
    const std::string line = Line(aLogLevel, aMsg);
    if (OutputToConsole) WriteToConsole(line, aLogLevel);
    if (aLogLevel >= UploadLevel) Send([=] { LogUpload::SendLog("lua", aName, line); });
}

void Log::DebugForLua(const std::string &aName, std::string_view aMsg) { LogLuaInternal(aName, aMsg, Level::Debug); }
void Log::InfoForLua(const std::string &aName, std::string_view aMsg) { LogLuaInternal(aName, aMsg, Level::Info); }
void Log::WarnForLua(const std::string &aName, std::string_view aMsg) { LogLuaInternal(aName, aMsg, Level::Warn); }

void Log::FatalForLua(const std::string &aName, std::string_view aMsg)
{
    LogLuaInternal(aName, aMsg, Level::Fatal);
    // LogLuaInternal doesn't tell whether it dropped the message, so the level is tested again.
    // The text is copied because the view may be gone when the step runs.
    if (OutputLevel <= Level::Fatal) Send([=, text = std::string(aMsg)] { SendLog_lua(aName, text); });
}

bool Log::AssertForLua(bool anAssertion, const std::string &aName, std::string_view aMsg)
{
    if (!anAssertion) LogLuaInternal(aName, aMsg, Level::Fatal);
    return anAssertion;
}

void Log::UploadLogFile(const Delegate<void(bool)> &aCallback, bool aOnlyLastFile)
{
    LogUpload::UploadLogFile(aCallback, aOnlyLastFile);
}
void Log::UploadLog(const std::string &aLogStr, const std::string &aLogMsg) { LogUpload::UploadLog(aLogStr, aLogMsg); }
void Log::InitNativeLog(LogLevel aLevel) { LogUpload::InitNativeLog(aLevel); }

namespace
{
struct Place
{
    std::string File;
    uint32_t Line = 0;
};

/// The files and lines that a script's error names, in order: `Game/Ship.lua:12`, `[string "Game/Ship.lua"]:12`.
std::vector<Place> PlacesIn(std::string_view aText)
{
    constexpr std::string_view END = ".lua";
    std::vector<Place> places;
    // Each ".lua" is widened to the left over letters, digits, slashes and underscores. In [string
    // "Game/Ship.lua"]:12 that stops at the quote and gives Game/Ship.lua; then the closing quote
    // and bracket are skipped, and the colon leads to 12.
    for (size_t found = aText.find(END); found != aText.npos; found = aText.find(END, found + 1))
    {
        size_t begin = found, end = found + END.size();
        while (begin > 0 &&
               (std::isalnum(uint8_t(aText[begin - 1])) || aText[begin - 1] == '/' || aText[begin - 1] == '_'))
            --begin;
        const std::string file(aText.substr(begin, end - begin));
        if (aText.substr(end).starts_with("\"]")) end += 2;
        uint32_t line = 0;
        // A mention without a name, a colon or a number that fits 32 bits is left out.
        if (begin < found && aText.substr(end).starts_with(':') &&
            std::from_chars(aText.data() + end + 1, aText.data() + aText.size(), line).ec == std::errc())
            places.push_back({file, line});
    }
    return places;
}
}

void Log::FatalWithLua(const std::string &aMsg)
{
    const std::vector<Place> places = PlacesIn(aMsg);
    if (places.empty()) return Fatal(aMsg);
    const auto isGames = [](const Place &aPlace)
    {
        return aPlace.File.starts_with("Game/Module") || aPlace.File.starts_with("Game/BehaviorTree") ||
               aPlace.File.starts_with("Game/Common") || aPlace.File == "Game/Game.lua";
    };
    // The first place in the game's own scripts wins over earlier ones elsewhere: of
    // Lib/Class.lua:40 and then Game/Common/Bag.lua:7, the second is named.
    const auto games = std::ranges::find_if(places, isGames);
    const Place &place = games == places.end() ? places.front() : *games;
    // Write is called directly to pass the script's place, so the level check of LogInternal has
    // to be made here.
    if (OutputLevel <= LogLevel::Fatal) Write(aMsg, LogLevel::Fatal, place.File.c_str(), place.Line);
}
}
