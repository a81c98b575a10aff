#pragma once

#include "client/ui/tween/UITweener.h"
#include "engine/scene/SceneObject.h"

#include <optional>

namespace Quillmark::UI
{
/// What moves its object from one place to another: of a rect the anchored position, of other things the local one, or
/// that in the world.
class PlaceTween : public UITweener
{
public:
    Engine::Vector3 from{}, to{};
    bool worldSpace = false;

    Engine::Vector3 value() const;
    void SetValue(const Engine::Vector3 &aValue);

    void ResetToEnd() override;
    void SetStartToCurrentValue() override { from = value(); }
    void SetEndToCurrentValue() override { to = value(); }

protected:
    template <class T>
    static T *BeginAt(Engine::SceneObject &aObject, float aDuration, const Engine::Vector3 &aPos,
                      std::optional<bool> aWorldSpace = {})
    {
        T *tween = UITweener::Begin<T>(aObject, aDuration);
        tween->worldSpace = aWorldSpace.value_or(tween->worldSpace);
        tween->from = tween->value();
        tween->to = aPos;
        tween->Settle();
        return tween;
    }
};

/// Along a straight line.
class TweenPosition : public PlaceTween
{
public:
    static TweenPosition *Begin(Engine::SceneObject &aObject, float aDuration, const Engine::Vector3 &aPos)
    {
        return BeginAt<TweenPosition>(aObject, aDuration, aPos);
    }
    static TweenPosition *Begin(Engine::SceneObject &aObject, float aDuration, const Engine::Vector3 &aPos,
                                bool aWorldSpace)
    {
        return BeginAt<TweenPosition>(aObject, aDuration, aPos, aWorldSpace);
    }

    void SetCurrentValueToStart() override { SetValue(from); }
    void SetCurrentValueToEnd() override { SetValue(to); }

protected:
    void OnFactor(float aFactor, bool aIsFinished) override;
};

/// Along a curve for each axis.
class TweenCurve : public PlaceTween
{
public:
    std::shared_ptr<Engine::AnimationCurve> mPathCurveX = Straight(), mPathCurveY = Straight();

    static TweenCurve *Begin(Engine::SceneObject &aObject, float aDuration, const Engine::Vector3 &aPos)
    {
        return BeginAt<TweenCurve>(aObject, aDuration, aPos);
    }
    static TweenCurve *Begin(Engine::SceneObject &aObject, float aDuration, const Engine::Vector3 &aPos,
                             bool aWorldSpace)
    {
        return BeginAt<TweenCurve>(aObject, aDuration, aPos, aWorldSpace);
    }

    /// Curves by their names; the page keeps them loaded.
    void SetCurve(const std::string &aPathCurveX, const std::string &aPathCurveY, Engine::Object *aPage);
    /// Always forward.
    void PlayCurve(bool aForward, const std::string &aPathCurveX, const std::string &aPathCurveY,
                   Engine::Object *aPage);

    // Scripts know these as `SetCurrentValueToStart` and `SetCurrentValueToEnd`. A page that has closed puts no curve
    // back: so they don't override the base's.
    void ShowStart() { SetValue(from); }
    void ShowEnd() { SetValue(to); }

protected:
    void OnFactor(float aFactor, bool aIsFinished) override;
};
}
