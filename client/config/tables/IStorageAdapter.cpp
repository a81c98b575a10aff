/*
 * Lays records out as rows of a table and reads them back. PackConfStruct makes the columns,
 * PackConfScriptData the row 0 that describes them, and PackConfData a row for a record; what
 * stands in the payload is left to the derived class. For reading, UnPackConfScriptData must first
 * fill a ConfScriptStruct from row 0, which UnPackConfData then needs for each row. That struct
 * also remembers the members or the plain type it has worked out, so one struct belongs to one
 * table.
 */
#include "client/config/tables/IStorageAdapter.h"

#include "client/config/tables/ConfigUtils.h"
#include "client/core/Log.h"
#include "engine/core/LowerCase.h"

#include <algorithm>

namespace Quillmark::Tools
{
using namespace Framework::Config;
using Framework::Log;

namespace
{
/// Finds a member by its name, if need be in other letter case.
size_t FindMember(const RecordType &aType, const std::string &aName)
{
    // The exact name goes first, so that of two members that differ only in letter case the right
    // one is found.
    const size_t exact = aType.Find(aName);
    if (exact != RecordType::NONE) return exact;
    const std::string name = Engine::ToLower(aName);
    for (size_t i = 0; i < aType.Members().size(); ++i)
        if (Engine::ToLower(aType.Members()[i].Name) == name) return i;
    return RecordType::NONE;
}

std::string TextOf(const RecordType &aType, const void *aRecord, size_t aMember)
{
    std::string text;
    MemberValue room;
    ConfigUtils::AppendText(text, aType.Get(aRecord, aMember, room));
    return text;
}
}

std::shared_ptr<const RecordType> ConfScriptStruct::PlainType(const ConfFileInfo &aConfFileInfo) const
{
    // Made once and then kept: a later call gets the same type, even with another aConfFileInfo.
    if (mPlainType) return mPlainType;
    std::vector<RecordType::Member> members;
    for (const ConfColumnInfo &column : IndexColumnList)
    {
        // The table has these names in small letters.
        const auto spelled = std::ranges::find(aConfFileInfo.IndexColumnNameArray, column.ColumnName, &Engine::ToLower);
        const bool isSpelled = spelled != aConfFileInfo.IndexColumnNameArray.end();
        // Row 0 has the number 0 in the id's column and not the name of a type, so the kind can't
        // be read from there.
        const bool isId = column.ColumnName == IStorageAdapter::ID_NAME;
        members.push_back({isSpelled ? *spelled : column.ColumnName,
                           isId ? EMemberKind::INT : ConfigUtils::KindNamed(column.ColumnValue)});
    }
    for (const ConfColumnInfo &column : NormalColumnList)
        members.push_back({column.ColumnName, ConfigUtils::KindNamed(column.ColumnType)});
    return mPlainType = RecordType::OfPlain(aConfFileInfo.ConfName, std::move(members));
}

const std::vector<size_t> &ConfScriptStruct::MembersOf(const RecordType &aType) const
{
    // Only the list for the type asked for last is kept. Asking for another type rewrites it, also
    // for those who still hold the reference. As this happens in a const method, threads that
    // share the struct must take turns.
    if (mTypeNumber == aType.Number()) return mMembers;
    mMembers.clear();
    // The payload's columns must come first: CsvAdapter::Read finds the others behind them by
    // their offset.
    for (const auto *columns : {&NormalColumnList, &IndexColumnList})
        for (const ConfColumnInfo &column : *columns) mMembers.push_back(FindMember(aType, column.ColumnName));
    mTypeNumber = aType.Number();
    return mMembers;
}

std::string ConfScriptStruct::AsIndexed(const std::string &aColumn, const std::string &aValue) const
{
    const auto column = std::ranges::find(IndexColumnList, Engine::ToLower(aColumn), &ConfColumnInfo::ColumnName);
    // Unknown columns and the id are looked for just as the caller wrote them.
    if (column == IndexColumnList.end() || column->ColumnName == IStorageAdapter::ID_NAME) return aValue;
    try
    {
        const EMemberKind kind = ConfigUtils::KindNamed(column->ColumnValue);
        if (kind == EMemberKind::STRING) return aValue;
        std::string text;
        // The value is parsed and written anew in the way TextOf does it for the rows, so that
        // equal values become equal texts.
        ConfigUtils::AppendText(text, MemberView(ConfigUtils::Parse(kind, aValue)));
        return text;
    }
    catch (const BadText &)
    {
        return aValue; // no column can hold such a text, so no row matches
    }
}

bool IStorageAdapter::IsIndex(const RecordType &aType, size_t aMember, const ConfFileInfo &aConfFileInfo)
{
    // The id has its column anyway.
    return aMember != aType.IdMember() &&
           ConfigUtils::Contains(aConfFileInfo.IndexColumnNameArray, aType.Members()[aMember].Name);
}

std::string_view IStorageAdapter::IdOf(const SQLiteRowView &aRow)
{
    std::string_view id;
    aRow.Find(ID_NAME, id);
    return id;
}

int32_t IStorageAdapter::PackConfStruct(const RecordType &aType, const ConfFileInfo &aConfFileInfo,
                                        SQLiteTableStruct &aConfStruct) const
{
    using enum ESQLiteFiledProperty;
    // Without an id the table would have no primary key, and records couldn't be told from row 0.
    if (aType.IdMember() == RecordType::NONE) throw std::invalid_argument("it has no member named id");
    aConfStruct = {aType.Name(), {}};
    for (size_t i = 0; i < aType.Members().size(); ++i)
    {
        const auto &[name, kind] = aType.Members()[i];
        SQLiteTableField field;
        if (i == aType.IdMember())
        {
            field = {std::string(ID_NAME), "int", {PRIMARY_KEY}};
            if (aConfFileInfo.PrimaryKeyAutoInc == 1) field.FieldPropertyList.push_back(AUTOINCREMENT);
        }
        else if (IsIndex(aType, i, aConfFileInfo))
        {
            field = {name, std::string(ConfigUtils::NameOf(kind)), {}};
            if (ConfigUtils::Contains(aConfFileInfo.UniqueIndexArray, name)) field.FieldPropertyList.push_back(UNIQUE);
        }
        else continue;
        // Only the id and the index members get here; the others have no column and go into the
        // payload.
        aConfStruct.TableFieldList.push_back(std::move(field));
    }
    // The payload's column is given no type; SQLite doesn't convert what is stored in such a
    // column.
    aConfStruct.TableFieldList.push_back({std::string(DATA_FIELD_NAME), "", {}});
    return 0;
}

int32_t IStorageAdapter::PackConfScriptData(const RecordType &aType, const ConfFileInfo &aConfFileInfo,
                                            SQLiteRowData &aConfScriptData) const
{
    aConfScriptData = {aType.Name(), {}};
    for (size_t i = 0; i < aType.Members().size(); ++i)
    {
        const auto &[name, kind] = aType.Members()[i];
        // The description lies under id 0, which is why PackConfData doesn't let a record have
        // that id.
        if (i == aType.IdMember()) aConfScriptData.ColumnDataArray.push_back({name, std::to_string(TABLESTRUCT_ID)});
        else if (IsIndex(aType, i, aConfFileInfo)) // as bytes, which no record's text equals where it must be unique
            aConfScriptData.ColumnDataArray.push_back({name, std::string(ConfigUtils::NameOf(kind)), true});
    }
    aConfScriptData.ColumnDataArray.push_back({std::string(DATA_FIELD_NAME), Describe(aType, aConfFileInfo)});
    return 0;
}

int32_t IStorageAdapter::UnPackConfScriptData(const SQLiteRowData &aConfScriptData,
                                              ConfScriptStruct &aConfScriptStruct) const
{
    // Clears the remembered members and plain type as well, which would be wrong for a new
    // description. Place is lost too, so it has to be set after this call.
    aConfScriptStruct = {};
    // Each column but the payload becomes an index column, the id included, with its text from row
    // 0 as ColumnValue. If the description can't be read, the struct stays partly filled.
    for (const SQLiteColumnData &column : aConfScriptData.ColumnDataArray)
        if (column.ColumnName != DATA_FIELD_NAME)
            aConfScriptStruct.IndexColumnList.push_back({column.ColumnName, {}, column.ColumnValue, {}});
        else if (ReadDescription(column.ColumnValue, aConfScriptData.TableName, aConfScriptStruct) != 0) return 1;
    return 0;
}

int32_t IStorageAdapter::PackConfData(const RecordType &aType, const void *aDataObject,
                                      const ConfFileInfo &aConfFileInfo, SQLiteRowData &aConfData) const
{
    const int32_t id = aType.Id(aDataObject);
    // Id 0 passes only if the database hands out the ids; then it means that the record has none
    // yet.
    if (id == 0 && aConfFileInfo.PrimaryKeyAutoInc != 1)
    {
        Log::Warn("Table " + aType.Name() + " Forbid Insert Data To Id 0");
        return 1;
    }
    aConfData.TableName = aType.Name();
    aConfData.ColumnDataArray.clear();
    if (!aConfFileInfo.IndexColumnNameArray.empty())
        for (size_t i = 0; i < aType.Members().size(); ++i)
            if (IsIndex(aType, i, aConfFileInfo))
                aConfData.ColumnDataArray.push_back({aType.Members()[i].Name, TextOf(aType, aDataObject, i)});
    // A record with id 7 gets "7" here, and one that still waits for its id gets "-1", so row 0
    // isn't hit.
    aConfData.ColumnDataArray.push_back({std::string(ID_NAME), std::to_string(id == 0 ? -1 : id)});
    // The column is added with its name first, and Write then fills it through the reference;
    // adding further columns in there could make that reference invalid.
    Write(aType, aDataObject, aConfFileInfo, aConfData.ColumnDataArray.emplace_back(std::string(DATA_FIELD_NAME)));
    return 0;
}

int32_t IStorageAdapter::UnPackConfData(const RecordType &aType, const SQLiteRowView &aConfData,
                                        const ConfScriptStruct &aConfScriptStruct, void *aDataObject) const
{
    std::string_view payload, idText;
    // Leaves before the record is touched.
    if (!aConfData.Find(DATA_FIELD_NAME, payload)) return 2;
    Read(aType, aConfData, payload, aConfScriptStruct, aDataObject);
    // A record that got its id from the database was written without it.
    int32_t id = 0;
    // Rows may come without their id; the record then keeps the one it has, and this is no error.
    if (!aConfData.Find(ID_NAME, idText)) return 0;
    ConfigUtils::ParseTo(EMemberKind::INT, idText, &id);
    // Set after Read, so the id from the row's own column wins over whatever Read has left there.
    aType.SetId(aDataObject, id);
    return 0;
}
}
