/*
 * Brings the sky's values to the shaders and draws the stars and the pictures that the sky is made
 * from. In each frame OnLateUpdate first tells uNimbInternal the values with Push, whose events
 * may call back into UpdateMaterialUniform, and then lets Publish write the global shader values
 * and report whether they changed. Show runs before drawing and redraws the sky's picture if
 * mIsOld is set, which both Publish and UpdatePrecomputeData do. Quality decides whether HDR and
 * stars are allowed at all.
 */
#include "client/sky/uNimbPro.h"

#include "client/sky/SkyBody.h"
#include "client/sky/uNimbReflectionProbeUpdater.h"
#include "client/sky/uNimbTimeline.h"
#include "client/sky/values/HashDataCollect.h"
#include "engine/core/Describe.h"
#include "engine/render/SceneLight.h"
#include "engine/scene/Frame.h"
#include "engine/scene/GameEnd.h"

#include <cmath>

using namespace Engine;
using Names = HashDataCollect;

static const auto states =
    Describe<DayNightState>("DayNightState")
        .Members<DayNightState::Other, DayNightState::Noon, DayNightState::Afternoon, DayNightState::Day2Night,
                 DayNightState::Night, DayNightState::Morning, DayNightState::Night2Day,
                 DayNightState::Battle_Day2Night, DayNightState::Battle_Night2Day>();
static const auto qualities =
    Describe<uNimbPro::UNimbQuality>("UNimbQuality")
        .Members<uNimbPro::UNimbQuality::Low, uNimbPro::UNimbQuality::Meidum, uNimbPro::UNimbQuality::High>();
static const auto nights = Describe<uNimbPro::ENightSky>("uNimbPro.ENightSky")
                               .Members<uNimbPro::ENightSky::Static, uNimbPro::ENightSky::Rotation>();
static const auto others =
    Describe<uNimbPro::OtherSettings>("uNimbPro.OtherSettings")
        .Members<&uNimbPro::OtherSettings::currentDayNightState, &uNimbPro::OtherSettings::HDRMode,
                 &uNimbPro::OtherSettings::SkyboxMaterial_All, &uNimbPro::OtherSettings::SkyboxMaterial_Day,
                 &uNimbPro::OtherSettings::SkyboxMaterial_Night>();
static const auto precompute =
    Describe<uNimbPro::PrecomputeParams>("uNimbPro.PrecomputeParams")
        .Members<&uNimbPro::PrecomputeParams::enableUseData, &uNimbPro::PrecomputeParams::PrecomputedInscatter,
                 &uNimbPro::PrecomputeParams::PrecomputedInscatterH, &uNimbPro::PrecomputeParams::PrecomputedInscatterL,
                 &uNimbPro::PrecomputeParams::atmosphereThickness, &uNimbPro::PrecomputeParams::wavelengths,
                 &uNimbPro::PrecomputeParams::skyTint, &uNimbPro::PrecomputeParams::inscatterAltitudeSample>();
static const auto description =
    Describe<uNimbPro, Component>("uNimbPro")
        .Members<&uNimbPro::instance, &uNimbPro::QualityLv, &uNimbPro::skyQueue, &uNimbPro::disableSunDisk,
                 &uNimbPro::other, &uNimbPro::precomputeParams, &uNimbPro::precomputeMaterial, &uNimbPro::starMesh,
                 &uNimbPro::starMaterial, &uNimbPro::exposure, &uNimbPro::mieScattering, &uNimbPro::sunAnisotropyFactor,
                 &uNimbPro::sunSize, &uNimbPro::starIntensity, &uNimbPro::outerSpaceIntensity, &uNimbPro::moonSize,
                 &uNimbPro::moonBrightness, &uNimbPro::nightSkyMode, &uNimbPro::mieShininess,
                 &uNimbPro::rayleighShininess, &uNimbPro::dayZenithColor, &uNimbPro::dayHorizonColor,
                 &uNimbPro::zenithAngleColor, &uNimbPro::sunColor, &uNimbPro::zenithAngleHeight,
                 &uNimbPro::nightZenithColor, &uNimbPro::nightHorizonColor, &uNimbPro::moonInnerCorona,
                 &uNimbPro::moonOuterCorona>()
        .Members<&uNimbPro::UpdatePrecomputeData, &uNimbPro::SetSkyboxMaterial, &uNimbPro::SetHighQualityLv,
                 &uNimbPro::SetMediumQualityLv, &uNimbPro::SetLowQualityLv, &uNimbPro::UpdateMaterialUniform>()
        .Derived<&uNimbPro::HDRMode, &uNimbPro::SetHDRMode>();
