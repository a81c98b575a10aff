/*
 * Pins down the text form of table values in both directions. Values are written with AppendText,
 * read back with Parse, and joined with AppendQuoted into one line that SplitString and SplitAsCsv
 * must take apart alike. Further cases list handwritten forms that are accepted or refused, and
 * how lines with braces, quotes and patterns are split. BadText is the error for what can't be
 * read or written.
 */
#include "client/config/tables/ConfigUtils.h"

#include <gtest/gtest.h>

using namespace Quillmark::Framework::Config;
using enum EMemberKind;

TEST(ConfigUtils, ReadsEachValueAsItWasWritten)
{
    const std::string nasty = "a,\"b\"\r\n{c}[d]";
    // The lowest int is written as a difference because 2147483648 doesn't fit an int before the
    // minus applies. 1e-40f lies below the normal floats, and 3.4028235e38f is the largest one.
    const MemberValue values[] = {
        -2147483647 - 1,
        std::vector<int32_t>{},
        std::vector<int32_t>{1, -2, 3},
        Rows<int32_t>{},
        Rows<int32_t>{{1, 2}, {3, 4}},
        0.1f,
        -0.0f,
        1e-40f,
        3.4028235e38f,
        std::vector<float>{1.5f, 1e10f},
        Rows<float>{{0.5f}, {16777216.f}},
        std::string(),
        nasty,
        std::vector<std::string>{""},
        std::vector<std::string>{"", "", nasty, " x ", "\"", "]", "a\"b\""},
        Rows<std::string>{{""}},
        Rows<std::string>{{nasty, ""}, {"],[", "[]"}},
    };
    std::string line;
    for (const MemberValue &value : values)
    {
        std::string text;
        ConfigUtils::AppendText(text, MemberView(value));
        // The variant's index serves as the kind, so the alternatives of MemberValue must stay in
        // the order of EMemberKind.
        EXPECT_EQ(ConfigUtils::Parse(EMemberKind(value.index()), text), value) << text;
        ConfigUtils::AppendQuoted(line, text);
        line += ',';
    }

    // As a line of a table, and of a file.
    std::vector<std::string> texts;
    ConfigUtils::SplitString(line, texts);
    const auto rows = ConfigUtils::SplitAsCsv(line);
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(rows[0], texts);
    // Each value has a comma behind it, so the line ends with one more, empty text.
    ASSERT_EQ(texts.size(), std::size(values) + 1);
    for (size_t i = 0; i < std::size(values); ++i)
        EXPECT_EQ(ConfigUtils::Parse(EMemberKind(values[i].index()), texts[i]), values[i]) << texts[i];

    std::string text;
    // Writing refuses uneven rows and a row without values, whereas Parse fills up short rows.
    EXPECT_THROW(ConfigUtils::AppendText(text, MemberView(MemberValue(Rows<int32_t>{{1, 2}, {3}}))), BadText);
    EXPECT_THROW(ConfigUtils::AppendText(text, MemberView(MemberValue(Rows<int32_t>{{}}))), BadText);
}

