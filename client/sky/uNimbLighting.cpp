/*
 * Reads the artists' curves at the current hour and hands the results to the sky, the flat clouds,
 * the lights of sun and moon, the scene and the global shader values. OnUpdate runs UpdateLighting
 * in each frame, and UpdateLightingEvent runs it as well, for instance when the exposure changes.
 * ComputeLightingParams has to come first there, because the later steps read the lightingColor,
 * skyBrightness, exposureScale and normalizedTime that it leaves behind. A group whose gradient
 * mode is off leaves its part of lightingColor as it was set.
 */
#include "client/sky/uNimbLighting.h"

#include "client/sky/SkyBody.h"
#include "client/sky/uNimbClouds2DTest.h"
#include "client/sky/uNimbPro.h"
#include "client/sky/uNimbTimeline.h"
#include "client/sky/values/HashDataCollect.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Names = HashDataCollect;

// The members are listed by hand here and below, so a field added to one of these structs is not
// described until it is added to its list.
static const auto characterSettings =
    Describe<uNimbLighting::CharacterGradientSettings>("CharacterGradientSettings")
        .Members<&uNimbLighting::CharacterGradientSettings::CharacterShadowIntensity,
                 &uNimbLighting::CharacterGradientSettings::useGradientMode,
                 &uNimbLighting::CharacterGradientSettings::CharacterLightColor,
                 &uNimbLighting::CharacterGradientSettings::CharacterLightIntensity,
                 &uNimbLighting::CharacterGradientSettings::CharacterAmbientColor,
                 &uNimbLighting::CharacterGradientSettings::CharacterDayNightFactor>();
static const auto oceanSettings = Describe<uNimbLighting::OceanGradientSettings>("OceanGradientSettings")
                                      .Members<&uNimbLighting::OceanGradientSettings::useGradientMode,
                                               &uNimbLighting::OceanGradientSettings::OceanSpecularIntensity>();
static const auto sceneSettings =
    Describe<uNimbLighting::SceneLightGradientSettings>("SceneLightGradientSettings")
        .Members<
            &uNimbLighting::SceneLightGradientSettings::useGradientMode,
            &uNimbLighting::SceneLightGradientSettings::MainLightColor,
            &uNimbLighting::SceneLightGradientSettings::MainLightIntensity,
            &uNimbLighting::SceneLightGradientSettings::SkyColor,
            &uNimbLighting::SceneLightGradientSettings::EquatorColor,
            &uNimbLighting::SceneLightGradientSettings::GroundColor,
            &uNimbLighting::SceneLightGradientSettings::FogEnable, &uNimbLighting::SceneLightGradientSettings::FogColor,
            &uNimbLighting::SceneLightGradientSettings::fogMode, &uNimbLighting::SceneLightGradientSettings::FogDensity,
            &uNimbLighting::SceneLightGradientSettings::FogStartDistance,
            &uNimbLighting::SceneLightGradientSettings::FogEndDistance>();
static const auto skySettings =
    Describe<uNimbLighting::SkyGradientSettings>("SkyGradientSettings")
        .Members<
            &uNimbLighting::SkyGradientSettings::useGradientMode, &uNimbLighting::SkyGradientSettings::ExposureCurve,
            &uNimbLighting::SkyGradientSettings::MieCurve, &uNimbLighting::SkyGradientSettings::SunAnisotropyCurve,
            &uNimbLighting::SkyGradientSettings::BloomCurve, &uNimbLighting::SkyGradientSettings::BloomColor,
            &uNimbLighting::SkyGradientSettings::StarIntensity, &uNimbLighting::SkyGradientSettings::DayZenithColor,
            &uNimbLighting::SkyGradientSettings::DayHorizonColor, &uNimbLighting::SkyGradientSettings::NightZenithColor,
            &uNimbLighting::SkyGradientSettings::NightHorizonColor, &uNimbLighting::SkyGradientSettings::ZenithColor,
            &uNimbLighting::SkyGradientSettings::ZenithHeigh, &uNimbLighting::SkyGradientSettings::CloudColor,
            &uNimbLighting::SkyGradientSettings::CloudDensity>();
static const auto skyBrightnesses =
    Describe<uNimbLighting::SkyBrightness>("SkyBrightness")
        .Members<&uNimbLighting::SkyBrightness::daySky, &uNimbLighting::SkyBrightness::nightSky>();
