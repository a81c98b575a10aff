#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/Component.h"

#include <string_view>
#include <vector>

namespace Engine
{
class RectTransform;

/// Where a scene object is: under which parent, and how placed there. Every scene object has exactly one, and ends with
/// it. What cameras ask of each object is kept here too, so that they need nothing else of it.
class Transform : public Component
{
public:
    Transform *Parent() const { return mParent; }
    /// Last among the new parent's children; none takes it to the top of the scene. It stays where it is in the world,
    /// or else where it is in its parent.
    void SetParent(Transform *aParent, bool aKeepWorld = true);

    const std::vector<Transform *> &Children() const { return mChildren ? *mChildren : NONE; }
    int32_t ChildCount() const { return int32_t(Children().size()); }
    /// None outside the range.
    Transform *Child(int32_t aIndex) const;
    /// "Mast/Sail": by names from child to child, inactive ones too. None if there is no such child; itself for "".
    Transform *Find(std::string_view aPath);

    /// Place among the parent's children, from 0; or among the top objects of the scene.
    int32_t SiblingIndex() const;
    /// Beyond either end: the first, or the last.
    void SetSiblingIndex(int32_t aIndex);

    const Vector3 &LocalPosition() const { return mPosition; }
    void SetLocalPosition(const Vector3 &aPosition);
    const Quaternion &LocalRotation() const { return mRotation; }
    void SetLocalRotation(const Quaternion &aRotation);
    const Vector3 &LocalScale() const { return mScale; }
    void SetLocalScale(const Vector3 &aScale);
    Vector3 LocalAngles() const { return ToEuler(mRotation); }
    void SetLocalAngles(const Vector3 &aDegrees) { SetLocalRotation(FromEuler(aDegrees)); }

    /// In the world.
    Vector3 Position() const { return Vector3(ToWorld()[3]); }
    void SetPosition(const Vector3 &aPosition);
    Quaternion Rotation() const;
    void SetRotation(const Quaternion &aRotation);
    Vector3 Angles() const { return ToEuler(Rotation()); }
    void SetAngles(const Vector3 &aDegrees) { SetRotation(FromEuler(aDegrees)); }
    /// As near as one vector can tell under turned and unevenly scaled parents.
    Vector3 Scale() const;

    Vector3 Right() const { return Rotation() * Vector3(1, 0, 0); }
    Vector3 Up() const { return Rotation() * Vector3(0, 1, 0); }
    Vector3 Forward() const { return Rotation() * Vector3(0, 0, 1); }

    /// Along its own axes, or along the world's.
    void Move(const Vector3 &aDistance, bool aInWorld = false);
    void LookAt(const Vector3 &aPoint);

    /// From this transform's space to the world's.
    const Matrix &ToWorld() const { return mWorldFits ? mToWorld : Renew(); }
    /// All zero where something above has no extent, so that nothing becomes infinite.
    Matrix FromWorld() const;
    Vector3 PointToWorld(const Vector3 &aPoint) const { return Vector3(ToWorld() * Vector4(aPoint, 1)); }
    Vector3 PointFromWorld(const Vector3 &aPoint) const { return Vector3(FromWorld() * Vector4(aPoint, 1)); }

    /// Another number than before if the place in the world may have changed: lets others redo their work only then.
    uint32_t Version() const { return ToWorld(), mVersion; }

    /// Another number than before if anything below was added, removed, reordered, or switched on or off.
    uint32_t TreeVersion() const { return mTreeVersion; }
    /// Tells so to all above.
    void TreeChanged();

    /// From now on, its place among all objects counts: for what goes by the order in which they stand.
    void KeepOrder();
    /// Whether that holds for it or for any below.
    bool HasOrder() const { return mHasOrder; }
    /// Another number than before if one of those may stand elsewhere in the order.
    static uint32_t OrderVersion() { return sOrderVersion; }

    /// That of the scene object.
    int32_t Layer() const { return mLayer; }
    /// Whether an active component beside it has one of the hooks of `ECameraHook`.
    bool HearsCameras() const { return mHearsCameras; }

    /// The same if it is a rect transform, otherwise none.
    virtual RectTransform *AsRect() { return nullptr; }

protected:
    void OnEnd() override;

    /// Takes over how another transform is placed in its parent.
    virtual void Take(const Transform &aOther);
    /// Code has written the local position.
    virtual void OnMoved() {}
    /// The parent's rect, or which parent it is, changed. Adds the objects whose own size changed by that.
    virtual void FollowParent(std::vector<SceneObject *> &) {}
    static void TellResized(const std::vector<SceneObject *> &aObjects);

private:
    friend class Component;
    friend class Copier;
    friend class Follower;
    friend class RectTransform;
    friend class Scene;
    friend class SceneObject;

    const Matrix &Renew() const;
    void Changed();
    /// Its place among the children of the parent, or at the top of its scene.
    std::vector<Transform *> *Siblings() const;
    void Attach(Transform *aParent);
    void Detach();

    static inline const std::vector<Transform *> NONE;
    static inline constinit uint32_t sOrderVersion = 0;

    uint32_t mTreeVersion = 0;
    uint16_t mListedBy = 0; // a bit for each `Follower`
    bool mHasOrder = false;
    // From here on, what is asked of whatever moves or is seen: two lines of the processor's cache.
    Vector3 mPosition{};
    Quaternion mRotation{1, 0, 0, 0};
    Vector3 mScale{1, 1, 1};
    Transform *mParent = nullptr;
    std::unique_ptr<std::vector<Transform *>> mChildren; // most have none
    uint16_t mFollowers = 0;                             // a bit for each `Follower`
    mutable bool mWorldFits = false;
    uint8_t mLayer : 5 = 0;
    bool mIsRect : 1 = false;
    bool mHearsCameras : 1 = false;
    mutable uint32_t mVersion = 0;
    mutable Matrix mToWorld{1};
};
}
