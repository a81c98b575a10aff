/*
 * Runs the content server as a child process for as long as the object lives. The constructor
 * waits until the child prints its first output, and takes the address from it.
 */
#pragma once

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

/// The content server, as a program of its own.
class Server
{
public:
    explicit Server(const std::filesystem::path &aFolder)
    {
        int ends[2];
        if (pipe(ends) != 0) std::abort();
        mProcess = fork();
        if (mProcess == 0)
        {
            dup2(ends[1], STDOUT_FILENO);
            // The link leads to the running program, so the server is looked for in the same
            // folder.
            const std::string program =
                std::filesystem::read_symlink("/proc/self/exe").replace_filename("content-server");
            // execl returns only if it fails. The child must end then, or it would go on as a
            // second copy of this program.
            execl(program.c_str(), program.c_str(), aFolder.c_str(), "0", nullptr);
            std::abort();
        }
        char line[1000] = "";
        if (read(ends[0], line, sizeof line - 1) <= 0) std::abort();
        const std::string text = line;
        const size_t begin = text.find("http://");
        Address = text.substr(begin, text.find(' ', begin) - begin) + "/";
    }
    ~Server()
    {
        kill(mProcess, SIGTERM);
        // Waiting lets the system forget the ended child.
        waitpid(mProcess, nullptr, 0);
    }

    std::string Address;

private:
    pid_t mProcess;
};
