#pragma once

#include "engine/scene/Transform.h"

/// Collects what is written to transforms while a frame's scripts run, and places it all in one go. Until then a
/// transform stays as it is, and only the getters here know its next place. While off, or once `maxLength` transforms
/// wait, values go to the transforms at once. Main thread only.
///
/// It places on the main thread: waking another one takes longer than all the writes of a frame. What makes it faster
/// than single writes is that siblings share the work of turning world values into their parent's.
class ParallelTransPlace
{
public:
    using Transform = Engine::Transform;
    using Vector3 = Engine::Vector3;
    using Quaternion = Engine::Quaternion;

    static constexpr int32_t maxLength = 1000;

    static void Init();
    /// Places what still waits.
    static void Destroy();
    static bool isInited();

    static void setPosition(Transform &aTransform, const Vector3 &aPosition);
    static void setLocalPosition(Transform &aTransform, const Vector3 &aPosition);
    static void setRotation(Transform &aTransform, const Quaternion &aRotation);
    static void setLocalRotation(Transform &aTransform, const Quaternion &aRotation);
    static void setLocalScale(Transform &aTransform, const Vector3 &aScale);
    /// Turns the transform; the angles are in degrees.
    static void setEulerAngles(Transform &aTransform, const Vector3 &aAngles);
    static void setLocalEulerAngles(Transform &aTransform, const Vector3 &aAngles);

    /// What waits to be placed, or else what the transform has.
    static Vector3 getPosition(const Transform &aTransform);
    static Vector3 getLocalPosition(const Transform &aTransform);
    static Quaternion getRotation(const Transform &aTransform);
    static Quaternion getLocalRotation(const Transform &aTransform);
    static Vector3 getLocalScale(const Transform &aTransform);
    static Vector3 getEulerAngles(const Transform &aTransform);
    static Vector3 getLocalEulerAngles(const Transform &aTransform);

    /// Is called after the scripts' update: places what they wrote, in the order in which the transforms were first
    /// written to. Local values win over world ones.
    static void doPlace();
    /// Late in the frame. What is written between the two steps waits for the next frame.
    static void LateUpdate();

    /// Between the two steps: that there was something to place, and for how many transforms.
    static bool jobPlacing() { return placingCount() > 0; }
    static int32_t placingCount();
    /// How many transforms the last first step was for, also after the second one.
    static int32_t placedCount();
};
