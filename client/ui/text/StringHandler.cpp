#include "client/ui/text/StringHandler.h"

#include "engine/coding/Hex.h"

#include <algorithm>
#include <utility>

namespace Quillmark::Framework::UI
{
/// The ends of the colours in tags of six digits.
static std::vector<size_t> FindColors(std::string_view aLine)
{
    constexpr std::string_view BEGIN = "<color=#";
    constexpr size_t DIGITS = 6;
    std::vector<size_t> ends;
    for (size_t tag = aLine.find(BEGIN); tag != aLine.npos; tag = aLine.find(BEGIN, tag + 1))
    {
        const std::string_view color = aLine.substr(tag + BEGIN.size(), DIGITS + 1);
        const bool isPlain =
            color.size() > DIGITS && color[DIGITS] == '>' &&
            std::all_of(color.begin(), color.end() - 1, [](uint8_t aDigit) { return std::isxdigit(aDigit); });
        if (isPlain) ends.push_back(tag + BEGIN.size() + DIGITS);
    }
    return ends;
}

StringHandler::StringHandler(const std::string &aText)
{
    for (size_t begin = 0, end = 0; end != aText.npos; begin = end + 1)
    {
        end = aText.find('\n', begin);
        Line &line = mLines.emplace_back();
        line.Source = aText.substr(begin, end - begin);
        line.Colors = FindColors(line.Source);
    }
}

bool StringHandler::SetAlpha(float aAlpha)
{
    bool isNew = false;
    for (size_t i = 0; i < mLines.size(); ++i) isNew |= SetAlpha(i, aAlpha);
    return isNew;
}

bool StringHandler::SetAlpha(size_t aLine, float aAlpha)
{
    const auto alpha = uint8_t(std::max(0.0f, std::min(aAlpha, 1.0f)) * 255);
    if (aLine >= mLines.size() || mLines[aLine].Alpha == alpha) return false;
    Line &line = mLines[aLine];
    line.Alpha = alpha;
    const std::string digits = Engine::ToHex({reinterpret_cast<const char *>(&alpha), 1});
    line.Shown = "<color=#ffffff" + digits + ">";
    size_t copied = 0;
    for (const size_t end : line.Colors)
    {
        line.Shown.append(line.Source, copied, end - copied).append(digits);
        copied = end;
    }
    line.Shown.append(line.Source, copied).append("</color>");
    mIsOld = true;
    return true;
}

void StringHandler::Hide()
{
    for (Line &line : mLines)
    {
        line.Alpha = -1;
        line.Shown.clear();
    }
    mIsOld = true;
}

const std::string &StringHandler::GetString()
{
    if (!std::exchange(mIsOld, false)) return mString;
    mString.clear();
    for (const Line &line : mLines)
    {
        if (&line != mLines.data()) mString += '\n';
        mString += line.Shown;
    }
    return mString;
}
}
