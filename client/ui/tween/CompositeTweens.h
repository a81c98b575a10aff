#pragma once

#include "client/ui/tween/UITweener.h"
#include "engine/scene/SceneObject.h"

#include <unordered_map>

// Movements that play others.
namespace Quillmark::UI
{
using Tweens = std::vector<Engine::Ref<UITweener>>;

/// What they have in common: its time follows from that of the others, each time it starts.
class CompositeTween : public UITweener
{
protected:
    /// Begins anew, with all of them.
    void Begin(const Tweens &aTweens, float aDuration);
    static void PlayAll(const Tweens &aTweens);
    static float Longest(const Tweens &aTweens);
    static float Sum(const Tweens &aTweens);
};

/// All at once.
class TweenParallel : public CompositeTween
{
public:
    Tweens mTweens;

    void DoInsert(UITweener *aTween);
    void InitDuration() { duration = Longest(mTweens); }
    /// Of the others; it stays where it is.
    void ResetToEnd() override;

protected:
    void OnPlayStart() override;
    void OnFactor(float aFactor, bool aIsFinished) override;

private:
    bool mHasBegun = false, mIsEnding = false;
};

/// One after the other.
class TweenSequence : public CompositeTween
{
public:
    Tweens mSequencedTweens;

    void DoInsert(UITweener *aTween);
    void InitDuration() { duration = Sum(mSequencedTweens); }

protected:
    void OnPlayStart() override;
    void OnFactor(float aFactor, bool aIsFinished) override;

private:
    size_t mTweenIndex = 0;
};

/// Starts the movements below an object by the number of their group.
class TweenGroup : public Engine::Component
{
public:
    /// Its own object, if none is given.
    Engine::Ref<Engine::SceneObject> target;

    /// Adds those below that object too.
    void ReplenishTweens2Dic(Engine::SceneObject &aObject);
    void Begin(int32_t aGroupId);

    void OnStart() override;

private:
    std::unordered_map<int32_t, Tweens> mTweenGroupDic;
};
}
