#include "client/config/tables/IStorageAdapter.h"

#include "client/config/tables/ConfigUtils.h"
#include "client/core/Log.h"

namespace Quillmark::Tools
{
using namespace Framework::Config;
using Framework::Log;

namespace
{
std::string TextOf(const RecordType &aType, const void *aRecord, size_t aMember)
{
    std::string text;
    MemberValue room;
    ConfigUtils::AppendText(text, aType.Get(aRecord, aMember, room));
    return text;
}
}

bool IStorageAdapter::IsIndex(const RecordType &aType, size_t aMember, const ConfFileInfo &aConfFileInfo)
{
    // The id has its column anyway.
    return aMember != aType.IdMember() &&
           ConfigUtils::Contains(aConfFileInfo.IndexColumnNameArray, aType.Members()[aMember].Name);
}

std::string IStorageAdapter::IdOf(const SQLiteRowData &aRow)
{
    for (const SQLiteColumnData &column : aRow.ColumnDataArray)
        if (column.ColumnName == ID_NAME) return column.ColumnValue;
    return "?";
}

int32_t IStorageAdapter::PackConfStruct(const RecordType &aType, const ConfFileInfo &aConfFileInfo,
                                        SQLiteTableStruct &aConfStruct) const
{
    using enum ESQLiteFiledProperty;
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
        aConfStruct.TableFieldList.push_back(std::move(field));
    }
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
        if (i == aType.IdMember()) aConfScriptData.ColumnDataArray.push_back({name, std::to_string(TABLESTRUCT_ID)});
        else if (IsIndex(aType, i, aConfFileInfo))
            aConfScriptData.ColumnDataArray.push_back({name, std::string(ConfigUtils::NameOf(kind))});
    }
    aConfScriptData.ColumnDataArray.push_back({std::string(DATA_FIELD_NAME), Describe(aType, aConfFileInfo)});
    return 0;
}

int32_t IStorageAdapter::UnPackConfScriptData(const SQLiteRowData &aConfScriptData,
                                              ConfScriptStruct &aConfScriptStruct) const
{
    aConfScriptStruct = {};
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
    aConfData.ColumnDataArray.push_back({std::string(ID_NAME), std::to_string(id == 0 ? -1 : id)});
    Write(aType, aDataObject, aConfFileInfo, aConfData.ColumnDataArray.emplace_back(std::string(DATA_FIELD_NAME)));
    return 0;
}

int32_t IStorageAdapter::UnPackConfData(const RecordType &aType, const SQLiteRowData &aConfData,
                                        const ConfScriptStruct &aConfScriptStruct, void *aDataObject) const
{
    const SQLiteColumnData *payload = nullptr, *id = nullptr;
    for (const SQLiteColumnData &column : aConfData.ColumnDataArray)
        if (column.ColumnName == DATA_FIELD_NAME) payload = &column;
        else if (column.ColumnName == ID_NAME) id = &column;
    if (!payload) return 2;
    Read(aType, aConfData, payload->ColumnValue, aConfScriptStruct, aDataObject);
    // A record that got its id from the database was written without it.
    if (id) aType.SetId(aDataObject, std::get<int32_t>(ConfigUtils::Parse(EMemberKind::INT, id->ColumnValue)));
    return 0;
}
}
