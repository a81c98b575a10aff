#include "tools/pack/Pack.h"
#include "tools/pack/Progress.h"

#include "engine/core/Console.h"

#include <cstdio>
#include <exception>

int main(int aCount, char **aArguments)
{
    if (aCount != 3)
    {
        std::fputs("usage: pack CONTENT-FOLDER PACKAGE-FOLDER\n", stderr);
        return 2;
    }
    Engine::Console::Shown = Engine::ELine::WARNING;
    const char *content = aArguments[1], *package = aArguments[2];
    try
    {
        const Packed packed = [&]
        {
            Progress progress("Packing");
            return Pack(content, package, std::ref(progress));
        }();
        std::printf(packed.IsNew ? "Packed %s into %s, files: %zu\n" : "%s is in %s already, files: %zu\n", content,
                    package, packed.Files);
        return 0;
    }
    catch (const std::exception &error)
    {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
