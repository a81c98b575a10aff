#include "client/ui/lists/rows/Filling.h"

#include "client/core/Log.h"
#include "client/ui/binding/LuaPart.h"

using namespace Engine;

namespace Quillmark::UI
{
void Filling::Wait(Delegate<void()> aWork)
{
    if (mIsDeaf) return;
    mWaiting.push_back(std::move(aWork));
    mIsOver = true;
}

void Filling::Finish()
{
    constexpr size_t MOST = 300; // some ask once in each row; a script that does so in each filling would never end
    for (size_t i = 0; i < mWaiting.size() && !mList.IsEnding(); ++i)
    {
        const Delegate<void()> work = std::move(mWaiting[i]);
        mIsOver = false;
        mIsDeaf = i >= MOST;
        if (i == MOST) Framework::Log::Warn(mList.ToText() + " is changed again and again by what fills its rows");
        Guard([this] { return mList.ToText(); }, work);
    }
    mWaiting.clear();
    mIsBusy = mIsOver = mIsDeaf = false;
}

void Filling::Tell(const SceneObject &aRow, int64_t aEntry) const
{
    if (auto *part = aRow.Get<LuaPart>()) part->ShowEntry(aEntry, mUse);
}
}
