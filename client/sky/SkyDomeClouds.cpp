/*
 * Feeds the material of the clouds with colours, cover, drift and lightning. What goes by the hour
 * passes through UpdateRealData, at creation and again in each Prepare, which also moves the
 * clouds on. What doesn't is written by UpdateBaseProperty, at creation; whoever changes those
 * fields later has to call it again. The methods for lightning write straight into the material
 * and keep no copy, so without a material their values are lost.
 */
#include "client/sky/SkyDomeClouds.h"

#include "client/sky/uNimbTimeline.h"
#include "client/sky/values/HashDataCollect.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"

#include <cmath>

using namespace Engine;
using Names = HashDataCollect;

static const auto description =
    Describe<SkyDomeClouds, CloudLayer>("SkyDomeClouds")
        .Members<&SkyDomeClouds::instance, &SkyDomeClouds::DarknessGradientColor, &SkyDomeClouds::BrightGradientColor,
                 &SkyDomeClouds::CloudColorGradientColor, &SkyDomeClouds::CovarageT, &SkyDomeClouds::CloudSpeed,
                 &SkyDomeClouds::CloudDirection, &SkyDomeClouds::HeightOffset, &SkyDomeClouds::ColorCorrection,
                 &SkyDomeClouds::CloudPosition, &SkyDomeClouds::TIME_of_DAY, &SkyDomeClouds::GradientTime,
                 &SkyDomeClouds::LastGradientTime>()
        .Members<&SkyDomeClouds::UpdateBaseProperty, &SkyDomeClouds::UpdateRealData, &SkyDomeClouds::EnableLightState,
                 &SkyDomeClouds::DisableLightState, &SkyDomeClouds::SetLightColorValue, &SkyDomeClouds::SetLightValue,
                 &SkyDomeClouds::SetLightMaskSequence, &SkyDomeClouds::SetLightMaskID,
                 &SkyDomeClouds::SetLightMaskTex>()
        .Derived<&SkyDomeClouds::CloudMatInstance>();

void SkyDomeClouds::UpdateBaseProperty()
{
    if (!GetMaterial()) return;
    GetMaterial()->Textures[Names::UCloudTexture] = CloudTexture;
    GetMaterial()->Floats[Names::UCloudDirection] = CloudDirection;
    GetMaterial()->Floats[Names::UCloudHeightOffset] = HeightOffset;
    GetMaterial()->Floats[Names::UCloudColorCorrection] = ColorCorrection;
}

void SkyDomeClouds::UpdateRealData()
{
    // The clock overwrites the field in each call; a value set by hand lasts only where there is
    // no clock.
    if (uNimbTimeline::instance) TIME_of_DAY = uNimbTimeline::instance->Timeline();
    // The curves run from 0 to 1 over the day, so 6 o'clock is read at 0.25.
    GradientTime = TIME_of_DAY / 24;
    if (!GetMaterial()) return;
    const Look look{DarknessGradientColor.Evaluate(GradientTime), BrightGradientColor.Evaluate(GradientTime),
                    CloudColorGradientColor.Evaluate(GradientTime), CovarageT.Evaluate(GradientTime)};
    // The look is compared as well as the hour, so that a changed gradient or curve shows even
    // while the clock stands still.
    if (GradientTime == LastGradientTime && look == mLook) return;
    mLook = look;
    GetMaterial()->Colors[Names::UCloudDarkness] = look.Dark;
    GetMaterial()->Colors[Names::UCloudBright] = look.Bright;
    GetMaterial()->Colors[Names::UCloudColor] = look.Edge;
    GetMaterial()->Floats[Names::UCloudCovarage] = look.Cover;
    // Is reached only with a material. Until there is one the old value stays, so the first call
    // that finds one writes everything.
    LastGradientTime = GradientTime;
}

void SkyDomeClouds::EnableLightState()
{
    if (GetMaterial()) GetMaterial()->SetKeyword(Names::Keyword_CLOUD_LIGHT, true);
}

// Only the keyword goes; colours, strengths and mask stay in the material for the next time.
void SkyDomeClouds::DisableLightState()
{
    if (GetMaterial()) GetMaterial()->SetKeyword(Names::Keyword_CLOUD_LIGHT, false);
}

void SkyDomeClouds::SetLightColorValue(const Color &lightColor, const Color &darkColor)
{
    if (!GetMaterial()) return;
    GetMaterial()->Colors[Names::UCloudLightColor] = lightColor;
    GetMaterial()->Colors[Names::UCloudDarkColor] = darkColor;
}

void SkyDomeClouds::SetLightValue(float lightStrength, float growLightStrength, float lightRangeStrength,
                                  float darkStrength)
{
    if (!GetMaterial()) return;
    GetMaterial()->Floats[Names::UCloudLightStrength] = lightStrength;
    GetMaterial()->Floats[Names::UCloudLightRangeStrength] = lightRangeStrength;
    GetMaterial()->Floats[Names::UCloudDarkStrength] = darkStrength;
    GetMaterial()->Floats[Names::UCloudGrowLightStrength] = growLightStrength;
}

void SkyDomeClouds::SetLightMaskSequence(int32_t sequenceX, int32_t sequenceY)
{
    if (!GetMaterial()) return;
    GetMaterial()->Floats[Names::UCloudSequenceX] = float(sequenceX);
    GetMaterial()->Floats[Names::UCloudSequenceY] = float(sequenceY);
}

void SkyDomeClouds::SetLightMaskID(int32_t index)
{
    if (GetMaterial()) GetMaterial()->Floats[Names::UCloudSerialNumber] = float(index);
}

void SkyDomeClouds::SetLightMaskTex(Texture *texture)
{
    if (GetMaterial()) GetMaterial()->Textures[Names::UCloudMaskTexture] = texture;
}

void SkyDomeClouds::OnCreate()
{
    CloudLayer::OnCreate();
    // This doesn't call the base's OnCreate, which is why that of CloudLayer is called by itself
    // above.
    SkyPart::OnCreate();
    UpdateBaseProperty();
    UpdateRealData();
}

void SkyDomeClouds::Prepare()
{
    UpdateRealData();
    // A positive speed counts downwards: speed 5 at 0.02 seconds a frame moves it by -0.0001. fmod
    // keeps the sign, so the position stays between -1 and 1 and loses no precision in long
    // sessions.
    const float position = std::fmod(CloudPosition + CloudSpeed * Time::Delta() * -0.001f, 1.0f);
    // Each position is built on the last, so a single one that is no number would otherwise stay
    // for good.
    CloudPosition = std::isfinite(position) ? position : 0;
    GetMaterial()->Floats.Set(Names::UCloudSpeed, CloudPosition);
}
