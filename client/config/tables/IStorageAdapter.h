#pragma once

#include "client/config/tables/ConfFileInfo.h"
#include "client/config/tables/RecordType.h"
#include "client/config/tables/SQLiteHelper.h"

namespace Quillmark::Tools
{
using Framework::Config::RecordType;

struct ConfColumnInfo
{
    std::string ColumnName;
    std::string ColumnType;
    std::string ColumnValue;
    std::string ColumnDefaultValue;
};

/// What the row 0 of a table says about the others.
struct ConfScriptStruct
{
    std::vector<ConfColumnInfo> IndexColumnList;
    /// What lies in the column "quillmark", in its order; for rows of text.
    std::vector<ConfColumnInfo> NormalColumnList;
};

/// Turns records into rows and back. Results are 0, or as the table store gives them; the log tells why.
class IStorageAdapter
{
public:
    static constexpr char ID_NAME[] = "id", DATA_FIELD_NAME[] = "quillmark", DATA_FIELD_SCRIPTINFO_SEPARATOR[] = "/~",
                          ARRAY_SEPARATOR[] = ",", ARRAY_ELEMENT_SEPARATOR[] = ",", ARRAY_TEMPLAATE[] = "[{0}]";
    static constexpr char DATA_FIELD_SEPARATOR = ',';
    static constexpr int32_t TABLESTRUCT_ID = 0;

    virtual ~IStorageAdapter() = default;

    int32_t PackConfStruct(const RecordType &aType, const ConfFileInfo &aConfFileInfo,
                           SQLiteTableStruct &aConfStruct) const;
    virtual int32_t PackConfScriptData(const RecordType &aType, const ConfFileInfo &aConfFileInfo,
                                       SQLiteRowData &aConfScriptData) const = 0;
    virtual int32_t UnPackConfScriptData(const SQLiteRowData &aConfScriptData,
                                         ConfScriptStruct &aConfScriptStruct) const = 0;
    virtual int32_t PackConfData(const RecordType &aType, const void *aDataObject, const ConfFileInfo &aConfFileInfo,
                                 SQLiteRowData &aConfData) const = 0;
    virtual int32_t UnPackConfData(const RecordType &aType, const SQLiteRowData &aConfData,
                                   const ConfScriptStruct &aConfScriptStruct, void *aDataObject) const = 0;
};
}
