/*
 * Starts a sibling of the running executable as a child process, with no input and with both
 * output streams led into files of a temporary folder. Files, unlike pipes, need no reader while
 * the child runs, so it can't block on a full one. They are read once the child has been reaped.
 */
#include "tests/support/Program.h"

#include "tests/support/Folder.h"

#include "engine/core/Files.h"

#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <regex>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

Outcome RunProgram(const std::string &aName, const std::vector<std::string> &aArguments,
                   const std::function<bool()> &aIsToDie)
{
    const Folder folder;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename(aName);
    const std::string output = folder / "output", errors = folder / "errors";
    std::vector<char *> arguments{const_cast<char *>(program.c_str())};
    for (const std::string &argument : aArguments) arguments.push_back(const_cast<char *>(argument.c_str()));
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, output.c_str(), O_WRONLY | O_CREAT, 0600);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, errors.c_str(), O_WRONLY | O_CREAT, 0600);
    pid_t process = 0;
    const int fault = posix_spawn(&process, program.c_str(), &files, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    // `posix_spawn` returns the error number itself and leaves `errno` alone.
    if (fault != 0) throw std::system_error(fault, std::generic_category(), program);

    int status = 0;
    // Polls instead of blocking, so that `aIsToDie` is asked about once a millisecond. After a
    // kill the loop goes on until `waitpid` has reaped the child.
    while (waitpid(process, &status, WNOHANG) == 0)
    {
        if (aIsToDie && aIsToDie()) kill(process, SIGKILL);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // Takes out lines such as "Packing: 40 %".
    static const std::regex progress("\\w+: \\d+ %\n");
    return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, Engine::Files::ReadText(output),
            std::regex_replace(Engine::Files::ReadText(errors), progress, "")};
}
