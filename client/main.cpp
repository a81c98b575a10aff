#include "client/app/Options.h"
#include "engine/assets/Archive.h"

#include <cstdio>

using namespace Engine;

int main(int aCount, char **aArguments)
{
    try
    {
        const std::optional<Options> options = ReadOptions(aCount, aArguments);
        if (!options) return 0;
        Console::Filter = options->LogLevel;
        std::filesystem::create_directories(options->Data);

        const Archive content(options->Package / Archive::CONTENT);
        Console::Info("The package " + options->Package.string() +
                      " is open, files: " + std::to_string(content.Names().size()));
        return 0;
    }
    catch (const std::exception &error)
    {
        std::fprintf(stderr, "vesper: %s\n", error.what());
        return 1;
    }
}