// The call is made for its effect, while statics are set up; the comma gives the flag a value to
// hold.
static const bool registered = (GameEnd::Restore<&uNimbPro::QualityLv, &uNimbPro::skyQueue>(), true);

namespace
{
// Show uses the same number as the width of the sky's own picture, which is therefore square.
constexpr int32_t INSCATTER_HEIGHT = 128; // pixels of each picture of how the air scatters light

/// Where the moon's shadow begins and ends, and how broad it is there.
Vector3 MoonShadow()
{
    if (!uNimbTimeline::instance) return {0, 1, 0};
    // At exactly 90 degrees the cosine is practically 0 and the shadow would have no breadth, so
    // 91 is taken, which leaves about 0.0003 after squaring.
    const float told = uNimbTimeline::instance->sunAndMoon.moonShadowAngle, angle = told == 90 ? 91 : told;
    const float width = std::cos(glm::radians(angle));
    // The outer two are 0 or 1 by the quarter in which the angle lies, and the middle one is the
    // squared cosine: 60 gives {0, 0.25, 1}, 120 gives {1, 0.25, 1}, -60 gives {1, 0.25, 0} and
    // -120 gives {0, 0.25, 0}.
    return {angle > 90 || (angle >= -90 && angle < 0), width * width, angle >= 0};
}

Vector3 MoonShadowRotation()
{
    if (!uNimbTimeline::instance) return {0, 1, 0};
    const float degrees = uNimbTimeline::instance->sunAndMoon.moonShadowRotation, turn = glm::radians(degrees);
    // Sine and cosine, and the plain degrees as well. The value used without a clock equals a turn
    // of 0 degrees.
    return {std::sin(turn), std::cos(turn), degrees};
}
}

void uNimbPro::UpdateKeywords() const
{
    ShaderValues &all = ShaderValues::Global;
    all.SetKeyword("UNIMB_HDR_MODE", other.HDRMode);
    all.SetKeyword("UNIMB_MULTISAMPLE", false);
    all.SetKeyword("UNIMB_SUNDISK", !disableSunDisk);
    all.SetKeyword("USER_DATA", precomputeParams.enableUseData);
}

void uNimbPro::SetHDRMode(bool v)
{
    // Stored even when this part is covered, while the shared state below is then left alone. At
    // low quality the result is false whatever was asked for, and the wish is not kept: after the
    // quality is raised, the mode has to be set again.
    other.HDRMode = v && Lv_HDREnabled;
    if (IsCovered()) return;
    uNimbInternal::SetHDRMode(other.HDRMode);
    UpdateKeywords();
}

// Bound in Begin. Sends what OnLateUpdate does not: the pictures of the air, the keywords and, by
// way of the event, the turn of the stars.
void uNimbPro::TellShaders()
{
    if (!Counts()) return;
    UpdatePrecomputeData();
    // Setting the mode to its own value is not idle: it is checked against the quality again, and
    // the keywords are sent.
    SetHDRMode(other.HDRMode);
    uNimbInternal::UpdateTimelineEvent(); // tells shaders how the stars are turned
}

