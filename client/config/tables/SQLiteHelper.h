#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Engine
{
class Value;
}

namespace Quillmark::Tools
{
enum class ESQLiteFiledProperty : int32_t
{
    PRIMARY_KEY = 0,
    UNIQUE = 1,
    AUTOINCREMENT = 2,
};

struct SQLiteTableField
{
    std::string FieldName;
    /// Of the record's member; the database doesn't hear of it.
    std::string FieldType;
    std::vector<ESQLiteFiledProperty> FieldPropertyList;

    bool Is(ESQLiteFiledProperty aProperty) const;
};

struct SQLiteTableStruct
{
    std::string TableName;
    std::vector<SQLiteTableField> TableFieldList;
};

struct SQLiteColumnData
{
    std::string ColumnName;
    /// The text, or the bytes if it is binary.
    std::string ColumnValue;
    bool IsBinary = false;
};

struct SQLiteRowData
{
    std::string TableName;
    std::vector<SQLiteColumnData> ColumnDataArray;
};

/// Writes and runs the statements of tables whose rows have an id. Databases are named by path, and stay open until
/// they are closed. Unless said otherwise, results are 0 or SQLite's number of the error, which the log explains.
class SQLiteHelper
{
public:
    static const std::string PRIMARY_KEY, PRIMARY_KEY_TYPE;

    static int32_t CreateDB(const std::string &aDBPath);
    static int32_t CreateTable(const std::string &aDBPath, const SQLiteTableStruct &aSQLiteTableStruct);
    /// So that rows are found quickly by that column.
    static int32_t CreateIndex(const std::string &aDBPath, const std::string &aTableName, const std::string &aColumn);

    static bool IsBinaryData(const Engine::Value &aObject);

    /// A row with the id -1 gets the next free one. An update changes the row that has the given one's id.
    static int32_t Insert(const std::string &aDBPath, const SQLiteRowData &aSQLiteRowData);
    static int32_t Replace(const std::string &aDBPath, const SQLiteRowData &aSQLiteRowData);
    static int32_t Update(const std::string &aDBPath, const SQLiteRowData &aSQLiteRowData);

    static int32_t Delete(const std::string &aDBPath, const std::string &aTableName, int32_t aId);
    /// Never the row 0, which describes the table.
    static int32_t Delete(const std::string &aDBPath, const std::string &aTableName,
                          const std::string &aIndexColumnName, const std::string &aIndexColumnValue);

    /// 0, or 1 if the query can't run. All values read are binary.
    static int32_t Select(const std::string &aDBPath, const std::string &aSqlStr,
                          const std::vector<std::string> &aValues, std::vector<SQLiteRowData> &aSQLiteRowDataList);
    /// An id without a row gives a row without columns.
    static int32_t SelectById(const std::string &aDBPath, const std::string &aTableName, int32_t aId,
                              SQLiteRowData &aSQLiteRowData);

    /// Takes all rows out, and lets ids begin anew. 1 if that fails: then all are still there.
    static int32_t CleanTable(const std::string &aDBPath, const std::string &aTableName);

    static int32_t CloseDB(const std::string &aDBPath);
    static int32_t CloseAllDB();
};
}
