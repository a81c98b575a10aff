#pragma once

#include "engine/core/Delegate.h"

#include <atomic>
#include <string>
#include <string_view>

namespace Engine
{
enum class ELine : int32_t
{
    ERROR,
    ASSERT,
    WARNING,
    PLAIN,
    EXCEPTION,
};

/// The engine's own log: lines to the terminal, and to whoever listens. From any thread. The terminal counts warnings
/// and errors that come again and again; listeners hear each.
class Console
{
public:
    static void Info(std::string_view aText) { Write(ELine::PLAIN, aText); }
    static void Warn(std::string_view aText) { Write(ELine::WARNING, aText); }
    static void Error(std::string_view aText) { Write(ELine::ERROR, aText); }
    /// A plain line that somebody asked for, so the terminal shows it in any case.
    static void Print(std::string_view aText);
    static void Write(ELine aKind, std::string_view aText);

    /// Nothing is written while off. The filter lets pass ERROR alone, or all kinds up to the given one; EXCEPTION
    /// always.
    static std::atomic<bool> Enabled;
    static std::atomic<ELine> Filter;
    /// As the filter, but for the terminal alone.
    static std::atomic<ELine> Shown;

    /// Called for each line that the main thread writes: text, stack trace (empty for plain lines), kind.
    static Delegate<void(const std::string &, const std::string &, ELine)> OnLine;
    /// The same for lines of other threads, which call it themselves.
    static std::atomic<void (*)(const std::string &, const std::string &, ELine)> OnThreadLine;

    /// Further places to list in stack traces, such as the running script's; innermost first, each ended by a line
    /// break.
    static Delegate<std::string()> ScriptTrace;

    /// Where the calling thread is, a line a call, innermost first.
    static std::string StackTrace();
    /// Where the running script is, to end a message with: " (Game/Ship.lua:12)". Empty if none runs.
    static std::string ScriptPlace();

    /// Warns of a call that a script has given nothing where all is about a function: its name is misspelt, as a rule.
    static void MissFunction(std::string_view aCall);
};

/// Logs the exception that is being handled. For barriers that `Guard` doesn't fit.
void ReportException(std::string_view aOrigin);

/// Runs the function and lets no exception out: one is logged with its origin, a text or a function that puts it into
/// words. False if there was one.
template <class Origin, class F>
bool Guard(const Origin &aOrigin, F &&aFunction)
{
    try
    {
        aFunction();
        return true;
    }
    catch (...)
    {
        if constexpr (std::is_invocable_v<const Origin &>) ReportException(aOrigin());
        else ReportException(aOrigin);
        return false;
    }
}
}
