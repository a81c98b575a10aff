/*
 * Runs SQLite statements for C callers, who name databases by path and get errors as numbers. Each
 * open database is a SharedConnection in one of two maps, found or opened under the global mutex
 * and then used under its own. Select starts a query and fetches its first row, SQLiteStep fetches
 * the others, and SQLiteFinalize gives the statement and memory back. Queries share ownership of
 * their connection, so closing a path only takes it out of the maps: it ends with its last query.
 */
#include "native/Log.h"
#include "native/Native.h"
#include "native/database/Connection.h"

#include <array>
#include <charconv>
#include <map>
#include <mutex>
#include <span>
#include <sqlite3.h>
#include <utility>
#include <vector>

using namespace Native;

namespace
{
/// For any thread that has locked it.
struct SharedConnection
{
    // IsUtf8 is declared before Connection and is therefore read before the database is moved
    // away; swapping the members would break this.
    explicit SharedConnection(Database aDatabase)
        : IsUtf8(aDatabase.IsUtf8()), Connection(std::make_shared<Native::Connection>(std::move(aDatabase)))
    {
    }

    /// To read one row of that table by its id.
    const std::string &SelectById(std::string_view aTable)
    {
        // The text is kept for the last table only, so callers must hold Mutex and be done with
        // the reference before another table is asked for.
        if (mTable == aTable && !mSelectById.empty()) return mSelectById;
        mTable = aTable;
        mSelectById = "SELECT * FROM \"";
        // A quote within the name is doubled, or it would end the name: a"b becomes "a""b".
        for (const char letter : aTable) mSelectById.append(letter == '"' ? 2 : 1, letter);
        return mSelectById += "\" WHERE id = ?";
    }

    const bool IsUtf8;
    std::mutex Mutex;
    std::shared_ptr<Native::Connection> Connection;
    /// One that has ended, whose memory serves again.
    std::unique_ptr<SQLiteQuery> Spare;

private:
    std::string mTable, mSelectById;
};
}

struct SQLiteQuery
{
    // Declared before Rows and so destroyed after it: the statement goes back while the connection
    // is still there.
    std::shared_ptr<SharedConnection> Database;
    std::optional<Run> Rows;
    /// The first row is fetched at once, so that a query that can't run is none.
    bool IsFirst = true, HasRow = false;
    std::vector<SQLiteColumn> Columns;
    // The longest number, -9223372036854775808, takes 20 characters and its closing zero.
    std::vector<std::array<char, 24>> Digits; // of numbers among them

    void Fetch()
    {
        HasRow = false; // also if it fails
        Statement &statement = *Rows->Current();
        const bool hasRow = statement.Step();
        const auto &names = statement.Names();
        // Both lists get their size before any value is fetched, as Columns point into Digits and
        // growth would move it.
        Columns.resize(names.size());
        Digits.resize(names.size());
        for (size_t i = 0; i < names.size(); ++i)
        {
            Columns[i].Name = names[i];
            if (hasRow) FetchValue(statement.Row(), i);
        }
        HasRow = hasRow;
    }

private:
    void FetchValue(sqlite3_stmt *aRow, size_t aColumn)
    {
        sqlite3_value *value = sqlite3_column_value(aRow, int(aColumn)); // one thread alone uses the connection
        auto &[name, bytes, length, type] = Columns[aColumn];
        type = sqlite3_value_type(value); // first, as the next call changes it
        if (type == SQLITE_INTEGER)
        {
            auto &digits = Digits[aColumn];
            char *end = std::to_chars(digits.data(), digits.end() - 1, sqlite3_value_int64(value)).ptr;
            *end = 0;
            bytes = digits.data();
            length = int32_t(end - digits.data());
            return;
        }
        // As text, SQLite would make a copy with a zero at its end.
        const bool isThere = type == SQLITE_BLOB || (type == SQLITE_TEXT && Database->IsUtf8);
        // Fractions and UTF-16 text are converted by SQLite; null gives no bytes and length 0.
        bytes = isThere ? sqlite3_value_blob(value) : sqlite3_value_text(value);
        // Must follow the conversion, to count the bytes of the text that was handed out.
        length = sqlite3_value_bytes(value);
    }
};

namespace
{
std::mutex mutex;
using Connections = std::map<std::string, std::shared_ptr<SharedConnection>, std::less<>>;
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
        // Errors without a number of SQLite's, such as a lack of memory, all come out as
        // SQLITE_CANTOPEN.
        Log(ELevel::WARNING, error.what());
        return SQLITE_CANTOPEN;
    }
}

// Only the first call's access counts: a path that is already open gives its connection, whatever
// is asked now. If opening fails, nothing is added. Paths are compared as text, so two spellings
// of one file make two connections.
template <class F>
std::shared_ptr<SharedConnection> Find(Connections &aAmong, std::string_view aPath, F &&aOpen)
{
    const auto open = aAmong.find(aPath);
    if (open != aAmong.end()) return open->second;
    return aAmong.emplace(aPath, std::make_shared<SharedConnection>(aOpen(std::string(aPath)))).first->second;
}

std::shared_ptr<SharedConnection> Open(const char *aPath, Database::EAccess aAccess)
{
    std::lock_guard lock(mutex);
    if (!packaged.empty()) packaged.erase(aPath); // from now on, it is read as it is changed
    return Find(files, aPath, [&](const std::string &aFile) { return Database(aFile, aAccess); });
}

