#pragma once

#include "client/ui/tween/UITweener.h"
#include "engine/scene/SceneObject.h"

// Movements of one value each.
namespace Quillmark::UI
{
class TweenRotation : public UITweener
{
public:
    /// Degrees.
    Engine::Vector3 from{}, to{};
    /// The shortest way, whatever the angles.
    bool quaternionLerp = false;

    static TweenRotation *Begin(Engine::SceneObject &aObject, float aDuration, const Engine::Quaternion &aRotation);

    void SetStartToCurrentValue() override { from = Transform().LocalAngles(); }
    void SetEndToCurrentValue() override { to = Transform().LocalAngles(); }
    void SetCurrentValueToStart() override { Transform().SetLocalAngles(from); }
    void SetCurrentValueToEnd() override { Transform().SetLocalAngles(to); }

protected:
    void OnFactor(float aFactor, bool aIsFinished) override;
};

class TweenScale : public UITweener
{
public:
    Engine::Vector3 from{1, 1, 1}, to{1, 1, 1};

    static TweenScale *Begin(Engine::SceneObject &aObject, float aDuration, const Engine::Vector3 &aScale);

    Engine::Vector3 value() const { return Transform().LocalScale(); }
    void SetValue(const Engine::Vector3 &aValue) { Transform().SetLocalScale(aValue); }
    void SetStartToCurrentValue() override { from = value(); }
    void SetEndToCurrentValue() override { to = value(); }
    void SetCurrentValueToStart() override { SetValue(from); }
    void SetCurrentValueToEnd() override { SetValue(to); }

protected:
    void OnFactor(float aFactor, bool) override { SetValue(from * (1 - aFactor) + to * aFactor); }
};

/// Of the canvas group on its object, or else of the graphic, of the sprite, or of a mesh's "_Color".
class TweenAlpha : public UITweener
{
public:
    float from = 1, to = 1;

    static TweenAlpha *Begin(Engine::SceneObject &aObject, float aDuration, float aAlpha);

    float value() const;
    void SetValue(float aValue);
    void SetStartToCurrentValue() override { from = value(); }
    void SetEndToCurrentValue() override { to = value(); }
    void SetCurrentValueToStart() override { SetValue(from); }
    void SetCurrentValueToEnd() override { SetValue(to); }

protected:
    void OnFactor(float aFactor, bool aIsFinished) override;

private:
    Engine::Component *Target() const;

    mutable Engine::Ref<Engine::Component> mTarget; // found at the first use
};

class TweenSizeDelta : public UITweener
{
public:
    Engine::Vector2 from{}, to{};

    void SetStartToCurrentValue() override { from = value(); }
    void SetEndToCurrentValue() override { to = value(); }
    // Scripts know these as `SetCurrentValueToStart` and `SetCurrentValueToEnd`. A page that has closed puts no size
    // back: so they don't override the base's.
    void ShowStart() { SetValue(from); }
    void ShowEnd() { SetValue(to); }

protected:
    void OnFactor(float aFactor, bool) override { SetValue(from * (1 - aFactor) + to * aFactor); }

private:
    Engine::Vector2 value() const;
    void SetValue(const Engine::Vector2 &aValue);
};
}

/// Of a number that a script uses.
class TweenValue : public Quillmark::UI::UITweener
{
public:
    float from = 0, to = 0, value = 0;

    /// Hears each new value.
    void SetGetter(const Engine::Delegate<void(float aValue)> &aSetter) { mSetter = aSetter; }
    void SetStartToCurrentValue() override { from = value; }
    void SetEndToCurrentValue() override { to = value; }
    // As in `TweenSizeDelta`.
    void ShowStart() { value = from; }
    void ShowEnd() { value = to; }
    void OnReused() override;

protected:
    void OnFactor(float aFactor, bool aIsFinished) override;

private:
    Engine::Delegate<void(float aValue)> mSetter;
};
