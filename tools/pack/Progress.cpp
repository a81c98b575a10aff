/*
 * Prints the percentage to the error stream, after the first second and only when it has grown by
 * a step: 1 on a terminal, where the line is overwritten, otherwise 10.
 */
#include "tools/pack/Progress.h"

#include <cstdio>
#include <unistd.h>

Progress::Progress(const char *aWork) : mWork(aWork), mIsTerminal(isatty(STDERR_FILENO)) {}

Progress::~Progress()
{
    if (mShown >= 0 && mIsTerminal) std::fputs("\r\033[K", stderr);
}

void Progress::operator()(double aDone)
{
    const int percent = int(aDone * 100), step = mIsTerminal ? 1 : 10;
    if (std::chrono::steady_clock::now() - mBegin < std::chrono::seconds(1) || percent < mShown + step) return;
    mShown = percent;
    std::fprintf(stderr, mIsTerminal ? "\r%s: %d %%" : "%s: %d %%\n", mWork, percent);
}
