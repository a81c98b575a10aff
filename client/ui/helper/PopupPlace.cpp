/*
 * Places a popup at a point of the screen. AttachToTargetPosition turns pixels into canvas units;
 * when adapting, it also measures the popup with HalfSizeOf, and GetAnchoredPosition chooses a
 * side and a position. PivotOf gives the corner that belongs to that side, so pivot and position
 * must be set together. The layout has to be settled before measuring.
 */
#include "client/ui/helper/PopupPlace.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScreenPoint.h"

#include <limits>

using namespace Engine;
using Quillmark::Framework::Log;

namespace Quillmark::UI
{
using enum PopupPlace::EPivotType;

static const auto pivots = Describe<PopupPlace::EPivotType>("UIUtils.EPivotType")
                               .Members<BOTTOM_LEFT, BOTTOM_RIGHT, TOP_LEFT, TOP_RIGHT, CENTER>();

namespace
{
/// With all that is seen below it, in its parent's space.
Vector2 HalfSizeOf(const SceneObject &aObject)
{
    const Transform *parent = aObject.Transform().Parent();
    const Matrix toParent = parent ? parent->FromWorld() : Matrix(1);
    // The limits start the wrong way round, so the first corner replaces both. Corners from (-50,
    // 0) to (150, 80) give (100, 40).
    Vector2 min(std::numeric_limits<float>::max()), max(std::numeric_limits<float>::lowest());
    for (const RectTransform *rect : aObject.GetAllBelow<RectTransform>())
        for (const Vector3 &corner : rect->Corners())
        {
            const Vector2 point(toParent * Vector4(corner, 1));
            min = glm::min(min, point);
            max = glm::max(max, point);
        }
    return (max - min) * 0.5f;
}

Vector2 PivotOf(PopupPlace::EPivotType aType)
{
    // In the order of the enum. BOTTOM_LEFT has (1, 1), as the popup's top right corner is then at
    // the point.
    constexpr Vector2 PIVOTS[] = {{1, 1}, {0, 1}, {1, 0}, {0, 0}, {0.5f, 0.5f}};
    return PIVOTS[size_t(aType)];
}
}

void PopupPlace::AttachToTargetPosition(const Vector2 &aPoint, const SceneObject &aObject, bool aIsAdapting,
                                        int32_t aType)
{
    constexpr const char *WHERE = "UIUtility.AttachToTargetPosition: Can't find ";
    RectTransform *rect = aObject.Transform().AsRect();
    if (!rect) return Log::Warn(WHERE + ("RectTransform! " + aObject.Name()));
    const auto *canvas = aObject.GetAbove<Canvas>();
    if (!canvas) return Log::Warn(WHERE + ("Canvas Object! " + aObject.Name()));

    const auto toCanvas = [&](const Vector2 &aPixel)
    {
        Vector2 point{};
        ScreenPoint::ToRect(canvas->Owner().MakeRect(), aPixel, canvas->SeenBy(), point);
        return point;
    };
    Vector2 point = toCanvas(aPoint);
    if (aIsAdapting)
    {
        Layout::Arrange(*rect); // its texts may just have been set
        const Vector2 corner = toCanvas({0, 0});
        EPivotType pivot = CENTER;
        point =
            GetAnchoredPosition(point, HalfSizeOf(aObject), {corner, toCanvas(Screen::Size()) - corner}, aType, pivot);
        rect->SetPivot(PivotOf(pivot));
    }
    rect->SetAnchoredPosition(point);
}

Vector2 PopupPlace::GetAnchoredPosition(const Vector2 &aPoint, const Vector2 &aHalfSize, const Rect &aScreen,
                                        int32_t aType, EPivotType &aPivot)
{
    // How far inside the edges the point must be for the popup to fit: on a screen from -960 to
    // 960, a half width of 100 gives -760 and 760.
    const Vector2 size = aHalfSize * 2.0f, least = aScreen.Position + size, most = aScreen.Max() - size;
    if (aType >= int32_t(BOTTOM_LEFT) && aType <= int32_t(TOP_RIGHT))
    {
        aPivot = EPivotType(aType);
        const bool isLeft = aPivot == BOTTOM_LEFT || aPivot == TOP_LEFT, isBelow = aPivot <= BOTTOM_RIGHT;
        // Only the edge towards which the popup extends is minded: on the left side, a point at
        // -900 moves to -760, and the popup begins at -960.
        return {isLeft ? std::max(least.x, aPoint.x) : std::min(most.x, aPoint.x),
                isBelow ? std::max(least.y, aPoint.y) : std::min(most.y, aPoint.y)};
    }

    // Without a given side, left is preferred, then right. If neither has room, the popup goes to
    // the middle.
    const bool isLeft = aPoint.x > least.x;
    if (!isLeft && aPoint.x >= most.x)
    {
        aPivot = CENTER;
        return Vector2(0);
    }
    if (aPoint.y > least.y)
    {
        aPivot = isLeft ? BOTTOM_LEFT : BOTTOM_RIGHT;
        return aPoint;
    }
    aPivot = isLeft ? TOP_LEFT : TOP_RIGHT;
    // With no room above either, it stands on the screen's lower edge: on one from -540 to 540, a
    // popup 700 high with its point at 0 goes to -540 and ends at 160.
    return {aPoint.x, aPoint.y < most.y ? aPoint.y : aScreen.Position.y};
}
}
