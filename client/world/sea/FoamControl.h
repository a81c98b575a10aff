#pragma once

#include "engine/particles/ParticleSystem.h"

/// Lets foam come only while something is deep enough in the water.
class FoamControl : public Engine::Component
{
public:
    /// What counts is its height. Without it, nothing changes.
    Engine::Ref<Engine::Transform> m_Root;
    // There is foam while 1 - (height - param1) * param2 is above param3: usually below 0.38 units.
    float param1 = 0.2f, param2 = 5, param3 = 0.1f;
    std::vector<Engine::Ref<Engine::ParticleSystem>> parts;

    void OnLateUpdate() override;
};
