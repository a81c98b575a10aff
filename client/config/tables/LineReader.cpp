#include "client/config/tables/LineReader.h"

#include <array>
#include <vector>

namespace Quillmark::Framework::Config
{
namespace
{
constexpr auto IS_PLAIN = []
{
    std::array<bool, 256> isPlain;
    isPlain.fill(true);
    for (const uint8_t special : {',', '"', '{', '}', '\r', '\n'}) isPlain[special] = false;
    return isPlain;
}();

size_t PlainLength(std::string_view aText)
{
    size_t length = 0;
    while (length < aText.size() && IS_PLAIN[uint8_t(aText[length])]) ++length;
    return length;
}
}

bool LineReader::Next(std::string_view &aValue)
{
    if (mIsDone) return false;

    // Nearly all values stand there as they are, or in a single pair of quotes.
    const bool isQuoted = mRest.starts_with('"');
    const size_t end = isQuoted ? mRest.find('"', 1) : PlainLength(mRest);
    const size_t after = end + isQuoted;
    if (mDepth > 1 || end == mRest.npos || (after < mRest.size() && mRest[after] != ','))
    {
        aValue = Build();
        return true;
    }
    aValue = mRest.substr(isQuoted, end - isQuoted);
    mIsDone = after == mRest.size();
    mRest.remove_prefix(mIsDone ? after : after + 1);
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
