// What the shaders of a scene are told about its surroundings and its background, in every frame.
#pragma once

#include "engine/animation/AnimationCurve.h"
#include "engine/render/ReflectionProbe.h"

/// The box in which a probe's picture was taken, for shaders that mirror a room as it is.
class ReflectionInfo : public Engine::Component
{
public:
    /// The object of a probe.
    Engine::Ref<Engine::Transform> reflectionProbe;
    Engine::Ref<Engine::ReflectionProbe> rp;

    void UpdateProjectionBox();

    void OnUpdate() override { UpdateProjectionBox(); }
};

/// How the picture behind a scene lies: how much of its height is seen, from where on, and how it is turned.
class CameraForwardInfo : public Engine::Component
{
public:
    float bgVTile = 0.8f, bgVOffset = 0.2f, rollRate = 0;
    /// Artists' notes on how that was chosen.
    Engine::AnimationCurve cameraForward2UVOffset;
    float maxCameraPicthAngle = 14, maxCameraPitchOffset = 0.217f;

    void OnUpdate() override;
};
