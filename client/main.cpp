#include "client/app/Game.h"
#include "client/core/OwnPlace.h"
#include "engine/scene/Frame.h"

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <memory>
#include <new>
#include <unistd.h>

/// Keeps the folder for this client alone, until it ends, in whatever way. One that is just ending is waited for: a
/// slow disk may have much to write yet. Where a disk knows no locks, nobody is in the way.
static void LockFolder(const std::string &aFolder)
{
    const std::string path = aFolder + "/" + Quillmark::Framework::OwnPlace::LOCK;
    const int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600); // the system closes it at the end
    if (lockf(file, F_TLOCK, 0) == 0 || (errno != EACCES && errno != EAGAIN)) return;
    std::signal(SIGALRM, [](int) { _exit(1); });
    alarm(60);
    std::fprintf(stderr,
                 "another client is using %s: waiting a minute for its end; --data gives this one its own folder\n",
                 aFolder.c_str());
    lockf(file, F_LOCK, 0);
    alarm(0);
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
        LockFolder(options->Data);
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
