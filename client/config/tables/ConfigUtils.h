#pragma once

#include "client/config/tables/MemberValue.h"

#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string_view>

namespace Quillmark::Framework::Config
{
/// A text that doesn't say what it should. The message tells which and why: `"1o0" is no int`.
class BadText : public std::invalid_argument
{
public:
    using std::invalid_argument::invalid_argument;
};

/// How people write values in CSV files, and how tables keep them: the names of their kinds, and the texts of values.
class ConfigUtils
{
public:
    using StringList = std::vector<std::string>;

    /// The kind that a name such as "int", "float[]", "string[][]" or "assetpath" stands for. Throws `BadText`.
    static EMemberKind KindNamed(std::string_view aConfigType);
    /// The kind's name, never "assetpath" and the like. Throws `BadText` for OTHER.
    static std::string_view NameOf(EMemberKind aKind);

    /// The value that a text stands for. Texts that say nothing are 0, an empty text or an empty array. Throws
    /// `BadText`.
    static MemberValue Parse(EMemberKind aKind, std::string_view aText);
    /// Writes it where one of that kind lies.
    static void ParseTo(EMemberKind aKind, std::string_view aText, void *aPlace);
    /// What `Parse` reads again as the very same, added to the text: `1,2` and `[[1,2],[3,4]]`. Throws `BadText` if
    /// there is no such text: for rows without values, or of different lengths.
    static void AppendText(std::string &aText, const MemberView &aValue);

    /// Splits a whole CSV file into its rows.
    static std::vector<StringList> SplitAsCsv(std::string_view aStr);
    /// Splits one line of a table. Braces outside of quotes hold values together: `{{1,2},{3,4}}` are `1,2` and `3,4`.
    static int32_t SplitString(std::string_view aStr, StringList &aResult);
    /// Splits a text at each match of a regular expression. Throws `BadText` if it is none.
    static StringList SplitString(const std::string &aStr, const std::string &aSeparator);
    /// Adds a value in the form that the first two functions read again: in quotes, if need be or always.
    static void AppendQuoted(std::string &aLine, std::string_view aValue, bool aAlways = false);

    /// Writes a text of the given type, or of the member's own, where its value lies; false if it says nothing. Neither
    /// does a scalar that is not what it should be, which is logged. In an array that throws `BadText`, and so does an
    /// unknown type. The messages say where the text stands, if the caller can tell.
    using Place = std::function<std::string()>;
    static bool ProcessProperty(const std::string &aKeyType, std::string_view aKeyValue,
                                const Engine::Type &aPropertyType, void *aProperty, const Place &aPlace = {});
    static std::optional<MemberValue> ProcessProperty(const std::string &aKeyType, std::string_view aKeyValue,
                                                      EMemberKind aPropertyType, const Place &aPlace = {});
    /// Arrays that are written in other ways: the separators are regular expressions, and all that is invalid is taken
    /// out first.
    static std::optional<MemberValue> ProcessStringToArray(const std::string &aType, const std::string &aValue,
                                                           const std::string &aElementSeparator,
                                                           const StringList &aInvalidStr);
    static std::optional<MemberValue> ProcessStringToArrayT(const std::string &aType, const std::string &aValue,
                                                            const std::string &aElementSeparator,
                                                            const std::string &aArraySeparator,
                                                            const StringList &aInvalidStr);
    static std::string ProcessArrayToString(const StringList &aArray, const std::string &aElementSeparator);
    /// "{0}" in the template is a row, and then all of them.
    static std::string ProcessArrayTToString(const Rows<std::string> &aArray, const std::string &aElementSeparator,
                                             const std::string &aArraySeparator, const std::string &aArrayTemplate);
    static bool Contains(const StringList &aStringArray, const std::string &aString);

    /// What all these names mean, for scripts.
    static std::map<std::string, EMemberKind> ConfigToHostcode();
    static std::map<EMemberKind, std::string> HostcodeToConfig();
    static std::map<std::string, int32_t> CSVTypeDimensionality();
    static std::map<EMemberKind, int32_t> HostcodeTypeDimensionality();
    static std::map<std::string, std::string> ArrayElementType();
    static StringList StringToArrayInvalidList() { return {"[", "]"}; }
    static constexpr std::string_view STRING_TO_ARRAY_ELEMENT_SEPARATOR = ",";
    static constexpr std::string_view STRING_TO_ARRAY_ARRAY_SEPARATOR = "],\\[";
};
}
