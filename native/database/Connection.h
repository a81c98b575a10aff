#pragma once

#include "native/database/Database.h"

#include <mutex>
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
        std::string Sql;
        Native::Statement Statement;
    };
    Prepared Take(std::string_view aSql);
    void GiveBack(Prepared aPrepared);

    std::mutex mMutex;
    std::optional<Database> mDatabase;
    std::vector<Prepared> mIdle; // the last used one is the last
};

/// One statement under way with its values.
class Run
{
public:
    Run(std::shared_ptr<Connection> aConnection, std::string_view aSql)
        : mConnection(std::move(aConnection)), mPrepared(mConnection->Take(aSql))
    {
    }
    Run(Run &&aOther) noexcept : mConnection(std::move(aOther.mConnection)), mPrepared(std::move(aOther.mPrepared))
    {
        aOther.mPrepared.reset();
    }
    ~Run() { End(); }

    /// None once it has ended.
    Statement *Current() { return mPrepared ? &mPrepared->Statement : nullptr; }
    /// Other changes of the database may wait for it.
    void End();

private:
    std::shared_ptr<Connection> mConnection;
    std::optional<Connection::Prepared> mPrepared;
};
}
