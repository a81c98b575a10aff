#pragma once

#include <string_view>

/// Finds the next one of some letters in a text. Who asks from further on each time has every place looked at once,
/// however often that is: players write texts like "[[[[[[".
class NextPlace
{
public:
    NextPlace(std::string_view aText, std::string_view aLetters) : mText(aText), mLetters(aLetters) {}

    /// At that place or behind it, or `npos`.
    size_t From(size_t aPlace)
    {
        if (!mIsKnown || mFound < aPlace) mFound = mText.find_first_of(mLetters, aPlace);
        mIsKnown = true;
        return mFound;
    }

private:
    std::string_view mText, mLetters;
    size_t mFound = 0;
    bool mIsKnown = false;
};
