#pragma once

#include "engine/core/Delegate.h"
#include "engine/core/Maths.h"

namespace Engine
{
/// How far a gesture has come.
enum class EGesture : int32_t
{
    READY,
    STARTED,
    IN_PROGRESS,
    FAILED,
    RECOGNISED, // it has ended well
    MORE,       // further fingers have come than it wants
    RETRY,      // failed, and ready for the next
};

/// One that fingers, or the mouse, are making or may make.
class Gesture
{
public:
    /// Of the fingers that make it.
    int32_t Cluster = -1;
    /// In pixels of the screen.
    Vector2 Position{};
    /// Told whenever the state changes.
    Delegate<void(Gesture &)> OnStateChanged;

    EGesture State() const { return mState; }
    void SetState(EGesture aState);

private:
    EGesture mState = EGesture::READY;
};
}
