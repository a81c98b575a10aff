#pragma once

#include "engine/scene/Component.h"

#include <functional>
#include <vector>

namespace Quillmark::UI
{
/// How all lists have scripts fill their rows.
///
/// A script may do anything to its list whenever that calls it: to fill a row, to tell what was written in one that
/// leaves, or since something in a row is switched on. What it asks for then waits until it has returned. So a row
/// shows the same entry for as long as a script writes into it, and no row changes while its list goes over them.
class Filling
{
public:
    using Work = std::function<void()>;

    explicit Filling(Engine::Component &aList) : mList(aList) {}

    /// Does what changes rows: at once, or after what the list is doing just now. Of what each row of many asks for,
    /// such as to fill all of them again, only one waits: it has the same number as what waits last.
    void Do(Work aWork, int32_t aNumber = NONE);
    /// Scripts have asked for something since the work in hand began, or have ended the list. Whoever goes over rows
    /// stops then, and does so once more: `Do` has that wait as well.
    bool IsOver() const { return mIsOver || mList.IsEnding(); }

    /// A script is about to write that entry into the row.
    void Begin(Engine::SceneObject &aRow, int64_t aEntry) const;
    /// From now on, the same numbers are other entries: what runs in rows ends. Rows that the list came with go, as it
    /// is a copy of one in use; those that are its template's serve again.
    void Renew(bool aAreTemplates = false);

private:
    static constexpr int32_t NONE = -1;

    Engine::Component &mList;
    std::vector<std::pair<Work, int32_t>> mWaiting;
    bool mIsBusy = false, mIsOver = false, mIsDeaf = false;
};
}
