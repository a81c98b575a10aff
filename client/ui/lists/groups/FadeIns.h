#pragma once

#include "client/lua/Callbacks.h"
#include "client/ui/lists/groups/GroupStock.h"

#include <map>
#include <set>

namespace Quillmark::Framework::UI
{
class GroupedRect;

/// How the items of a list enter, one after the other: each plays its clip "item_fadein_" with the number of its style,
/// after it has shown "item_fade_reset_". That goes by real time, as all that keeps a player's hand from a list.
class FadeIns
{
public:
    using Step = Engine::Delegate<void()>;

    explicit FadeIns(GroupedRect &aList) : mList(aList) {}
    ~FadeIns() { Clear(); }

    /// Items that come into view later enter too, unless only those of a run do.
    bool IsOnlyOfRun = true;
    /// Told of the group and the item.
    LuaIntegration::ActionIntInt OnStart, OnFinish;
    /// All items of a run have entered.
    LuaIntegration::ActionVoid OnRunFinish;

    /// Forgets who has entered, that there was a run, and who was told of each item.
    void Clear();
    bool HasBegun() const { return mHasBegun; }
    bool IsUnderWay() const { return mEntering > 0; }
    /// Whether items are on their way in, in a run or one by one.
    bool HasEntering() const { return !mWaits.empty(); }
    /// A run of all items that are alive: lines one after the other, and groups side by side. The list stands still
    /// until the last one has set out.
    void Begin();
    /// All wait in their reset look, for good.
    void Break();

    /// False, with a warning, if that item can't.
    bool Play(int32_t aGroup, int32_t aItem, const Step &aThen);
    /// The item waits in its reset look.
    void Reset(ListItem &aItem);
    /// The same for a script, which hears when the clip has ended.
    void PlayReset(ListItem &aItem, const Step &aThen);
    /// What came into view at the end of the list goes on in the run's rhythm.
    void Join(const std::vector<ItemPointer> &aLine, int32_t aFirstId, int32_t aItemPerLine);
    /// It leaves the view, in its final look.
    void Leave(ListItem &aItem);
    /// Tells of a run that has ended because its last items left. To be called where scripts may act.
    void TellEnd();

    void SetTimeScale(float aScale);
    /// Calls back once the item has entered.
    void Await(int32_t aGroup, int32_t aItem, const Step &aThen);

private:
    using Key = std::pair<int32_t, int32_t>; // group and item
    struct Wait
    {
        int32_t Timer = -1;
        bool IsOfRun = false, HasSetOut = false;
    };
    struct LastStart
    {
        int32_t Item = -1;
        double Time = 0;
    };

    /// From one line to the next.
    float LineInterval(int32_t aItemPerLine) const;
    void After(float aSeconds, const Key &aItem, void (FadeIns::*aStep)(Key));
    void SetOutInRun(Key aItem);
    void SetOutLater(Key aItem);
    void EndOfRun(Key aItem);
    bool Enter(const Key &aItem, const Step &aThen, bool aIsOfRun);
    /// Whatever was to come for the item doesn't. In a run, it counts as having entered.
    void Drop(const Key &aItem);
    /// Looks in each frame whether the item's clip has ended.
    void Poll(const Key &aItem, const Step &aThen);
    void CallGuide();

    GroupedRect &mList;
    bool mHasBegun = false, mIsEndUntold = false;
    int32_t mWaiting = 0, mEntering = 0; // items of the run that haven't begun, and that haven't ended
    uint32_t mRun = 0;
    std::map<Key, Wait> mWaits;
    std::map<int32_t, LastStart> mLastStarts; // of each group
    std::set<Key> mEntered;                   // items whose entrance in this run has ended
    Key mGuided{-1, -1};
    Step mGuide;
};
}
