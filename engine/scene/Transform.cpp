/*
 * Keeps the tree of transforms, and works out a matrix to the world only when asked. Setters write
 * local values and mark the transform and all below as stale; `ToWorld` renews a stale matrix from
 * the parent's, going up as far as needed. World setters turn their value into the parent's space
 * and pass it to the local ones. Changes of parent or order also count up the numbers by which
 * others notice them.
 */
#include "engine/core/Describe.h"
#include "engine/scene/Follower.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <glm/gtc/matrix_inverse.hpp>

namespace Engine
{
static_assert(sizeof(Transform) <= 3 * 64); // one line of the cache for what is rarely asked, and two for the rest

/// Scripts get lists of their own: this one changes, and ends when a rect takes the transform's place.
static std::vector<Transform *> ChildrenOf(const Transform &aTransform) { return aTransform.Children(); }

static const auto description =
    Describe<Transform, Component>("Engine.Transform")
        .Derived<&Transform::Parent>()
        .Derived<&ChildrenOf>("Children")
        .Derived<&Transform::ChildCount>()
        .Members<&Transform::SetParent, &Transform::Child, &Transform::Find>()
        .Defaults<&Transform::SetParent>({true})
        .Derived<&Transform::SiblingIndex, &Transform::SetSiblingIndex>()
        .Property<&Transform::LocalPosition, &Transform::SetLocalPosition>()
        .Property<&Transform::LocalRotation, &Transform::SetLocalRotation>()
        .Property<&Transform::LocalScale, &Transform::SetLocalScale>()
        .Derived<&Transform::LocalAngles, &Transform::SetLocalAngles>()
        .Derived<&Transform::Position, &Transform::SetPosition>()
        .Derived<&Transform::Rotation, &Transform::SetRotation>()
        .Derived<&Transform::Angles, &Transform::SetAngles>()
        .Derived<&Transform::Scale>()
        .Derived<&Transform::Right>()
        .Derived<&Transform::Up>()
        .Derived<&Transform::Forward>()
        .Members<&Transform::Move, &Transform::LookAt, &Transform::PointToWorld, &Transform::PointFromWorld>()
        .Defaults<&Transform::Move>({false});

namespace
{
/// How far the matrix stretches the axes that the rotation turns.
Vector3 ScaleOf(const Matrix &aMatrix, const Quaternion &aRotation)
{
    // Turning back first leaves the stretch on the diagonal: an x axis turned to (0, 2, 0) becomes
    // (2, 0, 0) again. Shear lies off the diagonal and is lost. The conjugate is the inverse only
    // for a rotation of length 1.
    const glm::mat3 unturned = glm::mat3_cast(glm::conjugate(aRotation)) * glm::mat3(aMatrix);
    return {unturned[0][0], unturned[1][1], unturned[2][2]};
}
}

void Transform::SetParent(Transform *aParent, bool aKeepWorld)
{
    SceneObject &owner = Owner();
    if (aParent == mParent || owner.IsEnding()) return;
    // Starts at the new parent itself, so a transform can't become its own parent either. These
    // checks stand before `Detach`, so that a refused move leaves the tree as it was.
    for (const Transform *above = aParent; above; above = above->mParent)
        if (above == this) throw std::invalid_argument(ToText() + " can't go below itself");
    if (aParent && aParent->Owner().IsTemplate() != owner.IsTemplate())
        throw std::invalid_argument(ToText() + " and " + aParent->ToText() +
                                    " are a template and no template: copy it");
    if (aParent) aParent->Owner().CheckLives();

    // Copied while the old parent still counts; `ToWorld` gives a reference to the very matrix
    // that is renewed later.
    const Matrix toWorld = ToWorld();
    const Quaternion rotation = Rotation();
    const Transform *oldParent = mParent;
    Detach();
    if (aParent) owner.EnterScene(aParent->Owner().Scene());
    Attach(aParent);

    std::vector<SceneObject *> resized;
    FollowParent(resized);
    const Matrix fromWorld = aParent ? aParent->FromWorld() : Matrix(1);
    // All zero means that the new parent is flat and can't be undone; the local values then stay.
    // Otherwise x 6 and scale 1 become x 3 and scale 0.5 below a parent at the origin scaled by 2.
    // The rotation is set first, as `ScaleOf` needs the new `mRotation`.
    if (aKeepWorld && fromWorld != Matrix(0))
    {
        SetLocalRotation(aParent ? glm::conjugate(aParent->Rotation()) * rotation : rotation);
        SetLocalScale(ScaleOf(fromWorld * toWorld, mRotation));
        SetLocalPosition(Vector3(fromWorld * toWorld[3]));
    }

    SceneObject::Update({&owner.mTransform, 1});
    // These hooks come last, so that they find tree, scene and placement done.
    if (oldParent) oldParent->Owner().Tell<&Component::OnChildrenChanged>();
    if (aParent) aParent->Owner().Tell<&Component::OnChildrenChanged>();
    Tell<&Component::OnParentChanged>(owner.GetAllBelow(ClassOf<Component>()));
    TellResized(resized);
}

Transform *Transform::Child(int32_t aIndex) const
{
    return aIndex >= 0 && aIndex < ChildCount() ? Children()[size_t(aIndex)] : nullptr;
}

Transform *Transform::Find(std::string_view aPath)
{
    if (aPath.empty()) return this;
    // For "Mast/Sail" a child "Mast" is asked for "Sail", and that one for "", which ends the
    // search. If one "Mast" has no such child, the next of the same name is tried.
    const size_t end = std::min(aPath.find('/'), aPath.size());
    for (Transform *child : Children())
        if (child->Name() == aPath.substr(0, end))
            if (Transform *found = child->Find(aPath.substr(std::min(end + 1, aPath.size())))) return found;
    return nullptr;
}

int32_t Transform::SiblingIndex() const
{
    const auto *siblings = Siblings();
    return siblings ? int32_t(std::find(siblings->begin(), siblings->end(), this) - siblings->begin()) : 0;
}

void Transform::SetSiblingIndex(int32_t aIndex)
{
    auto *siblings = Siblings();
    if (!siblings) return;
    const auto from = siblings->begin() + SiblingIndex();
    const auto to = siblings->begin() + std::clamp(aIndex, 0, int32_t(siblings->size()) - 1);
    if (to == from) return;
    // Shifts only what lies between: in A B C D, moving D to 1 gives A D B C, and moving A to 2
    // gives B C A D.
    if (to < from) std::rotate(to, from, from + 1);
    else std::rotate(from, from + 1, to + 1);
    if (mHasOrder) ++sOrderVersion;
    TreeChanged();
    if (mParent) mParent->Owner().Tell<&Component::OnChildrenChanged>();
}

void Transform::SetLocalPosition(const Vector3 &aPosition)
{
    mPosition = aPosition;
    if (mIsRect) OnMoved();
    Changed();
}

void Transform::SetLocalRotation(const Quaternion &aRotation)
{
    const float length = glm::length(aRotation);
    // Other methods take the conjugate for the inverse, which needs length 1. A zero quaternion
    // becomes no rotation.
    mRotation = length > 0 ? aRotation / length : Quaternion(1, 0, 0, 0);
    Changed();
}

void Transform::SetLocalScale(const Vector3 &aScale)
{
    mScale = aScale;
    Changed();
}

void Transform::SetPosition(const Vector3 &aPosition)
{
    SetLocalPosition(mParent ? mParent->PointFromWorld(aPosition) : aPosition);
}

Quaternion Transform::Rotation() const { return mParent ? mParent->Rotation() * mRotation : mRotation; }

void Transform::SetRotation(const Quaternion &aRotation)
{
    SetLocalRotation(mParent ? glm::conjugate(mParent->Rotation()) * aRotation : aRotation);
}

Vector3 Transform::Scale() const { return ScaleOf(ToWorld(), Rotation()); }

void Transform::Move(const Vector3 &aDistance, bool aInWorld)
{
    SetPosition(Position() + (aInWorld ? aDistance : Rotation() * aDistance));
}

void Transform::LookAt(const Vector3 &aPoint) { SetRotation(LookAlong(aPoint - Position())); }

Matrix Transform::FromWorld() const
{
    const Matrix &toWorld = ToWorld();
    // A determinant of 0 has no inverse. With zeros instead, `SetPosition` below a flat parent
    // gives a local position of 0.
    return glm::determinant(glm::mat3(toWorld)) != 0 ? glm::affineInverse(toWorld) : Matrix(0);
}

void Transform::OnEnd()
{
    if (&mOwner->Transform() == this) DestroyNow(mOwner); // unless a `RectTransform` has taken its place
    Component::OnEnd();
}

void Transform::Take(const Transform &aOther)
{
    mPosition = aOther.mPosition;
    mRotation = aOther.mRotation;
    mScale = aOther.mScale;
    mLayer = aOther.mLayer;
}

void Transform::TellResized(const std::vector<SceneObject *> &aObjects)
{
    for (const SceneObject *object : aObjects) object->Tell<&Component::OnResized>();
}

const Matrix &Transform::Renew() const
{
    const Matrix own = Placement(mPosition, mRotation, mScale);
    if (mParent)
    {
        const Matrix &parent = mParent->ToWorld(); // the last row is that of all placements, so less is to be done
        // Each column of `own` weighs the parent's axes. Its last row is 0 0 0 1, so the parent's
        // origin is added to the last column alone.
        for (int i = 0; i < 4; ++i) mToWorld[i] = parent[0] * own[i].x + parent[1] * own[i].y + parent[2] * own[i].z;
        mToWorld[3] += parent[3];
    }
    else mToWorld = own;
    mWorldFits = true;
    // Counted here, not in `Changed`: several moves between two looks make one new version, and
    // `Version` has to call `ToWorld` first.
    ++mVersion;
    return mToWorld;
}

void Transform::Changed()
{
    // Holds because `Renew` asks the parent first, so nothing is fresh below a stale transform.
    // Without this line each move would walk the whole branch again.
    if (!mWorldFits) return; // it is marked as changed already, and so is all below
    mWorldFits = false;
    if (mFollowers) Follower::List(*this);
    for (Transform *child : Children()) child->Changed();
}

void Transform::TreeChanged()
{
    for (Transform *above = this; above; above = above->mParent) ++above->mTreeVersion;
}

void Transform::KeepOrder()
{
    ++sOrderVersion;
    // May stop at the first mark, as whatever is above a marked transform is marked too; `Attach`
    // keeps that so.
    for (Transform *above = this; above && !above->mHasOrder; above = above->mParent) above->mHasOrder = true;
}

std::vector<Transform *> *Transform::Siblings() const
{
    if (!mParent) return mOwner->mScene ? &mOwner->mScene->mRoots : nullptr;
    if (!mParent->mChildren) mParent->mChildren = std::make_unique<std::vector<Transform *>>();
    return mParent->mChildren.get();
}

void Transform::Attach(Transform *aParent)
{
    mParent = aParent;
    if (auto *siblings = Siblings()) siblings->push_back(this);
    // Begins at the parent, since this one is marked already and the walk would stop there at
    // once.
    if (mHasOrder) (mParent ? mParent : this)->KeepOrder();
    Changed();
    TreeChanged();
}

void Transform::Detach()
{
    // Comes before the cut, while the old parents can still be reached; `Attach` counts up the new
    // ones afterwards.
    TreeChanged();
    if (auto *siblings = Siblings())
        if (const auto place = std::find(siblings->rbegin(), siblings->rend(), this); place != siblings->rend())
            siblings->erase(std::next(place).base());
    mParent = nullptr;
}
}
