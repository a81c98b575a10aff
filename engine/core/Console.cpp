/*
 * Filters log lines from any thread, writes them to the terminal and passes them on to listeners.
 * Write puts a line through Filter, then through Shown for the terminal alone, and ends in Tell,
 * which serves either the main thread's listeners or the one for other threads. Listeners get a
 * stack trace with lines that aren't plain, the script's places before the native ones.
 */
#include "engine/core/Console.h"

#include "engine/core/Describe.h"
#include "engine/core/FunctionNames.h"
#include "engine/core/MainThread.h"
#include "engine/core/Repeats.h"

#include <cstdio>
#include <execinfo.h>
#include <mutex>
#include <sstream>
#include <unordered_map>

namespace Engine
{
static const auto kinds = Describe<ELine>("Engine.ELine")
                              .Members<ELine::ERROR, ELine::ASSERT, ELine::WARNING, ELine::PLAIN, ELine::EXCEPTION>();
static const auto description =
    Describe<Console>("Engine.Console")
        .Members<&Console::Info, &Console::Warn, &Console::Error, &Console::Enabled, &Console::Filter>();

std::atomic<bool> Console::Enabled = true;
std::atomic<ELine> Console::Filter = ELine::PLAIN;
std::atomic<ELine> Console::Shown = ELine::PLAIN;
Delegate<void(const std::string &, const std::string &, ELine)> Console::OnLine;
std::atomic<void (*)(const std::string &, const std::string &, ELine)> Console::OnThreadLine;
Delegate<std::string()> Console::ScriptTrace;

namespace
{
// Rests on the order of ELine: with WARNING as the filter, ERROR, ASSERT and WARNING pass and
// PLAIN doesn't. EXCEPTION comes last, so it needs a test of its own.
bool Passes(ELine aKind, ELine aFilter) { return aKind <= aFilter || aKind == ELine::EXCEPTION; }

/// Of a warning or an error that comes again and again, the terminal only tells how often.
void Show(ELine aKind, std::string_view aText)
{
    static constexpr const char *MARKS[] = {"error: ", "error: ", "warning: ", "", "error: "};
    static std::mutex oneLineAtATime;
    static auto &repeats = *new Repeats; // never ends: lines are written until the very end
    std::lock_guard lock(oneLineAtATime);
    // Declared out here because aText may view it until the line is written.
    std::optional<std::string> counted;
    if (aKind != ELine::PLAIN)
    {
        counted = repeats.Take(aText);
        if (!counted) return;
        aText = *counted;
    }
    FILE *target = aKind == ELine::PLAIN ? stdout : stderr;
    std::fputs(MARKS[int(aKind)], target);
    std::fwrite(aText.data(), 1, aText.size(), target);
    std::fputc('\n', target);
    std::fflush(target);
}

/// The function that the place lies in, ended by a line break; empty where it has no name. Looking it up takes long, so
/// that is done once for each place.
const std::string &FunctionAt(void *aPlace)
{
    static auto &names = *new std::unordered_map<void *, std::string>; // never ends, as threads may need it late
    static std::mutex mutex;
    std::lock_guard lock(mutex);
    // A place without a name is remembered too, as an empty text. References into the map stay
    // valid as it grows, so the result can be used after the lock is released.
    const auto [name, isNew] = names.try_emplace(aPlace);
    if (isNew && !(name->second = FunctionNameAt(aPlace)).empty()) name->second += '\n';
    return name->second;
}

void Tell(ELine aKind, std::string_view aText)
{
    // Called only once there is a listener, so that no trace is made for nobody.
    const auto trace = [&] { return aKind == ELine::PLAIN ? std::string() : Console::StackTrace(); };
    if (!MainThread::IsCurrent())
    {
        if (const auto listener = Console::OnThreadLine.load()) listener(std::string(aText), trace(), aKind);
        return;
    }
    static bool telling = false; // a listener's own lines are not told again
    if (telling || !Console::OnLine) return;
    telling = true;
    // Guarded call by call, so a listener that throws can't leave the flag set. Its exception is
    // logged while the flag is still on, and so isn't told to the listeners again.
    Console::OnLine.Each([](auto &&aCall) { Guard("a listener of the console", aCall); }, std::string(aText), trace(),
                         aKind);
    telling = false;
}
}

void Console::Write(ELine aKind, std::string_view aText)
{
    if (!Enabled || !Passes(aKind, Filter)) return;
    if (Passes(aKind, Shown)) Show(aKind, aText);
    Tell(aKind, aText);
}

void Console::Print(std::string_view aText)
{
    Show(ELine::PLAIN, aText);
    if (Enabled && Passes(ELine::PLAIN, Filter)) Tell(ELine::PLAIN, aText);
}

std::string Console::StackTrace()
{
    std::string trace;
    // Guarded, so that the native places are listed even if the script's can't be had.
    if (MainThread::IsCurrent() && ScriptTrace) Guard("a script's stack trace", [&] { trace = ScriptTrace(); });
    void *places[48];
    const int count = backtrace(places, std::size(places));
    for (int i = 1; i < count; ++i) trace += FunctionAt(places[i]); // not this function itself
    return trace;
}

std::string Console::ScriptPlace()
{
    std::istringstream trace(MainThread::IsCurrent() && ScriptTrace ? ScriptTrace() : "");
    // This example gives " (Game/Ship.lua:12)": the tab and all from ": in " on are cut off. Lines
    // whose place begins with a bracket, as Lua's "[C]" for native functions, are passed over.
    for (std::string line; std::getline(trace, line);) // "\tGame/Ship.lua:12: in function 'Sail'"
        if (const size_t end = line.find(": in "); end != line.npos && line.starts_with('\t') && line[1] != '[')
            return " (" + line.substr(1, end - 1) + ")";
    return {};
}

void Console::MissFunction(std::string_view aCall)
{
    Warn(std::string(aCall) + " was given no function: is its name right?" + ScriptPlace());
}

void ReportException(std::string_view aOrigin)
{
    std::string text(aOrigin);
    try
    {
        // Throwing it again is how its type is found out. This needs an exception in hand: without
        // one, the program ends here.
        throw;
    }
    catch (const std::exception &error)
    {
        text.append(": ").append(error.what());
    }
    catch (...)
    {
        text += ": an exception of unknown kind";
    }
    Console::Write(ELine::EXCEPTION, text);
}
}
