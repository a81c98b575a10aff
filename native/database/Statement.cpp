/*
 * Binds values to a prepared SQLite statement, steps through its rows and turns errors into
 * exceptions. The order is bind, step, then `Reset` before values are bound again, for SQLite
 * refuses to bind to a statement that is still running. Result codes go through `Check`, which
 * throws.
 */
#include "native/database/Statement.h"

#include <sqlite3.h>

namespace Native
{
void Statement::End::operator()(sqlite3_stmt *aStatement) const { sqlite3_finalize(aStatement); }

void Statement::Check(int aResult) const
{
    if (aResult == SQLITE_OK) return;
    sqlite3 *database = sqlite3_db_handle(mStatement.get());
    // The message is that of the connection's latest error, so `Check` must come right after the
    // call that failed.
    throw DatabaseError(aResult, *mDatabase + ": " + sqlite3_errmsg(database) + ", in \"" +
                                     sqlite3_sql(mStatement.get()) + "\"");
}

int Statement::Placeholders() const { return sqlite3_bind_parameter_count(mStatement.get()); }

void Statement::Bind(int aIndex, int64_t aInteger) { Check(sqlite3_bind_int64(mStatement.get(), aIndex, aInteger)); }
void Statement::Bind(int aIndex, double aNumber) { Check(sqlite3_bind_double(mStatement.get(), aIndex, aNumber)); }

void Statement::BindText(int aIndex, std::string_view aText)
{
    // A null pointer would bind NULL instead of an empty text. SQLite copies the bytes here, so
    // the view may end after the call.
    Check(sqlite3_bind_text64(mStatement.get(), aIndex, aText.data() ? aText.data() : "", aText.size(),
                              SQLITE_TRANSIENT, SQLITE_UTF8));
}

void Statement::BindBytes(int aIndex, std::string_view aBytes)
{
    Check(sqlite3_bind_blob64(mStatement.get(), aIndex, aBytes.data() ? aBytes.data() : "", aBytes.size(),
                              SQLITE_TRANSIENT));
}

bool Statement::Step()
{
    const int result = sqlite3_step(mStatement.get());
    if (result == SQLITE_ROW) return true;
    if (result != SQLITE_DONE) Check(result);
    return false;
}

const std::vector<const char *> &Statement::Names()
{
    // Preparing anew can change the columns and ends the old name pointers. SQLite counts from 0,
    // so the initial -1 makes the first call fill the list.
    const int age = sqlite3_stmt_status(mStatement.get(), SQLITE_STMTSTATUS_REPREPARE, false);
    if (age == mNamesAge) return mNames;
    mNames.resize(size_t(sqlite3_column_count(mStatement.get())));
    for (int column = 0; const char *&name : mNames) name = sqlite3_column_name(mStatement.get(), column++);
    mNamesAge = age;
    return mNames;
}

void Statement::Reset()
{
    sqlite3_reset(mStatement.get()); // gives the last step's error once more
    sqlite3_clear_bindings(mStatement.get());
}
}
