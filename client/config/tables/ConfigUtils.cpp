/*
 * Converts between the texts of CSV cells and typed values, and splits such texts into rows, cells
 * and parts. A type's name is looked up in `TYPES`, its kind selects a C++ type, and overloads of
 * `ParseValue` or `AppendValue` for scalars, arrays and rows do the work, calling `ParseElement`
 * or `AppendElement` for single elements. Texts with other separators are split by regular
 * expressions and reach the same `ParseElement`. Errors are thrown as `BadText`; `ProcessProperty`
 * alone logs some of them instead. The static objects describe all this to the engine, with
 * wrappers where scripts need other signatures.
 */
#include "client/config/tables/ConfigUtils.h"

#include "client/config/tables/ElementReader.h"
#include "client/config/tables/LineReader.h"
#include "client/config/tables/TypedText.h"
#include "client/core/EnvPath.h"
#include "client/core/Log.h"
#include "engine/coding/Utf8.h"
#include "engine/core/Describe.h"
#include "engine/core/Library.h"
#include "engine/lua/LuaTable.h"

#include <algorithm>
#include <charconv>

// Must come before the include: it selects the functions for 8-bit units, whose names end in `_8`.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace Quillmark::Framework::Config
{
using enum EMemberKind;

namespace
{
// One row of the table that both directions use: `KindNamed` searches it by name, `NameOf` by
// kind.
struct ConfigType
{
    std::string_view Name;
    EMemberKind Kind;
};
/// Of several names for a kind, the client writes the first.
constexpr ConfigType TYPES[] = {
    {"int", INT},          {"int[]", INT_ARRAY},          {"int[][]", INT_ROWS},
    {"float", FLOAT},      {"float[]", FLOAT_ARRAY},      {"float[][]", FLOAT_ROWS},
    {"string", STRING},    {"string[]", STRING_ARRAY},    {"string[][]", STRING_ROWS},
    {"assetpath", STRING}, {"assetpath[]", STRING_ARRAY}, {"sceneconf[]", STRING_ARRAY},
};

// Quotes a text for a message and cuts it after 60 bytes, so that a huge cell doesn't fill the
// log.
std::string Shown(std::string_view aText)
{
    constexpr size_t MOST = 60;
    return '"' + std::string(aText.substr(0, MOST)) + (aText.size() > MOST ? "...\"" : "\"");
}

// Texts are taken as they are, blanks included. This overload must stand before the templates
// below, which would not find it for `std::string` otherwise.
void ParseElement(std::string_view aText, std::string &aValue) { aValue = aText; }

/// Reads a number of up to nine digits, as most are.
bool ParseDigits(std::string_view aText, int32_t &aValue)
{
    // Nine digits are at most 999999999, which fits an int32_t, so the loop needs no check for
    // overflow. Signs, blanks and longer numbers are left to the caller's slower way.
    if (aText.empty() || aText.size() > 9) return false;
    int32_t value = 0;
    for (const char letter : aText)
    {
        if (letter < '0' || letter > '9') return false;
        value = value * 10 + (letter - '0');
    }
    aValue = value;
    return true;
}

/// Reads a number of up to seven digits, with or without a point: these numbers and the powers of ten are exact, so
/// their quotient is the nearest there is.
bool ParseDigits(std::string_view aText, float &aValue)
{
    constexpr float POWERS[] = {1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7};
    // Eight characters are seven digits with a point, or eight without. In the latter case the
    // divisor is 1, and the conversion to float is the one rounding. A point at the end is left to
    // `from_chars`.
    if (aText.empty() || aText.size() > 8 || aText.back() == '.') return false;
    const size_t point = aText.find('.');
    const bool hasPoint = point != aText.npos;
    int32_t value = 0;
    for (size_t i = 0; i < aText.size(); ++i)
    {
        // Skips the first point; a second one fails the digit check below.
        if (i == point) continue;
        if (aText[i] < '0' || aText[i] > '9') return false;
        value = value * 10 + (aText[i] - '0');
    }
    // "12.5" gives 125 and one digit behind the point (4 - 1 - 2), so 125 / 10. The longest
    // fraction, as in ".1234567", has seven digits and uses the last power.
    aValue = float(value) / POWERS[hasPoint ? aText.size() - 1 - point : 0];
    return true;
}

/// Reads a number. Nothing but blanks is 0.
template <class T>
void ParseElement(std::string_view aText, T &aValue)
{
    // The quick way covers short numbers without signs or blanks; all others, and all errors, go
    // on below.
    if (ParseDigits(aText, aValue)) return;
    // Stays the result for blanks, and also when `from_chars` fails, since that leaves the value
    // alone.
    aValue = 0;
    const char *first = aText.data(), *last = first + aText.size();
    while (first != last && IsBlank(*first)) ++first;
    while (first != last && IsBlank(last[-1])) --last;
    if (first == last) return;
    // `from_chars` takes no leading plus, so it is skipped here. Before a minus it stays, so that
    // "+-5" is refused and not read as -5.
    if (*first == '+' && last - first > 1 && first[1] != '-') ++first;
    const auto [rest, error] = std::from_chars(first, last, aValue);
    // The whole text must be used up: "1 2" stops at the blank and is an error, as is an int out
    // of range such as "3000000000".
    if (error == std::errc() && rest == last) return;
    throw BadText(Shown(aText) + " is no " + std::string(ConfigUtils::NameOf(std::is_same_v<T, float> ? FLOAT : INT)));
}

// The overload for scalars; arrays and rows choose the more specialized ones below.
template <class T>
void ParseValue(std::string_view aText, T &aValue)
{
    ParseElement(aText, aValue);
}

template <class T>
void ParseValue(std::string_view aText, std::vector<T> &aArray)
{
    aArray.clear();
    // An empty text is an array without elements, not one with an empty element; `AppendElement`
    // writes `""` for the latter.
    if (aText.empty() || aText == "[]") return;
    size_t commas = 0;
    bool isPlain = true; // nearly all texts have neither brackets nor quotes
    for (const char letter : aText)
    {
        commas += letter == ',';
        isPlain &= letter != '[' && letter != ']' && letter != '"';
    }
    if (isPlain)
    {
        // One element more than commas: "1,,3" gives 1, 0 and 3, and "1," gives 1 and 0. Knowing
        // the number beforehand saves growing the array.
        aArray.resize(commas + 1);
        for (T &element : aArray)
        {
            const size_t end = std::min(aText.find(','), aText.size());
            ParseElement(aText.substr(0, end), element);
            // Behind the last element there is no comma to skip, and `remove_prefix` must not go
            // past the end.
            aText.remove_prefix(std::min(end + 1, aText.size()));
        }
        return;
    }
    std::string_view element;
    // If an element is bad, the exception leaves the array with those read before it.
    for (ElementReader elements(aText); elements.Next(element);) ParseElement(element, aArray.emplace_back());
}

// Fills short rows up to the longest with 0 or empty texts: {{1,2},{3}} becomes {{1,2},{3,0}}.
template <class T>
void MakeEven(Rows<T> &aRows)
{
    size_t columns = 0;
    for (const auto &row : aRows) columns = std::max(columns, row.size());
    for (auto &row : aRows) row.resize(columns);
}

template <class T>
void ParseValue(std::string_view aText, Rows<T> &aRows)
{
    aRows.clear();
    if (aText == "[]") return;
    std::string_view element;
    // The first row is opened before anything is read, since `back()` needs one. Only the text
    // "[]" gives no rows at all.
    aRows.emplace_back();
    for (ElementReader elements(aText); elements.Next(element);)
    {
        ParseElement(element, aRows.back().emplace_back());
        if (elements.EndsRow()) aRows.emplace_back();
    }
    MakeEven(aRows);
}

// Without a precision, `to_chars` writes the shortest text that reads back as the same number,
// independent of the locale. The unnamed flag matters for texts only. 32 characters are more than
// an int or a float takes.
template <class T>
void AppendElement(std::string &aText, T aValue, bool)
{
    char digits[32];
    aText.append(digits, std::to_chars(digits, std::end(digits), aValue).ptr);
}

// Quotes inside are doubled, so `a"b` becomes `"a""b"`.
void InQuotes(std::string &aText, std::string_view aValue)
{
    aText += '"';
    for (const char letter : aValue) aText.append(letter == '"' ? 2 : 1, letter);
    aText += '"';
}

// Quotes a text that would be split or misread in an array. An empty text that is the only element
// is quoted too, because an array written as nothing would read back without elements; two empty
// texts are simply `,`.
void AppendElement(std::string &aText, const std::string &aValue, bool aIsAlone)
{
    if (aValue.find_first_of(",\"[]") != aValue.npos || (aIsAlone && aValue.empty())) InQuotes(aText, aValue);
    else aText += aValue;
}

template <class T>
void AppendValue(std::string &aText, const T &aValue)
{
    AppendElement(aText, aValue, false);
}

// A text on its own is written without quotes, as `ParseElement` would keep them as part of it.
void AppendValue(std::string &aText, const std::string &aValue) { aText += aValue; }

template <class T>
void AppendValue(std::string &aText, const std::vector<T> &aArray)
{
    for (size_t i = 0; i < aArray.size(); ++i)
    {
        if (i) aText += ',';
        AppendElement(aText, aArray[i], aArray.size() == 1);
    }
}

template <class T>
void AppendValue(std::string &aText, const Rows<T> &aRows)
{
    aText += '[';
    for (size_t i = 0; i < aRows.size(); ++i)
    {
        // Reading fills short rows up, so uneven rows would come back changed; they are refused
        // instead. What was appended before the exception stays in `aText`.
        if (aRows[i].empty() || aRows[i].size() != aRows[0].size())
            throw BadText("row " + std::to_string(i + 1) + " must have as many values as the others, and at least one");
        aText += i ? ",[" : "[";
        for (size_t column = 0; column < aRows[i].size(); ++column)
        {
            if (column) aText += ',';
            AppendElement(aText, aRows[i][column], false);
        }
        aText += ']';
    }
    aText += ']';
}

/// The library is loaded by the first call: nearly all texts are split without it.
constexpr char LIBRARY[] = "libpcre2-8.so.0";
// `decltype` takes the signatures from the header without using the functions, so this file needs
// no linking against the library.
constinit const Engine::Entry<decltype(pcre2_compile_8)> compile{LIBRARY, "pcre2_compile_8"};
constinit const Engine::Entry<decltype(pcre2_code_free_8)> freeCode{LIBRARY, "pcre2_code_free_8"};
constinit const Engine::Entry<decltype(pcre2_match_8)> match{LIBRARY, "pcre2_match_8"};
constinit const Engine::Entry<decltype(pcre2_match_data_create_8)> createData{LIBRARY, "pcre2_match_data_create_8"};
constinit const Engine::Entry<decltype(pcre2_match_data_free_8)> freeData{LIBRARY, "pcre2_match_data_free_8"};
constinit const Engine::Entry<decltype(pcre2_get_ovector_pointer_8)> matchPlace{LIBRARY, "pcre2_get_ovector_pointer_8"};

/// Where the first byte lies that is no UTF-8, or the text's end.
size_t EndOfUtf8(const std::string &aText, size_t aBegin)
{
    // `valid` follows `at` one character behind and moves on only after a good one, so it ends up
    // in front of the bad byte. The result counts from the start of the text, not from `aBegin`.
    const char *at = aText.data() + aBegin, *const end = aText.data() + aText.size(), *valid = at;
    while (at != end && Engine::NextCharacter(at, end) != Engine::NO_CHARACTER) valid = at;
    return size_t(valid - aText.data());
}

std::string Join(const std::vector<std::string> &aTexts, std::string_view aSeparator)
{
    std::string joined;
    // The first text is recognized by its address, which works only because the loop takes
    // references.
    for (const std::string &text : aTexts) (joined += &text == aTexts.data() ? "" : aSeparator) += text;
    return joined;
}

std::string Without(std::string aText, const std::vector<std::string> &aInvalidStr)
{
    // The entries are taken out one after the other, each from what the earlier ones left.
    for (const std::string &invalid : aInvalidStr) aText = Enviornment::Replaced(aText, invalid, "");
    return aText;
}

// An empty text gives one element, not none, because `SplitString` returns at least one part.
template <class T>
std::vector<T> ParseParts(const std::string &aText, const std::string &aSeparator)
{
    std::vector<T> array;
    for (const std::string &part : ConfigUtils::SplitString(aText, aSeparator))
        ParseElement(part, array.emplace_back());
    return array;
}

/// Calls the function with a value of that type.
template <class F>
MemberValue WithElement(const std::string &aType, F &&aFunction)
{
    // Only the element type counts: "float", "float[]" and "float[][]" all call the function with
    // a float, whose value means nothing.
    const EMemberKind element = ElementOf(ConfigUtils::KindNamed(aType));
    return element == INT ? aFunction(int32_t()) : element == FLOAT ? aFunction(float()) : aFunction(std::string());
}

Engine::Value ForScripts(const std::optional<MemberValue> &aValue)
{
    // No value becomes an empty `Value`, so scripts can tell it from a 0 or an empty array.
    if (!aValue) return {};
    const MemberView view(*aValue);
    return Engine::Value::From(TypeOf(view.Kind), view.Value);
}

// Leaves out the `Place` argument, so messages for scripts don't say where a text stands.
Engine::Value ProcessPropertyForScripts(const std::string &aKeyType, std::string_view aKeyValue,
                                        EMemberKind aPropertyType)
{
    return ForScripts(ConfigUtils::ProcessProperty(aKeyType, aKeyValue, aPropertyType));
}

Engine::Value ToArrayForScripts(const std::string &aType, const std::string &aValue,
                                const std::string &aElementSeparator, const std::vector<std::string> &aInvalidStr)
{
    return ForScripts(ConfigUtils::ProcessStringToArray(aType, aValue, aElementSeparator, aInvalidStr));
}

Engine::Value ToRowsForScripts(const std::string &aType, const std::string &aValue,
                               const std::string &aElementSeparator, const std::string &aArraySeparator,
                               const std::vector<std::string> &aInvalidStr)
{
    return ForScripts(
        ConfigUtils::ProcessStringToArrayT(aType, aValue, aElementSeparator, aArraySeparator, aInvalidStr));
}

/// Copies a described record; numbers and texts are copies anyway.
Engine::Value DuplicateObject(const Engine::Value &aSourceObject)
{
    // What isn't boxed goes back as it is. A boxed object needs a described type with a copy
    // function; Lua tables are refused by name.
    const auto *record = aSourceObject.If<Engine::Boxed>();
    if (!record) return aSourceObject;
    if (record->Type->Self && record->Type->Self->Copy && record->Type->IsDescribed() &&
        record->Type != &Engine::ClassOf<Engine::LuaTable>())
        return Engine::Value::From(*record->Type->Self, record->Data.get());
    throw BadText(std::string(record->Type->Label()) + " can't be copied");
}
}

static const auto memberKinds =
    Engine::Describe<EMemberKind>("Quillmark.Framework.Config.EMemberKind")
        .Members<INT, INT_ARRAY, INT_ROWS, FLOAT, FLOAT_ARRAY, FLOAT_ROWS, STRING, STRING_ARRAY, STRING_ROWS, OTHER>();
// Overloaded functions are selected by a cast or by a wrapper above. Both forms of `SplitString`
// get the same name, and differ for scripts by their parameters.
static const auto description =
    Engine::Describe<ConfigUtils>("Quillmark.Framework.Config.ConfigUtils")
        .Members<&ConfigUtils::SplitAsCsv, &ConfigUtils::ProcessArrayToString, &ConfigUtils::ProcessArrayTToString,
                 &ConfigUtils::Contains, &ConfigUtils::STRING_TO_ARRAY_ELEMENT_SEPARATOR,
                 &ConfigUtils::STRING_TO_ARRAY_ARRAY_SEPARATOR>()
        .Method<static_cast<ConfigUtils::StringList (*)(const std::string &, const std::string &)>(
            &ConfigUtils::SplitString)>("SplitString")
        .Method<static_cast<int32_t (*)(std::string_view, ConfigUtils::StringList &)>(&ConfigUtils::SplitString)>(
            "SplitString")
        .Method<&ProcessPropertyForScripts>("ProcessProperty")
        .Method<&ToArrayForScripts>("ProcessStringToArray")
        .Method<&ToRowsForScripts>("ProcessStringToArrayT")
        .Method<&DuplicateObject>("DuplicateObject")
        .Property<&ConfigUtils::ConfigToHostcode>()
        .Property<&ConfigUtils::HostcodeToConfig>()
        .Property<&ConfigUtils::CSVTypeDimensionality>()
        .Property<&ConfigUtils::HostcodeTypeDimensionality>()
        .Property<&ConfigUtils::ArrayElementType>()
        .Property<&ConfigUtils::StringToArrayInvalidList>();

// Names must match exactly, including case and blanks.
EMemberKind ConfigUtils::KindNamed(std::string_view aConfigType)
{
    const auto *type = std::ranges::find(TYPES, aConfigType, &ConfigType::Name);
    if (type != std::end(TYPES)) return type->Kind;
    throw BadText(Shown(aConfigType) + " is no type of values: take int, float, string, assetpath, or such with [] or "
                                       "[][] behind it");
}

// The first match wins, so STRING is "string". OTHER is not in the table and ends in the
// exception, which `ParseTo` and `AppendText` use to refuse it.
std::string_view ConfigUtils::NameOf(EMemberKind aKind)
{
    const auto *type = std::ranges::find(TYPES, aKind, &ConfigType::Kind);
    if (type != std::end(TYPES)) return type->Name;
    throw BadText("a member must hold a 32-bit int, a float, a text, or an array or rows of these");
}

MemberValue ConfigUtils::Parse(EMemberKind aKind, std::string_view aText)
{
    // For OTHER the value is a mere placeholder, as `ParseTo` throws before it writes.
    MemberValue value = aKind == OTHER ? MemberValue() : NewValue(aKind);
    ParseTo(aKind, aText, AddressOf(value));
    return value;
}

// At `aPlace` there must already be a living object of the kind's type: it is assigned to or
// cleared, not constructed.
void ConfigUtils::ParseTo(EMemberKind aKind, std::string_view aText, void *aPlace)
{
    if (aKind == OTHER) NameOf(aKind); // throws
    WithKind(aKind, [&]<class T>(std::type_identity<T>) { ParseValue(aText, *static_cast<T *>(aPlace)); });
}

void ConfigUtils::AppendText(std::string &aText, const MemberView &aValue)
{
    if (aValue.Kind == OTHER) NameOf(aValue.Kind); // throws
    aValue.Visit([&](const auto &aHeld) { AppendValue(aText, aHeld); });
}

// Goes through the text once, with `isInQuotes` deciding whether commas and line ends separate or
// belong to the value. A blank line gives a row with one empty value. If a quote isn't closed, the
// rest of the text becomes one value.
std::vector<ConfigUtils::StringList> ConfigUtils::SplitAsCsv(std::string_view aStr)
{
    std::vector<StringList> rows;
    StringList row;
    std::string value;
    bool isInQuotes = false, hasBegun = false;
    const auto endValue = [&]
    {
        row.push_back(std::move(value));
        // A moved-from string may hold anything, so it is cleared before the next value.
        value.clear();
    };
    const auto endRow = [&]
    {
        endValue();
        rows.push_back(std::move(row));
        row.clear();
        hasBegun = false;
    };
    for (size_t i = 0; i < aStr.size(); ++i)
    {
        const char letter = aStr[i];
        if (letter == '\n' && !isInQuotes)
        {
            endRow();
            continue;
        }
        // Drops the first half of a Windows line end; inside quotes it is kept as text.
        if (letter == '\r' && !isInQuotes) continue;
        hasBegun = true;
        if (letter == '"')
        {
            // Two quotes inside quotes are one of the text: the first is added and the second
            // skipped by `i++`. Any other quote opens or closes, so `"a""b"` reads as `a"b`.
            const bool isText = isInQuotes && i + 1 < aStr.size() && aStr[i + 1] == '"';
            if (isText) value += aStr[i++];
            else isInQuotes = !isInQuotes;
        }
        else if (letter == ',' && !isInQuotes) endValue();
        else value += letter;
    }
    // Adds a last line that has no line end. After a final line end `hasBegun` is false, so no
    // empty row follows.
    if (hasBegun) endRow();
    return rows;
}

// Replaces what `aResult` held. The returned number is 0 in all cases.
int32_t ConfigUtils::SplitString(std::string_view aStr, StringList &aResult)
{
    aResult.clear();
    std::string_view value;
    for (LineReader values(aStr); values.Next(value);) aResult.emplace_back(value);
    return 0;
}

ConfigUtils::StringList ConfigUtils::SplitString(const std::string &aStr, const std::string &aSeparator)
{
    int error = 0;
    size_t place = 0;
    // UTF and UCP make the expression work on characters, and classes such as `\w` and `\d` on
    // Unicode's letters and digits.
    const std::shared_ptr<pcre2_code_8> code(compile(reinterpret_cast<PCRE2_SPTR8>(aSeparator.data()),
                                                     aSeparator.size(), PCRE2_UTF | PCRE2_UCP, &error, &place, nullptr),
                                             freeCode.Get());
    if (!code) throw BadText(Shown(aSeparator) + " is no regular expression, from character " + std::to_string(place));
    // Room for one pair of offsets, the whole match. An expression with groups doesn't fit and
    // makes `match` return 0, which is why the loop below accepts 0 as a match.
    const std::shared_ptr<pcre2_match_data_8> data(createData(1, nullptr), freeData.Get());
    const size_t *const found = matchPlace(data.get());

    StringList parts;
    // Where the current part starts in the whole text. It isn't moved at invalid bytes, so these
    // stay inside the part around them.
    size_t begin = 0;
    // `<=` lets an empty text have its one pass too, and `last + 1` steps over the bad byte or
    // ends the loop.
    for (size_t first = 0, last = 0; first <= aStr.size(); first = last + 1) // no match goes across what is no UTF-8
    {
        last = EndOfUtf8(aStr, first);
        // The stretch has just been checked as UTF-8, so PCRE2 needn't do it again for each match.
        // The other flags keep `^` and `$` from matching next to a bad byte in the middle of the
        // text.
        const uint32_t options =
            PCRE2_NO_UTF_CHECK | (first > 0 ? PCRE2_NOTBOL : 0) | (last < aStr.size() ? PCRE2_NOTEOL : 0);
        const auto *text = reinterpret_cast<PCRE2_SPTR8>(aStr.data()) + first;
        for (size_t at = 0; match(code.get(), text, last - first, at, options, data.get(), nullptr) >= 0;)
        {
            // Offsets in `found` count from `first`. With `,\s*`, the text "1, 2" has a match from
            // 1 to 3: the part is "1", and the next begins at 3.
            parts.push_back(aStr.substr(begin, first + found[0] - begin));
            begin = first + found[1];
            // After an empty match the search must move on by at least a byte, or it would find
            // the same one forever. The next line goes on to the start of a character, which the
            // skipped UTF check requires. An empty expression thus splits "ab" into "", "a", "b"
            // and "".
            at = std::max(found[1], found[0] + 1); // a match may be empty
            while (at < last - first && (text[at] & 0xC0) == 0x80) ++at;
        }
    }
    // The rest is added even if empty, so there is at least one part.
    parts.push_back(aStr.substr(begin));
    return parts;
}

void ConfigUtils::AppendQuoted(std::string &aLine, std::string_view aValue, bool aAlways)
{
    // Braces need quotes too, since they group values in a line of a table.
    if (!aAlways && aValue.find_first_of(",\"{}\r\n") == aValue.npos) aLine += aValue;
    else InQuotes(aLine, aValue);
}

bool ConfigUtils::ProcessProperty(const std::string &aKeyType, std::string_view aKeyValue,
                                  const Engine::Type &aPropertyType, void *aProperty, const Place &aPlace)
{
    // The caller's function runs only when a message is needed, not for each good value.
    const auto place = [&] { return aPlace ? aPlace() + ": " : std::string(); };
    bool isScalar = false;
    try
    {
        // Only dimensions are compared, not element types: a text declared "int" is read as a
        // float if the property is one.
        const int32_t own = TypedText::DimensionOf(aPropertyType);
        const int32_t dimension = aKeyType.empty() ? own : DimensionOf(KindNamed(aKeyType));
        // An empty scalar or array leaves the property as it was. Empty rows go on to the reader.
        if (aKeyValue.empty() && dimension < 2) return false;
        // Set only after the type's name is resolved, so an unknown name still throws, even for a
        // scalar.
        isScalar = dimension == 0;
        if (own == dimension)
        {
            TypedText::Read(aKeyValue, aPropertyType, aProperty);
            return true;
        }
    }
    catch (const BadText &error)
    {
        // For arrays and rows the error goes on to the caller, with the place in front. A bad
        // scalar falls through to the log.
        if (!isScalar) throw BadText(place() + error.what());
    }
    // Also reached without an exception, when the dimensions differ, such as "int" for a property
    // that is an array.
    Log::Fatal(place() + "Convert change type err! Value " + std::string(aKeyValue) + ", Property type " +
               TypedText::NameOf(aPropertyType) + ".");
    return false;
}

std::optional<MemberValue> ConfigUtils::ProcessProperty(const std::string &aKeyType, std::string_view aKeyValue,
                                                        EMemberKind aPropertyType, const Place &aPlace)
{
    const bool isKnown = aPropertyType != OTHER;
    const Engine::Type &type = isKnown ? TypeOf(aPropertyType) : Engine::TypeOf<void>();
    MemberValue value = isKnown ? NewValue(aPropertyType) : MemberValue();
    // Without a result the fresh value is dropped, so the caller can tell "nothing said" from a 0.
    if (!ProcessProperty(aKeyType, aKeyValue, type, AddressOf(value), aPlace)) return {};
    return value;
}

std::optional<MemberValue> ConfigUtils::ProcessStringToArray(const std::string &aType, const std::string &aValue,
                                                             const std::string &aElementSeparator,
                                                             const StringList &aInvalidStr)
{
    if (aValue.empty()) return {};
    // The result is an array even if the type is named as a scalar. With "[" and "]" as invalid
    // and "," as separator, "[1,2]" becomes "1,2" and then 1 and 2.
    return WithElement(aType,
                       [&]<class T>(T) -> MemberValue
                       { return ParseParts<T>(Without(aValue, aInvalidStr), aElementSeparator); });
}

std::optional<MemberValue> ConfigUtils::ProcessStringToArrayT(const std::string &aType, const std::string &aValue,
                                                              const std::string &aElementSeparator,
                                                              const std::string &aArraySeparator,
                                                              const StringList &aInvalidStr)
{
    return WithElement(aType,
                       [&]<class T>(T) -> MemberValue
                       {
                           Rows<T> rows;
                           // The split comes before the brackets are taken out, because the
                           // separator may consist of them: `],\[` cuts "[[1,2],[3,4]]" into
                           // "[[1,2" and "3,4]]", which are then cleaned to "1,2" and "3,4".
                           for (const std::string &row : SplitString(aValue, aArraySeparator))
                               rows.push_back(ParseParts<T>(Without(row, aInvalidStr), aElementSeparator));
                           MakeEven(rows);
                           return rows;
                       });
}

// Elements are joined without quotes, so one that contains the separator can't be told from two.
std::string ConfigUtils::ProcessArrayToString(const StringList &aArray, const std::string &aElementSeparator)
{
    return Join(aArray, aElementSeparator);
}

// The separators are plain text here, not expressions. With the template "[{0}]" and commas, the
// rows 1,2 and 3,4 become "[1,2]" and "[3,4]", and the second `fill` makes "[[1,2],[3,4]]" of
// them.
std::string ConfigUtils::ProcessArrayTToString(const Rows<std::string> &aArray, const std::string &aElementSeparator,
                                               const std::string &aArraySeparator, const std::string &aArrayTemplate)
{
    const auto fill = [&](const std::string &aText) { return Enviornment::Replaced(aArrayTemplate, "{0}", aText); };
    StringList rows;
    for (const StringList &row : aArray) rows.push_back(fill(Join(row, aElementSeparator)));
    return fill(Join(rows, aArraySeparator));
}

bool ConfigUtils::Contains(const StringList &aStringArray, const std::string &aString)
{
    return std::ranges::find(aStringArray, aString) != aStringArray.end();
}

std::map<std::string, EMemberKind> ConfigUtils::ConfigToHostcode()
{
    std::map<std::string, EMemberKind> kinds;
    for (const auto &[name, kind] : TYPES) kinds.emplace(name, kind);
    return kinds;
}

std::map<EMemberKind, std::string> ConfigUtils::HostcodeToConfig()
{
    std::map<EMemberKind, std::string> names;
    // `emplace` keeps the entry that is there, so the first name of a kind wins, just as in
    // `NameOf`.
    for (const auto &[name, kind] : TYPES) names.emplace(kind, name);
    return names;
}

std::map<std::string, int32_t> ConfigUtils::CSVTypeDimensionality()
{
    std::map<std::string, int32_t> dimensions;
    for (const auto &[name, kind] : TYPES) dimensions.emplace(name, DimensionOf(kind));
    return dimensions;
}

std::map<EMemberKind, int32_t> ConfigUtils::HostcodeTypeDimensionality()
{
    std::map<EMemberKind, int32_t> dimensions;
    // Names of the same kind have the same dimension, so it doesn't matter which of them gets in.
    for (const auto &[name, kind] : TYPES) dimensions.emplace(kind, DimensionOf(kind));
    return dimensions;
}

// Maps "int[][]" to "int" and "assetpath[]" to "string". Scalars are left out, except "assetpath",
// which is mapped to "string" as well.
std::map<std::string, std::string> ConfigUtils::ArrayElementType()
{
    std::map<std::string, std::string> types;
    for (const auto &[name, kind] : TYPES)
        if (DimensionOf(kind) || name == "assetpath") types.emplace(name, NameOf(ElementOf(kind)));
    return types;
}
}
