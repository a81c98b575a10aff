#pragma once

#include "client/ui/lists/rows/RowLengths.h"

#include <utility>

namespace Quillmark::UI
{
/// Lengths of rows that a script tells one by one: all of them after it has said that something has changed.
class ToldLengths : public RowLengths
{
public:
    void Forget() { mAreKnown = false; }
    bool AreKnown() const { return mAreKnown; }

    /// Asks for each row until one can't be told; the others keep the usual length. False if the script has had all of
    /// them asked for again meanwhile.
    template <class Ask>
    bool Learn(int32_t aCount, float aUsual, const Ask &aAsk)
    {
        mAreKnown = true;
        mHasFault = false;
        Assign(aCount, aUsual);
        const uint32_t round = ++mRound;
        for (int32_t i = 0; i < aCount && aAsk(i); ++i)
            if (round != mRound) return false;
        return round == mRound;
    }

    /// Only the first since all were asked for is worth a line in the log.
    bool IsFirstFault() { return !std::exchange(mHasFault, true); }

private:
    bool mAreKnown = false, mHasFault = false;
    uint32_t mRound = 0;
};
}
