/*
 * Carries the fields of a flat cloud layer over to its material, where the shader reads them.
 * OnCreate runs the set-up of both base classes first and then calls UpdateProperty. The material
 * holds copies of the numbers, so fields that change later show only after another call of
 * UpdateProperty.
 */
#include "client/sky/uNimbClouds2DTest.h"

#include "client/sky/values/HashDataCollect.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Names = HashDataCollect;
using Clouds = uNimbClouds2DTest;

static const auto mappings = Describe<Clouds::ETextureMapping>("uNimbClouds2DTest.ETextureMapping")
                                 .Members<Clouds::ETextureMapping::Rectangular, Clouds::ETextureMapping::Polar>();
static const auto description =
    Describe<Clouds, CloudLayer>("uNimbClouds2DTest")
        .Members<&Clouds::instance, &Clouds::textureMapping, &Clouds::CloudColorTexture, &Clouds::MainColor,
                 &Clouds::Attenuation, &Clouds::StepSize, &Clouds::AlphaSaturation, &Clouds::LightColorMultiplier,
                 &Clouds::SkyColorMultiplier, &Clouds::CloudDensity, &Clouds::HeightOffset, &Clouds::HorizonTransparent,
                 &Clouds::UpdateProperty>()
        .Derived<&Clouds::m_CloudMatInstance>();

void Clouds::UpdateProperty()
{
    // Without a material there is nothing to fill, and the call does nothing. Once there is one,
    // UpdateProperty has to be called again.
    if (!GetMaterial()) return;
    Material &material = *GetMaterial();
    material.Floats.Set(Names::UCloudMapping, float(textureMapping));
    // Textures are set only if there are some, so a missing one leaves the material with what it
    // had. Numbers and colours are overwritten each time.
    if (CloudTexture) material.Textures.Set(Names::UCloudSampler, CloudTexture);
    if (CloudColorTexture) material.Textures.Set("_CloudColorSampler", CloudColorTexture);
    material.Colors.Set(Names::Color, MainColor);
    material.Floats.Set(Names::UCloudAttenuation, Attenuation);
    material.Floats.Set(Names::UCloudStepSize, StepSize);
    material.Floats.Set(Names::UCloudAlphaSaturation, AlphaSaturation);
    material.Floats.Set(Names::UCloudLightColorMultiplier, LightColorMultiplier);
    material.Floats.Set(Names::UCloudSkyColorMultiplier, SkyColorMultiplier);
    material.Floats.Set(Names::UCloudMask, CloudDensity);
    material.Floats.Set(Names::UCloudHeightOffset, HeightOffset);
    material.Floats.Set(Names::UCloudHorizonTransparent, HorizonTransparent);
}

void Clouds::OnCreate()
{
    CloudLayer::OnCreate();
    SkyPart::OnCreate();
    UpdateProperty();
}
