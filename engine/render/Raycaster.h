#pragma once

#include "engine/render/Camera.h"
#include "engine/render/Drawable.h"
#include "engine/scene/SceneObject.h"

#include <limits>
#include <span>

namespace Engine
{
/// How far up something lies among all that is drawn: the greater covers the smaller, unless a solid thing is nearer.
struct Layering
{
    bool IsOverCameras = true;
    int32_t CameraOrder = 0, CameraId = 0;
    uint64_t Rank = 0;
    float Nearness = 0;
    int32_t Kind = 0, Id = 0;

    /// As that camera draws it; none draws over all cameras.
    static Layering Of(const Drawable &aWhat, const Camera *aCamera);
    /// Of something unseen at a point of the world: as if an ordinary thing were drawn there.
    static Layering Of(const Vector3 &aPoint, const Camera &aCamera);

    friend auto operator<=>(const Layering &, const Layering &) = default;
};

/// Lets pointers meet other things than the graphics of canvases. Active ones are asked whenever a pointer has moved,
/// and in every frame while it rests; of all that it meets, what lies on top gets its events.
class Raycaster : public Component
{
public:
    struct Hit
    {
        SceneObject *Object = nullptr;
        /// What it is seen with.
        Engine::Camera *Camera = nullptr;
        Layering Place;
        /// From the camera, along the way that it looks.
        float Distance = 0;
        /// That of the nearest solid thing there, which covers all behind it.
        float SolidDistance = std::numeric_limits<float>::infinity();
    };
    /// At a point of the screen: the topmost; without an object, there is none.
    virtual Hit Find(const Vector2 &aPoint) const = 0;

    /// What lies on top of all that was found at one point.
    static Hit Topmost(std::span<const Hit> aHits);

    static const std::vector<Raycaster *> &Active();

    void OnEnable() override;
    void OnDisable() override;
};
}
