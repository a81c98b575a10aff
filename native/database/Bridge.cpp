#include "native/Log.h"
#include "native/Native.h"
#include "native/database/Database.h"

#include <map>
#include <mutex>
#include <span>
#include <sqlite3.h>
#include <utility>
#include <vector>

using namespace Native;

struct SQLiteQuery
{
    Statement Rows;
    /// The first row is fetched at once, so that a query that can't run is none.
    bool IsFirst = true, HasRow = false;
};

namespace
{
enum class EPlace
{
    FILE_SYSTEM,
    PACKAGE,
};

std::mutex mutex;
std::map<std::pair<std::string, EPlace>, std::shared_ptr<const Database>> databases;

template <class F>
int32_t Attempt(F &&aWork) noexcept
{
    try
    {
        aWork();
        return SQLITE_OK;
    }
    catch (const DatabaseError &error)
    {
        Log(ELevel::WARNING, error.what());
        return error.Code;
    }
    catch (const std::exception &error)
    {
        Log(ELevel::WARNING, error.what());
        return SQLITE_CANTOPEN;
    }
}

std::shared_ptr<const Database> Open(const char *aPath, Database::EAccess aAccess)
{
    std::lock_guard lock(mutex);
    auto &database = databases[{aPath, EPlace::FILE_SYSTEM}];
    if (!database) database = std::make_shared<const Database>(aPath, aAccess);
    return database;
}

std::shared_ptr<const Database> OpenPackaged(const char *aPath)
{
    std::lock_guard lock(mutex);
    const auto changed = databases.find({aPath, EPlace::FILE_SYSTEM});
    if (changed != databases.end() && changed->second) return changed->second;
    auto &database = databases[{aPath, EPlace::PACKAGE}];
    if (!database) database = std::make_shared<const Database>(Database::Packaged(aPath));
    return database;
}

void Bind(Statement &aStatement, std::span<const SQLiteValue> aValues)
{
    if (size_t(aStatement.Placeholders()) != aValues.size())
        throw DatabaseError(SQLITE_RANGE, std::to_string(aValues.size()) + " values were given for " +
                                              std::to_string(aStatement.Placeholders()) + " placeholders in \"" +
                                              sqlite3_sql(aStatement.Row()) + "\"");
    for (int index = 1; const SQLiteValue &value : aValues)
    {
        const std::string_view bytes(static_cast<const char *>(value.Bytes), size_t(value.Length));
        if (value.Type == SQLITE_INTEGER) aStatement.Bind(index, value.Integer);
        else if (value.Type == SQLITE_TEXT) aStatement.BindText(index, bytes);
        else if (value.Type == SQLITE_BLOB) aStatement.BindBytes(index, bytes);
        ++index;
    }
}

int32_t Execute(const char *aPath, const char *aSql, std::span<const SQLiteValue> aValues)
{
    return Attempt(
        [&]
        {
            const auto database = Open(aPath, Database::EAccess::CREATE);
            Statement statement = database->Prepare(aSql);
            Bind(statement, aValues);
            while (statement.Step()) continue;
        });
}

std::string Quoted(std::string_view aName)
{
    std::string name = "\"";
    for (const char letter : aName) name += letter == '"' ? "\"\"" : std::string(1, letter);
    return name + "\"";
}
}

int32_t SQLiteCreateDB(const char *aPath)
{
    return Attempt([&] { Open(aPath, Database::EAccess::CREATE); });
}

int32_t SQLiteCreateTable(const char *aPath, const char *aSql) { return Execute(aPath, aSql, {}); }
int32_t SQLiteExecute(const char *aPath, const char *aSql) { return Execute(aPath, aSql, {}); }

int32_t SQLiteExecuteBinary(const char *aPath, const char *aSql, int32_t aCount, const void *aValues, int32_t aLength)
{
    std::vector<SQLiteValue> values;
    for (int32_t i = 0; i < aCount; ++i)
        values.push_back({SQLITE_BLOB, aLength, static_cast<const char *>(aValues) + int64_t(i) * aLength, 0});
    return Execute(aPath, aSql, values);
}

