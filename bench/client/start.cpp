#include "client/app/Game.h"

#include <cstdio>

/// Starts the client as the program itself does, and ends after its first frame. `first-frame` measures until the line.
int main(int aCount, char **aArguments)
{
    std::optional<Options> options = ReadOptions(aCount, aArguments);
    if (!options) return 1;
    options->Frames = 1;
    std::filesystem::create_directories(options->Data);
    Game game(*options);
    game.Run();
    std::puts("first frame");
    std::fflush(stdout);
}
