#pragma once

#include "client/ui/tween/UITweener.h"
#include "engine/scene/SceneObject.h"

#include <unordered_map>

// Movements that play others.
namespace Quillmark::UI
{
using Tweens = std::vector<Engine::Ref<UITweener>>;

/// What they have in common: each of the others plays once, by real time if the whole does, and the whole lasts as long
/// as they do.
class CompositeTween : public UITweener
{
public:
    /// Those that it plays, or would now.
    virtual const Tweens &Others() const = 0;
    void InitDuration() { duration = OthersTime(); }
    float GetTweenTime() override { return delay + OthersTime(); }

protected:
    virtual bool IsOneByOne() const { return false; }
    void OnPlayStart() override;
    void OnPlayClose() override { OnPlayStart(); }
    void OnFactor(float aFactor, bool aIsFinished) override;
    void OnEnded() override;

private:
    float OthersTime();
    static void End(const Engine::Ref<UITweener> &aPart);

    size_t mBegun = 0;    // how many of the others have begun
    float mNextStart = 0; // of the next one, in seconds from its own
};

/// All at once.
class TweenParallel : public CompositeTween
{
public:
    Tweens mTweens;

    void DoInsert(UITweener *aTween);
    const Tweens &Others() const override { return mTweens; }
    /// Of the others; it stays where it is.
    void ResetToEnd() override;
};

/// One after the other.
class TweenSequence : public CompositeTween
{
public:
    Tweens mSequencedTweens;

    void DoInsert(UITweener *aTween);
    const Tweens &Others() const override { return mSequencedTweens; }

protected:
    bool IsOneByOne() const override { return true; }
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
