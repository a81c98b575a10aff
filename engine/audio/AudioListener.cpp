#include "engine/audio/AudioListener.h"

#include "engine/core/Describe.h"
#include "engine/scene/Transform.h"

#include <cmath>

namespace Engine
{
static const auto description = Describe<AudioListener, Component>("Engine.AudioListener");

static std::vector<AudioListener *> listeners; // that are switched on, the last one at the end

void AudioListener::OnEnable() { listeners.push_back(this); }
void AudioListener::OnDisable() { std::erase(listeners, this); }

Sample AudioListener::Hear(const Vector3 &aPlace, float aNear, float aFar)
{
    constexpr float AROUND_HEAD = 0.8f; // the ear on the other side hears something too
    if (listeners.empty()) return 1;
    const auto &ears = listeners.back()->Transform();
    const Vector3 way = glm::conjugate(ears.Rotation()) * (aPlace - ears.Position());
    const float distance = glm::length(way);
    if (!(distance < aFar)) return 0; // nor where there is no telling
    const float side = distance > 0 ? AROUND_HEAD * way.x / std::max(distance, aNear) : 0;
    const float nearness = distance > aNear ? (aFar - distance) / (aFar - aNear) : 1;
    return Sample(std::sqrt(1 - side), std::sqrt(1 + side)) * (nearness * nearness);
}
}
