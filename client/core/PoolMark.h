#pragma once

#include <atomic>

namespace Quillmark::Pool
{
/// How a pool knows that it holds an object already, so that it never hands one out twice.
class PoolMark
{
public:
    /// Runs what the object does before it rests. False, with a warning, if it rests already; an object that throws
    /// doesn't come to rest.
    template <class F>
    bool Rest(F &&aFarewell)
    {
        if (mRests.exchange(true)) return ReportResting();
        try
        {
            aFarewell();
        }
        catch (...)
        {
            mRests = false;
            throw;
        }
        return true;
    }
    void Wake() { mRests = false; }

private:
    static bool ReportResting();

    std::atomic<bool> mRests = false;
};
}
