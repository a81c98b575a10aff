#pragma once

#include "client/sky/SkyPart.h"
#include "engine/animation/AnimationCurve.h"
#include "engine/animation/Gradient.h"
#include "engine/render/Light.h"
#include "engine/render/SceneLight.h"

/// The light of each hour: on the sky, on characters, on the sea and on all else. Artists draw it as colours and curves
/// over the day, from 0 to 1.
class uNimbLighting : public SkyPart<uNimbLighting>
{
public:
    struct CharacterGradientSettings
    {
        float CharacterShadowIntensity = 1;
        /// Otherwise, the colours of `lightingColor` hold as they are; so for the others.
        bool useGradientMode = false;
        Engine::Gradient CharacterLightColor;
        Engine::AnimationCurve CharacterLightIntensity = Engine::AnimationCurve::Constant(1);
        Engine::Gradient CharacterAmbientColor;
        /// 0 by day and 1 by night, say.
        Engine::AnimationCurve CharacterDayNightFactor;
    };
    struct OceanGradientSettings
    {
        bool useGradientMode = false;
        Engine::AnimationCurve OceanSpecularIntensity = Engine::AnimationCurve::Constant(1);
    };
    struct SceneLightGradientSettings
    {
        bool useGradientMode = false;
        Engine::Gradient MainLightColor;
        Engine::AnimationCurve MainLightIntensity = Engine::AnimationCurve::Constant(1);
        Engine::Gradient SkyColor, EquatorColor, GroundColor;
        bool FogEnable = false;
        Engine::Gradient FogColor;
        Engine::SceneLight::EFog fogMode = Engine::SceneLight::EFog::LINEAR;
        float FogDensity = 0.01f, FogStartDistance = 20, FogEndDistance = 200;
    };
    struct SkyGradientSettings
    {
        bool useGradientMode = false;
        Engine::AnimationCurve ExposureCurve = Engine::AnimationCurve::Constant(1),
                               MieCurve = Engine::AnimationCurve::Constant(1),
                               SunAnisotropyCurve = Engine::AnimationCurve::Constant(0.76f);
        Engine::AnimationCurve BloomCurve; // for artists' notes, as is its colour: nothing goes by them
        Engine::Gradient BloomColor;
        Engine::AnimationCurve StarIntensity = Engine::AnimationCurve::Constant(1);
        Engine::Gradient DayZenithColor, DayHorizonColor, NightZenithColor, NightHorizonColor, ZenithColor;
        Engine::AnimationCurve ZenithHeigh;
        /// The colours of the flat clouds of `uNimbClouds2DTest`.
        Engine::Gradient CloudColor;
        Engine::AnimationCurve CloudDensity = Engine::AnimationCurve::Constant(0.75f);
    };
    struct SkyBrightness
    {
        float daySky = 1, nightSky = 0;
    };
    /// The light of this hour.
    struct LightingColor
    {
        Engine::Color characterLightColor;
        float characterLightIntensity = 1;
        Engine::Color characterAmbientLightColor{0, 0, 0, 1};
        float CharacterDayNightFactor = 0, OceanSpecularIntensity = 1;
        Engine::Color lightColor;
        float lightIntensity = 1;
        Engine::Color skyColor, equatorColor, groundColor;
        bool fogEnable = false;
        Engine::Color fogColor;
        Engine::SceneLight::EFog fogMode = Engine::SceneLight::EFog::LINEAR;
        float fogDensity = 0.01f, fogStartDistance = 20, fogEndDistance = 200;
    };

    CharacterGradientSettings CharacterLight;
    OceanGradientSettings OceanLight;
    SceneLightGradientSettings SceneLight;
    SkyGradientSettings Sky;

    /// The lights of the sky's sun and moon.
    Engine::Ref<Engine::Light> sunLight, moonLight;
    /// How much of the day is over, from 0 to 1: half, where there is no clock.
    float normalizedTime = 0.5f;
    float exposureScale = 1;
    SkyBrightness skyBrightness;
    LightingColor lightingColor;

    /// Reads them at this hour.
    void ComputeLightingParams();
    /// The same, and lets sun, moon, surroundings and shaders shine like that.
    void UpdateLighting();
    void UpdateMaterialUniforms() const;

    void SetSunIntensity(float v);
    void SetMoonIntensity(float v);

    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;

protected:
    void Begin() override;

private:
    void ComputeSky() const;
    void UpdateScene() const;

    float m_SunIntensity = 0, m_MoonIntensity = 0;
};
