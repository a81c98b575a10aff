#pragma once

#include "engine/render/Lens.h"
#include "engine/scene/Transform.h"

#include <optional>

namespace Engine
{
/// A place and a lens in the world.
struct CameraView
{
    Vector3 Position{};
    Quaternion Rotation{1, 0, 0, 0};
    Engine::Lens Lens{};
};

/// A way to see the world, which a `CameraDirector` gives to a real camera. Its own object is where it is and faces as
/// it does.
class VirtualCamera : public Component, public Lens
{
public:
    /// The highest one is shown; of equals, the one that was switched on last.
    int32_t Priority = 0;

    /// None: it stays where it is.
    Ref<Engine::Transform> Follow;
    /// From there to the camera, along the world's axes.
    Vector3 Offset{0, 0, -10};
    /// By how many seconds it trails what it follows.
    float Lag = 0;
    /// None: it goes on to face the same way.
    Ref<Engine::Transform> LookAt;

    /// Of all that are active; or none.
    static VirtualCamera *Choice();
    /// What it sees in this frame. One that nobody has asked in the last frame doesn't trail, but is in its place.
    const CameraView &View();

    void OnEnable() override;
    void OnDisable() override;

protected:
    /// For those that go round what they follow: the side of the world that they see, in degrees. They also face it.
    virtual std::optional<float> Heading() const { return {}; }
    /// From what it follows to the camera.
    virtual Vector3 Reach() const { return Offset; }
    /// It is in its place at once, without trailing.
    void CatchUp() { mFrame = -1; }

private:
    void Trail(const Vector3 &aGoal, bool aAtOnce);

    int64_t mFrame = -1; // in which the view was worked out
    CameraView mView;
    Vector3 mGoal{}, mPoint{}; // what it follows, and where it takes that to be
};
}
