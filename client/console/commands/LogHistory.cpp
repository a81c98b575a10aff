#include "client/console/commands/LogHistory.h"

#include <cctype>

using namespace Engine;

namespace Quillmark::RuntimeConsoleLite
{
namespace
{
constexpr size_t LONGEST = 20'000; // bytes: scripts may log whole tables

std::deque<std::shared_ptr<const LogHistory::Line>> lines;
int64_t version = 0;

void Keep(const std::string &aText, const std::string &aTrace, ELine aKind)
{
    LogHistory::Add({.Kind = aKind, .Text = aText, .Trace = aTrace});
}
bool isKept = false;
}

std::string_view LogHistory::Line::Message() const
{
    std::string_view text = Text;
    const bool hasTime = text.size() > 5 && text[0] == '[' && std::isdigit(uint8_t(text[1])) && text[5] == '-';
    for (int i = 0; hasTime && i < 2 && text.starts_with('['); ++i)
        text.remove_prefix(std::min(text.find(']'), text.size() - 1) + 1);
    return text;
}

void LogHistory::Begin()
{
    if (!std::exchange(isKept, true)) Console::OnLine += &Keep;
}

void LogHistory::End()
{
    if (std::exchange(isKept, false)) Console::OnLine -= &Keep;
    Clear();
}

bool LogHistory::IsKept() { return isKept; }

void LogHistory::Add(Line aLine)
{
    ++version;
    if (aLine.Text.size() > LONGEST)
    {
        size_t end = LONGEST;
        while ((uint8_t(aLine.Text[end]) & 0xC0) == 0x80) --end; // not within a character
        aLine.Text.replace(end, aLine.Text.npos, "...");
    }
    if (!lines.empty() && lines.back()->Kind == aLine.Kind && lines.back()->IsCommand == aLine.IsCommand &&
        lines.back()->Message() == aLine.Message())
    {
        aLine.Count = lines.back()->Count + 1;
        lines.pop_back();
    }
    lines.push_back(std::make_shared<Line>(std::move(aLine)));
    if (lines.size() > MOST) lines.pop_front();
}

void LogHistory::Clear()
{
    lines.clear();
    ++version;
}

const std::deque<std::shared_ptr<const LogHistory::Line>> &LogHistory::Lines() { return lines; }
int64_t LogHistory::Version() { return version; }
}
