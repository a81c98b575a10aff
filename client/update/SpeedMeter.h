#pragma once

#include <cstdint>
#include <deque>
#include <string>

namespace Quillmark::Game
{
/// How fast a download is: as much as came in the last ten seconds.
class SpeedMeter
{
public:
    /// Is called in every frame, with the bytes that have come by now.
    void Follow(int64_t aBytes);
    /// Megabytes a second, with two decimals. After its first second it changes once in each, so that it can be read.
    std::string Text() const;

private:
    struct Sample
    {
        double Time;
        int64_t Bytes;
    };
    std::deque<Sample> mSamples;
    double mSpeed = 0; // bytes a second
};
}
