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

    /// Asks for each row until one can't be told; the others keep the usual length.
    template <class Ask>
    void Learn(int32_t aCount, float aUsual, const Ask &aAsk)
    {
        mAreKnown = true;
        mHasFault = false;
        Assign(aCount, aUsual);
        for (int32_t i = 0; i < aCount; ++i)
            if (!aAsk(i)) return;
    }

    /// Only the first since all were asked for is worth a line in the log.
    bool IsFirstFault() { return !std::exchange(mHasFault, true); }

private:
    bool mAreKnown = false, mHasFault = false;
};
}
