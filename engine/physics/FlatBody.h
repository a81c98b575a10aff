#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/Component.h"
#include "engine/scene/IReused.h"

#include <optional>

class b2Body;

namespace Engine
{
/// Makes a body of the flat colliders on its object and below: it falls, bounces and rests on others, or goes where
/// code moves it. Velocities are in units a second, up to 100.
class FlatBody : public Component, public IReused
{
public:
    /// Only code moves it. It pushes others away, and touches everything, ground and its like too.
    bool IsKinematic() const { return mIsKinematic; }
    void SetIsKinematic(bool aIsKinematic);
    float Mass() const { return mMass; }
    void SetMass(float aMass);
    /// By how much it gets faster in a second.
    const Vector2 &Gravity() const { return mGravity; }
    void SetGravity(const Vector2 &aGravity);

    const Vector2 &Velocity() const { return mVelocity; }
    void SetVelocity(const Vector2 &aVelocity);
    /// In degrees a second, counterclockwise.
    float Spin() const { return mSpin; }
    void SetSpin(float aSpin);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnReused() override;

private:
    friend class FlatWorld;

    void Change();

    bool mIsKinematic = false;
    float mMass = 1;
    Vector2 mGravity{0, -9.81f};
    Vector2 mVelocity{0, 0};
    float mSpin = 0;
    std::optional<std::pair<Vector2, float>> mFirst; // velocity and spin, as it was created

    b2Body *mCarrier = nullptr; // none without a real place
    Vector3 mPlace{};           // x, y, and the angle in radians
    uint32_t mVersion = 0;      // of the transform, when it was there
    Quaternion mUpright{};      // its rotation, were that angle 0
};
}
