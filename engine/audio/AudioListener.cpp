#include "engine/audio/AudioListener.h"

#include "engine/core/Describe.h"
#include "engine/scene/Transform.h"

#include <cmath>

namespace Engine
{
static const auto description =
    Describe<AudioListener, Component>("Engine.AudioListener").Members<&AudioListener::IsFlat>();

static std::vector<AudioListener *> listeners; // those that are switched on; the last one hears

void AudioListener::OnEnable() { listeners.push_back(this); }
void AudioListener::OnDisable() { std::erase(listeners, this); }

Sample AudioListener::Hear(const Vector3 &aPlace, float aNear, float aFar)
{
    constexpr float AROUND_HEAD = 0.8f; // the ear on the other side hears something too
    if (listeners.empty()) return 1;
    const auto &ears = listeners.back()->Transform();
    Vector3 way = glm::conjugate(ears.Rotation()) * (aPlace - ears.Position());
    if (listeners.back()->IsFlat) way.z = 0;
    const float distance = glm::length(way);
    if (!(distance < aFar)) return 0; // nor if it is NaN
    const float near = std::max(0.f, aNear);
    const float side = distance > 0 ? AROUND_HEAD * way.x / std::max(distance, near) : 0;
    const float nearness = distance > near ? 1 - (distance - near) / (aFar - near) : 1;
    return Sample(std::sqrt(1 - side), std::sqrt(1 + side)) * (nearness * nearness);
}
}
