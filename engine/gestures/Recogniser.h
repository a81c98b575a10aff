#pragma once

#include "engine/gestures/Gesture.h"
#include "engine/scene/Event.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
/// Looks for one kind of gesture, one at a time, in what fingers do: a `GestureSystem` above or beside it tells. Each
/// that has started ends once, as RECOGNISED, or as FAILED if its fingers were lost or the recogniser switched off.
class Recogniser : public Component
{
public:
    /// Only as many fingers as it wants can make the gesture: one finger's drag doesn't begin while two are down, and
    /// ends when a second one comes. Otherwise the first ones make it, whoever joins them.
    bool IsExclusive = true;
    /// How far fingers move before that is a drag or a pinch, and no tap: in pixels of a screen with 720 on its shorter
    /// side, and more on finer ones.
    float Threshold = 10;

    /// Told of each new state, and whenever a gesture in progress goes on.
    Event<const Gesture &> OnGesture;

    /// The fingers as they are now, in the order in which they came, and what has happened to one of them.
    void Follow(std::span<const Finger> aFingers, PointerChange::EKind aWhat);
    /// The mouse's wheel has turned there.
    virtual void Turn(float /*aTurns*/, const Vector2 & /*aPlace*/) {}

    void OnDisable() override { Follow({}, PointerChange::EKind::LOST); }

protected:
    virtual void Look(std::span<const Finger> aFingers, PointerChange::EKind aWhat) = 0;
    /// False if somebody who heard of it has had the gesture end, so that there is nothing to add.
    bool Tell(EGesture aState);
    /// As many pixels of this screen as are meant.
    static float ToScreen(float aPixels);

    Gesture mGesture;

private:
    std::vector<Gesture> mUntold; // they wait to be told; the first is being told
    int64_t mTurn = 0;
};
}
