#pragma once

#include <string>
#include <string_view>

namespace Quillmark::Framework::Config
{
/// Goes through the values of a table's line. Those as they stand in it are not copied.
///
/// Commas part values. Double quotes hold a value together, and two of them in there are one. Outside of quotes, braces
/// do so too: the inner ones of `{{1,2},{3,4}}`, so these are the values `1,2` and `3,4`; deeper ones become brackets.
class LineReader
{
public:
    explicit LineReader(std::string_view aLine) : mRest(aLine) {}

    /// False after the last value; there is at least one. A value lives until the next one is read.
    bool Next(std::string_view &aValue);

private:
    std::string_view Build();

    std::string_view mRest;
    std::string mBuilt;
    int mDepth = 0;
    bool mIsDone = false;
};
}
