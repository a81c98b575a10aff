/*
 * Takes an array's text apart from the front, one element for each call of Next, which tries a
 * quoted element first and otherwise a plain one. "[[1,2],[3,4]]" gives 1, 2, 3 and 4, and EndsRow
 * is true after the 2.
 */
#include "client/config/tables/ElementReader.h"

#include <algorithm>

namespace Quillmark::Framework::Config
{
namespace
{
constexpr bool IsBracket(char aLetter) { return aLetter == '[' || aLetter == ']'; }
}

bool ElementReader::Next(std::string_view &aElement)
{
    if (mIsDone) return false;
    mEndsRow = false;
    while (mRest.starts_with('[')) mRest.remove_prefix(1);
    if (!mRest.starts_with('"') || !TakeQuoted()) TakePlain();
    aElement = mElement;

    const bool isClosed = mRest.starts_with(']');
    while (mRest.starts_with(']')) mRest.remove_prefix(1);
    mIsDone = mRest.empty();
    if (mIsDone) return true;
    // The end was tested before this, so "1," gives 1 and then an empty element.
    mRest.remove_prefix(1);
    if (!isClosed) return true;
    const auto next = std::ranges::find_if_not(mRest, IsBlank);
    mEndsRow = next != mRest.end() && *next == '[';
    if (mEndsRow) mRest.remove_prefix(size_t(next - mRest.begin()));
    return true;
}

void ElementReader::TakePlain()
{
    mElement = mRest.substr(0, mRest.find(','));
    while (mElement.ends_with(']')) mElement.remove_suffix(1);
    mRest.remove_prefix(mElement.size());
    if (std::ranges::none_of(mElement, IsBracket)) return;
    // Brackets inside an element can't be cut from a view, so it is copied to mBuilt.
    mBuilt = mElement;
    std::erase_if(mBuilt, IsBracket);
    mElement = mBuilt;
}

/// False if it only begins with a quote.
bool ElementReader::TakeQuoted()
{
    mBuilt.clear();
    for (size_t i = 1; i < mRest.size(); ++i)
    {
        if (mRest[i] == '"')
        {
            const char next = i + 1 < mRest.size() ? mRest[i + 1] : ',';
            if (next == ',' || next == ']')
            {
                mElement = mBuilt;
                mRest.remove_prefix(i + 1);
                return true;
            }
            // mRest is still untouched here, so TakePlain reads the same text again, quotes
            // included.
            if (next != '"') return false;
            ++i;
        }
        mBuilt += mRest[i];
    }
    return false;
}
}
