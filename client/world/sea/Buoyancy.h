#pragma once

#include "engine/scene/Transform.h"

/// Lets its object float: in every frame, it is as high as the sea is there. The sea's material has the same fields,
/// which should have the same values.
class Buoyancy : public Engine::Component
{
public:
    float _WaveLength = 12; // each wave has its own multiple of this and the next ones
    float _Amplitude = 0.8f;
    float _Steepness = 1;
    float _WaveSpeed = 100;
    float _WindDirection = 1; // radians
    float _NumberOfSummedWaves = 12;
    static constexpr float PI = 3.141593f;

    /// How high the sea is at that place now: eight waves together.
    float MF_GerstnerWave_Combined(const Engine::Vector3 &worldPos) const;
    /// One of them: how far it carries a point of the water, and which way that looks.
    static void MF_GerstnerWave(float waveLength, float numWaves, float steepness, float windDir, float waveSpeed,
                                float amplitude, const Engine::Vector2 &direction, const Engine::Vector3 &worldPos,
                                Engine::Vector3 &Displacement, Engine::Vector3 &Normal);
    /// Turned about the centre by so many radians.
    static Engine::Vector2 CustomRotator(const Engine::Vector2 &inputDir, const Engine::Vector2 &center, float windDir);

    void OnUpdate() override;
};
