/*
 * Turns table operations into SQL text with bound values and runs them through native SQLite entry
 * points, which find the database by its path. Names are put into the text in quotes, while values
 * travel apart from it through placeholders. Changes go through `Execute`; queries go through
 * `SQLiteRows`, which owns the running query and shows rows in place until they are copied.
 * `SQLiteBatch` ties changes on one path together with a savepoint. Static initializers describe
 * the types and operations to scripts, and have the databases closed when a game is left.
 */
#include "client/config/tables/SQLiteHelper.h"

#include "client/core/Log.h"
#include "engine/coding/ParseNumber.h"
#include "engine/core/Describe.h"
#include "engine/core/Library.h"
#include "engine/core/LowerCase.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>

namespace Quillmark::Tools
{
using Framework::Log;

namespace
{
struct Native
{
// The member hides the global function of the same name, so `::name` is needed to take the
// function's type. Type and looked-up name thus come from one word and can't drift apart.
#define NATIVE(name)                                                                                                   \
    static inline const Engine::Entry<decltype(::name)> name { "native", #name }
    NATIVE(SQLiteCreateDB);
    NATIVE(SQLiteExecuteWith);
    NATIVE(SQLiteSelectWith);
    NATIVE(SQLiteSelectById);
    NATIVE(SQLiteStep);
    NATIVE(SQLiteGetColumns);
    NATIVE(SQLiteFinalize);
    NATIVE(SQLiteCloseDBPtr);
    NATIVE(SQLiteCloseAllDBPtr);
#undef NATIVE
};

// As SQLite numbers types.
SQLiteValue Integer(int32_t aValue) { return {1, 0, nullptr, aValue}; }
// Points into the caller's text without a copy, so that text must live until the statement has
// run.
SQLiteValue Text(std::string_view aText) { return {3, int32_t(aText.size()), aText.data(), 0}; }
// `Take` compares a result's type with this too, so what was bound as bytes comes back marked as
// binary.
constexpr int32_t BYTES = 4;
SQLiteValue Bytes(std::string_view aBytes) { return {BYTES, int32_t(aBytes.size()), aBytes.data(), 0}; }
// SQL's null. As the id of a new row it makes SQLite choose one; in `id=?` it matches no row.
constexpr SQLiteValue NONE{5, 0, nullptr, 0};

int32_t Execute(const std::string &aDBPath, const std::string &aSql, const std::vector<SQLiteValue> &aValues = {})
{
    return Native::SQLiteExecuteWith(aDBPath.c_str(), aSql.c_str(), int32_t(aValues.size()), aValues.data());
}

// Setting bit 0x20 folds ASCII capitals: 'I' is 0x49 and becomes 0x69, 'i'. So "ID", "Id" and "id"
// all pass.
bool IsId(const SQLiteColumnData &aColumn)
{
    const std::string &name = aColumn.ColumnName;
    return name.size() == 2 && (name[0] | 0x20) == 'i' && (name[1] | 0x20) == 'd';
}

// The result points into the column's own text, except for an id, which is bound as a number: "7"
// gives the integer 7, "-1" gives null. The id test comes first, so `IsBinary` has no say there.
SQLiteValue ValueOf(const SQLiteColumnData &aColumn)
{
    const std::string &value = aColumn.ColumnValue;
    if (!IsId(aColumn)) return aColumn.IsBinary ? Bytes(value) : Text(value);
    const auto id = Engine::ParseNumber<int32_t>(value);
    if (!id) throw std::invalid_argument("the id \"" + value + "\" is no 32-bit number");
    return *id == -1 ? NONE : Integer(*id);
}

/// The statement begins with the given words.
int32_t Put(std::string aSql, const std::string &aDBPath, const SQLiteRowData &aRow)
{
    // Grows in step with the names: the columns id and name give `("id","name") VALUES (?,?)`.
    std::string places;
    std::vector<SQLiteValue> values;
    values.reserve(aRow.ColumnDataArray.size());
    (aSql += SQLiteHelper::Quoted(aRow.TableName)) += " (";
    for (const SQLiteColumnData &column : aRow.ColumnDataArray)
    {
        // `values` is still empty at the first column, which is how both commas are left out
        // there. The value must therefore be added last in the loop.
        if (!values.empty()) aSql += ',';
        aSql += SQLiteHelper::Quoted(column.ColumnName);
        places += values.empty() ? "?" : ",?";
        values.push_back(ValueOf(column));
    }
    return Execute(aDBPath, aSql + ") VALUES (" + places + ")", values);
}

// Copies names and values, since the view's memory is good only until the next step. The table's
// name is left to the caller.
void Take(const SQLiteRowView &aView, SQLiteRowData &aRow)
{
    for (size_t column = 0; column < aView.Count; ++column)
        aRow.ColumnDataArray.push_back(
            {std::string(aView.Name(column)), std::string(aView.Value(column)), aView.Columns[column].Type == BYTES});
}
}

SQLiteRows::SQLiteRows(const std::string &aDBPath, const std::string &aSqlStr, const std::vector<std::string> &aValues)
{
    std::vector<SQLiteValue> values;
    // Everything is bound as text. Against the INTEGER id SQLite turns it into a number; in
    // untyped columns it equals stored text, but not the same content stored as bytes.
    for (const std::string &value : aValues) values.push_back(Text(value));
    Native::SQLiteSelectWith(aDBPath.c_str(), aSqlStr.c_str(), int32_t(values.size()), values.data(), &mQuery, true);
}

SQLiteRows::SQLiteRows(const std::string &aDBPath, const std::string &aTableName, int32_t aId)
{
    Native::SQLiteSelectById(aDBPath.c_str(), aTableName.c_str(), aId, &mQuery, true);
}

SQLiteRows::~SQLiteRows()
{
    // The query belongs to this object alone, which is why copying is forbidden: a copy would
    // finalize it twice.
    if (mQuery) Native::SQLiteFinalize(mQuery);
}

bool SQLiteRows::Next()
{
    // A query that couldn't start counts as one without rows, so loops need no check beforehand;
    // afterwards the object's bool tells the two apart. On false, the old view stays in `mRow` and
    // must not be read.
    if (!mQuery || !Native::SQLiteStep(mQuery)) return false;
    int32_t count = 0;
    mRow.Columns = Native::SQLiteGetColumns(mQuery, &count);
    mRow.Count = size_t(count);
    return true;
}

bool SQLiteTableField::Is(ESQLiteFiledProperty aProperty) const
{
    return std::ranges::find(FieldPropertyList, aProperty) != FieldPropertyList.end();
}

// For table T and column kind this gives `"T"."kind"=? AND id<>0`, so the caller has exactly one
// value to bind.
std::string SQLiteHelper::Match(const std::string &aTableName, const std::string &aIndexColumnName)
{
    // Without the table's name, SQLite would take the name of a column that isn't there for a text.
    return Quoted(aTableName) + "." + Quoted(aIndexColumnName) + "=? AND id<>0";
}

std::string SQLiteHelper::Quoted(std::string_view aName)
{
    std::string quoted;
    quoted.reserve(aName.size() + 2);
    quoted += '"';
    // A quote within a name is doubled, as SQL wants it: a"b becomes "a""b".
    for (const char letter : aName) quoted.append(letter == '"' ? 2 : 1, letter);
    return quoted += '"';
}

int32_t SQLiteHelper::CreateDB(const std::string &aDBPath) { return Native::SQLiteCreateDB(aDBPath.c_str()); }

// An Id with key and counter and a unique Name give `("id" INTEGER PRIMARY KEY AUTOINCREMENT,
// "name" UNIQUE)`. A table that is there already is an error, as the statement has no IF NOT
// EXISTS.
int32_t SQLiteHelper::CreateTable(const std::string &aDBPath, const SQLiteTableStruct &aSQLiteTableStruct)
{
    std::string sql = "CREATE TABLE " + Quoted(aSQLiteTableStruct.TableName) + " (";
    for (const SQLiteTableField &field : aSQLiteTableStruct.TableFieldList)
    {
        // Past the first field the text ends in a quote or a keyword, so a bracket at the end
        // means that no field is written yet.
        if (sql.back() != '(') sql += ", ";
        sql += Quoted(Engine::ToLower(field.FieldName));
        // Exactly this type makes the column SQLite's own row number, which is what fills in a
        // null id. Other columns get no type, so SQLite keeps their values as they were bound.
        // AUTOINCREMENT must follow the key's words, whatever the order in the property list.
        if (field.Is(ESQLiteFiledProperty::PRIMARY_KEY)) sql.append(" ").append(PRIMARY_KEY_TYPE) += " PRIMARY KEY";
        if (field.Is(ESQLiteFiledProperty::AUTOINCREMENT)) sql += " AUTOINCREMENT";
        if (field.Is(ESQLiteFiledProperty::UNIQUE)) sql += " UNIQUE";
    }
    return Execute(aDBPath, sql + ")");
}

int32_t SQLiteHelper::CreateIndex(const std::string &aDBPath, const std::string &aTableName, const std::string &aColumn)
{
    // Names of indexes are shared by the whole database, so the table's name goes in front: Kind
    // of table T gets the index "T.kind".
    const std::string column = Engine::ToLower(aColumn);
    return Execute(aDBPath, "CREATE INDEX " + Quoted(aTableName + "." + column) + " ON " + Quoted(aTableName) + " (" +
                                Quoted(column) + ")");
}

int32_t SQLiteHelper::Insert(const std::string &aDBPath, const SQLiteRowData &aSQLiteRowData)
{
    return Put("INSERT INTO ", aDBPath, aSQLiteRowData);
}

// SQLite first removes rows that clash in the id or a unique column. Columns missing from the
// given row don't keep their old values.
int32_t SQLiteHelper::Replace(const std::string &aDBPath, const SQLiteRowData &aSQLiteRowData)
{
    return Put("REPLACE INTO ", aDBPath, aSQLiteRowData);
}

int32_t SQLiteHelper::Update(const std::string &aDBPath, const SQLiteRowData &aSQLiteRowData)
{
    std::string sql = "UPDATE " + Quoted(aSQLiteRowData.TableName) + " SET ";
    std::vector<SQLiteValue> values;
    // Stays null if the row brings no id, or brings -1; then the condition matches nothing and no
    // row changes.
    SQLiteValue id = NONE;
    for (const SQLiteColumnData &column : aSQLiteRowData.ColumnDataArray)
    {
        // The id is held back because its placeholder stands last: id 7 and name a give `SET
        // "name"=? WHERE id=?` with the values a, 7. At least one other column is needed, or SET
        // has nothing to set.
        if (IsId(column))
        {
            id = ValueOf(column);
            continue;
        }
        (sql += values.empty() ? "" : ",") += Quoted(Engine::ToLower(column.ColumnName)) + "=?";
        values.push_back(ValueOf(column));
    }
    values.push_back(id);
    return Execute(aDBPath, sql + " WHERE id=?", values);
}

// Unlike the deletion by column, this one takes the row 0 too if asked.
int32_t SQLiteHelper::Delete(const std::string &aDBPath, const std::string &aTableName, int32_t aId)
{
    return Execute(aDBPath, "DELETE FROM " + Quoted(aTableName) + " WHERE id=?", {Integer(aId)});
}

int32_t SQLiteHelper::Delete(const std::string &aDBPath, const std::string &aTableName,
                             const std::string &aIndexColumnName, const std::string &aIndexColumnValue)
{
    return Execute(aDBPath, "DELETE FROM " + Quoted(aTableName) + " WHERE " + Match(aTableName, aIndexColumnName),
                   {Text(aIndexColumnValue)});
}

int32_t SQLiteHelper::Select(const std::string &aDBPath, const std::string &aSqlStr, const StringList &aValues,
                             std::vector<SQLiteRowData> &aSQLiteRowDataList)
{
    // Rows of an earlier call go, even if this query then fails. The new ones carry no table name,
    // as a free query may not stem from one table.
    aSQLiteRowDataList.clear();
    SQLiteRows rows(aDBPath, aSqlStr, aValues);
    while (rows.Next()) Take(rows.Row(), aSQLiteRowDataList.emplace_back());
    return rows ? 0 : 1;
}

int32_t SQLiteHelper::SelectById(const std::string &aDBPath, const std::string &aTableName, int32_t aId,
                                 SQLiteRowData &aSQLiteRowData)
{
    // Drops old columns before the query, so a missing row can't pass for the former one.
    aSQLiteRowData = {aTableName, {}};
    SQLiteRows rows(aDBPath, aTableName, aId);
    if (rows.Next()) Take(rows.Row(), aSQLiteRowData);
    if (rows) return 0;
    Log::Warn("SQLiteSelectById failed : path " + aDBPath + ", table name " + aTableName + ", id " +
              std::to_string(aId));
    return 1;
}

int32_t SQLiteHelper::CleanTable(const std::string &aDBPath, const std::string &aTableName)
{
    // A return before `Commit` leaves the batch to its destructor, which rolls the deletions back.
    SQLiteBatch batch(aDBPath);
    if (Execute(aDBPath, "DELETE FROM " + Quoted(aTableName)) != 0) return 1;
    // The table of counters is there if any table ever counted.
    std::vector<SQLiteRowData> counters;
    if (Select(aDBPath, "SELECT 1 FROM sqlite_master WHERE name='sqlite_sequence'", {}, counters) != 0) return 2;
    // SQLite keeps the highest id given out here. If it was 41, the next row would get 42 even in
    // the emptied table; without the entry it gets 1.
    if (!counters.empty() && Execute(aDBPath, "DELETE FROM sqlite_sequence WHERE name=?", {Text(aTableName)}) != 0)
        return 2;
    return batch.Commit() == 0 ? 0 : 1;
}

int32_t SQLiteHelper::CloseDB(const std::string &aDBPath) { return Native::SQLiteCloseDBPtr(aDBPath.c_str()); }
int32_t SQLiteHelper::CloseAllDB() { return Native::SQLiteCloseAllDBPtr(); }
// The initializer is there for its side effect: the comma drops what `On` returns and leaves true
// for the variable.
static const bool registered = (Engine::GameEnd::On(Engine::EGameEnd::LEFT, [] { SQLiteHelper::CloseAllDB(); }),
                                true); // the next game may have other tables

namespace
{
// Scripts get what is found as further results.
int32_t SelectRows(const std::string &aDBPath, const std::string &aSqlStr, const SQLiteHelper::StringList &aValues,
                   std::vector<std::shared_ptr<SQLiteRowData>> &aRows)
{
    std::vector<SQLiteRowData> rows;
    const int32_t result = SQLiteHelper::Select(aDBPath, aSqlStr, aValues, rows);
    // Moved, not copied, into shared ownership, so that scripts can keep a row beyond the call.
    for (SQLiteRowData &row : rows) aRows.push_back(std::make_shared<SQLiteRowData>(std::move(row)));
    return result;
}

int32_t SelectRow(const std::string &aDBPath, const std::string &aTableName, int32_t aId,
                  std::shared_ptr<SQLiteRowData> &aRow)
{
    // Made before the query, so scripts get a row object even when the result is an error.
    aRow = std::make_shared<SQLiteRowData>();
    return SQLiteHelper::SelectById(aDBPath, aTableName, aId, *aRow);
}

using enum ESQLiteFiledProperty;
using Engine::Describe;
const auto property = Describe<ESQLiteFiledProperty>("Quillmark.Tools.ESQLiteFiledProperty")
                          .Members<PRIMARY_KEY, UNIQUE, AUTOINCREMENT>();
const auto field =
    Describe<SQLiteTableField>("Quillmark.Tools.SQLiteTableField")
        .Members<&SQLiteTableField::FieldName, &SQLiteTableField::FieldType, &SQLiteTableField::FieldPropertyList>()
        .Constructor();
const auto table = Describe<SQLiteTableStruct>("Quillmark.Tools.SQLiteTableStruct")
                       .Members<&SQLiteTableStruct::TableName, &SQLiteTableStruct::TableFieldList>()
                       .Constructor();
const auto column =
    Describe<SQLiteColumnData>("Quillmark.Tools.SQLiteColumnData")
        .Members<&SQLiteColumnData::ColumnName, &SQLiteColumnData::ColumnValue, &SQLiteColumnData::IsBinary>()
        .Constructor();
const auto row = Describe<SQLiteRowData>("Quillmark.Tools.SQLiteRowData")
                     .Members<&SQLiteRowData::TableName, &SQLiteRowData::ColumnDataArray>()
                     .Constructor();
using DeleteById = int32_t (*)(const std::string &, const std::string &, int32_t);
using DeleteByColumn = int32_t (*)(const std::string &, const std::string &, const std::string &, const std::string &);
// `Delete` has two overloads, so a cast to a pointer type picks one for each entry. `Select` and
// `SelectById` are the wrappers from above, which hand out shared rows.
const auto helper = Describe<SQLiteHelper>("Quillmark.Tools.SQLiteHelper")
                        .Members<&SQLiteHelper::PRIMARY_KEY, &SQLiteHelper::PRIMARY_KEY_TYPE, &SQLiteHelper::CreateDB,
                                 &SQLiteHelper::CreateTable, &SQLiteHelper::CreateIndex, &SQLiteHelper::IsBinaryData,
                                 &SQLiteHelper::Insert, &SQLiteHelper::Replace, &SQLiteHelper::Update,
                                 &SQLiteHelper::CleanTable, &SQLiteHelper::CloseDB, &SQLiteHelper::CloseAllDB>()
                        .Method<DeleteById(&SQLiteHelper::Delete)>("Delete")
                        .Method<DeleteByColumn(&SQLiteHelper::Delete)>("Delete")
                        .Method<&SelectRows>("Select")
                        .Method<&SelectRow>("SelectById");
}

SQLiteBatch::SQLiteBatch(std::string aDBPath) : mDBPath(std::move(aDBPath))
{
    // Savepoints can nest, which BEGIN can't. They may share one name because SQLite takes the
    // latest one with it; batches on one path must therefore end in the reverse order of their
    // making.
    mIsOpen = Execute(mDBPath, "SAVEPOINT batch") == 0;
}

SQLiteBatch::~SQLiteBatch()
{
    if (!mIsOpen) return;
    // This undoes the changes but leaves the savepoint standing; the release after it ends it, and
    // with it the transaction if it was the outermost.
    Execute(mDBPath, "ROLLBACK TO batch");
    Execute(mDBPath, "RELEASE batch");
}

int32_t SQLiteBatch::Commit()
{
    // Also the answer to a second call after a successful one.
    if (!mIsOpen) return 1;
    // Within another batch this only hands the changes to the outer one, which can still undo
    // them.
    const int32_t result = Execute(mDBPath, "RELEASE batch");
    mIsOpen = result != 0; // while others hold the database, the batch is taken back
    return result;
}
}
