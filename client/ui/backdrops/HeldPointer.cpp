/*
 * Follows one pointer through the input changes of a frame and sums up its way. A press is taken
 * only while none is held and, if a map is given, no page in front covers that point; changes of
 * other pointers are then skipped until this one is released or lost. What is in front is decided
 * by the canvases, or on a shared one by where the paths from the root part.
 */
#include "client/ui/backdrops/HeldPointer.h"

#include "client/ui/pages/UIPageBase.h"
#include "engine/ui/EventSystem.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
namespace
{
std::vector<const Transform *> PathTo(const Transform &aPlace)
{
    std::vector<const Transform *> path;
    for (const Transform *above = &aPlace; above; above = above->Parent()) path.push_back(above);
    std::ranges::reverse(path);
    return path;
}

/// Drawn after the map, and no part of it.
bool IsOver(const Graphic &aGraphic, const Transform &aMap)
{
    const std::vector<const Transform *> path = PathTo(aGraphic.Transform()), mapPath = PathTo(aMap);
    const auto [own, other] = std::ranges::mismatch(path, mapPath);
    // The graphic is the map itself or lies within it.
    if (other == mapPath.end()) return false;
    const Canvas *canvas = aGraphic.Canvas(), *below = aMap.Owner().GetAbove<Canvas>();
    if (canvas && below && &canvas->DrawnOn() != &below->DrawnOn())
        return Layering::Of(canvas->DrawnOn(), canvas->SeenBy()) > Layering::Of(below->DrawnOn(), below->SeenBy());
    // If the graphic's path has ended, it lies above the map in the tree and is drawn before it.
    // Otherwise the siblings at the fork decide: index 3 covers index 1.
    return own != path.end() && (*own)->SiblingIndex() > (*other)->SiblingIndex();
}

bool IsCovered(const Vector2 &aPoint, const Component &aDrag, const Transform &aMap)
{
    const std::vector<Graphic *> hits = EventSystem::Hits(aPoint);
    const Graphic *front = hits.empty() ? nullptr : hits.front();
    return front && &front->Owner() != &aDrag.Owner() && front->Owner().GetAbove<UIPageBase>() && IsOver(*front, aMap);
}
}

bool HeldPointer::Follow(const Component &aDrag, const RectTransform *aMap)
{
    using enum PointerChange::EKind;
    constexpr int32_t MOUSE = -1; // and its left button: the other buttons have lower numbers, and fingers higher ones
    // Starts from the last frame's state, so a frame that only brings the release still counts as
    // held.
    bool hasHeld = mPointer != NOBODY;
    mWentDown = false;
    mMove = {};
    for (const PointerChange &change : Input::Changes())
    {
        const bool isFirst = change.Kind == PRESSED && mPointer == NOBODY && change.Pointer >= MOUSE;
        if (isFirst && !(aMap && IsCovered(change.Position, aDrag, *aMap)))
        {
            mPointer = change.Pointer;
            mBegin = mPlace = change.Position;
            mWentDown = hasHeld = true;
        }
        if (change.Pointer != mPointer) continue;
        // Adding step by step keeps flicks whole: pressed at 100, moved to 130 and released at 150
        // in one frame gives 50. The gap between one release and the next press isn't counted.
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
