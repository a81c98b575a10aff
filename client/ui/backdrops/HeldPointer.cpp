#include "client/ui/backdrops/HeldPointer.h"

using namespace Engine;

namespace Quillmark::UI
{
bool HeldPointer::Follow()
{
    using enum PointerChange::EKind;
    constexpr int32_t MOUSE = -1; // with its left button; its others are below that
    bool hasHeld = mPointer != NOBODY;
    mWentDown = false;
    mMove = {};
    for (const PointerChange &change : Input::Changes())
    {
        if (change.Kind == PRESSED && mPointer == NOBODY && change.Pointer >= MOUSE)
        {
            mPointer = change.Pointer;
            mBegin = mPlace = change.Position;
            mWentDown = hasHeld = true;
        }
        if (change.Pointer != mPointer) continue;
        mMove += change.Position - mPlace;
        mPlace = change.Position;
        if (change.Kind == RELEASED || change.Kind == LOST) mPointer = NOBODY;
    }
    return hasHeld;
}

bool HeldPointer::IsDragging() const
{
    constexpr float SAME = 1e-10f;
    const Vector2 way = mPlace - mBegin;
    return mPointer != NOBODY && glm::dot(way, way) >= SAME;
}
}
