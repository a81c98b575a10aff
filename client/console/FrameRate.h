#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace Quillmark::Tools
{
/// The frame rate as a text, which goes by the last four frames, and its average over a longer time.
class FrameRate
{
public:
    FrameRate();

    /// A frame has begun, at so many seconds. False at the first one: there is no rate yet.
    bool Take(double aTime);
    /// Such as "59.5": in steps of a half, at most 69.5.
    const std::string &Text() const { return mTexts[mIndex]; }

    void BeginAverage() { mCount = mSum = mAverage = 0; }
    void AddToAverage();
    /// The average, cut to a whole number. It stays until another one is begun.
    int64_t Average() const { return mAverage; }

private:
    static constexpr int32_t STEPS = 140; // each half a frame a second

    std::array<std::string, STEPS> mTexts; // made beforehand, so that showing them takes no memory
    std::array<double, 4> mRates{};
    size_t mLatest = 0, mIndex = 0;
    double mTime = -1;
    int64_t mCount = 0, mSum = 0, mAverage = 0;
};
}
