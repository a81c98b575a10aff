/*
 * Hands the two folders from the command line to MakeAssetPacks. It ends with 0 if that worked, 1
 * if it threw and 2 if the arguments are wrong.
 */
#include "tools/pack/AssetPacks.h"

#include <cstdio>
#include <exception>

int main(int aCount, char **aArguments)
{
    if (aCount != 3)
    {
        std::fputs("usage: assetpacks PACKAGE-FOLDER PACKS-FOLDER\n", stderr);
        return 2;
    }
    const char *folder = aArguments[2];
    try
    {
        MakeAssetPacks(aArguments[1], folder);
        std::printf("The packs are in %s, and the package without their files in %s/package\n", folder, folder);
        return 0;
    }
    catch (const std::exception &error)
    {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
