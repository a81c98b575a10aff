#pragma once

#include "engine/input/Input.h"
#include "engine/scene/RectTransform.h"

namespace Quillmark::UI
{
/// The first finger that presses a map, or the mouse with its left button, until it lets go. Others don't count
/// meanwhile.
class HeldPointer
{
public:
    /// Once in each frame: takes in all that has happened in it, down to whole flicks. False if it held nothing.
    /// Where a page covers the map, presses aren't for it; a graphic on the object of the drag itself covers nothing.
    bool Follow(const Engine::Component &aDrag, const Engine::RectTransform *aMap);
    void LetGo() { *this = {}; }

    int32_t Pointer() const { return mPointer; }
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
