/*
 * Packs a content folder into a package folder from the command line, with optional marks that are
 * checked before any work starts. It ends with 0 if the package is there, new or not, 1 if packing
 * threw, and 2 if the arguments are wrong.
 */
#include "tools/pack/Pack.h"
#include "tools/pack/Progress.h"

#include "client/assets/list/PackageFiles.h"
#include "engine/core/Console.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <exception>

int main(int aCount, char **aArguments)
{
    constexpr std::array KNOWN{PackageFiles::OBB_CHECK_FILE, PackageFiles::OBB_800M_CHECK_FILE,
                               PackageFiles::OBB_SUB_CHECK_FILE, PackageFiles::AAB_CHECK_FILE};
    // With fewer than three arguments the start is held at the end, so the list is empty rather
    // than out of range.
    const std::vector<std::string> marks(aArguments + std::min(aCount, 3), aArguments + aCount);
    const auto isKnown = [&](const std::string &aMark) { return std::ranges::find(KNOWN, aMark) != KNOWN.end(); };
    if (aCount < 3 || !std::ranges::all_of(marks, isKnown))
    {
        std::fputs("usage: pack CONTENT-FOLDER PACKAGE-FOLDER [MARK]...\n"
                   "Marks: OBBCheck or OBB800MCheck for updates, OBBSUBCheck or AndroidAppBundle for asset packs.\n",
                   stderr);
        return 2;
    }
    Engine::Console::Shown = Engine::ELine::WARNING;
    const char *content = aArguments[1], *package = aArguments[2];
    try
    {
        // The inner block ends the progress display before the result is printed.
        const Packed packed = [&]
        {
            Progress progress("Packing");
            return Pack(content, package, std::ref(progress), marks);
        }();
        // Both texts must take the same three values in this order.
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
