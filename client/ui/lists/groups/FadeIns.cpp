/*
 * Lets the items of a list play their entrance clips in turn, by timers in real time. Begin gives
 * each live item a timer; SetOutInRun starts the clip through Enter, Poll watches it, and EndOfRun
 * tells the scripts. Lines that come into view later go through Join and SetOutLater, outside the
 * run's counts. mWaits has one timer for each item, so an old one is dropped before another is
 * set. Clear and Break change mRun, by which a step that has called a script sees whether its run
 * still stands.
 */
#include "client/ui/lists/groups/FadeIns.h"

#include "client/core/Log.h"
#include "client/core/Timer.h"
#include "client/ui/lists/groups/GroupedRect.h"
#include "client/ui/widgets/CallBack.h"
#include "engine/core/Time.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::UI
{
namespace
{
std::string EntranceOf(const ListItem &aItem) { return "item_fadein_" + std::to_string(aItem.Style); }

bool Pose(ListItem &aItem, const std::string &aClip)
{
    if (!aItem.Anim || !aItem.Anim->Play(aClip)) return false;
    aItem.Anim->IgnoresTimeScale = true;
    // Leave reads this to know whether the item has to be brought back to its final look.
    aItem.IsPosed = true;
    return true;
}
}

void FadeIns::Clear()
{
    // Clear may be called by a script from within EndOfRun, which then stops instead of going on
    // with the old run.
    ++mRun;
    OnStart = OnFinish = nullptr;
    for (const auto &[item, wait] : mWaits) Timer::Cancel(wait.Timer);
    mWaits.clear();
    mLastStarts.clear();
    mEntered.clear();
    mHasBegun = mIsEndUntold = false;
    mWaiting = mEntering = 0;
}

void FadeIns::After(float aSeconds, const Key &aItem, void (FadeIns::*aStep)(Key))
{
    // A second timer for the same item would push the first out of mWaits, where Clear could no
    // longer cancel it.
    Drop(aItem);
    mWaits[aItem].Timer = Timer::ExecuteInRealTime([this, aItem, aStep] { (this->*aStep)(aItem); }, aSeconds);
}

void FadeIns::Begin()
{
    if (!mList.mItemFadein) return;
    mHasBegun = true;
    const float between = mList.mItemFadeinIntervalTime;
    for (const LiveGroups::Group &group : mList.Live().All())
    {
        const int32_t perLine = mList.Places().Shape(group.Id).ItemPerLine;
        for (int32_t place = 0; place < std::ssize(group.ItemList); ++place)
        {
            const Key item{group.Id, group.ItemList[size_t(place)]->Id};
            // With 3 items per line, 0.1 seconds between items and 0.3 between lines, place 4 is
            // the second of the second line and waits 0.1 + 0.3 = 0.4 seconds.
            const float delay = float(place % perLine) * between + float(place / perLine) * LineInterval(perLine);
            After(delay, item, &FadeIns::SetOutInRun);
            // Set after the call, as After drops the old entry and makes a new one.
            mWaits[item].IsOfRun = true;
            ++mWaiting;
            ++mEntering;
        }
    }
    // After may have dropped the last wait of an earlier run and so marked its end; that must not
    // be told as the end of this one.
    mIsEndUntold = false;
    if (mWaiting > 0) mList.SetEnabled(false);
}

float FadeIns::LineInterval(int32_t aItemPerLine) const
{
    const float own = mList.mLineFadeinIntervalTime;
    // -1 stands for as long as a full line takes: 4 items at 0.05 seconds make 0.2.
    return own == -1 ? mList.mItemFadeinIntervalTime * float(aItemPerLine) : own;
}

void FadeIns::SetOutInRun(Key aItem)
{
    // The timer has fired. If its entry stayed, the Drop in Enter would take the item off both
    // counts, though it is only setting out.
    mWaits.erase(aItem);
    const uint32_t run = mRun;
    if (--mWaiting == 0) mList.SetEnabled(true);
    const bool plays = Enter(
        aItem, [this, aItem] { EndOfRun(aItem); }, true);
    if (!plays && run == mRun) EndOfRun(aItem); // without a clip, it is there at once
}

void FadeIns::SetOutLater(Key aItem)
{
    mWaits.erase(aItem);
    Enter(
        aItem, [this, aItem] { CallBack(mList, OnFinish, aItem.first, float(aItem.second)); }, false);
}

// Tells the end of the run first, then whoever awaits this item, then the item's own end. After
// each call the run is compared, so an item of an old run isn't entered in mEntered once a script
// has called Clear.
void FadeIns::EndOfRun(Key aItem)
{
    const uint32_t run = mRun;
    const auto call = [&](auto &&aScript)
    {
        Guard([&] { return mList.CallName("Refresh"); }, aScript);
        return run == mRun; // the script may have begun another run
    };
    if (--mEntering == 0 && !call([&] { CallBack(mList, OnRunFinish); })) return;
    mEntered.insert(aItem);
    if (aItem == mGuided && !call([&] { CallGuide(); })) return;
    call([&] { CallBack(mList, OnFinish, aItem.first, float(aItem.second)); });
}

void FadeIns::TellEnd()
{
    // The mark is taken away before the call, so that one end is told once even if the script
    // leads back here.
    if (std::exchange(mIsEndUntold, false)) CallBack(mList, OnRunFinish);
}

void FadeIns::Drop(const Key &aItem)
{
    const auto found = mWaits.find(aItem);
    if (found == mWaits.end()) return;
    const Wait wait = found->second;
    mWaits.erase(found);
    Timer::Cancel(wait.Timer);
    if (!wait.IsOfRun) return;
    // Only marked, as Drop is also called while items leave the view; TellEnd calls the script
    // later.
    if (--mEntering == 0) mIsEndUntold = true;
    // An item that had already set out was taken off mWaiting by then.
    if (!wait.HasSetOut && --mWaiting == 0) mList.SetEnabled(true);
}

bool FadeIns::Play(int32_t aGroup, int32_t aItem, const Step &aThen)
{
    const bool plays = Enter({aGroup, aItem}, aThen, false);
    TellEnd(); // it may have been the last one of a run
    return plays;
}

bool FadeIns::Enter(const Key &aItem, const Step &aThen, bool aIsOfRun)
{
    if (!mList.mItemFadein || aItem.first < 0 || aItem.first >= mList.Reached()) return false;
    const ItemPointer item = mList.Live().Find(aItem.first, aItem.second);
    if (!item)
    {
        Log::Warn("ScrollView: Group[" + std::to_string(aItem.first) + "] Item[" + std::to_string(aItem.second) +
                  "] can't fade in!");
        return false;
    }
    if (!item->Anim)
    {
        Log::Warn("Play fadein anim failed! Can't find Animation in item!");
        return false;
    }
    Drop(aItem);
    // The result isn't needed: if the clip doesn't play, Poll finds that it isn't playing and goes
    // on to the next step.
    Pose(*item, EntranceOf(*item));
    if (aThen)
    {
        const int32_t timer = Timer::ExecuteInRealTime([this, aItem, aThen] { Poll(aItem, aThen); }, 0, Timer::FOREVER);
        mWaits[aItem] = {timer, aIsOfRun, true};
    }
    mLastStarts[aItem.first] = {aItem.second, Time::UnscaledNow()};
    CallBack(mList, OnStart, aItem.first, float(aItem.second));
    return true;
}

void FadeIns::Poll(const Key &aItem, const Step &aThen)
{
    // Looked up anew each time, as the item may have left the view since the last frame.
    const ItemPointer item = mList.Live().Find(aItem.first, aItem.second);
    if (!item || !item->Anim)
    {
        Drop(aItem);
        return TellEnd();
    }
    if (item->Anim->IsPlaying(EntranceOf(*item))) return;
    const auto found = mWaits.find(aItem);
    if (found == mWaits.end()) return;
    Timer::Cancel(found->second.Timer);
    mWaits.erase(found);
    const Step then = aThen; // the timer that holds `aThen` is gone
    then();
}

void FadeIns::Reset(ListItem &aItem)
{
    if (Pose(aItem, "item_fade_reset_" + std::to_string(aItem.Style)))
        aItem.Anim->Sample(); // not only in the next frame
}

void FadeIns::PlayReset(ListItem &aItem, const Step &aThen)
{
    const std::string clip = "item_fade_reset_" + std::to_string(aItem.Style);
    const auto state = aItem.Anim ? aItem.Anim->Find(clip) : nullptr;
    if (!state) return aThen();
    // This timer isn't in mWaits, so Clear doesn't cancel it; the reference keeps it from calling
    // back for a list that is gone.
    const auto tell = [list = Ref(&mList), aThen]
    {
        if (list) aThen();
    };
    if (aThen) Timer::ExecuteInRealTime(tell, state->Length());
    Pose(aItem, clip);
}

void FadeIns::Join(const std::vector<ItemPointer> &aLine, int32_t aFirstId, int32_t aItemPerLine)
{
    if (!mList.mItemFadein || IsOnlyOfRun || aLine.empty()) return;
    const int32_t group = aLine.front()->GrpId, first = aLine.front()->Id;
    const auto found = mLastStarts.find(group);
    const LastStart last = found == mLastStarts.end() ? LastStart{} : found->second;
    if (last.Item >= first) return;

    double delay = 0;
    if (last.Item >= aFirstId)
    {
        // With ids from 0, 3 per line and item 7 the last to start, its line starts at 6 and began
        // one item interval before it. A line from 9 is one line later, so it sets out one line
        // interval after that, or at once if this has passed.
        const int32_t lineStart = last.Item - (last.Item - aFirstId) % aItemPerLine;
        const double began = last.Time - double(mList.mItemFadeinIntervalTime) * (last.Item - lineStart);
        const int32_t lines = (first - lineStart) / aItemPerLine;
        delay = std::max(began + double(LineInterval(aItemPerLine)) * lines - Time::UnscaledNow(), 0.0);
    }
    for (size_t i = 0; i < aLine.size(); ++i)
    {
        ListItem &item = *aLine[i];
        // Such an item still takes its turn: the delay of the next ones goes by their place in the
        // line.
        if (!item.Anim) continue;
        Reset(item);
        if (!mHasBegun) continue; // it waits for a run to begin
        After(float(delay) + mList.mItemFadeinIntervalTime * float(i), {group, item.Id}, &FadeIns::SetOutLater);
    }
}

void FadeIns::Leave(ListItem &aItem)
{
    Drop({aItem.GrpId, aItem.Id});
    if (!std::exchange(aItem.IsPosed, false) || !aItem.Anim) return;
    aItem.Anim->Stop("");
    const auto state = aItem.Anim->Find(EntranceOf(aItem));
    // The end of the entrance clip is the final look, even if the item had only shown its reset
    // clip.
    if (state && state->Play.Clip) state->Play.Clip->Sample(aItem.Anim->Owner(), state->Length());
}

// Unlike Clear, this keeps the callbacks, the items that have entered and the fact that a run has
// begun.
void FadeIns::Break()
{
    if (!mList.mItemFadein || !mHasBegun) return;
    for (const auto &[item, wait] : mWaits) Timer::Cancel(wait.Timer);
    mWaits.clear();
    ++mRun;
    mWaiting = mEntering = 0;
    for (const LiveGroups::Group &group : mList.Live().All())
        for (const ItemPointer &item : group.ItemList) Reset(*item);
    // The awaited item's entrance was just cancelled, so whoever waits for it is told now.
    CallGuide();
}

void FadeIns::SetTimeScale(float aScale)
{
    // Timers and clips change together to stay in step. This reaches only the timers and items
    // that exist at the call.
    for (const auto &[item, wait] : mWaits) Timer::SetTimeScale(wait.Timer, aScale);
    for (const LiveGroups::Group &group : mList.Live().All())
        for (const ItemPointer &item : group.ItemList)
            if (const auto state = item->Anim ? item->Anim->Find(EntranceOf(*item)) : nullptr) state->SetSpeed(aScale);
}

// Calls back at once if items don't fade in or this one has entered. There is room for one wait: a
// later call replaces the former.
void FadeIns::Await(int32_t aGroup, int32_t aItem, const Step &aThen)
{
    if (!mList.mItemFadein || mEntered.contains({aGroup, aItem})) return aThen();
    mGuided = {aGroup, aItem};
    mGuide = aThen;
}

void FadeIns::CallGuide()
{
    // Both are emptied before the call, so the step itself may call Await again.
    mGuided = {-1, -1};
    std::exchange(mGuide, nullptr)();
}
}