static const auto lightingColors =
    Describe<uNimbLighting::LightingColor>("LightingColor")
        .Members<&uNimbLighting::LightingColor::characterLightColor,
                 &uNimbLighting::LightingColor::characterLightIntensity,
                 &uNimbLighting::LightingColor::characterAmbientLightColor,
                 &uNimbLighting::LightingColor::CharacterDayNightFactor,
                 &uNimbLighting::LightingColor::OceanSpecularIntensity, &uNimbLighting::LightingColor::lightColor,
                 &uNimbLighting::LightingColor::lightIntensity, &uNimbLighting::LightingColor::skyColor,
                 &uNimbLighting::LightingColor::equatorColor, &uNimbLighting::LightingColor::groundColor,
                 &uNimbLighting::LightingColor::fogEnable, &uNimbLighting::LightingColor::fogColor,
                 &uNimbLighting::LightingColor::fogMode, &uNimbLighting::LightingColor::fogDensity,
                 &uNimbLighting::LightingColor::fogStartDistance, &uNimbLighting::LightingColor::fogEndDistance>();
static const auto description =
    Describe<uNimbLighting, Component>("uNimbLighting")
        .Members<&uNimbLighting::instance, &uNimbLighting::CharacterLight, &uNimbLighting::OceanLight,
                 &uNimbLighting::SceneLight, &uNimbLighting::Sky, &uNimbLighting::sunLight, &uNimbLighting::moonLight,
                 &uNimbLighting::normalizedTime, &uNimbLighting::exposureScale, &uNimbLighting::skyBrightness,
                 &uNimbLighting::lightingColor, &uNimbLighting::UpdateLighting,
                 &uNimbLighting::UpdateMaterialUniforms>();

// Writes into the public fields of the other parts. uNimbPro passes its own on in its next
// OnLateUpdate, and that is where a changed exposure raises its events. A part that does not exist
// is skipped.
void uNimbLighting::ComputeSky() const
{
    const float time = normalizedTime;
    if (uNimbPro *sky = uNimbPro::instance.Get())
    {
        sky->exposure = Sky.ExposureCurve.Evaluate(time);
        sky->mieScattering = Sky.MieCurve.Evaluate(time);
        sky->sunAnisotropyFactor = Sky.SunAnisotropyCurve.Evaluate(time);
        sky->starIntensity = Sky.StarIntensity.Evaluate(time);
        sky->dayZenithColor = Sky.DayZenithColor.Evaluate(time);
        sky->dayHorizonColor = Sky.DayHorizonColor.Evaluate(time);
        sky->nightZenithColor = Sky.NightZenithColor.Evaluate(time);
        sky->nightHorizonColor = Sky.NightHorizonColor.Evaluate(time);
        sky->zenithAngleColor = Sky.ZenithColor.Evaluate(time);
        sky->zenithAngleHeight = Sky.ZenithHeigh.Evaluate(time);
    }
    if (uNimbClouds2DTest *clouds = uNimbClouds2DTest::instance.Get())
    {
        clouds->CloudDensity = Sky.CloudDensity.Evaluate(time);
        clouds->MainColor = Sky.CloudColor.Evaluate(time);
        // The fields are plain values; this call is what hands them to the clouds' shader.
        clouds->UpdateProperty();
    }
}

void uNimbLighting::ComputeLightingParams()
{
    // The clock counts hours, so 18 becomes 0.75. Without a clock it is noon, 0.5.
    normalizedTime = uNimbTimeline::instance ? uNimbTimeline::instance->Timeline() / 24 : 0.5f;
    const float time = normalizedTime;
    LightingColor &now = lightingColor;
    // Has to come before exposureScale is worked out below, which reads the exposure that
    // ComputeSky has just written.
    if (Sky.useGradientMode) ComputeSky();
    if (CharacterLight.useGradientMode)
    {
        now.characterLightColor = CharacterLight.CharacterLightColor.Evaluate(time);
        now.characterLightIntensity = CharacterLight.CharacterLightIntensity.Evaluate(time);
        now.characterAmbientLightColor = CharacterLight.CharacterAmbientColor.Evaluate(time);
        now.CharacterDayNightFactor = CharacterLight.CharacterDayNightFactor.Evaluate(time);
    }
    if (OceanLight.useGradientMode) now.OceanSpecularIntensity = OceanLight.OceanSpecularIntensity.Evaluate(time);
    // The power flattens the exposure: 2 gives about 1.32, 1 stays 1 and 0 gives 0. A negative
    // exposure counts as 0, because a negative base with a broken exponent would give NaN. Without
    // a sky the scale is 1.
    exposureScale = uNimbPro::instance ? std::pow(std::max(uNimbPro::instance->exposure, 0.0f), 0.4f) : 1;
    if (SceneLight.useGradientMode)
    {
        // Colour and intensity are both scaled, and the light gets both, so their product grows by
        // the square of the scale: at an exposure of 2 that is 1.32 * 1.32, about 1.74.
        now.lightColor = SceneLight.MainLightColor.Evaluate(time) * exposureScale;
        now.lightIntensity = SceneLight.MainLightIntensity.Evaluate(time) * exposureScale;
        now.skyColor = SceneLight.SkyColor.Evaluate(time) * exposureScale;
        now.equatorColor = SceneLight.EquatorColor.Evaluate(time) * exposureScale;
        now.groundColor = SceneLight.GroundColor.Evaluate(time) * exposureScale;
        now.fogEnable = SceneLight.FogEnable;
        // The fog, unlike the colours above, is not scaled by the exposure.
        now.fogColor = SceneLight.FogColor.Evaluate(time);
        now.fogMode = SceneLight.fogMode;
        now.fogDensity = SceneLight.FogDensity;
        now.fogStartDistance = SceneLight.FogStartDistance;
        now.fogEndDistance = SceneLight.FogEndDistance;
    }
    const float day = uNimbSun::DayTimeBrightness();
    // The two parts overlap at dusk and dawn and do not add up to 1. A day brightness of 0.1 gives
    // 0.4 for the day and 0.9 for the night; from 0.25 on, the day's part is full.
    skyBrightness = {std::min(day * 4, 1.0f), 1 - day};
}

