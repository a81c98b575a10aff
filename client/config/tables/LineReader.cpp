/*
 * Splits a table's line into its values, one per call. Next tries to hand out a piece of the line
 * itself; a value that needs letters dropped or changed is copied by Build into mBuilt. Both leave
 * mRest at the next value or set mIsDone, and mDepth carries open braces from call to call.
 */
#include "client/config/tables/LineReader.h"

#include <algorithm>
#include <array>
#include <vector>

namespace Quillmark::Framework::Config
{
namespace
{
constexpr auto IS_SPECIAL = []
{
    std::array<bool, 256> isSpecial{};
    for (const uint8_t letter : {',', '"', '{', '}', '\r', '\n'}) isSpecial[letter] = true;
    return isSpecial;
}();
}

bool LineReader::Next(std::string_view &aValue)
{
    if (mIsDone) return false;

    // Nearly all values stand there as they are, or in a single pair of quotes.
    const bool isQuoted = mRest.starts_with('"');
    const char *const begin = mRest.data() + isQuoted, *const last = mRest.data() + mRest.size();
    const auto isSpecial = [](char aLetter) { return IS_SPECIAL[uint8_t(aLetter)]; };
    const char *const end = isQuoted ? std::find(begin, last, '"') : std::find_if(begin, last, isSpecial);
    const bool isOpen = isQuoted && end == last;
    const char *const after = end + (isQuoted && !isOpen);
    // Here the piece isn't the whole value: in "a""b" it would end after the a.
    if (isOpen || mDepth > 1 || (after != last && *after != ','))
    {
        aValue = Build();
        return true;
    }
    aValue = {begin, end};
    mIsDone = after == last;
    // A comma at the line's end leaves an empty rest that isn't done, so one more, empty value
    // follows.
    if (!mIsDone) mRest = {after + 1, last};
    return true;
}

std::string_view LineReader::Build()
{
    mBuilt.clear();
    // Places in mBuilt, taken out from the last to the first so that the earlier ones stay right.
    std::vector<size_t> returns;
    bool isInQuotes = false;
    for (size_t i = 0; i < mRest.size(); ++i)
    {
        const char letter = mRest[i];
        if (letter == '"')
        {
            const bool isText = isInQuotes && i + 1 < mRest.size() && mRest[i + 1] == '"';
            if (isText) mBuilt += mRest[i++];
            else isInQuotes = !isInQuotes;
        }
        else if (isInQuotes) mBuilt += letter;
        else if (letter == '\n' || (letter == ',' && mDepth < 2))
        {
            mRest.remove_prefix(i + 1);
            return mBuilt;
        }
        else if (letter == '{')
        {
            // In {{1,2},{3,4}} the depth is 2 at the first comma, which stays, and 1 at the comma
            // between the pairs, which ends the value 1,2.
            if (++mDepth > 2) mBuilt += '[';
        }
        else if (letter == '}')
        {
            if (mDepth-- > 2) mBuilt += ']';
        }
        else
        {
            if (letter == '\r') returns.push_back(mBuilt.size());
            mBuilt += letter;
        }
    }
    // They are what some files end their lines with.
    for (; !returns.empty(); returns.pop_back()) mBuilt.erase(returns.back(), 1);
    mIsDone = true;
    return mBuilt;
}
}
