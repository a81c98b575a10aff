#pragma once

#include "engine/gestures/Recogniser.h"

namespace Engine
{
/// Follows the fingers on the screen, and the mouse, for the recognisers on its object and below. While it is switched
/// off or the app is paused, it follows none, and there are no gestures.
///
/// Fingers that were put on a page count only while there are no others: beside a thumb on a stick, one more finger
/// swipes and two pinch.
class GestureSystem : public Component
{
public:
    /// The first one on an active object, switched on or not; or none.
    static GestureSystem *Current();

    /// Ends all gestures. The fingers that are down count for nothing until they are put down anew.
    void Forget();

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnPause(bool aPaused) override;

private:
    struct Touch
    {
        Engine::Finger Finger;
        bool IsOnPage; // the finger was put down on a page
    };

    void Process();
    void Follow(const PointerChange &aChange);
    void Press(const PointerChange &aChange);
    void Tell(PointerChange::EKind aWhat);

    std::vector<Touch> mTouches;
    bool mDoPagesCount = true; // fingers on pages make gestures only while none is elsewhere
    bool mHaveMoved = false;   // fingers have, and the recognisers haven't heard of it yet
};
}
