/*
 * Keeps the list of enabled lights, which each joins and leaves by its own callbacks, and turns
 * colour and intensity into what shaders add up.
 */
#include "engine/render/Light.h"

#include "engine/core/Describe.h"

#include <cmath>

namespace Engine
{
static const auto kinds = Describe<Light::EKind>("Engine.Light.EKind")
                              .Members<Light::EKind::DIRECTIONAL, Light::EKind::POINT, Light::EKind::SPOT>();
static const auto description = Describe<Light, Component>("Engine.Light")
                                    .Members<&Light::Kind, &Light::Color, &Light::Intensity, &Light::Range,
                                             &Light::Angle, &Light::Layers, &Light::Shadow, &Light::ShadowDistance>();

static std::vector<Light *> active;

const std::vector<Light *> &Light::Active() { return active; }

Vector3 Light::Power() const
{
    // Only the colour is squared: 0.5 at intensity 2 gives 0.5. A negative intensity counts as 0.
    const Vector3 color(Color.r, Color.g, Color.b), power = color * color * std::max(Intensity, 0.0f);
    // The sum is NaN or infinite if one channel is.
    return std::isfinite(power.r + power.g + power.b) ? power : Vector3(0);
}

void Light::OnEnable() { active.push_back(this); }

void Light::OnDisable() { std::erase(active, this); }
}
