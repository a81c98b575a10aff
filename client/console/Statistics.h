#pragma once

#include "client/console/Figures.h"

#include <string>

namespace Quillmark::Tools
{
/// What the game costs, frame by frame: as the texts of the debug panel, and as a recording.
class Statistics
{
public:
    /// The texts of the panel's labels.
    struct Texts
    {
        std::string Pools, HeldByLua, PageAssets, Assets;
        std::string Heap, Program, Drawing, Card, Frame;
    };

    /// To be called in each frame that is described or recorded.
    void Count(const Figures &aNow, double aSeconds);
    Texts Describe(const Figures &aNow);

    /// Adds a row of 30 columns: the tag, the frame rate, and the rest.
    void Record(const Figures &aNow, const std::string &aTag, const std::string &aRate);
    /// The rows that were recorded since the last call, each on a line of its own, with blanks between the columns.
    std::string TakeRecording();

private:
    struct Drawing
    {
        double Joining = 0, Submission = 0; // in seconds
        int64_t Joined = 0, Switches = 0;
    };
    /// What was out of the ordinary: it stays for some frames more, with a dot less in each.
    class Mark
    {
    public:
        /// Empty if all is well.
        std::string Show(const std::string &aNew);

    private:
        std::string mLatest;
        int32_t mDots = 0;
    };

    Drawing mSum, mMean; // sums of this second, and means of a frame of the last one
    double mSecond = 0;
    int64_t mFrames = 0;
    Mark mLate, mSlowScript;
    std::string mRows;
};
}
