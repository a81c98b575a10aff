#include "tools/pack/TableFile.h"

#include "client/config/tables/ConfigUtils.h"
#include "client/config/tables/ElementReader.h"
#include "engine/coding/Utf8.h"
#include "engine/core/ByteOrderMark.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/core/LowerCase.h"

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <set>
#include <span>

using namespace Engine;
using namespace Quillmark::Framework::Config;
using Column = RecordType::Member;

namespace
{
/// What a file "Ship.csv.settings" may say.
struct TableSettings
{
    std::vector<std::string> Index, Unique;
};
const auto settings = Describe<TableSettings>("TableSettings").Members<&TableSettings::Index, &TableSettings::Unique>();

/// It goes on over several lines if a value does.
struct Row
{
    int32_t Line;
    std::vector<std::string> Values;
};

/// What spreadsheets show, and save, where a formula fails.
bool IsFailedFormula(std::string_view aText)
{
    if (aText.starts_with("Err:")) return aText.size() == 7 && std::isdigit(uint8_t(aText[4]));
    constexpr std::string_view FAILED[] = {"#REF!", "#N/A",   "#DIV/0!", "#VALUE!", "#NAME?",
                                           "#NUM!", "#NULL!", "#ERROR!", "#SPILL!", "#CALC!"};
    return aText.starts_with('#') && std::ranges::find(FAILED, aText) != std::end(FAILED);
}

/// For numbers as spreadsheets show, and save, them: 1,000 and 1.0E+3, 50% and TRUE.
std::string AdviceFor(std::string_view aText, EMemberKind aKind)
{
    if (aText == "TRUE" || aText == "FALSE") return ": write 1 or 0";
    const auto isDigit = [](char aLetter) { return std::isdigit(uint8_t(aLetter)); };
    const auto isWord = [](char aLetter) { return std::isalpha(uint8_t(aLetter)) && aLetter != 'E'; };
    if (std::ranges::none_of(aText, isDigit) || std::ranges::any_of(aText, isWord)) return "";
    if (std::ranges::all_of(aText.substr(aText[0] == '-'), isDigit)) return ": it doesn't fit into 32 bits";
    return std::string(": write plain numbers, such as ") + (aKind == EMemberKind::INT ? "1000" : "1000.5");
}

/// The client takes brackets out of a list wherever they stand: where a comma is missing, [2,1][4,2] is 2, 14 and 2.
bool HasStrayBracket(std::string_view aText, bool aHasRows)
{
    std::string shape; // [a,a][a,a]
    bool isQuoted = false, isBlank = false;
    for (const char letter : aText)
    {
        isQuoted ^= letter == '"';
        if (isBlank && letter == ',' && shape.ends_with(']')) shape += ' '; // it hides the row's end from the client
        isBlank = IsBlank(letter);
        if (!isQuoted && (letter == '[' || letter == ']' || letter == ',')) shape += letter;
        else if (!isBlank && !shape.ends_with('a')) shape += 'a';
    }
    const auto has = [&](std::string_view aSlip) { return shape.find(aSlip) != shape.npos; };
    return has("][") || has("a[") || has("]a") || (aHasRows && (has("],a") || has("] ,")));
}

class Reader
{
public:
    Reader(const Source &aSource, Faults &aFaults) : mSource(aSource), mFaults(aFaults)
    {
        mTable.Name = aSource.File.stem();
    }

    TableFile Read(const Source *aSettings)
    {
        const std::string text = Files::ReadText(mSource.File);
        if (!IsCsv(text)) return {};
        std::vector<Row> rows = Split(WithoutByteOrderMark(text));
        if (rows.size() < 2)
        {
            Refuse(1, "", "it needs a row with the columns' names, and one with their kinds");
            return {};
        }
        // Spreadsheets also save columns that were in use once.
        while (rows[0].Values.back().empty()) rows[0].Values.pop_back();
        if (!ReadColumns(rows[0], rows[1])) return {};
        if (aSettings) ReadSettings(*aSettings);
        for (Row &row : std::span(rows).subspan(2)) ReadRecord(row);
        return std::move(mTable);
    }

private:
    void Refuse(int32_t aLine, const std::string &aColumn, const std::string &aReason)
    {
        mFaults.push_back(mSource.File.string() + ":" + std::to_string(aLine) + ": " +
                          (aColumn.empty() ? "" : aColumn + ": ") + aReason);
    }

