/*
 * Lends out prepared statements by their text and keeps idle ones for the next run, until the
 * database is closed.
 */
#include "native/database/Connection.h"

#include <algorithm>

namespace Native
{
std::unique_ptr<Connection::Prepared> Connection::Take(std::string_view aSql)
{
    if (!mDatabase) throw std::runtime_error("the database is closed");
    const auto idle =
        std::find_if(mIdle.rbegin(), mIdle.rend(), [&](const auto &aPrepared) { return aPrepared->Sql == aSql; });
    if (idle == mIdle.rend()) return std::make_unique<Prepared>(aSql, mDatabase->Prepare(aSql));
    auto prepared = std::move(*idle);
    // A reverse iterator's base() lies one behind its element, hence the step before.
    mIdle.erase(std::next(idle).base());
    return prepared;
}

void Connection::GiveBack(std::unique_ptr<Prepared> aPrepared)
{
    constexpr size_t MOST = 64;
    aPrepared->Statement.Reset();
    if (!mDatabase) return;
    // The front is the one that has been idle for longest.
    if (mIdle.size() == MOST) mIdle.erase(mIdle.begin());
    mIdle.push_back(std::move(aPrepared));
}

void Connection::Close()
{
    mIdle.clear();
    mDatabase.reset();
}
}
