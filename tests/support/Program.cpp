#include "support/Program.h"

#include "support/Folder.h"

#include "engine/core/Files.h"

#include <cstdlib>
#include <sys/wait.h>

Outcome RunProgram(const std::string &aName, const std::vector<std::string> &aArguments)
{
    const Folder folder;
    const std::string output = folder / "output", errors = folder / "errors";
    std::string command = "'" + std::filesystem::read_symlink("/proc/self/exe").replace_filename(aName).string() + "'";
    for (const std::string &argument : aArguments) command += " '" + argument + "'";
    const int status = std::system((command + " </dev/null >" + output + " 2>" + errors).c_str());
    return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, Engine::Files::ReadText(output),
            Engine::Files::ReadText(errors)};
}
