#pragma once

#include <cstdint>

namespace Engine
{
/// Numbers by chance, but always the same ones for the same seed.
class ParticleChance
{
public:
    explicit ParticleChance(uint32_t aSeed) : mState(Mix(aSeed)) {}
    ParticleChance(uint32_t aSeed, uint32_t aStep, uint32_t aNumber) : mState(Mix(Mix(Mix(aSeed) + aStep) + aNumber)) {}

    /// From 0 up to 1, but never that.
    float Next()
    {
        mState = mState * 747796405u + 2891336453u;
        return float(Mix(mState) >> 8) * 0x1p-24f;
    }

private:
    static uint32_t Mix(uint32_t aBits)
    {
        aBits = (aBits ^ (aBits >> 16)) * 0x7feb352du;
        aBits = (aBits ^ (aBits >> 15)) * 0x846ca68bu;
        return aBits ^ (aBits >> 16);
    }

    uint32_t mState;
};
}