int32_t SQLiteExecuteWith(const char *aPath, const char *aSql, int32_t aCount, const SQLiteValue *aValues)
{
    return Execute(aPath, aSql, {aValues, size_t(aCount)});
}

int32_t SQLiteSelect(const char *aPath, const char *aSql, SQLiteQuery **aQuery, int32_t aInPackage)
{
    return SQLiteSelectWith(aPath, aSql, 0, nullptr, aQuery, aInPackage);
}

int32_t SQLiteSelectWith(const char *aPath, const char *aSql, int32_t aCount, const SQLiteValue *aValues,
                         SQLiteQuery **aQuery, int32_t aInPackage)
{
    *aQuery = nullptr;
    return Attempt(
        [&]
        {
            const auto database = aInPackage ? OpenPackaged(aPath) : Open(aPath, Database::EAccess::CHANGE);
            std::unique_ptr<SQLiteQuery> query(new SQLiteQuery{database->Prepare(aSql)});
            Bind(query->Rows, {aValues, size_t(aCount)});
            query->HasRow = query->Rows.Step();
            *aQuery = query.release();
        });
}

int32_t SQLiteSelectById(const char *aPath, const char *aTable, int32_t aId, SQLiteQuery **aQuery, int32_t aInPackage)
{
    const SQLiteValue id{SQLITE_INTEGER, 0, nullptr, aId};
    const std::string sql = "SELECT * FROM " + Quoted(aTable) + " WHERE id = ?";
    return SQLiteSelectWith(aPath, sql.c_str(), 1, &id, aQuery, aInPackage);
}

int32_t SQLiteStep(SQLiteQuery *aQuery)
{
    if (aQuery->HasRow && !std::exchange(aQuery->IsFirst, false))
    {
        aQuery->HasRow = false; // also if it fails
        Attempt([&] { aQuery->HasRow = aQuery->Rows.Step(); });
    }
    return aQuery->HasRow;
}

int32_t SQLiteGetColumnCount(SQLiteQuery *aQuery) { return sqlite3_column_count(aQuery->Rows.Row()); }

const char *SQLiteGetColumnName(SQLiteQuery *aQuery, int32_t aColumn)
{
    return sqlite3_column_name(aQuery->Rows.Row(), aColumn);
}

int32_t SQLiteGetColumnType(SQLiteQuery *aQuery, int32_t aColumn)
{
    return sqlite3_column_type(aQuery->Rows.Row(), aColumn);
}

const void *SQLiteGetColumnString(SQLiteQuery *aQuery, int32_t aColumn, int32_t *aLength, int32_t *aType)
{
    sqlite3_stmt *row = aQuery->Rows.Row();
    *aType = sqlite3_column_type(row, aColumn); // first, as the next call changes it
    const void *bytes = *aType == SQLITE_BLOB ? sqlite3_column_blob(row, aColumn) : sqlite3_column_text(row, aColumn);
    *aLength = sqlite3_column_bytes(row, aColumn);
    return bytes;
}

const void *SQLiteFinalizeGetColumnString(const void *, int32_t) { return nullptr; }

void SQLiteFinalize(SQLiteQuery *aQuery) { delete aQuery; }

int32_t SQLiteCloseDBPtr(const char *aPath)
{
    std::lock_guard lock(mutex);
    databases.erase({aPath, EPlace::FILE_SYSTEM});
    databases.erase({aPath, EPlace::PACKAGE});
    return SQLITE_OK;
}

int32_t SQLiteCloseAllDBPtr()
{
    std::lock_guard lock(mutex);
    databases.clear();
    return SQLITE_OK;
}

void SQLiteSetUseObb(const char *aRoot) { Database::UseAssetPack(aRoot); }
