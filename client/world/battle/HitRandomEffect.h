#pragma once

#include "client/world/battle/RandomEffect.h"

/// Hits here and there in a staged battle: each child of its object is one, with all particle systems below it.
class HitRandomEffect : public RandomEffect
{
public:
    std::vector<std::vector<Engine::Ref<Engine::ParticleSystem>>> particles;

    void Init() override;
    int32_t Count() const override { return int32_t(particles.size()); }

protected:
    Engine::Transform *Find(int32_t aEffect) const override;
    void Show(int32_t aEffect) override;
};
