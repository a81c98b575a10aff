#pragma once

#include "client/sky/CloudLayer.h"
#include "client/sky/SkyPart.h"

/// Flat clouds that stay as they are, unless the light of the sky changes them.
class uNimbClouds2DTest : public SkyPart<uNimbClouds2DTest, CloudLayer>
{
public:
    /// How their picture lies on the sky.
    enum class ETextureMapping : int32_t
    {
        Rectangular, // along the horizon
        Polar,       // around the zenith
    };

    ETextureMapping textureMapping = ETextureMapping::Rectangular;
    Engine::Ref<Engine::Texture> CloudColorTexture;
    Engine::Color MainColor;
    float Attenuation = 1, StepSize = 0.002f, AlphaSaturation = 3, LightColorMultiplier = 3, SkyColorMultiplier = 4,
          CloudDensity = 0.75f, HeightOffset = 0, HorizonTransparent = 0.001f;

    Engine::Material *m_CloudMatInstance() const { return GetMaterial(); }
    /// Tells the shader all of that.
    void UpdateProperty();

    void OnCreate() override;
};
