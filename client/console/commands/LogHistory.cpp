/*
 * Collects log lines in one list that belongs to the main thread, at most MOST of each grade.
 * Lines from other threads wait behind a mutex until Add, Clear or Version takes them over. Append
 * is the one place where lines enter the list, so repeats, limits and the version are handled
 * there.
 */
#include "client/console/commands/LogHistory.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <mutex>

using namespace Engine;

namespace Quillmark::RuntimeConsoleLite
{
namespace
{
using Line = LogHistory::Line;

// Both last, for what ends with the program still logs.
auto &lines = *new std::deque<std::shared_ptr<const Line>>;
/// Lines that other threads have written, until the main one looks.
auto &waiting = *new std::deque<Line>;
std::mutex mutex;
std::array<size_t, size_t(LogHistory::EGrade::COUNT)> counts{}; // of lines of each grade
int64_t version = 0;
bool isKept = false;

void Shorten(std::string &aText)
{
    constexpr size_t LONGEST = 20'000; // bytes: scripts may log whole tables
    if (aText.size() <= LONGEST) return;
    // Bytes of the form 10xxxxxx continue a UTF-8 character, so the cut moves back to a byte that
    // begins one.
    size_t end = LONGEST;
    while (end > 0 && (uint8_t(aText[end]) & 0xC0) == 0x80) --end; // not within a character
    aText.replace(end, aText.npos, "...");
}

void Keep(const std::string &aText, const std::string &aTrace, ELine aKind)
{
    LogHistory::Add({.Kind = aKind, .Text = aText, .Trace = aTrace});
}

void KeepThread(const std::string &aText, const std::string &aTrace, ELine aKind)
{
    Line line{.Kind = aKind, .Text = aText, .Trace = aTrace};
    // Has to happen here: TakeWaiting appends lines without shortening them.
    Shorten(line.Text);
    std::lock_guard lock(mutex);
    waiting.push_back(std::move(line));
    if (waiting.size() <= LogHistory::MOST) return;
    // When too many wait, the oldest plain line goes first, and a warning or error only if there
    // is no plain one.
    const auto plain = std::ranges::find(waiting, ELine::PLAIN, &Line::Kind);
    waiting.erase(plain == waiting.end() ? waiting.begin() : plain);
}

void Append(Line aLine)
{
    ++version;
    const LogHistory::EGrade grade = aLine.Grade();
    size_t &count = counts[size_t(grade)];
    // A repeat replaces the last line, with the newer text and a higher Count. It is a new object,
    // as views may still hold the old one.
    if (!lines.empty() && lines.back()->Kind == aLine.Kind && lines.back()->IsCommand == aLine.IsCommand &&
        lines.back()->Message() == aLine.Message())
    {
        aLine.Count = lines.back()->Count + 1;
        lines.pop_back();
        --count;
    }
    lines.push_back(std::make_shared<Line>(std::move(aLine)));
    if (++count <= LogHistory::MOST) return;
    // The 501st line of a grade pushes out the oldest of that grade. The new line is in the list
    // already, so one is always found.
    lines.erase(std::ranges::find(lines, grade, &Line::Grade));
    --count;
}

void TakeWaiting()
{
    std::lock_guard lock(mutex);
    for (Line &line : waiting) Append(std::move(line));
    waiting.clear();
}
}

std::string_view LogHistory::Line::Message() const
{
    std::string_view text = Text;
    // "[1234-a][b]c" gives "c": at most two brackets go. Text that doesn't begin like this stays
    // whole, even with a bracket in front.
    const bool hasTime = text.size() > 5 && text[0] == '[' && std::isdigit(uint8_t(text[1])) && text[5] == '-';
    for (int i = 0; hasTime && i < 2 && text.starts_with('['); ++i)
        text.remove_prefix(std::min(text.find(']'), text.size() - 1) + 1);
    return text;
}

void LogHistory::Begin()
{
    // A second Begin would otherwise add Keep twice, and with it each line.
    if (std::exchange(isKept, true)) return;
    Console::OnLine += &Keep;
    Console::OnThreadLine = &KeepThread;
}

void LogHistory::End()
{
    if (std::exchange(isKept, false)) Console::OnLine -= &Keep;
    Console::OnThreadLine = nullptr;
    Clear();
}

bool LogHistory::IsKept() { return isKept; }

void LogHistory::Add(Line aLine)
{
    // What has waited is older than this line and goes before it.
    TakeWaiting();
    Shorten(aLine.Text);
    Append(std::move(aLine));
}

void LogHistory::Clear()
{
    TakeWaiting();
    lines.clear();
    counts = {};
    ++version;
}

// Doesn't take in waiting lines; call Version first to have them.
const std::deque<std::shared_ptr<const LogHistory::Line>> &LogHistory::Lines() { return lines; }

int64_t LogHistory::Version()
{
    TakeWaiting();
    return version;
}
}
