/*
 * Serves a folder over HTTP from the command line until a signal ends it; the server works beside
 * the main thread, which merely sleeps.
 */
#include "tests/support/ContentServer.h"

#include <cstdio>
#include <cstdlib>

int main(int aCount, char **aArguments)
{
    if (aCount < 2 || aCount > 4)
    {
        std::fputs("usage: content-server FOLDER [PORT [KB-A-SECOND]]\n", stderr);
        return 2;
    }
    try
    {
        const int port = aCount > 2 ? std::atoi(aArguments[2]) : 8000;
        ContentServer server(aArguments[1], uint16_t(port));
        // From KB to bytes: 100 becomes 102400.
        server.SetSpeed(aCount > 3 ? size_t(std::atoi(aArguments[3])) << 10 : 0);
        const std::string name = std::filesystem::canonical(aArguments[1]).filename();
        std::printf("Serving %s at %s/%s until you press Ctrl+C\n", aArguments[1], server.Address().c_str(),
                    name.c_str());
        // Into a pipe the line would otherwise stay in the buffer, as `main` doesn't return from
        // its loop.
        std::fflush(stdout);
        for (;;) pause();
    }
    catch (const std::exception &error)
    {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
