#include "client/app/Game.h"

#include <cstdio>

int main(int aCount, char **aArguments)
{
    try
    {
        const std::optional<Options> options = ReadOptions(aCount, aArguments);
        if (!options) return 0;
        Engine::Console::Shown = options->LogLevel;
        std::filesystem::create_directories(options->Data);
        return Game(*options).Run();
    }
    catch (const std::exception &error)
    {
        std::fprintf(stderr, "vesper: %s\n", error.what());
        return 1;
    }
}
