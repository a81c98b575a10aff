#include "client/app/Game.h"
#include "engine/scene/Frame.h"

#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <memory>
#include <new>
#include <sys/file.h>
#include <thread>

/// Keeps the folder for this client alone, until it ends, in whatever way. One that is just ending is waited for; false
/// if another one goes on using it. Where a disk knows no locks, nobody is in the way.
static bool LockFolder(const std::filesystem::path &aFolder)
{
    const int folder = open(aFolder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); // the system closes it at the end
    for (int tries = 250; flock(folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; --tries)
    {
        if (tries == 0) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(20)); // 5 s in all: its last save may meet a slow disk
    }
    return true;
}

/// So that nothing is lost when the user, the terminal or the system ends the client. It ends at once when told again.
static void EndOrderly()
{
    struct sigaction action = {};
    action.sa_handler = [](int aSignal) { Engine::Application::Quit(128 + aSignal); }; // the exit code of shells
    action.sa_flags = SA_RESETHAND | SA_RESTART;
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaction(signal, &action, nullptr);
    std::signal(SIGPIPE, SIG_IGN); // nobody may be left to read the terminal's lines
}

int main(int aCount, char **aArguments)
{
    std::unique_ptr<Game> game;
    // For its end, should no other memory be left. Until then it costs none.
    std::unique_ptr<void, void (*)(void *)> reserve(operator new(8 << 20), operator delete);
    try
    {
        const std::optional<Options> options = ReadOptions(aCount, aArguments);
        if (!options) return 0;
        Engine::Console::Shown = options->LogLevel;
        std::filesystem::create_directories(options->Data);
        if (!LockFolder(options->Data))
            throw std::runtime_error("another client is using " + options->Data.string() +
                                     ": end it, or give this one a folder of its own with --data");
        EndOrderly();
        game = std::make_unique<Game>(*options);
        return game->Run();
    }
    catch (const std::bad_alloc &)
    {
        reserve.reset();
        Engine::Console::Error("there is no memory left, so the game ends");
        (void)game.release(); // amid a frame it can't end in order, but as by a script's `os.exit`, which saves
        return 1;
    }
    catch (const std::exception &error)
    {
        std::fprintf(stderr, "vesper: %s\n", error.what());
        return 1;
    }
}
