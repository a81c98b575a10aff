#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine
{
/// Shines along its object's forward axis, or from where it is.
class Light : public Component
{
public:
    enum class EKind : int32_t
    {
        DIRECTIONAL, // from infinitely far away, as the sun does
        POINT,       // all around
        SPOT,
    };

    EKind Kind = EKind::DIRECTIONAL;
    Engine::Color Color;
    float Intensity = 1;
    /// Lamps reach so far, in units of the world.
    float Range = 10;
    /// How wide the light of a spot is, in degrees.
    float Angle = 45;
    /// The layers that it shines on, a bit each, as those of cameras.
    int32_t Layers = ~0;

    /// How dark its shadows are, from 0 to 1, where it is the strongest directional light. 0 draws none, which is
    /// faster.
    float Shadow = 1;
    /// From the camera on. The shorter, the finer they are.
    float ShadowDistance = 40;

    /// As shaders count with it: twice as much is twice as bright.
    Vector3 Power() const;

    static const std::vector<Light *> &Active();

    void OnEnable() override;
    void OnDisable() override;
};
}
