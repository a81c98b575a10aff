#include "native/database/Connection.h"

#include <algorithm>

namespace Native
{
Connection::Prepared Connection::Take(std::string_view aSql)
{
    std::lock_guard lock(mMutex);
    if (!mDatabase) throw std::runtime_error("the database is closed");
    const auto idle =
        std::find_if(mIdle.rbegin(), mIdle.rend(), [&](const Prepared &aPrepared) { return aPrepared.Sql == aSql; });
    if (idle == mIdle.rend()) return {std::string(aSql), mDatabase->Prepare(aSql)};
    Prepared prepared = std::move(*idle);
    mIdle.erase(std::next(idle).base());
    return prepared;
}

void Connection::GiveBack(Prepared aPrepared)
{
    constexpr size_t MOST = 64;
    aPrepared.Statement.Reset();
    std::lock_guard lock(mMutex);
    if (!mDatabase) return;
    if (mIdle.size() == MOST) mIdle.erase(mIdle.begin());
    mIdle.push_back(std::move(aPrepared));
}

void Connection::Close()
{
    std::lock_guard lock(mMutex);
    mIdle.clear();
    mDatabase.reset();
}

void Run::End()
{
    if (!mPrepared) return;
    mConnection->GiveBack(std::move(*mPrepared));
    mPrepared.reset();
}
}
