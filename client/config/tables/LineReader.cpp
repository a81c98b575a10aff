#include "client/config/tables/LineReader.h"

#include <algorithm>
#include <vector>

namespace Quillmark::Framework::Config
{
LineReader::LineReader(std::string_view aLine) : mRest(aLine)
{
    for (const char special : {'{', '}', '\r', '\n'}) mIsSimple &= aLine.find(special) == aLine.npos;
}

bool LineReader::Next(std::string_view &aValue)
{
    if (mIsDone) return false;

    // Nearly all values stand there as they are, or in a single pair of quotes.
    const bool isQuoted = mRest.starts_with('"');
    const size_t end = isQuoted ? mRest.find('"', 1) : std::min(mRest.find(','), mRest.size());
    const size_t after = end + isQuoted;
    const bool isWhole = isQuoted ? end != mRest.npos && (after == mRest.size() || mRest[after] == ',')
                                  : mIsSimple && mRest.substr(0, end).find('"') == mRest.npos;
    if (!isWhole || mDepth > 1)
    {
        aValue = Build();
        return true;
    }
    aValue = mRest.substr(isQuoted, end - isQuoted);
    mIsDone = after == mRest.size();
    if (!mIsDone) mRest.remove_prefix(after + 1);
    return true;
}

std::string_view LineReader::Build()
{
    mBuilt.clear();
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
