#include "native/Log.h"
#include "native/Native.h"
#include "native/database/Connection.h"

#include <map>
#include <mutex>
#include <span>
#include <sqlite3.h>
#include <utility>
#include <vector>

using namespace Native;

struct SQLiteQuery
{
    Run Rows;
    /// The first row is fetched at once, so that a query that can't run is none.
    bool IsFirst = true, HasRow = false;

    sqlite3_stmt *Row() { return Rows.Current()->Row(); }
};

namespace
{
std::mutex mutex;
using Connections = std::map<std::string, std::shared_ptr<Connection>, std::less<>>;
/// By path; those that only the package has, and all others.
Connections packaged, files;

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

template <class F>
std::shared_ptr<Connection> Find(Connections &aAmong, std::string_view aPath, F &&aOpen)
{
    const auto open = aAmong.find(aPath);
    if (open != aAmong.end()) return open->second;
    return aAmong.emplace(aPath, std::make_shared<Connection>(aOpen(std::string(aPath)))).first->second;
}

std::shared_ptr<Connection> Open(const char *aPath, Database::EAccess aAccess)
{
    std::lock_guard lock(mutex);
    if (!packaged.empty()) packaged.erase(aPath); // from now on, it is read as it is changed
    return Find(files, aPath, [&](const std::string &aFile) { return Database(aFile, aAccess); });
}

std::shared_ptr<Connection> OpenPackaged(const char *aPath)
{
    std::lock_guard lock(mutex);
    const auto changed = files.empty() ? files.end() : files.find(std::string_view(aPath));
    if (changed != files.end()) return changed->second;
    return Find(packaged, aPath,
                [](const std::string &aFile)
                {
                    Database database = Database::Packaged(aFile);
                    // One transaction for all reads takes less time, and here it keeps nobody from changes.
                    if (database.IsUnchanging()) database.Prepare("BEGIN").Step();
                    return database;
                });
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
            Run run(Open(aPath, Database::EAccess::CREATE), aSql);
            Bind(*run.Current(), aValues);
            while (run.Current()->Step()) continue;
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
            auto database = aInPackage ? OpenPackaged(aPath) : Open(aPath, Database::EAccess::CHANGE);
            std::unique_ptr<SQLiteQuery> query(new SQLiteQuery{Run(std::move(database), aSql)});
            Bind(*query->Rows.Current(), {aValues, size_t(aCount)});
            query->HasRow = query->Rows.Current()->Step();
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
        Attempt([&] { aQuery->HasRow = aQuery->Rows.Current()->Step(); });
    }
    return aQuery->HasRow;
}

int32_t SQLiteGetColumnCount(SQLiteQuery *aQuery) { return sqlite3_column_count(aQuery->Row()); }

const char *SQLiteGetColumnName(SQLiteQuery *aQuery, int32_t aColumn)
{
    return sqlite3_column_name(aQuery->Row(), aColumn);
}

int32_t SQLiteGetColumnType(SQLiteQuery *aQuery, int32_t aColumn)
{
    return sqlite3_column_type(aQuery->Row(), aColumn);
}

const void *SQLiteGetColumnString(SQLiteQuery *aQuery, int32_t aColumn, int32_t *aLength, int32_t *aType)
{
    sqlite3_stmt *row = aQuery->Row();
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
    files.erase(aPath);
    packaged.erase(aPath);
    return SQLITE_OK;
}

int32_t SQLiteCloseAllDBPtr()
{
    std::lock_guard lock(mutex);
    packaged.clear();
    files.clear();
    return SQLITE_OK;
}

void SQLiteSetUseObb(const char *aRoot) { Database::UseAssetPack(aRoot); }