/// Takes the light of the sun or the moon that counts, unless another has been given.
template <class T>
static void TakeLight(Ref<Light> &aLight, const Ref<T> &aBody)
{
    // Null when there is no light yet, or when the light's owner has no T, which is how a light
    // that was given by hand is recognised.
    const T *own = aLight ? aLight->Owner().Get<T>() : nullptr;
    // A light is taken when there is none, or when the present one belongs to a sun or moon that
    // no longer counts. A light given by hand stays.
    if (aBody && (!aLight || (own && !own->Counts()))) aLight = aBody->Light();
}

void uNimbLighting::UpdateLighting()
{
    // Returns before any light, scene value or shader value is touched, as these are shared.
    if (!Counts()) return;
    ComputeLightingParams();
    // Done in each run and not just once, so that the lights follow when another sun or moon
    // becomes the one that counts.
    TakeLight(sunLight, uNimbSun::instance);
    TakeLight(moonLight, uNimbMoon::instance);
    // Parts of the day: 0.225 * 24 is 5.4, or 5:24, and 0.775 * 24 is 18.6, or 18:36. Both limits
    // belong to the day.
    constexpr float SUNRISE = 0.225f, SUNSET = 0.775f;
    const bool isDay = normalizedTime >= SUNRISE && normalizedTime <= SUNSET;
    // Sun and moon get the same intensity; they differ in how far the colour is dimmed by aPart. A
    // light that is switched off still gets its values, so it is up to date when its turn comes.
    const auto shine = [&](const Ref<Light> &aLight, float aPart, bool aIsOn)
    {
        if (!aLight) return;
        aLight->Intensity = lightingColor.lightIntensity;
        aLight->Color = lightingColor.lightColor * aPart;
        aLight->SetEnabled(aIsOn);
    };
    shine(sunLight, skyBrightness.daySky, isDay);
    // Takes the opposite of the sun's condition, so of the two lights just one is on at a time, if
    // both exist.
    shine(moonLight, skyBrightness.nightSky * uNimbMoon::MoonFade(), !isDay);
    // With the mode off, the scene keeps its own surroundings, while sun and moon still shine by
    // whatever lightingColor holds.
    if (SceneLight.useGradientMode) UpdateScene();
    UpdateMaterialUniforms();
}

void uNimbLighting::UpdateScene() const
{
    // The namespace is needed, because the member SceneLight of this class hides the type of the
    // same name.
    Engine::SceneLight &scene = *Engine::SceneLight::Current();
    const LightingColor &now = lightingColor;
    scene.Sky = now.skyColor;
    // Sides and ground go with the three-coloured ambient light, which Begin asks for. In another
    // mode the sky colour is set and the rest, fog included, stays as it is in the scene.
    if (scene.Ambient != Engine::SceneLight::EAmbient::THREE) return;
    scene.Sides = now.equatorColor;
    scene.Ground = now.groundColor;
    scene.HasFog = now.fogEnable;
    scene.FogColor = now.fogColor;
    scene.Fog = now.fogMode;
    scene.FogDensity = now.fogDensity;
    scene.FogStart = now.fogStartDistance;
    scene.FogEnd = now.fogEndDistance;
}

