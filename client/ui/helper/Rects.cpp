/*
 * Helpers for rects that bear null: those that change something then do nothing, and those that
 * answer return zeros.
 */
#include "client/ui/helper/Rects.h"

#include "client/ui/pages/UIProxy.h"
#include "engine/ui/Layout.h"

#include <glm/common.hpp>

using namespace Engine;

namespace Quillmark::UI
{
void Rects::SetSizeWithCurrentAnchors(RectTransform *aRect, int32_t aAxis, float aSize)
{
    if (!aRect) return;
    Vector2 size = aRect->Size();
    size[aAxis == 0 ? 0 : 1] = aSize;
    aRect->SetSize(size);
}

void Rects::SetInsetAndSizeFromParentEdge(RectTransform *aRect, EEdge aEdge, float aInset, float aSize)
{
    if (aRect) aRect->Inset(aEdge, aInset, aSize);
}

void Rects::SetBackground(RectTransform *aRect)
{
    const UIProxy *root = UIProxy::Instance();
    if (aRect && root && root->rootUI) aRect->SetSizeDelta(root->rootUI->SizeDelta());
}

void Rects::LayoutForceReBuild(RectTransform *aRect)
{
    if (aRect) Layout::Arrange(*aRect);
}

std::vector<Vector3> Rects::GetWorldCorners(const RectTransform *aRect)
{
    // Without a rect there are still four corners, so callers can index them.
    return aRect ? aRect->Corners() : std::vector<Vector3>(4, Vector3(0));
}

Vector2 Rects::GetAnchoredPositionByLocalPosition(const RectTransform *aRect, const RectTransform *aParent,
                                                  const Vector2 &aPosition)
{
    if (!aRect || !aParent) return Vector2(0);
    const Rect &parent = aParent->Rect();
    const Vector2 anchor = glm::mix(aRect->AnchorMin(), aRect->AnchorMax(), aRect->Pivot());
    // The anchor is the pivot's share of the way between both anchors: 0 and 0.5 with a pivot of
    // 0.5 give 0.25. In a parent 400 wide that begins at -200, this lies at -100, so a position of
    // 30 becomes 130.
    return aPosition - (parent.Position + anchor * parent.Size);
}
}