// Makes the picture on the first call and draws over the same one later, so aWidth counts only the
// first time. Both callers make sure that there is a precomputeMaterial, since it is used here
// without a check.
void uNimbPro::Work(Ref<RenderTexture> &aPicture, int32_t aWidth, int32_t aPass) const
{
    constexpr TargetForm::EFormat HALF = TargetForm::EFormat::HALF;
    if (!aPicture)
        aPicture = New<RenderTexture>(
            "Sky", TargetForm{.Width = aWidth,
                              .Height = INSCATTER_HEIGHT,
                              .Format = TargetForm::IsSupported(HALF) ? HALF : TargetForm::EFormat::USUAL,
                              .HasDepth = false});
    aPicture->Fill(nullptr, precomputeMaterial.Get(), aPass);
}

void uNimbPro::UpdatePrecomputeData()
{
    if (IsCovered()) return;
    // Rayleigh's law: short waves are scattered more, by the fourth power. So much is it in a kilometre at sea level,
    // with waves in thousandths of a millimetre. The tint moves them about the usual ones.
    const PrecomputeParams &air = precomputeParams;
    // A tint of 0.5 in each channel changes nothing. A red of 1 gives +0.5, which shortens that
    // wave by 75: 680 becomes 605, and so red is scattered more.
    const Vector3 tint = Vector3(air.skyTint.r, air.skyTint.g, air.skyTint.b) - 0.5f;
    // From millionths to thousandths of a millimetre. The lower limit of 0.2 keeps the division by
    // the fourth power below from running towards infinity.
    const Vector3 waves = glm::max((air.wavelengths - tint * 150.0f) / 1000.0f, 0.2f);
    const float thickness = std::max(air.atmosphereThickness, 0.0f);
    const bool hasAir = !air.enableUseData || air.PrecomputedInscatter; // without it, only the hour's colours are there
    ShaderValues &all = ShaderValues::Global;
    // For a wave of 0.68 and a thickness of 1 this is 0.00124 / 0.214, about 0.0058; for 0.605 it
    // is about 0.0093. The fourth number is 1 or 0 and tells whether there is air.
    all.Vectors["_uNimbRayleigh"] = Vector4(0.00124f * thickness / (waves * waves * waves * waves), hasAir);

    std::array<Ref<Texture>, 3> pictures{air.PrecomputedInscatter, air.PrecomputedInscatterH,
                                         air.PrecomputedInscatterL};
    // Without given data, one picture is worked out, 32 by 128, and stands in for all three. If
    // the material is missing too, the given pictures are passed on, even if they are empty.
    if (!air.enableUseData && precomputeMaterial)
    {
        Work(mInscatter, 32, 0);
        pictures.fill(mInscatter);
    }
    all.Textures[Names::UNimbInscatter] = pictures[0];
    all.Textures[Names::UNimbInscatterH] = pictures[1];
    all.Textures[Names::UNimbInscatterL] = pictures[2];
    // Set by hand, because Publish notices only what changes during its own run, and these values
    // were written outside it.
    mIsOld = true;
}

void uNimbPro::SetSkyboxMaterial()
{
    if (IsCovered()) return;
    using enum DayNightState;
    const DayNightState state = other.currentDayNightState;
    const bool isDay = state == Noon || state == Afternoon;
    // Noon and Afternoon take the day's material and Night its own; the remaining states, such as
    // Morning and the changes between day and night, take the one for all.
    SceneLight::Current()->Skybox = isDay            ? other.SkyboxMaterial_Day
                                    : state == Night ? other.SkyboxMaterial_Night
                                                     : other.SkyboxMaterial_All;
}

void uNimbPro::SetQuality(UNimbQuality aQuality)
{
    QualityLv = aQuality;
    // Low allows neither HDR nor stars, Meidum allows HDR alone, and High allows both.
    Lv_HDREnabled = aQuality != UNimbQuality::Low;
    Lv_StarEnabled = aQuality == UNimbQuality::High;
    uNimbReflectionProbeUpdater *updater = uNimbReflectionProbeUpdater::instance.Get();
    if (!updater) return;
    // The updater knows two levels, so Meidum counts as high for it.
    if (Lv_HDREnabled) updater->SetHighQualityLv();
    else updater->SetLowQualityLv();
}