TEST(ConfigUtils, ReadsWhatPeopleWrite)
{
    // Gaps are filled with defaults: "[1,,3]" has a 0 in the middle, and the row [3] beside [1,2]
    // becomes 3, 0. An empty text for rows is one row with one 0.
    const std::pair<std::pair<EMemberKind, const char *>, MemberValue> cases[] = {
        {{INT, " +7 "}, 7},
        {{INT_ARRAY, "[1,,3]"}, std::vector<int32_t>{1, 0, 3}},
        {{INT_ROWS, "[[1,2],[3]]"}, Rows<int32_t>{{1, 2}, {3, 0}}},
        {{INT_ROWS, "[[1, 2], [3, 4]]"}, Rows<int32_t>{{1, 2}, {3, 4}}},
        {{INT_ROWS, ""}, Rows<int32_t>{{0}}},
        {{FLOAT, "1e3"}, 1000.f},
        {{FLOAT, "16777.217"}, 16777.217f},
        {{FLOAT, "0.000001"}, 0.000001f},
        {{FLOAT, "99999999"}, 99999999.f},
        {{FLOAT, ".5"}, 0.5f},
        {{STRING_ARRAY, "a \"b\",\"c"}, std::vector<std::string>{"a \"b\"", "\"c"}},
        {{STRING_ROWS, "[[a b,c],[d]]"}, Rows<std::string>{{"a b", "c"}, {"d", ""}}},
    };
    for (const auto &[text, value] : cases)
        EXPECT_EQ(ConfigUtils::Parse(text.first, text.second), value) << text.second;

    // 2147483648 is one more than an int32_t can hold.
    for (const char *text : {"1o0", "1.5", "2147483648", "+-1", "1 2", "+"})
        EXPECT_THROW(ConfigUtils::Parse(INT, text), BadText) << text;
    for (const char *text : {"1.2.3", ".", "1,5", "0x1", "1.5f"})
        EXPECT_THROW(ConfigUtils::Parse(FLOAT, text), BadText) << text;
    EXPECT_THROW(ConfigUtils::Parse(FLOAT_ARRAY, "1,x"), BadText);
}

TEST(ConfigUtils, SplitsLines)
{
    // The first two levels of braces vanish, and commas split inside the first but not the second.
    // From the third level on they become brackets: {{{1,2},{3,4}},{5}},6 gives "[1,2],[3,4]", "5"
    // and "6". Braces in quotes are plain text.
    const std::pair<const char *, std::vector<std::string>> cases[] = {
        {"", {""}},
        {"a,", {"a", ""}},
        {",5", {"", "5"}},
        {"x,\"y,z\",{1,2}", {"x", "y,z", "1", "2"}},
        {"{{1,2},{3,4}}", {"1,2", "3,4"}},
        {"{{{1,2},{3,4}},{5}},6", {"[1,2],[3,4]", "5", "6"}},
        {"\"{{\",\"}\",a", {"{{", "}", "a"}},
        {"a\rb,c\rd\r", {"a\rb", "cd"}},
        {"\"a\"b,\"\"\"\",\"open", {"ab", "\"", "open"}},
        {"\",open", {",open"}},
    };
    for (const auto &[line, values] : cases)
    {
        std::vector<std::string> split;
        EXPECT_EQ(ConfigUtils::SplitString(line, split), 0);
        EXPECT_EQ(split, values) << line;
    }

    using Lines = std::vector<std::vector<std::string>>;
    EXPECT_EQ(ConfigUtils::SplitAsCsv("a,b\r\n\"c,d\",\"e\"\"f\""), (Lines{{"a", "b"}, {"c,d", "e\"f"}}));
    // An empty line is a row with one empty text, but the line break at the end begins no further
    // row.
    EXPECT_EQ(ConfigUtils::SplitAsCsv("a\n\n\"\"\n"), (Lines{{"a"}, {""}, {""}}));
    EXPECT_EQ(ConfigUtils::SplitAsCsv(""), Lines());
    // Separators are regular expressions over characters, not bytes. An empty one matches at both
    // ends too, hence the empty first and last parts, and bytes that are no valid UTF-8 come
    // through unchanged.
    const std::tuple<const char *, const char *, std::vector<std::string>> patterns[] = {
        {"a1b22", "[0-9]+", {"a", "b", ""}},          {"", ",", {""}},
        {"剑，盾、弓", "[，、]", {"剑", "盾", "弓"}}, {"剑 盾\u3000弓", "\\W", {"剑", "盾", "弓"}},
        {"剑盾", "", {"", "剑", "盾", ""}},           {"a\xff，b\xe5，", "，", {"a\xff", "b\xe5", ""}},
    };
    for (const auto &[text, separator, parts] : patterns)
        EXPECT_EQ(ConfigUtils::SplitString(text, separator), parts) << text << " at " << separator;
    EXPECT_THROW(ConfigUtils::SplitString("a", "("), BadText);

    std::string words; // would take minutes if each match had the rest of the text read
    for (int i = 0; i < 500'000; ++i) words += "剑,";
    EXPECT_EQ(ConfigUtils::SplitString(words, ",").size(), 500'001);
}
