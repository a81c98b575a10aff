#pragma once

#include "engine/scene/Component.h"

#include <exception>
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
    explicit Filling(const Engine::Component &aList) : mList(aList) {}

    /// Does what changes rows: at once, or after what the list is doing just now.
    template <class F>
    void Do(const F &aWork)
    {
        if (mIsBusy) return Wait(aWork);
        mIsBusy = true;
        std::exception_ptr fault; // for the script that asks for this
        try
        {
            aWork();
        }
        catch (...)
        {
            fault = std::current_exception();
        }
        Finish();
        if (fault) std::rethrow_exception(fault);
    }
    /// Does what needs a row that scripts may have asked for just now: at once, or after what else waits.
    template <class F>
    void Then(const F &aWork)
    {
        if (mIsBusy && mIsOver) Wait(aWork);
        else aWork();
    }
    /// Scripts have asked for something since the work in hand began, or have ended the list. Whoever goes over rows
    /// stops then, and does so once more: `Do` has that wait as well.
    bool IsOver() const { return mIsOver || mList.IsEnding(); }
    bool IsBusy() const { return mIsBusy; }

    /// Scripts have said anew what fills the rows: what these have begun isn't for the entries of the same numbers.
    void Renew() { ++mUse; }
    /// A script is about to write that entry into the row: what the row has begun goes on if it shows that already.
    void Tell(const Engine::SceneObject &aRow, int64_t aEntry) const;
    /// Has it do so.
    template <class F>
    void Fill(Engine::SceneObject &aRow, int64_t aEntry, const F &aScript) const
    {
        Tell(aRow, aEntry);
        aScript();
    }

private:
    void Wait(Engine::Delegate<void()> aWork);
    void Finish();

    const Engine::Component &mList;
    std::vector<Engine::Delegate<void()>> mWaiting;
    int32_t mUse = 0;
    bool mIsBusy = false, mIsOver = false, mIsDeaf = false;
};
}
