#pragma once

#include "engine/scene/Transform.h"

namespace Engine
{
enum class EEdge : uint8_t
{
    LEFT,
    RIGHT,
    TOP,
    BOTTOM,
};

/// The place of something flat that follows the rect of its parent: two anchors in the parent, given as parts of its
/// size, and from there an offset and a size of its own. Stored are anchors, pivot, anchored position and size delta;
/// all else follows from them.
class RectTransform : public Transform
{
public:
    RectTransform() { mIsRect = true; }

    const Vector2 &AnchorMin() const { return mAnchorMin; }
    void SetAnchorMin(const Vector2 &aAnchor) { Store(mAnchorMin, aAnchor); }
    const Vector2 &AnchorMax() const { return mAnchorMax; }
    void SetAnchorMax(const Vector2 &aAnchor) { Store(mAnchorMax, aAnchor); }

    /// The point of the rect, in parts of its size, that its place is told by and that it turns about.
    const Vector2 &Pivot() const { return mPivot; }
    void SetPivot(const Vector2 &aPivot) { Store(mPivot, aPivot); }

    /// From the anchors to the pivot.
    const Vector2 &AnchoredPosition() const { return mAnchoredPosition; }
    void SetAnchoredPosition(const Vector2 &aPosition) { Store(mAnchoredPosition, aPosition); }
    Vector3 AnchoredPosition3D() const { return {mAnchoredPosition, mPosition.z}; }
    void SetAnchoredPosition3D(const Vector3 &aPosition);

    /// How much larger it is than the space between its anchors; its size where they are one point.
    const Vector2 &SizeDelta() const { return mSizeDelta; }
    void SetSizeDelta(const Vector2 &aSize) { Store(mSizeDelta, aSize); }

    /// From the lower left anchor to the lower left corner, and the same at the upper right. Writing one moves that
    /// corner alone.
    Vector2 OffsetMin() const { return mAnchoredPosition - mSizeDelta * mPivot; }
    void SetOffsetMin(const Vector2 &aOffset);
    Vector2 OffsetMax() const { return mAnchoredPosition + mSizeDelta * (Vector2(1) - mPivot); }
    void SetOffsetMax(const Vector2 &aOffset);

    /// In its own space, whose origin is the pivot.
    const Engine::Rect &Rect() const { return mRect; }
    const Vector2 &Size() const { return mRect.Size; }
    /// Keeps the anchors.
    void SetSize(const Vector2 &aSize);
    /// Along one axis: anchors it to that edge of the parent, so far inside, and with that size.
    void Inset(EEdge aEdge, float aDistance, float aSize);
    /// It covers its parent, whatever size that gets.
    void FillParent();

    /// In the world: bottom left, top left, top right, bottom right.
    std::vector<Vector3> Corners() const;

    RectTransform *AsRect() override { return this; }

protected:
    void Take(const Transform &aOther) override;
    void OnMoved() override;
    void FollowParent(std::vector<SceneObject *> &aResized) override;

private:
    friend class SceneObject;

    /// Takes the place, parent and children of the transform that it stands in for.
    void Succeed(Transform &aOther);
    void Store(Vector2 &aField, const Vector2 &aValue);
    /// Follows from what is stored, with all rects below, and then tells those that were resized.
    void Arrange();
    Engine::Rect ParentRect() const;
    /// Where the anchors put the pivot, before the anchored position.
    Vector2 Origin() const;

    Vector2 mAnchorMin{0.5f, 0.5f};
    Vector2 mAnchorMax{0.5f, 0.5f};
    Vector2 mPivot{0.5f, 0.5f};
    Vector2 mAnchoredPosition{};
    Vector2 mSizeDelta{100, 100};
    Engine::Rect mRect{{-50, -50}, {100, 100}};
};
}
