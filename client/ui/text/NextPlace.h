#pragma once

#include "engine/text/Markup.h"

/// Finds the next one of some letters in a text, but no plain one. Who asks from further on each time has every place
/// looked at once, however often that is: players write texts like "[[[[[[".
class NextPlace
{
public:
    NextPlace(std::string_view aText, std::string_view aLetters) : mText(aText), mLetters(aLetters) {}

    /// At that place or behind it, or `npos`.
    size_t From(size_t aPlace)
    {
        if (mIsKnown && mFound >= aPlace) return mFound;
        mIsKnown = true;
        return mFound = Engine::Markup::Find(mText, mLetters, aPlace);
    }

private:
    std::string_view mText, mLetters;
    size_t mFound = 0;
    bool mIsKnown = false;
};
