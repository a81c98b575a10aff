#include "client/ui/lists/rows/Filling.h"

#include "client/core/Log.h"
#include "client/ui/binding/LuaPart.h"
#include "engine/core/Describe.h"

#include <exception>

using namespace Engine;

namespace Quillmark::UI
{
namespace
{
/// Stands on each row. A copy of the list knows by this which rows it came with.
struct ListRow : Component
{
    Ref<Component> List;
    bool IsOwn = false; // isn't copied with the row, so copies say no
};
}
static const auto description = Describe<ListRow, Component>("Quillmark.UI.ListRow").Members<&ListRow::List>();

void Filling::Do(Work aWork, int32_t aNumber)
{
    if (mIsDeaf) return;
    if (std::exchange(mIsBusy, true))
    {
        const bool isWaiting = aNumber != NONE && !mWaiting.empty() && mWaiting.back().second == aNumber;
        if (!isWaiting) mWaiting.emplace_back(std::move(aWork), aNumber);
        mIsOver = true;
        return;
    }
    std::exception_ptr fault; // goes on to the caller once all that waits is done
    try
    {
        aWork();
    }
    catch (...)
    {
        fault = std::current_exception();
    }
    constexpr size_t MOST = 300; // scripts may ask once in each row; one that asks in every filling would never end
    for (size_t i = 0; i < mWaiting.size() && !mList.IsEnding(); ++i)
    {
        const Work work = std::exchange(mWaiting[i], {nullptr, NONE}).first;
        mIsOver = false;
        mIsDeaf = i >= MOST;
        if (i == MOST) Framework::Log::Warn(mList.ToText() + " is changed again and again by what fills its rows");
        Guard([this] { return mList.ToText(); }, work);
    }
    mWaiting.clear();
    mIsBusy = mIsOver = mIsDeaf = false;
    if (fault) std::rethrow_exception(fault);
}

void Filling::Begin(SceneObject &aRow, int64_t aEntry) const
{
    auto *row = aRow.GetOrAdd<ListRow>();
    row->List = &mList;
    row->IsOwn = true;
    if (auto *part = aRow.Get<LuaPart>()) part->ShowEntry(aEntry);
}

void Filling::Renew(bool aAreTemplates)
{
    std::vector<Ref<SceneObject>> strange;
    for (const ListRow *row : mList.Owner().GetAllBelow<ListRow>(true))
    {
        if (row->List.Get() != &mList) continue;
        if (row->IsOwn || aAreTemplates) EndUse(row->Owner());
        else strange.emplace_back(&row->Owner());
    }
    for (const Ref<SceneObject> &row : strange)
    {
        if (row) LuaPart::PutAway(*row);
        Destroy(row); // at the frame's end: a script may be at work in it
    }
}
}
