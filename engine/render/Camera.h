#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine
{
/// Looks along its object's forward axis, without perspective, and fills the surface with what it sees.
class Camera : public Component
{
public:
    /// How much it sees of the world from bottom to top, in units. The width follows from the surface's shape.
    float Height = 10;
    /// Where nothing else is drawn. A fully transparent one leaves what other cameras drew before.
    Color Background{0, 0, 0, 1};
    /// The layers that it draws, a bit each: `~(1 << 5)` are all but layer 5, in scripts too.
    int32_t Layers = ~0;
    /// Higher ones draw over lower ones.
    int32_t Order = 0;

    /// From the world to what it sees: x and y from -1 to 1 from edge to edge of a surface of that shape (width by
    /// height), z the distance in front of the camera.
    Matrix ToView(float aShape) const;

    /// In the order in which they draw.
    static const std::vector<Camera *> &Active();

    void OnEnable() override;
    void OnDisable() override;
};
}
