/*
 * Places a rectangle within that of its parent. Anchors, pivot, anchored position and size delta
 * are the input; the position and mRect follow from them. The setters here change the input and
 * end in Arrange, whose FollowParent works out both anew and goes down the tree as far as rects
 * change. Objects whose rects changed are gathered on the way and told only after the walk, when
 * everything below is in place. OnMoved goes the other way, from a position to the anchored one.
 */
#include "engine/scene/RectTransform.h"

#include "engine/core/Describe.h"
#include "engine/scene/Follower.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>

namespace Engine
{
static const auto edges =
    Describe<EEdge>("Engine.EEdge").Members<EEdge::LEFT, EEdge::RIGHT, EEdge::TOP, EEdge::BOTTOM>();
static const auto description =
    Describe<RectTransform, Transform>("Engine.RectTransform")
        .Property<&RectTransform::AnchorMin, &RectTransform::SetAnchorMin>()
        .Property<&RectTransform::AnchorMax, &RectTransform::SetAnchorMax>()
        .Property<&RectTransform::Pivot, &RectTransform::SetPivot>()
        .Property<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition>()
        .Property<&RectTransform::SizeDelta, &RectTransform::SetSizeDelta>()
        .Derived<&RectTransform::AnchoredPosition3D, &RectTransform::SetAnchoredPosition3D>()
        .Derived<&RectTransform::OffsetMin, &RectTransform::SetOffsetMin>()
        .Derived<&RectTransform::OffsetMax, &RectTransform::SetOffsetMax>()
        .Derived<&RectTransform::Rect>()
        .Derived<&RectTransform::Size, &RectTransform::SetSize>()
        .Members<&RectTransform::Inset, &RectTransform::Corners>();

void RectTransform::SetAnchoredPosition3D(const Vector3 &aPosition)
{
    // FollowParent reports a change only when x or y differ, so a new z has to be reported here.
    mPosition.z = aPosition.z;
    Changed();
    SetAnchoredPosition(Vector2(aPosition));
}

void RectTransform::SetOffsetMin(const Vector2 &aOffset)
{
    // OffsetMax still comes from the old fields here, so the far corner stays where it is. With
    // offsets 10 and 110 and a pivot of 0.5, a new minimum of 30 gives a size delta of 80 and an
    // anchored position of 30 + 40 = 70.
    mSizeDelta = OffsetMax() - aOffset;
    mAnchoredPosition = aOffset + mSizeDelta * mPivot;
    Arrange();
}

void RectTransform::SetOffsetMax(const Vector2 &aOffset)
{
    // Read before the size delta changes, since both lines below need the old corner.
    const Vector2 offsetMin = OffsetMin();
    mSizeDelta = aOffset - offsetMin;
    mAnchoredPosition = offsetMin + mSizeDelta * mPivot;
    Arrange();
}

void RectTransform::SetSize(const Vector2 &aSize)
{
    // Solves FollowParent's formula for the size delta: in a parent 200 wide, with anchors at 0
    // and 0.5, a width of 150 needs 150 - 100 = 50.
    SetSizeDelta(aSize - ParentRect().Size * (mAnchorMax - mAnchorMin));
}

void RectTransform::Inset(EEdge aEdge, float aDistance, float aSize)
{
    const int axis = aEdge == EEdge::LEFT || aEdge == EEdge::RIGHT ? 0 : 1;
    const bool isFar = aEdge == EEdge::RIGHT || aEdge == EEdge::TOP;
    mAnchorMin[axis] = mAnchorMax[axis] = isFar ? 1.0f : 0.0f;
    mSizeDelta[axis] = aSize;
    // The anchored position is that of the pivot, counted from the edge. For RIGHT, with distance
    // 10, size 100 and pivot 0.25, it is -10 - 75 = -85, so the right side ends at -10. The other
    // axis keeps its values.
    mAnchoredPosition[axis] = isFar ? -aDistance - aSize * (1 - mPivot[axis]) : aDistance + aSize * mPivot[axis];
    Arrange();
}

void RectTransform::FillParent()
{
    mAnchorMin = mSizeDelta = mAnchoredPosition = Vector2(0);
    mAnchorMax = Vector2(1);
    Arrange();
}

std::vector<Vector3> RectTransform::Corners() const
{
    // The order goes round the rect: left bottom, left top, right top, right bottom, as seen
    // before any rotation.
    const Vector2 min = mRect.Position, max = mRect.Max();
    return {PointToWorld({min, 0}), PointToWorld({min.x, max.y, 0}), PointToWorld({max, 0}),
            PointToWorld({max.x, min.y, 0})};
}

void RectTransform::Succeed(Transform &aOther)
{
    // Taking over the same slot keeps the order among the siblings. aOther has to be in that list,
    // as the result of the search is used unchecked.
    if (auto *siblings = aOther.Siblings()) *std::find(siblings->begin(), siblings->end(), &aOther) = this;
    mParent = aOther.mParent;
    mChildren = std::move(aOther.mChildren);
    for (Transform *child : Children())
    {
        child->mParent = this;
        child->Changed(); // its place in the world follows from the new transform's
    }
    // The base's Take is called by name, since the one of this class would read aOther as a
    // RectTransform, which it needn't be.
    Transform::Take(aOther);
    // Needs mParent and the position, both taken over above: Origin reads the parent's rect.
    OnMoved();
    mTreeVersion = aOther.mTreeVersion;
    TreeChanged();
    mHasOrder = aOther.mHasOrder;
    mFollowers = aOther.mFollowers;
    mListedBy = aOther.mListedBy;
    mHearsCameras = aOther.mHearsCameras;
    Follower::List(*this);

    // The children's ParentRect is this one's mRect from now on, so they are arranged anew.
    std::vector<SceneObject *> resized;
    for (Transform *child : Children()) child->FollowParent(resized);
    TellResized(resized);
}

void RectTransform::Take(const Transform &aOther)
{
    Transform::Take(aOther);
    // Unchecked: the caller must pass a RectTransform. As mRect is copied too, nothing is arranged
    // or told here.
    const auto &other = static_cast<const RectTransform &>(aOther);
    mAnchorMin = other.mAnchorMin;
    mAnchorMax = other.mAnchorMax;
    mPivot = other.mPivot;
    mAnchoredPosition = other.mAnchoredPosition;
    mSizeDelta = other.mSizeDelta;
    mRect = other.mRect;
}

// The reverse of the first step in FollowParent: with the origin at 30, a position of 50 gives 20.
void RectTransform::OnMoved() { mAnchoredPosition = Vector2(mPosition) - Origin(); }

void RectTransform::FollowParent(std::vector<SceneObject *> &aResized)
{
    const Vector2 position = Origin() + mAnchoredPosition;
    if (position != Vector2(mPosition))
    {
        mPosition = {position, mPosition.z};
        Changed();
    }

    // What is endless or no number counts as none: whatever lies below would never find its place again.
    const Vector2 wanted = ParentRect().Size * (mAnchorMax - mAnchorMin) + mSizeDelta,
                  size{std::isfinite(wanted.x) ? wanted.x : 0, std::isfinite(wanted.y) ? wanted.y : 0};
    // The rect is relative to the pivot: a width of 100 with pivot 0.5 runs from -50 to 50. So a
    // new pivot changes it even if the size stays.
    const Engine::Rect rect{-size * mPivot, size};
    // Children depend on nothing of this transform but mRect, so the walk can end here. This also
    // keeps objects whose rects are the same from being told.
    if (rect.Position == mRect.Position && size == mRect.Size) return;
    if (Owner().IsActiveInScene()) aResized.push_back(&Owner());
    mRect = rect;
    for (Transform *child : Children()) child->FollowParent(aResized);
}

void RectTransform::Store(Vector2 &aField, const Vector2 &aValue)
{
    aField = aValue;
    Arrange();
}

void RectTransform::Arrange()
{
    std::vector<SceneObject *> resized;
    // Kept to compare at the end: the parent hears only of a new size, not of a mere move. Changes
    // of size made by those told in between count too.
    const Vector2 size = mRect.Size;
    FollowParent(resized);
    TellResized(resized);
    if (size != mRect.Size && Parent()) Parent()->Owner().Tell<&Component::OnChildChanged>();
}

Rect RectTransform::ParentRect() const
{
    // Without a parent, or below one that has no rect, a default Rect stands in.
    RectTransform *parent = Parent() ? Parent()->AsRect() : nullptr;
    return parent ? parent->mRect : Engine::Rect();
}

Vector2 RectTransform::Origin() const
{
    const Engine::Rect parent = ParentRect();
    // The pivot also picks the point between the anchors. For a parent from -100 to 100, with
    // anchors 0 and 0.5 and pivot 0.5, the mix is 0.25 and the origin -100 + 200 * 0.25 = -50.
    return parent.Position + parent.Size * glm::mix(mAnchorMin, mAnchorMax, mPivot);
}
}
