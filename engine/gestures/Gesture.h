#pragma once

#include "engine/input/Input.h"

namespace Engine
{
/// How far a gesture has come.
enum class EGesture : int32_t
{
    READY,
    STARTED,
    IN_PROGRESS,
    FAILED,     // or the system has taken its fingers away
    RECOGNISED, // it has ended well
    MORE,       // further fingers have come than it wants
    RETRY,      // failed, and ready for the next
};

/// What fingers are making, or have made. The mouse with its left button is a finger with the number -1.
struct Gesture
{
    EGesture State = EGesture::READY;
    /// The number of its first finger, from beginning to end.
    int32_t Cluster = -1;
    /// In the middle between its fingers, in pixels of the screen.
    Vector2 Position{};
    /// How far that has moved since the last time.
    Vector2 Move{};
    /// Of a pinch: how much further its fingers are apart than the last time, in pixels.
    float Spread = 0;
    std::vector<Finger> Fingers{};

    /// It has started, and not ended.
    bool IsOn() const { return State == EGesture::STARTED || State == EGesture::IN_PROGRESS; }
};
}
