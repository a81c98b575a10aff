#pragma once

#include <chrono>

/// Shows how far a program is once it takes longer than a second: on a terminal in one line, elsewhere in a few.
class Progress
{
public:
    /// "Packing".
    explicit Progress(const char *aWork);
    ~Progress();
    Progress(const Progress &) = delete;

    /// From 0 to 1.
    void operator()(double aDone);

private:
    const char *mWork;
    const bool mIsTerminal;
    const std::chrono::steady_clock::time_point mBegin = std::chrono::steady_clock::now();
    int mShown = -1;
};
