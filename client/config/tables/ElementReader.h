#pragma once

#include <string>
#include <string_view>

namespace Quillmark::Framework::Config
{
constexpr bool IsBlank(char aLetter) { return aLetter == ' ' || (aLetter >= '\t' && aLetter <= '\r'); }

/// Goes through the elements of an array's text. Its brackets are no part of them, unless an element is in quotes: that
/// may also have commas in it, and quotes, which are doubled.
class ElementReader
{
public:
    explicit ElementReader(std::string_view aText) : mRest(aText) {}

    /// False after the last one; there is at least one. An element lives until the next one is read.
    bool Next(std::string_view &aElement);
    /// After that element, a new row begins.
    bool EndsRow() const { return mEndsRow; }

private:
    void TakePlain();
    bool TakeQuoted();

    std::string_view mRest, mElement;
    std::string mBuilt;
    bool mEndsRow = false, mIsDone = false;
};
}
