#pragma once

#include "engine/scene/Transform.h"

namespace Engine
{
/// The place of something flat that follows the rect of its parent: two anchors in the parent, given as parts of its
/// size, and from there an offset and a size of its own. Stored are anchors, pivot, anchored position and size delta;
/// all else follows from them.
class RectTransform : public Transform
{
public:
    const Vector2 &AnchorMin() const { return mAnchorMin; }
    void SetAnchorMin(const Vector2 &aAnchor);
    const Vector2 &AnchorMax() const { return mAnchorMax; }
    void SetAnchorMax(const Vector2 &aAnchor);

    /// The point of the rect, in parts of its size, that its place is told by and that it turns about.
    const Vector2 &Pivot() const { return mPivot; }
    void SetPivot(const Vector2 &aPivot);

    /// From the anchors to the pivot.
    const Vector2 &AnchoredPosition() const { return mAnchoredPosition; }
    void SetAnchoredPosition(const Vector2 &aPosition);
    Vector3 AnchoredPosition3D() const { return {mAnchoredPosition, mPosition.z}; }
    void SetAnchoredPosition3D(const Vector3 &aPosition);

    /// How much larger it is than the space between its anchors; its size where they are one point.
    const Vector2 &SizeDelta() const { return mSizeDelta; }
    void SetSizeDelta(const Vector2 &aSize);

    /// From the lower left anchor to the lower left corner, and the same at the upper right. Writing one moves that
    /// corner alone.
    Vector2 OffsetMin() const { return mAnchoredPosition - mSizeDelta * mPivot; }
    void SetOffsetMin(const Vector2 &aOffset);
    Vector2 OffsetMax() const { return mAnchoredPosition + mSizeDelta * (Vector2(1) - mPivot); }
    void SetOffsetMax(const Vector2 &aOffset);

    /// In its own space, whose origin is the pivot.
    Engine::Rect Rect() const { return {-mSize * mPivot, mSize}; }
    const Vector2 &Size() const { return mSize; }
    /// Keeps the anchors.
    void SetSize(const Vector2 &aSize);

    /// In the world: bottom left, top left, top right, bottom right.
    std::array<Vector3, 4> Corners() const;

protected:
    void FollowParent() override;

private:
    friend class Transform;

    void Arrange();
    Engine::Rect ParentRect() const;
    /// Where the anchors put the pivot, before the anchored position.
    Vector2 Origin() const;

    Vector2 mAnchorMin{0.5f, 0.5f};
    Vector2 mAnchorMax{0.5f, 0.5f};
    Vector2 mPivot{0.5f, 0.5f};
    Vector2 mAnchoredPosition{};
    Vector2 mSizeDelta{100, 100};
    Vector2 mSize{100, 100};
};
}
