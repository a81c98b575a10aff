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

    /// Does what changes rows: at once, or after what the list is doing just now. Work with the same number as what
    /// waits last is left out, as each of many rows may ask for all of them to be filled again.
    void Do(Work aWork, int32_t aNumber = NONE);
    /// Scripts have asked for something since the work in hand began, or have ended the list. Whoever goes over rows
    /// stops then, and asks `Do` to go over them once more.
    bool IsOver() const { return mIsOver || mList.IsEnding(); }

    /// A script is about to write that entry into the row.
    void Begin(Engine::SceneObject &aRow, int64_t aEntry) const;
    /// From now on, the same numbers are other entries: what runs in rows ends. If the list is a copy of one in use,
    /// the rows that were copied with it are destroyed, unless they belong to its template.
    void Renew(bool aAreTemplates = false);

private:
    static constexpr int32_t NONE = -1;

    Engine::Component &mList;
    std::vector<std::pair<Work, int32_t>> mWaiting;
    bool mIsBusy = false, mIsOver = false, mIsDeaf = false;
};
}
