/*
 * Keeps the commands in one list in the order of their registration, and finds them by name from
 * its end. Run splits a line at the first blank behind the name and calls the command with the
 * rest, or warns with the nearest name. Complete compares the same list with what has been typed
 * so far. Entries whose delegate is gone are skipped by name lookup and erased by the next
 * Register.
 */
#include "client/console/commands/Commands.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/LowerCase.h"
#include "engine/core/Trimmed.h"

#include <algorithm>
#include <numeric>

using namespace Engine;

namespace Quillmark::RuntimeConsoleLite
{
static const auto description =
    Describe<Commands>("Quillmark.RuntimeConsoleLite.Commands")
        .Members<&Commands::Register, &Commands::Unregister, &Commands::Run, &Commands::Complete>()
        .Defaults<&Commands::Register>({Value()});

namespace
{
struct Entry
{
    std::string Name;
    Commands::Command Run;
    std::vector<std::string> Choices;
};
std::vector<Entry> entries; // of two with the same name, the later one counts

auto FindLast(const std::string &aName)
{
    return std::find_if(entries.rbegin(), entries.rend(),
                        [name = ToLower(aName)](const Entry &aEntry)
                        { return ToLower(aEntry.Name) == name && !aEntry.Run.IsGone(); });
}

/// How many letters would have to change to make one of the other.
size_t Difference(const std::string &aLeft, const std::string &aRight)
{
    // Only one row of the edit distance table is kept: row[j] is the distance from the letters of
    // aLeft so far to the first j of aRight. For "gn" and "gm" it goes from 0 1 2 over 1 0 1 to 2
    // 1 1, so the result is 1.
    std::vector<size_t> row(aRight.size() + 1);
    std::iota(row.begin(), row.end(), size_t(0));
    for (size_t i = 0; i < aLeft.size(); ++i)
    {
        // The value up and to the left, saved before the row is overwritten.
        size_t diagonal = std::exchange(row[0], i + 1);
        for (size_t j = 0; j < aRight.size(); ++j)
        {
            const size_t changed = diagonal + (aLeft[i] != aRight[j]);
            diagonal = row[j + 1];
            row[j + 1] = std::min({changed, row[j] + 1, diagonal + 1});
        }
    }
    return row.back();
}

/// The command whose name is most like this one, or none if there are no commands.
const Entry *FindNearest(const std::string &aName)
{
    const auto difference = [name = ToLower(aName)](const Entry &aEntry)
    { return aEntry.Run.IsGone() ? SIZE_MAX : Difference(name, ToLower(aEntry.Name)); };
    const auto nearest = std::ranges::min_element(entries, {}, difference);
    return nearest == entries.end() ? nullptr : &*nearest;
}
}

void Commands::Register(const std::string &aName, const Command &aCommand, const std::vector<std::string> &aChoices)
{
    if (aName.empty() || aName.find_first_of(" \t\r\n") != aName.npos)
        throw std::invalid_argument("\"" + aName + "\" can't be a command's name, which is a single word");
    // Names are compared exactly here, unlike in FindLast. Of two commands with the same name,
    // both stay if only one has a Function(); the earlier one is found again once the later is
    // gone.
    const auto isReplaced = [&, isScripts = bool(aCommand.Function())](const Entry &aEntry)
    { return aEntry.Run.IsGone() || (aEntry.Name == aName && bool(aEntry.Run.Function()) == isScripts); };
    std::erase_if(entries, isReplaced);
    // An empty command adds nothing, so registering one only removes.
    if (aCommand) entries.push_back({aName, aCommand, aChoices});
}

void Commands::Unregister(const std::string &aName)
{
    const auto entry = FindLast(aName);
    // The base of a reverse iterator points one element further on, hence the step before it is
    // taken.
    if (entry != entries.rend()) entries.erase(std::next(entry).base());
}

void Commands::Run(const std::string &aLine)
{
    // For "  gm add 5" begin is 2 and end is 4: the name is "gm", the text "add 5". A line of
    // blanks gives an empty name.
    const size_t begin = std::min(aLine.find_first_not_of(' '), aLine.size()), end = aLine.find(' ', begin);
    const std::string name = aLine.substr(begin, end - begin);
    if (name.empty()) return;
    const auto found = FindLast(name);
    if (found == entries.rend())
    {
        const Entry *nearest = FindNearest(name);
        return Console::Warn("There is no command \"" + name + "\"" +
                             (nearest ? ". Did you mean \"" + nearest->Name + "\"?" : ""));
    }
    const Entry entry = *found; // a copy, for the command may change the list
    std::string text = end == aLine.npos ? "" : aLine.substr(end + 1);
    if (!entry.Choices.empty()) text = Trimmed(text); // phones like to write a blank behind each word
    Guard(entry.Name, [&] { entry.Run(text); });
}

std::vector<std::string> Commands::Complete(const std::string &aLine)
{
    std::vector<std::string> lines;
    const auto offer = [&, start = ToLower(aLine)](const std::string &aWhole)
    {
        if (ToLower(aWhole).starts_with(start) && std::ranges::find(lines, aWhole) == lines.end())
            lines.push_back(aWhole);
    };
    const size_t blank = aLine.find(' ');
    // Behind a blank only choices are offered: "coins 1" finds "coins 100" and "coins 1000".
    // Without one, names are, and an empty line matches all that still live.
    const auto command = blank == aLine.npos ? entries.rend() : FindLast(aLine.substr(0, blank));
    if (command != entries.rend())
        for (const std::string &choice : command->Choices) offer(command->Name + " " + choice);
    for (const Entry &entry : entries)
        if (blank == aLine.npos && !entry.Run.IsGone()) offer(entry.Name + " ");
    // Choices keep the order in which they were registered.
    if (blank == aLine.npos) std::ranges::sort(lines, {}, &ToLower);
    return lines;
}
}
