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
    /// "int" and the like.
    std::string ColumnType;
    /// What stands in this column in the table's row 0.
    std::string ColumnValue;
    /// What records get that have nothing in this column.
    std::string ColumnDefaultValue;
};

/// What the row 0 of a table says about the others.
struct ConfScriptStruct
{
    /// The id, and members with a column of their own.
    std::vector<ConfColumnInfo> IndexColumnList;
    /// What lies in the payload, in its order, if that is text.
    std::vector<ConfColumnInfo> NormalColumnList;
    /// "Ship of sqlite/tables.db", for messages.
    std::string Place;

    /// What one makes of them without a class: the type of records with just these members.
    std::shared_ptr<const RecordType> PlainType(const ConfFileInfo &aConfFileInfo) const;
    /// Which members of the type these are, first those of the payload; NONE for what it doesn't have.
    const std::vector<size_t> &MembersOf(const RecordType &aType) const;
    /// What is looked for in a column of its own, as the column has it: 100000 among floats as "1e+05".
    std::string AsIndexed(const std::string &aColumn, const std::string &aValue) const;

private:
    mutable std::vector<size_t> mMembers;
    mutable uint32_t mTypeNumber = 0; // the type that `mMembers` was made for
    mutable std::shared_ptr<const RecordType> mPlainType;
};

/// Turns records into rows and back: the id and the index members have columns of their own, the payload lies in the
/// column "quillmark". Results are 0 unless said otherwise. Values that can't be held or read throw a `std::exception`
/// that names their member.
class IStorageAdapter
{
public:
    static constexpr std::string_view ID_NAME = "id", DATA_FIELD_NAME = "quillmark";
    static constexpr std::string_view DATA_FIELD_SCRIPTINFO_SEPARATOR = "/~", ARRAY_SEPARATOR = ",",
                                      ARRAY_ELEMENT_SEPARATOR = ",", ARRAY_TEMPLAATE = "[{0}]";
    static constexpr char DATA_FIELD_SEPARATOR = ',';
    static constexpr int32_t TABLESTRUCT_ID = 0;

    virtual ~IStorageAdapter() = default;

    int32_t PackConfStruct(const RecordType &aType, const ConfFileInfo &aConfFileInfo,
                           SQLiteTableStruct &aConfStruct) const;
    /// Makes the row 0, which describes the table.
    int32_t PackConfScriptData(const RecordType &aType, const ConfFileInfo &aConfFileInfo,
                               SQLiteRowData &aConfScriptData) const;
    /// Reads the row 0. 1 if it makes no sense, which is logged.
    int32_t UnPackConfScriptData(const SQLiteRowData &aConfScriptData, ConfScriptStruct &aConfScriptStruct) const;

    /// Makes a record's row. 1 if the record's id is 0, which is logged, unless such records get the next free one.
    int32_t PackConfData(const RecordType &aType, const void *aDataObject, const ConfFileInfo &aConfFileInfo,
                         SQLiteRowData &aConfData) const;
    /// Fills a record that was just made. 2 if the row has no payload.
    int32_t UnPackConfData(const RecordType &aType, const SQLiteRowView &aConfData,
                           const ConfScriptStruct &aConfScriptStruct, void *aDataObject) const;

    /// The row's id as a text; empty if the row has none.
    static std::string_view IdOf(const SQLiteRowView &aRow);

protected:
    /// Makes the payload of the row 0.
    virtual std::string Describe(const RecordType &aType, const ConfFileInfo &aConfFileInfo) const = 0;
    virtual int32_t ReadDescription(std::string_view aDescription, const std::string &aTable,
                                    ConfScriptStruct &aStruct) const = 0;
    virtual void Write(const RecordType &aType, const void *aRecord, const ConfFileInfo &aConfFileInfo,
                       SQLiteColumnData &aPayload) const = 0;
    /// Reads all of a record but its id.
    virtual void Read(const RecordType &aType, const SQLiteRowView &aRow, std::string_view aPayload,
                      const ConfScriptStruct &aStruct, void *aRecord) const = 0;

    static bool IsIndex(const RecordType &aType, size_t aMember, const ConfFileInfo &aConfFileInfo);
};
}
