#pragma once

#include "engine/render/Light.h"
#include "engine/scene/SceneObject.h"

/// What sun and moon have in common: they shine along their object's z axis, wherever that is, and the sky hears when
/// it turns.
class SkyBody : public Engine::Component
{
public:
    /// On the same object, or none.
    Engine::Light *Light() const { return Owner().Get<Engine::Light>(); }
    /// From the ground to it.
    Engine::Vector3 Direction() const { return -Transform().Forward(); }

    void OnUpdate() override;

private:
    uint32_t mVersion = 0; // of the transform, as the sky knows it
};

class uNimbSun : public SkyBody
{
public:
    /// The last one that was created.
    static inline Engine::Ref<uNimbSun> instance;
    /// Of that one; without a sun, it is a little after noon.
    static Engine::Vector3 DirectionNow();
    /// How bright the sky is by its light, from 0 to 1.
    static float DayTimeBrightness();

    void OnCreate() override { instance = this; }
};

class uNimbMoon : public SkyBody
{
public:
    static inline Engine::Ref<uNimbMoon> instance;
    /// Without a moon, below the ground.
    static Engine::Vector3 DirectionNow();
    /// How much of its light there is: none by day, or below the horizon.
    static float MoonFade();

    void OnCreate() override { instance = this; }
};
