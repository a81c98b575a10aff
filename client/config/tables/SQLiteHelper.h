#pragma once

#include "native/Native.h"

#include <string>
#include <string_view>
#include <vector>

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
    /// The type of the record's member; the database doesn't hear of it.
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

/// A row as the database has it.
struct SQLiteRowView
{
    const SQLiteColumn *Columns = nullptr;
    size_t Count = 0;

    std::string_view Name(size_t aColumn) const { return Columns[aColumn].Name; }
    std::string_view Value(size_t aColumn) const
    {
        return {static_cast<const char *>(Columns[aColumn].Bytes), size_t(Columns[aColumn].Length)};
    }
    /// False if it has no such column.
    bool Find(std::string_view aName, std::string_view &aValue) const
    {
        for (size_t column = 0; column < Count; ++column) // the first letter tells most apart
            if (*Columns[column].Name == *aName.data() && Name(column) == aName) return aValue = Value(column), true;
        return false;
    }
};

/// The rows that a query gives, one at a time.
class SQLiteRows
{
public:
    /// The texts are for the statement's placeholders.
    SQLiteRows(const std::string &aDBPath, const std::string &aSqlStr, const std::vector<std::string> &aValues = {});
    SQLiteRows(const std::string &aDBPath, const std::string &aTableName, int32_t aId);
    ~SQLiteRows();
    SQLiteRows(const SQLiteRows &) = delete;

    /// False if the query can't run, which the log explains.
    explicit operator bool() const { return mQuery; }
    /// False after the last row.
    bool Next();
    /// The row that `Next` has reached; it holds until the next call.
    const SQLiteRowView &Row() const { return mRow; }

private:
    SQLiteQuery *mQuery = nullptr;
    SQLiteRowView mRow;
};

/// Writes and runs the statements of tables whose rows have an id. Databases are named by path, and stay open until
/// they are closed. Unless said otherwise, results are 0 or SQLite's number of the error, which the log explains.
class SQLiteHelper
{
public:
    using StringList = std::vector<std::string>;

    static constexpr std::string_view PRIMARY_KEY = "id", PRIMARY_KEY_TYPE = "INTEGER";

    static int32_t CreateDB(const std::string &aDBPath);
    /// Makes a table. Its columns, but for the id and what is unique, can be searched by quickly only after
    /// `CreateIndex`.
    static int32_t CreateTable(const std::string &aDBPath, const SQLiteTableStruct &aSQLiteTableStruct);
    static int32_t CreateIndex(const std::string &aDBPath, const std::string &aTableName, const std::string &aColumn);

    static bool IsBinaryData(const SQLiteColumnData &aObject) { return aObject.IsBinary; }

    /// A row with the id -1 gets the next free one.
    static int32_t Insert(const std::string &aDBPath, const SQLiteRowData &aSQLiteRowData);
    static int32_t Replace(const std::string &aDBPath, const SQLiteRowData &aSQLiteRowData);
    /// Changes the row that has the given one's id.
    static int32_t Update(const std::string &aDBPath, const SQLiteRowData &aSQLiteRowData);
    static int32_t Delete(const std::string &aDBPath, const std::string &aTableName, int32_t aId);
    /// Deletes rows, but never the row 0, which describes the table.
    static int32_t Delete(const std::string &aDBPath, const std::string &aTableName,
                          const std::string &aIndexColumnName, const std::string &aIndexColumnValue);

    /// 0, or 1 if the query can't run. The values are for its placeholders.
    static int32_t Select(const std::string &aDBPath, const std::string &aSqlStr, const StringList &aValues,
                          std::vector<SQLiteRowData> &aSQLiteRowDataList);
    /// An id without a row gives a row without columns.
    static int32_t SelectById(const std::string &aDBPath, const std::string &aTableName, int32_t aId,
                              SQLiteRowData &aSQLiteRowData);

    /// Takes all rows out, and lets ids begin anew. All of it happens or nothing: 1 if the rows can't be taken out, 2
    /// if the ids can't begin anew.
    static int32_t CleanTable(const std::string &aDBPath, const std::string &aTableName);

    static int32_t CloseDB(const std::string &aDBPath);
    static int32_t CloseAllDB();

    /// A name as SQL takes it, whatever it has in it.
    static std::string Quoted(std::string_view aName);
    /// The condition of a statement that finds the rows whose column has the placeholder's value, without the row 0.
    static std::string Match(const std::string &aTableName, const std::string &aIndexColumnName);
};

/// While it lives, all changes of a database are one, which takes a fraction of the time: they come in force with
/// `Commit`, and without it not at all. May lie within another one.
class SQLiteBatch
{
public:
    explicit SQLiteBatch(std::string aDBPath);
    ~SQLiteBatch();
    SQLiteBatch(const SQLiteBatch &) = delete;

    int32_t Commit();

private:
    std::string mDBPath;
    bool mIsOpen;
};
}
