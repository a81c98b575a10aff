/*
 * Turns a record into one line of separated values and back, with a description in the table's row
 * 0 as the key to it. Describe and Write walk the members in the same order and leave out the same
 * ones, the id and those with a column of their own, so the value at a position belongs to the
 * name at that position. ReadDescription makes NormalColumnList from the description, and Read
 * follows that list, so it needs a struct that was filled from the table's own row 0. A change to
 * what one of the four does with order or separators has to be made in the others too.
 */
#include "client/config/tables/CsvAdapter.h"

#include "client/config/tables/ConfigUtils.h"
#include "client/config/tables/LineReader.h"
#include "client/core/Log.h"

namespace Quillmark::Tools
{
using namespace Framework::Config;
using Framework::Log;

namespace
{
// Parses straight into the member where the type can give its address; otherwise a value is parsed
// first and handed to Set.
void SetText(const RecordType &aType, void *aRecord, size_t aMember, std::string_view aText)
{
    const EMemberKind kind = aType.Members()[aMember].Kind;
    if (void *place = aType.Place(aRecord, aMember)) ConfigUtils::ParseTo(kind, aText, place);
    else aType.Set(aRecord, aMember, ConfigUtils::Parse(kind, aText));
}

std::vector<std::string> SplitNames(std::string_view aNames)
{
    std::vector<std::string> names;
    // The step runs before the test, so after the last name it removes nothing and the loop ends.
    // "a,b" gives two names, "a," gives "a" and an empty one, and an empty text gives one empty
    // name rather than none.
    for (size_t end = 0; end != aNames.npos; aNames.remove_prefix(end == aNames.npos ? 0 : end + 1))
        names.emplace_back(aNames.substr(0, end = aNames.find(IStorageAdapter::DATA_FIELD_SEPARATOR)));
    return names;
}
}

std::string CsvAdapter::Describe(const RecordType &aType, const ConfFileInfo &aConfFileInfo) const
{
    std::string names, types;
    for (size_t i = 0; i < aType.Members().size(); ++i)
    {
        if (i == aType.IdMember() || IsIndex(aType, i, aConfFileInfo)) continue;
        const auto &[name, kind] = aType.Members()[i];
        // Names are written without quotes, so a separator in one would split it when the
        // description is read back.
        if (name.find(DATA_FIELD_SEPARATOR) != name.npos || name.find(DATA_FIELD_SCRIPTINFO_SEPARATOR) != name.npos)
            throw BadText(name + ": a member's name can't have \",\" or \"/~\" in it");
        if (kind == EMemberKind::OTHER) throw BadText(name + ": it is of no type that tables of text can have");
        if (!types.empty()) (names += DATA_FIELD_SEPARATOR, types += DATA_FIELD_SEPARATOR);
        names += name;
        types += ConfigUtils::NameOf(kind);
    }
    // Two int members a and b give "a,b/~int,int". If no member goes into the payload, just "/~"
    // is left, which ReadDescription takes as no columns.
    return names.append(DATA_FIELD_SCRIPTINFO_SEPARATOR) + types;
}

int32_t CsvAdapter::ReadDescription(std::string_view aDescription, const std::string &aTable,
                                    ConfScriptStruct &aStruct) const
{
    constexpr std::string_view SEPARATOR = DATA_FIELD_SCRIPTINFO_SEPARATOR;
    std::string_view parts[3]; // the defaults may be missing
    for (size_t i = 0; i < 3; ++i)
    {
        // The third part takes all that is left, so a "/~" within the defaults doesn't end them.
        const size_t end = i < 2 ? aDescription.find(SEPARATOR) : aDescription.npos;
        parts[i] = aDescription.substr(0, end);
        aDescription.remove_prefix(end == aDescription.npos ? aDescription.size() : end + SEPARATOR.size());
    }
    const std::vector<std::string> names = SplitNames(parts[0]), types = SplitNames(parts[1]);
    std::vector<std::string> defaults;
    if (!parts[2].empty()) ConfigUtils::SplitString(parts[2], defaults);
    if (names.size() != types.size())
    {
        Log::Fatal("Table : " + aTable + ", Name.Count != Type.Count");
        return 1;
    }
    // Fills up missing defaults with empty texts and cuts off surplus ones, so that defaults[i]
    // exists for each name.
    defaults.resize(names.size());
    // An empty list of names was still split into one empty name, which would otherwise become a
    // column.
    if (parts[0].empty()) return 0; // no members share a column
    for (size_t i = 0; i < names.size(); ++i) aStruct.NormalColumnList.push_back({names[i], types[i], {}, defaults[i]});
    return 0;
}

void CsvAdapter::Write(const RecordType &aType, const void *aRecord, const ConfFileInfo &aConfFileInfo,
                       SQLiteColumnData &aPayload) const
{
    MemberValue room;
    std::string text;
    bool isFirst = true;
    for (size_t i = 0; i < aType.Members().size(); ++i)
    {
        if (i == aType.IdMember() || IsIndex(aType, i, aConfFileInfo)) continue;
        const auto &[name, kind] = aType.Members()[i];
        if (!isFirst) aPayload.ColumnValue += DATA_FIELD_SEPARATOR;
        isFirst = false;
        text.clear();
        try
        {
            ConfigUtils::AppendText(text, aType.Get(aRecord, i, room));
        }
        catch (const BadText &error)
        {
            // The error from the conversion is thrown again with the member's name in front, as
            // callers are promised.
            throw BadText(name + ": " + error.what());
        }
        ConfigUtils::AppendQuoted(aPayload.ColumnValue, text, DimensionOf(kind) > 0);
    }
}

void CsvAdapter::Read(const RecordType &aType, const SQLiteRowView &aRow, std::string_view aPayload,
                      const ConfScriptStruct &aStruct, void *aRecord) const
{
    const size_t count = aStruct.NormalColumnList.size();
    // Without columns the loop below would drop the values unseen, so such a row is refused.
    if (count == 0 && !aPayload.empty()) throw BadText("the row 0 doesn't say what this one holds");

    // The first `count` entries belong to the payload's columns, the ones after them to
    // IndexColumnList, in its order.
    const std::vector<size_t> &members = aStruct.MembersOf(aType);
    const auto set = [&](size_t aMember, std::string_view aValue)
    {
        try
        {
            SetText(aType, aRecord, aMember, aValue);
        }
        catch (const BadText &error)
        {
            const auto &[name, kind] = aType.Members()[aMember];
            // Only a single value that doesn't fit is forgiven: the member gets what an empty text
            // stands for, and the rest of the record is still read. Arrays and members of kind
            // OTHER end the reading.
            if (kind == EMemberKind::OTHER || DimensionOf(kind) > 0) throw BadText(name + ": " + error.what());
            SetText(aType, aRecord, aMember, "");
            Log::Fatal("Convert change type err! Value " + std::string(aValue) + ", Property type " +
                       std::string(ConfigUtils::NameOf(kind)) + ". It is " + name + " of " + std::string(IdOf(aRow)) +
                       " in " + aStruct.Place);
        }
    };

    std::string_view value;
    LineReader values(aPayload);
    for (size_t i = 0; i < count; ++i)
    {
        // A payload with fewer values than columns counts as having empty ones at its end, which
        // then get their defaults.
        if (!values.Next(value)) value = {};
        if (value.empty()) value = aStruct.NormalColumnList[i].ColumnDefaultValue;
        // The value was taken from the line before this check, so a column that the type doesn't
        // have is passed over and those behind it stay in step.
        if (members[i] != RecordType::NONE) set(members[i], value);
    }
    // A column of its own counts more than a value in the payload.
    for (size_t i = count; i < members.size(); ++i)
        if (members[i] != RecordType::NONE && members[i] != aType.IdMember() &&
            aRow.Find(aStruct.IndexColumnList[i - count].ColumnName, value))
            set(members[i], value);
}
}
