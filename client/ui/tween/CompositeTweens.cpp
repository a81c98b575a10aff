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

float CompositeTween::Longest(const Tweens &aTweens)
{
    float longest = 0;
    for (const Ref<UITweener> &tween : aTweens)
        if (tween) longest = std::max(longest, tween->GetTweenTime());
    return longest;
}

float CompositeTween::Sum(const Tweens &aTweens)
{
    float sum = 0;
    for (const Ref<UITweener> &tween : aTweens)
        if (tween) sum += tween->GetTweenTime();
    return sum;
}

void CompositeTween::Begin(const Tweens &aTweens, float aDuration)
{
    ResetToBeginning();
    duration = aDuration;
    for (const Ref<UITweener> &tween : aTweens)
        if (tween) tween->ResetToBeginning();
}

void CompositeTween::PlayAll(const Tweens &aTweens)
{
    for (const Ref<UITweener> &tween : Tweens(aTweens)) // what follows one may change the list
        if (tween) tween->Play(true, "", true);
}

static void Insert(Tweens &aTweens, UITweener *aTween)
{
    if (aTween) aTweens.push_back(aTween);
}

void TweenParallel::DoInsert(UITweener *aTween) { Insert(mTweens, aTween); }

void TweenParallel::OnPlayStart()
{
    mHasBegun = false;
    Begin(mTweens, Longest(mTweens));
}

void TweenParallel::OnFactor(float, bool)
{
    if (isPlaying() && !std::exchange(mHasBegun, true)) PlayAll(mTweens);
}

void TweenParallel::ResetToEnd()
{
    if (std::exchange(mIsEnding, true)) return; // it is among them, or in one of them
    const std::shared_ptr<void> end(nullptr, [this](void *) { mIsEnding = false; });
    for (const Ref<UITweener> &tween : Tweens(mTweens))
        if (tween) tween->ResetToEnd();
}

void TweenSequence::DoInsert(UITweener *aTween) { Insert(mSequencedTweens, aTween); }

void TweenSequence::OnPlayStart()
{
    mTweenIndex = 0;
    Begin(mSequencedTweens, Sum(mSequencedTweens));
}

void TweenSequence::OnFactor(float, bool)
{
    if (!isPlaying() || mTweenIndex >= mSequencedTweens.size()) return;
    const Ref<UITweener> tween = mSequencedTweens[mTweenIndex];
    if (!tween) return;
    tween->Play(true, "", true);
    if (!tween->isPlaying()) ++mTweenIndex;
}

void TweenGroup::OnStart()
{
    if (!target) target = &Owner();
    ReplenishTweens2Dic(*target);
}

void TweenGroup::ReplenishTweens2Dic(SceneObject &aObject)
{
    for (UITweener *tween : aObject.GetAllBelow<UITweener>(true))
        if (tween->tweenGroup != 0) mTweenGroupDic[tween->tweenGroup].push_back(tween);
}

void TweenGroup::Begin(int32_t aGroupId)
{
    const auto tweens = mTweenGroupDic.find(aGroupId);
    if (tweens == mTweenGroupDic.end()) return;
    for (const Ref<UITweener> &tween : Tweens(tweens->second))
    {
        if (!tween || !tween->Owner().Active() || !tween->Enabled()) continue;
        tween->ResetToBeginning();
        tween->Play(true, "", true);
    }
}
}
