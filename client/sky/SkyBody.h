#pragma once

#include "client/sky/SkyPart.h"
#include "engine/render/Light.h"

/// What sun and moon have in common: they shine along their object's z axis, wherever that is, as long as they count,
/// and the sky hears when they turn.
template <class T>
class SkyBody : public SkyPart<T>
{
public:
    /// Whether its light was switched off because another body counts.
    bool mIsOut = false;

    /// The light on the same object, or none.
    Engine::Light *Light() const { return this->Owner().template Get<Engine::Light>(); }
    /// The direction from the ground to the body.
    Engine::Vector3 Direction() const { return -this->Transform().Forward(); }

    void OnUpdate() override
    {
        const Engine::Vector3 direction = Direction();
        if (!this->Counts() || std::exchange(mDirection, direction) == direction) return;
        uNimbInternal::UpdateLightingEvent();
        uNimbInternal::UpdateAtmosphereEvent();
        uNimbInternal::UpdateProbeEvent();
    }

protected:
    void Begin() override { Shine(true); }
    void End() override { Shine(false); }

private:
    void Shine(bool aCounts)
    {
        Engine::Light *light = Light();
        if (!light || (aCounts ? !mIsOut : !light->Enabled())) return;
        light->SetEnabled(aCounts);
        mIsOut = !aCounts;
    }

    Engine::Vector3 mDirection{}; // the direction that the sky was last told
};

class uNimbSun : public SkyBody<uNimbSun>
{
public:
    /// The direction to the sun. Without a sun, that of a little after noon.
    static Engine::Vector3 DirectionNow();
    /// How bright the sky is by its light, from 0 to 1.
    static float DayTimeBrightness();
};

class uNimbMoon : public SkyBody<uNimbMoon>
{
public:
    /// The direction to the moon. Without a moon, one below the ground.
    static Engine::Vector3 DirectionNow();
    /// How much of its light there is: none by day, or below the horizon.
    static float MoonFade();
};
