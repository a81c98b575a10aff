#include "tools/pack/Pack.h"

#include "engine/core/Console.h"

#include <chrono>
#include <cstdio>
#include <exception>
#include <unistd.h>

namespace
{
/// Shows what takes longer than a second: on a terminal in one line, elsewhere in a few.
class Progress
{
public:
    ~Progress()
    {
        if (mShown >= 0 && mIsTerminal) std::fputs("\r\033[K", stderr);
    }

    void operator()(double aDone)
    {
        const int percent = int(aDone * 100), step = mIsTerminal ? 1 : 10;
        if (std::chrono::steady_clock::now() - mBegin < std::chrono::seconds(1) || percent < mShown + step) return;
        mShown = percent;
        std::fprintf(stderr, mIsTerminal ? "\rPacking: %d %%" : "Packing: %d %%\n", percent);
    }

private:
    const bool mIsTerminal = isatty(STDERR_FILENO);
    const std::chrono::steady_clock::time_point mBegin = std::chrono::steady_clock::now();
    int mShown = -1;
};
}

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
            Progress progress;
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