Database OpenToRead(const std::string &aPath)
{
    Database database = Database::Packaged(aPath);
    // A single transaction for all reads takes less time. In here it keeps nobody from changes.
    if (database.IsUnchanging()) database.Prepare("BEGIN").Step();
    return database;
}

std::shared_ptr<SharedConnection> OpenPackaged(const char *aPath)
{
    std::lock_guard lock(mutex);
    // A database that was opened for changes is read through that same connection, so that reads
    // see them.
    const auto changed = files.empty() ? files.end() : files.find(std::string_view(aPath));
    return changed != files.end() ? changed->second : Find(packaged, aPath, OpenToRead);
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
            // Locals end in reverse order: the run gives its statement back while the lock is
            // held, and the connection outlives the lock.
            std::lock_guard lock(database->Mutex);
            Run run(database->Connection, aSql);
            Bind(*run.Current(), aValues);
            while (run.Current()->Step()) continue;
        });
}

/// The function gives the statement for the connection.
template <class F>
int32_t Select(const char *aPath, F &&aSql, std::span<const SQLiteValue> aValues, SQLiteQuery **aQuery, bool aInPackage)
{
    *aQuery = nullptr;
    return Attempt(
        [&]
        {
            auto database = aInPackage ? OpenPackaged(aPath) : Open(aPath, Database::EAccess::CHANGE);
            std::lock_guard lock(database->Mutex);
            Run run(database->Connection, aSql(*database));
            Bind(*run.Current(), aValues);
            // A spare saves allocations, as its lists keep their memory; its old state is replaced
            // below and in Fetch.
            auto query = database->Spare ? std::move(database->Spare) : std::make_unique<SQLiteQuery>();
            query->Rows.emplace(std::move(run));
            query->IsFirst = true;
            query->Database = database;
            query->Fetch();
            *aQuery = query.release();
        });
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
    // Value i starts at i times the length, counted in 64 bits: 3000 values of 1000000 bytes reach
    // further than int32_t can count.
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
    const auto sql = [&](SharedConnection &) { return aSql; };
    return Select(aPath, sql, {aValues, size_t(aCount)}, aQuery, aInPackage);
}

int32_t SQLiteSelectById(const char *aPath, const char *aTable, int32_t aId, SQLiteQuery **aQuery, int32_t aInPackage)
{
    // The id is a placeholder's value, so the text is the same for every id and its prepared
    // statement can serve again.
    const SQLiteValue id{SQLITE_INTEGER, 0, nullptr, aId};
    const auto sql = [&](SharedConnection & aDatabase) -> auto & { return aDatabase.SelectById(aTable); };
    return Select(aPath, sql, {&id, 1}, aQuery, aInPackage);
}

int32_t SQLiteStep(SQLiteQuery *aQuery)
{
    // The first call just reports the row that Select fetched; later ones fetch. After the end or
    // an error, HasRow is false and nothing is stepped, as SQLite would run the statement from its
    // start again. Only the log tells an error from the end.
    if (aQuery->HasRow && !std::exchange(aQuery->IsFirst, false))
    {
        std::lock_guard lock(aQuery->Database->Mutex);
        Attempt([&] { aQuery->Fetch(); });
    }
    return aQuery->HasRow;
}

const SQLiteColumn *SQLiteGetColumns(SQLiteQuery *aQuery, int32_t *aCount)
{
    *aCount = int32_t(aQuery->Columns.size());
    return aQuery->Columns.data();
}

int32_t SQLiteGetColumnCount(SQLiteQuery *aQuery) { return int32_t(aQuery->Columns.size()); }

// The number isn't checked: it must lie between 0 and one below the count.
const char *SQLiteGetColumnName(SQLiteQuery *aQuery, int32_t aColumn) { return aQuery->Columns[size_t(aColumn)].Name; }

int32_t SQLiteGetColumnType(SQLiteQuery *aQuery, int32_t aColumn) { return aQuery->Columns[size_t(aColumn)].Type; }

const void *SQLiteGetColumnString(SQLiteQuery *aQuery, int32_t aColumn, int32_t *aLength, int32_t *aType)
{
    const SQLiteColumn &column = aQuery->Columns[size_t(aColumn)];
    *aLength = column.Length;
    *aType = column.Type;
    return column.Bytes;
}

const void *SQLiteFinalizeGetColumnString(const void *, int32_t) { return nullptr; }

void SQLiteFinalize(SQLiteQuery *aQuery)
{
    std::unique_ptr<SQLiteQuery> query(aQuery);
    if (!query) return;
    // Taken out of the query, or a spare would own the connection that owns it, and neither would
    // ever be freed. The local also keeps the mutex alive while it is locked.
    const auto database = std::move(query->Database);
    std::lock_guard lock(database->Mutex);
    // Ends the run under the lock, as this changes the connection's list of idle statements.
    query->Rows.reset();
    if (!database->Spare) database->Spare = std::move(query);
}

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

void SQLiteSetUseObb(const char *aRoot)
{
    // Databases that are already open stay as they are; this counts for those opened afterwards.
    Database::UseAssetPack(aRoot ? std::optional<std::string>(aRoot) : std::nullopt);
}

void SQLiteSetUpdates(const char *aFolder) { Database::SetUpdates(aFolder); }
