#pragma once

#include "engine/input/Input.h"

namespace Quillmark::UI
{
/// The first finger that presses the screen, or the mouse with its left button, until it lets go. Others don't count
/// meanwhile.
class HeldPointer
{
public:
    /// Once in each frame: takes in all that has happened in it, down to whole flicks. False if it held nothing.
    bool Follow();
    void LetGo() { *this = {}; }

    /// It was pressed in this frame.
    bool WentDown() const { return mWentDown; }
    /// How far it has gone in this frame, in pixels.
    const Engine::Vector2 &Move() const { return mMove; }
    /// It is held, and elsewhere than where it was pressed.
    bool IsDragging() const;

private:
    static constexpr int32_t NOBODY = INT32_MIN;

    int32_t mPointer = NOBODY;
    bool mWentDown = false;
    Engine::Vector2 mBegin{}, mPlace{}, mMove{};
};
}