// Writes the values from this part's fields and tells whether any shader value became different,
// by comparing the version before and after.
bool uNimbPro::Publish()
{
    ShaderValues &all = ShaderValues::Global;
    const uint64_t before = all.Version();
    // The fourth power holds the night back until it is nearly dark: at a day brightness of 0.5 it
    // is just 0.0625.
    const float day = uNimbSun::DayTimeBrightness(), night = std::pow(1 - day, 4.0f), moon = uNimbMoon::MoonFade();
    const auto corona = [&](const Color &aColor, float aStrength, float aReach) {
        // The alpha of a corona's colour is its size and not its opacity. It divides the reach, so
        // with a reach of 400 an alpha of 0.5 gives 800 and an alpha of 1 gives 400; the lower
        // limit avoids a division by 0.
        return Vector4(Vector3(aColor.r, aColor.g, aColor.b) * (moon * aStrength), aReach / std::max(aColor.a, 0.001f));
    };
    // The fourth root, but at least 1: a thickness of 16 gives 2, and thin air gives 1. It dims
    // only the deferred horizon colour further down.
    const float thickness = std::max(std::pow(precomputeParams.atmosphereThickness, 0.25f), 1.0f);

    PropertyMap<Vector4> &vectors = all.Vectors;
    PropertyMap<float> &floats = all.Floats;
    vectors.Set(Names::UNimbExposure_MieG_MieScale, {exposure, sunAnisotropyFactor, mieScattering, 0});
    vectors.Set(Names::UNimbSunDirSize, Vector4(uNimbSun::DirectionNow(), sunSize));
    // The moon's size goes out inverted, unlike the sun's: 0.2 becomes 40, and a larger moon gives
    // a smaller number.
    vectors.Set(Names::UNimbMoonDirSize, Vector4(uNimbMoon::DirectionNow(), 8 / std::max(moonSize, 0.001f)));
    vectors.Set(Names::UNimbMoonShadow, Vector4(MoonShadow(), 0));
    vectors.Set(Names::UNimbMoonShadowRotation, Vector4(MoonShadowRotation(), 0));
    floats.Set(Names::UNimbMoonBrightness, moonBrightness);
    floats.Set(Names::UNimbZenithAngleHeigh, zenithAngleHeight);
    floats.Set(Names::UNimbMieShiness, mieShininess);
    floats.Set(Names::UNimbReyShiness, rayleighShininess);
    vectors.Set(Names::UNimbNightParams, {night, moon, night * outerSpaceIntensity, 0});
    vectors.Set(Names::UNimbDayZenithColor, Vector4(dayZenithColor));
    vectors.Set(Names::UNimbDayHorizonColor, Vector4(dayHorizonColor));
    vectors.Set(Names::UNimbZenithAngleColor, Vector4(zenithAngleColor));
    vectors.Set(Names::UNimbSunColor, Vector4(sunColor));
    // The zenith fades in evenly as the day goes, the horizon by the fourth power: at a day
    // brightness of 0.5 their factors are 0.125 and about 0.031.
    vectors.Set(Names::UNimbNightZenithColor, Vector4(nightZenithColor) * ((1 - day) * 0.25f));
    vectors.Set(Names::UNimbNightHorizonColor, Vector4(nightHorizonColor) * (night * 0.5f));
    vectors.Set(Names::UNimbMoonInnerCorona, corona(moonInnerCorona, 1, 400));
    vectors.Set(Names::UNimbMoonOuterCorona, corona(moonOuterCorona, 0.25f, 4));
    floats.Set(Names::UNimbStarIntensity, starIntensity * 5);
    // Without a clock, the moon's own rotation turns the stars. It is done before the version is
    // compared, so that a turn counts as a change.
    if (!uNimbTimeline::instance && uNimbMoon::instance)
        uNimbInternal::SetSpaceAndStarRotation(uNimbMoon::instance->Transform().Rotation());
    vectors.Set(Names::UNimbNightHorizonColorDeferred, Vector4(nightHorizonColor) * (0.5f * night / thickness));
    const bool isNew = all.Version() != before;
    // Added to the mark and not put in its place, since Publish can run several times before Show:
    // a later run that finds nothing new must not wipe out an earlier change.
    mIsOld |= isNew;
    return isNew;
}

