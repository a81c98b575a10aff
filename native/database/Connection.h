#pragma once

#include "native/database/Database.h"

#include <optional>
#include <vector>

namespace Native
{
/// An open database with the statements that it ran before: preparing one anew costs more than most reads.
class Connection
{
public:
    explicit Connection(Database aDatabase) : mDatabase(std::move(aDatabase)) {}

    /// It ends when all runs have.
    void Close();

private:
    friend class Run;

    struct Prepared
    {
        Prepared(std::string_view aSql, Native::Statement aStatement) : Sql(aSql), Statement(std::move(aStatement)) {}

        std::string Sql;
        Native::Statement Statement;
    };
    std::unique_ptr<Prepared> Take(std::string_view aSql);
    void GiveBack(std::unique_ptr<Prepared> aPrepared);

    std::optional<Database> mDatabase;
    std::vector<std::unique_ptr<Prepared>> mIdle; // the last used one is the last
};

/// One statement under way with its values.
class Run
{
public:
    Run(std::shared_ptr<Connection> aConnection, std::string_view aSql)
        : mConnection(std::move(aConnection)), mPrepared(mConnection->Take(aSql))
    {
    }
    Run(Run &&) = default;
    ~Run() { End(); }

    /// None once it has ended.
    Statement *Current() { return mPrepared ? &mPrepared->Statement : nullptr; }
    /// Other changes of the database may wait for it.
    void End()
    {
        if (mPrepared) mConnection->GiveBack(std::move(mPrepared));
    }

private:
    std::shared_ptr<Connection> mConnection;
    std::unique_ptr<Connection::Prepared> mPrepared;
};
}
