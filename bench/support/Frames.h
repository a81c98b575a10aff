#pragma once

#include "engine/core/Time.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Surface.h"
#include "engine/scene/Frame.h"

#include <algorithm>
#include <cstdio>
#include <functional>
#include <string_view>
#include <vector>

inline double Median(std::vector<double> aTimes)
{
    std::nth_element(aTimes.begin(), aTimes.begin() + std::ssize(aTimes) / 2, aTimes.end());
    return aTimes[aTimes.size() / 2];
}

/// The works that a program's arguments name, or all.
class Wanted
{
public:
    Wanted(int aCount, char **aArguments) : mNames(aArguments + 1, aArguments + aCount) {}

    bool operator()(std::string_view aWork) const
    {
        return mNames.empty() || std::ranges::find(mNames, aWork) != mNames.end();
    }

private:
    const std::vector<std::string_view> mNames;
};

/// Does something before each frame, and prints the medians of whole frames and of their parts in ms: what that takes
/// ("script"), layout and triangles, choosing and handing over, and what the card still has to do.
inline void MeasureFrames(const std::string &aWork, Engine::Surface &aSurface, const std::function<void(int)> &aStep)
{
    using namespace Engine;
    constexpr int WARM_UP = 60, MEASURED = 300;
    constexpr const char *PARTS[] = {"frame", "submit", "script", "layout", "meshes", "submission", "card"};
    FrameCost::IsTimed = true;
    std::vector<double> times[std::size(PARTS)];
    for (int i = 0; i < WARM_UP + MEASURED; ++i)
    {
        const double start = Time::Real();
        aStep(i);
        const double moved = Time::Real();
        Frame::Run(1.0 / 60);
        const double drawn = Time::Real();
        aSurface.Present();
        const double end = Time::Real();
        if (i < WARM_UP) continue;
        const FrameCost &cost = FrameCost::Last;
        const double parts[] = {end - start, drawn - start,   moved - start, cost.Layout,
                                cost.Meshes, cost.Submission, end - drawn};
        for (size_t j = 0; j < std::size(PARTS); ++j) times[j].push_back(parts[j] * 1000);
    }
    for (size_t j = 0; j < std::size(PARTS); ++j)
        std::printf("%s_%s client %.3f ms\n", aWork.c_str(), PARTS[j], Median(times[j]));
}