void uNimbPro::UpdateMaterialUniform()
{
    if (!Counts()) return;
    Publish();
    // Goes out even if Publish found nothing new, unlike in OnLateUpdate.
    uNimbInternal::UpdateProbeEvent();
}

void uNimbPro::OnCreate()
{
    SkyPart::OnCreate();
    // Sets the flags for HDR and stars from the chosen quality; SetHDRMode and Show go by them.
    SetQuality(QualityLv);
}

void uNimbPro::OnEnable()
{
    uNimbInternal::UpdateAtmosphereEvent += Bind(this, &uNimbPro::UpdateMaterialUniform);
    Frame::On(EPhase::BEFORE_DRAW, Bind(this, &uNimbPro::Show)); // draws also in the frame in which it is made
    SkyPart::OnEnable();
}

void uNimbPro::Begin()
{
    ShaderValues::Tell(Bind(this, &uNimbPro::TellShaders));
    Push();
    SetSkyboxMaterial();
}

void uNimbPro::OnDisable()
{
    uNimbInternal::UpdateAtmosphereEvent -= Bind(this, &uNimbPro::UpdateMaterialUniform);
    Frame::Off(EPhase::BEFORE_DRAW, Bind(this, &uNimbPro::Show));
    SkyPart::OnDisable();
}

// Each setter may call listeners at once, while uNimbInternal still holds old values for the lines
// that follow. Publish is not troubled by that, as it reads this part's own fields.
void uNimbPro::Push() const
{
    uNimbInternal::SetNightSkyMode(int32_t(nightSkyMode));
    uNimbInternal::SetExposure(exposure);
    uNimbInternal::SetMieScattering(mieScattering);
    uNimbInternal::SetSunAnisotropyFactor(sunAnisotropyFactor);
    uNimbInternal::SetSunSize(sunSize);
    uNimbInternal::SetNightZenithColor(nightZenithColor);
    uNimbInternal::SetNightHorizonColor(nightHorizonColor);
    uNimbInternal::SetStarIntensity(starIntensity);
    uNimbInternal::SetOuterSpaceIntensity(outerSpaceIntensity);
    uNimbInternal::SetMoonInnerCorona(moonInnerCorona);
    uNimbInternal::SetMoonOuterCorona(moonOuterCorona);
    uNimbInternal::SetMoonSize(moonSize);
    uNimbInternal::SetAtmosphereThickness(precomputeParams.atmosphereThickness);
    uNimbInternal::SetWavelengths(precomputeParams.wavelengths);
    uNimbInternal::SetSkyTint(precomputeParams.skyTint);
    uNimbInternal::SetInscatterAltitudeSample(precomputeParams.inscatterAltitudeSample);
}

void uNimbPro::OnLateUpdate()
{
    if (!Counts()) return;
    // If this raises UpdateAtmosphereEvent, the values are published and the probe is called from
    // there, and the Publish below then finds nothing more to tell. It still catches what Push
    // leaves out, such as dayZenithColor or the direction of the sun.
    Push();
    if (Publish()) uNimbInternal::UpdateProbeEvent(); // clips, scripts and the hour change values without a word
}

void uNimbPro::Show()
{
    if (!Counts()) return;
    if (starMesh && starMaterial && starIntensity > 0.1f && Lv_StarEnabled)
        mStars.Show(starMesh.Get(), starMaterial.Get());
    // The order matters: without a material the mark is not cleared, so the picture is drawn as
    // soon as there is one.
    if (!precomputeMaterial || !std::exchange(mIsOld, false)) return;
    Work(mSky, INSCATTER_HEIGHT, 1);
    ShaderValues::Global.Textures["_uNimbSky"] = mSky;
}

void uNimbPro::OnDestroy()
{
    // These two were made by Work and belong to this part. The pictures given in precomputeParams
    // do not, and are left alone.
    DestroyNow(mInscatter);
    DestroyNow(mSky);
}
