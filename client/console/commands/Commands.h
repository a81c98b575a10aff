#pragma once

#include "engine/core/Delegate.h"

#include <string>
#include <vector>

namespace Quillmark::RuntimeConsoleLite
{
/// What can be entered in the developer's console, by name and in any letter case. Scripts add commands of their own,
/// which end with them:
///
///   Quillmark.RuntimeConsoleLite.Commands.Register("coins", function(text) ... end, { "100", "1000" })
class Commands
{
public:
    /// Gets all that stands behind the name and a blank.
    using Command = Engine::Delegate<void(const std::string &aText)>;

    /// The choices are what the console offers to write there. A script's command takes the place of others of its name
    /// as long as the script lives.
    static void Register(const std::string &aName, const Command &aCommand, const std::vector<std::string> &aChoices);
    /// Removes the command of that name that was added last.
    static void Unregister(const std::string &aName);

    /// What fails is logged, and so is a command that isn't there, with the one that may have been meant.
    static void Run(const std::string &aLine);
    /// Lines that begin like this one: with the names of commands, or with the choices of the one that stands there.
    static std::vector<std::string> Complete(const std::string &aLine);
};
}
