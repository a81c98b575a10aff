#pragma once

#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace Native
{
/// SQLite's number of an error, and in words the database, the reason and the statement.
class DatabaseError : public std::runtime_error
{
public:
    DatabaseError(int aCode, const std::string &aText) : std::runtime_error(aText), Code(aCode) {}

    const int Code;
};

/// A prepared statement: bind its values, from 1, then step from row to row. What fails throws `DatabaseError`.
class Statement
{
public:
    Statement(std::shared_ptr<const std::string> aDatabase, sqlite3_stmt *aStatement)
        : mDatabase(std::move(aDatabase)), mStatement(aStatement)
    {
    }

    /// How many values it takes.
    int Placeholders() const;
    void Bind(int aIndex, int64_t aInteger);
    void Bind(int aIndex, double aNumber);
    void BindText(int aIndex, std::string_view aText);
    void BindBytes(int aIndex, std::string_view aBytes);

    /// False after the last row.
    bool Step();
    /// Ready to begin again, without values.
    void Reset();

    /// Of the columns, once there is a row.
    const std::vector<const char *> &Names();
    /// For the row's values, as SQLite itself has them.
    sqlite3_stmt *Row() const { return mStatement.get(); }

private:
    void Check(int aResult) const;

    struct End
    {
        void operator()(sqlite3_stmt *aStatement) const;
    };
    std::shared_ptr<const std::string> mDatabase;
    std::unique_ptr<sqlite3_stmt, End> mStatement;
    std::vector<const char *> mNames;
    int mNamesAge = -1; // how often SQLite had prepared the statement anew, which it does when tables change
};
}
