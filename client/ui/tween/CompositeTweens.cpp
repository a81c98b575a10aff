/*
 * Plays other tweens as parts of one movement, and starts tweens by group. OnPlayStart resets the
 * parts and marks them, OnFactor starts each when its time has come, and OnEnded finishes those
 * still under way. Parallel and sequence share all this and differ in IsOneByOne, which decides
 * how times add up and when parts start.
 */
#include "client/ui/tween/CompositeTweens.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
static const auto composite = Describe<CompositeTween, UITweener>("Quillmark.UI.CompositeTween");
static const auto parallel = Describe<TweenParallel, CompositeTween>("Quillmark.UI.TweenParallel")
                                 .Members<&TweenParallel::mTweens, &TweenParallel::DoInsert>();
static const auto sequence = Describe<TweenSequence, CompositeTween>("Quillmark.UI.TweenSequence")
                                 .Members<&TweenSequence::mSequencedTweens, &TweenSequence::DoInsert>();
static const auto group = Describe<TweenGroup, Component>("Quillmark.UI.TweenGroup")
                              .Members<&TweenGroup::target, &TweenGroup::ReplenishTweens2Dic, &TweenGroup::Begin>();

float CompositeTween::OthersTime()
{
    float time = 0;
    for (const Ref<UITweener> &part : Others())
    {
        // Parts of 1, 2 and 0.5 seconds last 3.5 in a sequence and 2 in parallel. The tween itself
        // counts as 0, as asking it would lead back here without end.
        const float own = part && part.Get() != this ? part->GetTweenTime() : 0; // templates may list it, too
        time = IsOneByOne() ? time + own : std::max(time, own);
    }
    return time;
}

void CompositeTween::OnPlayStart()
{
    Stop();
    ResetToInit();
    mBegun = 0;
    mNextStart = 0;
    InitDuration();
    for (const Ref<UITweener> &part : Tweens(Others())) // what a script does as one moves may change the list
    {
        if (!part) continue;
        // OnFactor and End only touch marked parts, so one that joins the list during play, and
        // was never a part before, isn't started.
        part->mIsPart = true;
        // A part that already ignores the time scale goes on doing so, whatever the whole does.
        part->ignoreTimeScale |= ignoreTimeScale;
        part->ResetToInit();
    }
}

void CompositeTween::OnFactor(float, bool aIsFinished)
{
    const bool isOver = aIsFinished && tweenFactor() > 0; // backwards it ends at once, and the others play on
    const float time = tweenFactor() * duration;
    // A loop, since one long frame may pass several starts. In parallel mNextStart stays 0, so all
    // parts begin at the first call. Playing is asked each time, because a part that starts or
    // ends may stop the whole.
    while (isPlaying() && mBegun < Others().size() && (isOver || time >= mNextStart))
    {
        // These are copies, as the list may change while a part ends or starts.
        const Ref<UITweener> part = Others()[mBegun], last = mBegun > 0 ? Others()[mBegun - 1] : nullptr;
        if (IsOneByOne() && !part) break;
        ++mBegun;
        if (IsOneByOne())
        {
            // Parts of 1 and 2 seconds start at 0 and 1, and a third one at 3.
            mNextStart += part->GetTweenTime();
            End(last);
        }
        if (part && part->mIsPart) part->Play(true, "", true);
    }
}

void CompositeTween::OnEnded()
{
    if (tweenFactor() < 1) return;
    for (const Ref<UITweener> &part : Tweens(Others()))
        if (!isPlaying()) End(part); // or the end of another one has begun all anew
}

/// Its clock may be a frame behind.
void CompositeTween::End(const Ref<UITweener> &aPart)
{
    // Parts that repeat or are paused are left as they are.
    if (aPart && aPart->mIsPart && aPart->mPlaying && !aPart->mPaused && aPart->style == Style::Once) aPart->Finish();
}

void TweenParallel::DoInsert(UITweener *aTween)
{
    if (aTween) mTweens.push_back(aTween);
}

void TweenParallel::ResetToEnd()
{
    for (const Ref<UITweener> &tween : Tweens(mTweens))
        if (tween && tween.Get() != this) tween->ResetToEnd();
}

void TweenSequence::DoInsert(UITweener *aTween)
{
    if (aTween) mSequencedTweens.push_back(aTween);
}

void TweenGroup::OnStart()
{
    if (!target) target = &Owner();
    ReplenishTweens2Dic(*target);
}

void TweenGroup::ReplenishTweens2Dic(SceneObject &aObject)
{
    // Group 0 stands for no group. Tweens are added behind those already listed, without a look
    // for duplicates.
    for (UITweener *tween : aObject.GetAllBelow<UITweener>(true))
        if (tween->tweenGroup != 0) mTweenGroupDic[tween->tweenGroup].push_back(tween);
}

void TweenGroup::Begin(int32_t aGroupId)
{
    const auto tweens = mTweenGroupDic.find(aGroupId);
    if (tweens == mTweenGroupDic.end()) return;
    // Goes through a copy, as playing may lead to a change of the list.
    for (const Ref<UITweener> &tween : Tweens(tweens->second))
    {
        if (!tween || !tween->Owner().Active() || !tween->Enabled()) continue;
        tween->ResetToBeginning();
        tween->Play(true, "", true);
    }
}
}
