#pragma once

#include "client/sky/DayNightState.h"
#include "client/sky/SkyMesh.h"
#include "client/sky/SkyPart.h"
#include "engine/render/RenderTexture.h"

/// The sky: what its materials draw it with, and which of them does so at that hour of the day.
class uNimbPro : public SkyPart<uNimbPro>
{
public:
    enum class UNimbQuality : int32_t
    {
        Low,
        Meidum,
        High,
    };
    enum class ENightSky : int32_t
    {
        Static,   // the moon stays where it is
        Rotation, // the moon follows the hours
    };

    struct OtherSettings
    {
        DayNightState currentDayNightState = DayNightState::Other;
        /// What shines brighter than white stays so, for whatever works on the finished picture.
        bool HDRMode = false;
        /// The sky's materials: for noon and afternoon, for the night, and for all other hours.
        Engine::Ref<Engine::Material> SkyboxMaterial_Day, SkyboxMaterial_Night, SkyboxMaterial_All;
    };
    /// How the air scatters the sun's light: pictures of that, or else what they are worked out from.
    struct PrecomputeParams
    {
        bool enableUseData = false;
        Engine::Ref<Engine::Texture> PrecomputedInscatter, PrecomputedInscatterH, PrecomputedInscatterL;
        /// 1 is that of the earth.
        float atmosphereThickness = 1;
        /// Of red, green and blue light, in nanometres.
        Engine::Vector3 wavelengths{680, 550, 440};
        Engine::Color skyTint{0.5f, 0.5f, 0.5f};
        int32_t inscatterAltitudeSample = 1;
    };

    static inline UNimbQuality QualityLv = UNimbQuality::High;
    /// Where materials of the sky belong among all that is drawn.
    static inline int32_t skyQueue = 2520;

    bool disableSunDisk = false;
    OtherSettings other;
    PrecomputeParams precomputeParams;
    /// Works out those pictures while the game runs; and in its second pass, the one that sky materials show, whenever
    /// the sky looks different.
    Engine::Ref<Engine::Material> precomputeMaterial;
    Engine::Ref<Engine::Mesh> starMesh;
    Engine::Ref<Engine::Material> starMaterial;

    // What the sky's shaders get.
    float exposure = 1, mieScattering = 1, sunAnisotropyFactor = 0.76f, sunSize = 1;
    float starIntensity = 1, outerSpaceIntensity = 0.25f;
    float moonSize = 0.15f, moonBrightness = 1;
    ENightSky nightSkyMode = ENightSky::Rotation;
    /// How the light spreads around the sun, through dust and through clean air.
    float mieShininess = 1, rayleighShininess = 1;
    Engine::Color dayZenithColor, dayHorizonColor, zenithAngleColor, sunColor;
    float zenithAngleHeight = 0;
    Engine::Color nightZenithColor{0.2f, 0.25f, 0.45f}, nightHorizonColor{0.25f, 0.35f, 0.6f};
    /// The more alpha, the wider they are.
    Engine::Color moonInnerCorona{1, 1, 1, 0.5f}, moonOuterCorona{0.25f, 0.39f, 0.5f, 0.5f};

    bool HDRMode() const { return other.HDRMode; }
    void SetHDRMode(bool v);
    void UpdatePrecomputeData();
    void SetSkyboxMaterial();

    /// For faster and slower phones: without stars, and then also without what is brighter than white.
    void SetHighQualityLv() { SetQuality(UNimbQuality::High); }
    void SetMediumQualityLv() { SetQuality(UNimbQuality::Meidum); }
    void SetLowQualityLv() { SetQuality(UNimbQuality::Low); }

    void UpdateMaterialUniform();

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnLateUpdate() override;
    void OnDestroy() override;

protected:
    void Begin() override;

private:
    void SetQuality(UNimbQuality aQuality);
    /// Tells the shaders what doesn't change by the hour.
    void TellShaders();
    void UpdateKeywords() const;
    /// Tells the other parts of the sky how all that is now.
    void Push() const;
    /// Tells it shaders. True if anything is another than before.
    bool Publish();
    /// What a pass of the precompute material makes.
    void Work(Engine::Ref<Engine::RenderTexture> &aPicture, int32_t aWidth, int32_t aPass) const;
    /// The stars, and the picture of the sky if that is old.
    void Show();

    bool Lv_HDREnabled = true, Lv_StarEnabled = true;
    Engine::Ref<Engine::RenderTexture> mInscatter, mSky;
    bool mIsOld = true; // `mSky` has to be drawn anew
    SkyMesh mStars;
};