// Computes nothing for the hour itself but sends what ComputeLightingParams left last, so a caller
// who has changed the hour has to run that first.
void uNimbLighting::UpdateMaterialUniforms() const
{
    const LightingColor &now = lightingColor;
    const Color light = now.characterLightColor * now.characterLightIntensity,
                all = light + now.characterAmbientLightColor;
    // The usual weights for perceived brightness; they add up to 1, so grey keeps its value. White
    // light at 1.5 with an ambient of 0.2 in each channel gives 1.7. This is sent below as the
    // characters' light intensity, in place of the value of their intensity curve.
    const float bright = 0.299f * all.r + 0.587f * all.g + 0.114f * all.b;
    // The colour of the sky runs a little ahead of the hour.
    const Color sun = SceneLight.MainLightColor.Evaluate(std::clamp((normalizedTime + 0.004f) * 1.05f, 0.0f, 1.0f));

    PropertyMap<Vector4> &vectors = ShaderValues::Global.Vectors;
    PropertyMap<float> &floats = ShaderValues::Global.Floats;
    // The sun's colour was read slightly late in the day: at 0.5 it is that of (0.5 + 0.004) *
    // 1.05, about 0.529, and from about 0.948 on it is that of the end. It comes from the gradient
    // even when the scene's gradient mode is off. The power makes strong light much stronger, 1.5
    // becoming about 2.44, and a negative intensity counts as 0 to keep NaN out of the shaders.
    vectors.Set(Names::UNimbLightColor,
                Vector4(sun * (exposureScale * std::pow(std::max(now.lightIntensity, 0.0f), 2.2f))));
    floats.Set(Names::CharacterShadowIntensity, CharacterLight.CharacterShadowIntensity);
    // This and the next three values are fixed and do not follow the hour.
    floats.Set(Names::CharacterMainSceneShadowIntensity, 0.6f);
    vectors.Set(Names::CharacterMainSceneLightColor, {1.0625f, 1.0625f, 1.0625f, 1});
    vectors.Set(Names::CharacterMainSceneAmbientColor, {0.65f, 0.65f, 0.65f, 1});
    floats.Set(Names::CharacterMainSceneLightIntensity, 1.7125f);
    vectors.Set(Names::CharacterLightColor, Vector4(light));
    vectors.Set(Names::CharacterAmbientLightColor, Vector4(now.characterAmbientLightColor));
    floats.Set(Names::CharacterLightIntensity, bright);
    // Under water, half of the brightness worked out above.
    floats.Set(Names::OceanUnderSeaLightIntensity, bright * 0.5f);
    floats.Set(Names::OceanSpecularDayNightFactor, now.OceanSpecularIntensity);
    floats.Set(Names::CharacterDayNightFactor, now.CharacterDayNightFactor);
}

void uNimbLighting::SetSunIntensity(float v)
{
    // The new value is stored before the event goes out, so a listener that sets the same value
    // again does not raise it a second time. The field serves just to notice a change; the light
    // itself takes its intensity from lightingColor.
    if (std::exchange(m_SunIntensity, v) != v) uNimbInternal::UpdateLightingEvent();
}

void uNimbLighting::SetMoonIntensity(float v)
{
    if (std::exchange(m_MoonIntensity, v) != v) uNimbInternal::UpdateLightingEvent();
}

void uNimbLighting::OnEnable()
{
    // Has to be matched by the same Bind in OnDisable, or the event would go on calling a part
    // that is disabled.
    uNimbInternal::UpdateLightingEvent += Bind(this, &uNimbLighting::UpdateLighting);
    SkyPart::OnEnable();
}

void uNimbLighting::Begin()
{
    // Starts both memories at the present intensity, so the first OnUpdate raises no event unless
    // the intensity has changed by then.
    m_SunIntensity = m_MoonIntensity = lightingColor.lightIntensity;
    // UpdateScene sets sides, ground and fog in this mode only.
    if (SceneLight.useGradientMode) Engine::SceneLight::Current()->Ambient = Engine::SceneLight::EAmbient::THREE;
}

void uNimbLighting::OnDisable()
{
    uNimbInternal::UpdateLightingEvent -= Bind(this, &uNimbLighting::UpdateLighting);
    SkyPart::OnDisable();
}

void uNimbLighting::OnUpdate()
{
    if (!Counts()) return;
    // Compares the intensity that the last UpdateLighting left, so a change by the curve reaches
    // the event's listeners one update later.
    SetSunIntensity(lightingColor.lightIntensity);
    SetMoonIntensity(lightingColor.lightIntensity);
    // Runs even if no event was raised, because colours, hour and curves can change while the
    // intensity stays the same.
    UpdateLighting();
}
