#pragma once

#include "client/sky/CloudLayer.h"
#include "client/sky/SkyPart.h"
#include "engine/animation/AnimationCurve.h"
#include "engine/animation/Gradient.h"

/// Clouds that drift over the sky, with the colours of the hour.
class SkyDomeClouds : public SkyPart<SkyDomeClouds, CloudLayer>
{
public:
    // Over the day, from 0 to 1.
    Engine::Gradient DarknessGradientColor, BrightGradientColor, CloudColorGradientColor;
    Engine::AnimationCurve CovarageT;

    float CloudSpeed = 0, CloudDirection = 0, HeightOffset = 0, ColorCorrection = 1;
    /// How far they have drifted, in parts of a round.
    float CloudPosition = 0;
    /// The hour, where the sky has no clock.
    float TIME_of_DAY = 6;
    float GradientTime = 0.5f, LastGradientTime = -1;

    Engine::Material *CloudMatInstance() const { return GetMaterial(); }
    /// Tells the shader what does not go by the hour.
    void UpdateBaseProperty();
    void UpdateRealData();

    // Lights up a part of them, as lightning does: by a picture of many frames in columns and rows.
    void EnableLightState();
    void DisableLightState();
    void SetLightColorValue(const Engine::Color &lightColor, const Engine::Color &darkColor);
    void SetLightValue(float lightStrength, float growLightStrength, float lightRangeStrength, float darkStrength);
    void SetLightMaskSequence(int32_t sequenceX, int32_t sequenceY);
    void SetLightMaskID(int32_t index);
    void SetLightMaskTex(Engine::Texture *texture);

    void OnCreate() override;

protected:
    void Prepare() override;

private:
    struct Look
    {
        Engine::Color Dark, Bright, Edge;
        float Cover = 0;
        bool operator==(const Look &) const = default;
    };
    /// As it was told last. What a script tells the material itself holds until this changes, or the hour.
    Look mLook;
};