    /// Spreadsheets have several things that they call so.
    bool IsCsv(const std::string &aText)
    {
        const size_t before = mFaults.size();
        const std::string head = aText.substr(0, aText.find('\n'));
        if (aText.starts_with("\xFF\xFE") || aText.starts_with("\xFE\xFF"))
            Refuse(1, "", "it is written in UTF-16, but must be in UTF-8");
        else if (aText.starts_with("PK")) Refuse(1, "", "it is a spreadsheet's own file: save it as CSV");
        else if (head.find('\r') < head.size() - 1)
            Refuse(1, "", "its lines end in a way of old: save it as CSV in UTF-8");
        else if (head.find(',') == head.npos && head.find_first_of(";\t") != head.npos)
            Refuse(1, "",
                   "there must be commas between values, no semicolons or tabs: choose that when you save it, or in "
                   "your system's regional settings");
        else
            for (const char *at = aText.data(), *end = at + aText.size(); at < end;)
            {
                const char *letter = at;
                if (NextCharacter(at, end) != NO_CHARACTER) continue;
                Refuse(1 + int32_t(std::count(aText.data(), letter, '\n')), "",
                       "this is no UTF-8: choose that when you save it");
                break;
            }
        return mFaults.size() == before;
    }

    /// Without those that are empty, as they stand between groups of records, or behind the last.
    std::vector<Row> Split(std::string_view aText)
    {
        std::vector<Row> rows;
        int32_t line = 1;
        while (!aText.empty())
        {
            // A row ends with the first line behind which no quotes are open. One within a text, such as 6" gun, would
            // take in the next rows.
            size_t end = 0;
            bool isOpen = false, isWithin = false, isLost = false;
            for (bool isEnd = false; end < aText.size() && !isEnd; ++end)
            {
                const char letter = aText[end];
                if (letter == '"')
                {
                    isOpen = !isOpen;
                    const uint8_t before = end > 0 ? aText[end - 1] : ',';
                    isWithin = isOpen && !std::ispunct(before) && !std::isspace(before); // behind a letter, 炮 too
                }
                isLost |= isWithin && (letter == ',' || letter == '\n');
                isEnd = letter == '\n' && (!isOpen || isLost);
            }
            const std::string_view text = aText.substr(0, end);
            if (isOpen || isLost)
                Refuse(line, "",
                       "there is a quote in this row that nothing closes: a text with quotes stands in quotes, and has "
                       "its own twice");
            else if (text != "\r") // as the end of a file that was cut
            {
                std::vector<std::string> values = std::move(ConfigUtils::SplitAsCsv(text).front());
                if (!std::ranges::all_of(values, &std::string::empty)) rows.push_back({line, std::move(values)});
            }
            aText.remove_prefix(end);
            line += int32_t(std::ranges::count(text, '\n'));
        }
        return rows;
    }

    bool ReadColumns(const Row &aNames, Row &aKinds)
    {
        const size_t before = mFaults.size();
        std::set<std::string> names;
        for (const std::string &name : aNames.Values)
        {
            if (!IsName(name))
                Refuse(aNames.Line, "", '"' + name + "\" is no name for a column, which has letters and digits alone");
            else if (ToLower(name) == "quillmark")
                Refuse(aNames.Line, name, "tables have a column of that name themselves");
            else if (!names.insert(ToLower(name)).second)
                Refuse(aNames.Line, name, "there are two columns of that name");
        }
        if (!FitValues(aKinds, aNames.Values.size()) || mFaults.size() > before) return false;
        for (size_t i = 0; i < aNames.Values.size(); ++i)
        {
            const std::string &name = aNames.Values[i], &kind = aKinds.Values[i];
            try
            {
                mTable.Columns.push_back({name, ConfigUtils::KindNamed(kind)});
                mIsPath.push_back(kind.starts_with("assetpath"));
            }
            catch (const BadText &fault)
            {
                Refuse(aKinds.Line, name, fault.what());
                continue;
            }
            if (ToLower(name) != "id") continue;
            mId = i;
            if (name != "id") Refuse(aNames.Line, name, "the column of ids must be written so: id");
            if (mTable.Columns[i].Kind != EMemberKind::INT) Refuse(aKinds.Line, name, "it must be of the kind int");
        }
        if (mFaults.size() > before) return false;
        if (mId == RecordType::NONE) mTable.Columns.push_back({"id", EMemberKind::INT});
        return true;
    }

    void ReadSettings(const Source &aFile)
    {
        const std::string text = Files::ReadText(aFile.File);
        TableSettings read;
        try
        {
            JsonReader::Plain().Read(ParseJson(text), TypeOf<TableSettings>(), &read);
            for (const auto &[list, columns] : {std::pair("Index", &read.Index), {"Unique", &read.Unique}})
                for (size_t i = 0; i < columns->size(); ++i)
                    ReadAt(std::string(list) + "[" + std::to_string(i) + "]", [&] { CheckIndex((*columns)[i]); });
        }
        catch (const JsonError &fault)
        {
            mFaults.push_back(Tell(aFile.File, text, fault));
            return;
        }
        mTable.Index = std::move(read.Index);
        mTable.Index.insert(mTable.Index.end(), read.Unique.begin(), read.Unique.end());
        mTable.Unique = std::move(read.Unique);
    }

