#include "tools/pack/Pack.h"

#include <cstdio>
#include <exception>

int main(int aCount, char **aArguments)
{
    if (aCount != 3)
    {
        std::fputs("usage: pack CONTENT-FOLDER PACKAGE-FOLDER\n", stderr);
        return 2;
    }
    const char *content = aArguments[1], *package = aArguments[2];
    try
    {
        const Packed packed = Pack(content, package);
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
