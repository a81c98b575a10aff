#include "engine/core/Console.h"

#include "engine/core/Describe.h"
#include "engine/core/MainThread.h"

#include <cstdio>
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <mutex>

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
Delegate<std::string()> Console::ScriptTrace;

namespace
{
bool Passes(ELine aKind, ELine aFilter) { return aKind <= aFilter || aKind == ELine::EXCEPTION; }

void Show(ELine aKind, std::string_view aText)
{
    static constexpr const char *MARKS[] = {"error: ", "error: ", "warning: ", "", "error: "};
    static std::mutex oneLineAtATime;
    std::lock_guard lock(oneLineAtATime);
    FILE *target = aKind == ELine::PLAIN ? stdout : stderr;
    std::fputs(MARKS[int(aKind)], target);
    std::fwrite(aText.data(), 1, aText.size(), target);
    std::fputc('\n', target);
    std::fflush(target);
}

void Tell(ELine aKind, std::string_view aText)
{
    static bool telling = false; // a listener's own lines are not told again
    if (!MainThread::IsCurrent() || telling || !Console::OnLine) return;
    telling = true;
    const std::string trace = aKind == ELine::PLAIN ? std::string() : Console::StackTrace();
    Console::OnLine.Each([](auto &&aCall) { Guard("a listener of the console", aCall); }, std::string(aText), trace,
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
    if (MainThread::IsCurrent() && ScriptTrace) Guard("a script's stack trace", [&] { trace = ScriptTrace(); });
    void *places[48];
    const int count = backtrace(places, std::size(places));
    for (int i = 1; i < count; ++i) // not this function itself
    {
        Dl_info place;
        if (!dladdr(places[i], &place) || !place.dli_sname) continue;
        int status = 0;
        std::unique_ptr<char, void (*)(void *)> name(abi::__cxa_demangle(place.dli_sname, nullptr, nullptr, &status),
                                                     std::free);
        trace.append(name ? name.get() : place.dli_sname).append("\n");
    }
    return trace;
}

void ReportException(std::string_view aOrigin)
{
    std::string text(aOrigin);
    try
    {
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