    void CheckIndex(const std::string &aColumn) const
    {
        const auto column = std::ranges::find(mTable.Columns, aColumn, &Column::Name);
        if (column == mTable.Columns.end()) throw JsonError("the table has no column \"" + aColumn + '"');
        if (aColumn == "id") throw JsonError("records are found by their id anyway");
        // The database doesn't keep them, and scripts would look for the column in vain.
        if (ToLower(aColumn) != aColumn) throw JsonError("such a column can't have capital letters");
    }

    /// Some spreadsheets leave the commas of a row's last empty cells away.
    bool FitValues(Row &aRow, size_t aCount)
    {
        while (aRow.Values.size() > aCount && aRow.Values.back().empty()) aRow.Values.pop_back();
        if (aRow.Values.size() <= aCount) return aRow.Values.resize(aCount), true;
        Refuse(aRow.Line, "",
               "values: " + std::to_string(aRow.Values.size()) + ", but columns: " + std::to_string(aCount));
        return false;
    }

    void ReadRecord(Row &aRow)
    {
        if (!FitValues(aRow, mIsPath.size())) return;
        RecordType::Plain record;
        for (size_t i = 0; i < aRow.Values.size(); ++i)
        {
            const auto &[name, kind] = mTable.Columns[i];
            const std::string &text = aRow.Values[i];
            record.push_back(NewValue(kind));
            try
            {
                if (IsFailedFormula(text)) throw BadText('"' + text + "\" is a formula that fails in the spreadsheet");
                if (DimensionOf(kind) && HasStrayBracket(text, DimensionOf(kind) == 2))
                    throw BadText('"' + text + "\" has a bracket in the wrong place, or a comma is missing");
                if (!text.empty()) ConfigUtils::ParseTo(kind, text, AddressOf(record[i]));
                if (mIsPath[i]) NotePaths(record[i], aRow.Line, name);
            }
            catch (const BadText &fault)
            {
                Refuse(aRow.Line, name, fault.what() + (DimensionOf(kind) ? "" : AdviceFor(text, kind)));
                continue;
            }
            if (i == mId && std::get<int32_t>(record[i]) <= 0) Refuse(aRow.Line, name, "it must be greater than 0");
            else if (i == mId || IsUnique(name)) CheckUnique(record[i], aRow.Line, i);
        }
        if (mId == RecordType::NONE) record.emplace_back(int32_t(mTable.Records.size()) + 1);
        mTable.Records.push_back(std::move(record));
    }

    void CheckUnique(const MemberValue &aValue, int32_t aLine, size_t aColumn)
    {
        std::string text;
        ConfigUtils::AppendText(text, MemberView(aValue));
        const auto [other, isNew] = mLines[aColumn].emplace(text, aLine);
        if (!isNew)
            Refuse(aLine, mTable.Columns[aColumn].Name,
                   '"' + text + "\" is in line " + std::to_string(other->second) + " already");
    }

    bool IsUnique(const std::string &aColumn) const
    {
        return std::ranges::find(mTable.Unique, aColumn) != mTable.Unique.end();
    }

    /// As scripts load them: below the game's resources, if nothing else is said.
    void NotePaths(const MemberValue &aValue, int32_t aLine, const std::string &aColumn)
    {
        const auto note = [&](const std::string &aPath)
        {
            if (aPath.empty()) return;
            const bool isComplete = ToLower(aPath).starts_with("assets/");
            mTable.Needs.push_back({(isComplete ? "" : "Assets/GameResources/") + aPath, ENeed::ASSET, aLine, aColumn});
        };
        if (const auto *one = std::get_if<std::string>(&aValue)) note(*one);
        else std::ranges::for_each(std::get<std::vector<std::string>>(aValue), note);
    }

    const Source &mSource;
    Faults &mFaults;
    TableFile mTable;
    std::vector<bool> mIsPath; // for each column of the file
    size_t mId = RecordType::NONE;
    std::map<size_t, std::map<std::string, int32_t>> mLines; // where the values of a column stand that must differ
};
}

bool IsName(std::string_view aText)
{
    const auto isGood = [](char aLetter) { return std::isalnum(uint8_t(aLetter)) || aLetter == '_'; };
    return !aText.empty() && !std::isdigit(uint8_t(aText[0])) && std::ranges::all_of(aText, isGood);
}

TableFile ReadTable(const Source &aSource, const Source *aSettings, Faults &aFaults)
{
    return Reader(aSource, aFaults).Read(aSettings);
}
