#pragma once

#include "engine/core/Delegate.h"
#include "engine/core/Maths.h"

/// Keeps the parts of the sky in step without any of them knowing the others. They tell it their values in every frame;
/// only when one has changed, it calls those that it concerns.
class uNimbInternal
{
public:
    using Event = Engine::Delegate<void()>;

    /// The way in which air scatters light has changed, which takes long to work out.
    static inline Event UpdatePrecomputeEvent;
    /// The looks of the sky have changed.
    static inline Event UpdateAtmosphereEvent;
    /// Sun and moon stand elsewhere.
    static inline Event UpdateTimelineEvent;
    /// The hour has changed.
    static inline Event UpdateCycleEvent;
    /// The light on all else has changed.
    static inline Event UpdateLightingEvent;
    /// What mirrors the sky has to be drawn anew.
    static inline Event UpdateProbeEvent;

    static void SetExposure(float aValue);
    static void SetMieScattering(float aValue);
    static void SetSunAnisotropyFactor(float aValue);
    static void SetSunSize(float aValue);
    static void SetNightZenithColor(const Engine::Color &aValue);
    static void SetNightHorizonColor(const Engine::Color &aValue);
    static void SetStarIntensity(float aValue);
    static void SetOuterSpaceIntensity(float aValue);
    static void SetMoonInnerCorona(const Engine::Color &aValue);
    static void SetMoonOuterCorona(const Engine::Color &aValue);
    static void SetMoonSize(float aValue);
    static void SetGroundColor(const Engine::Color &aValue);
    static void SetGroundOffset(float aValue);

    static void SetNightSkyMode(int32_t aValue);
    static void SetHDRMode(bool aValue);

    static void SetAtmosphereThickness(float aValue);
    static void SetWavelengths(const Engine::Vector3 &aValue);
    static void SetSkyTint(const Engine::Color &aValue);
    static void SetInscatterAltitudeSample(int32_t aValue);

    static void SetTimeMode(int32_t aValue);
    static void SetTimeline(float aHour);
    static void SetSunDirection(float aDegrees);
    static void SetSunEquatorOffset(float aDegrees);
    static void SetMoonDirection(float aDegrees);
    static void SetMoonShadowAngle(float aDegrees);
    static void SetMoonShadowRotation(float aDegrees);
    static void SetLatitude(float aDegrees);
    static void SetLongitude(float aDegrees);
    static void SetDay(int32_t aValue);
    static void SetMonth(int32_t aValue);
    static void SetYear(int32_t aValue);
    static void SetGMTOffset(int32_t aHours);

    /// How the stars, and what lies behind them, are turned. Nobody is called.
    static void SetSpaceAndStarRotation(const Engine::Quaternion &aRotation);

    // As they were told last.
    static inline float m_Exposure = 0, m_MieScattering = 0, m_SunAnisotropyFactor = 0, m_SunSize = 0,
                        m_StarIntensity = 0, m_OuterSpaceIntensity = 0, m_MoonSize = 0, m_GroundOffset = 0;
    static inline Engine::Color m_GroundColor, m_NightZenithColor, m_NightHorizonColor, m_MoonInnerCorona,
        m_MoonOuterCorona;
    static inline int32_t m_NightSkyMode = 0;
    static inline bool m_HDRMode = false;
    static inline float m_AtmosphereThickness = 0;
    static inline Engine::Vector3 m_Wavelengths{0};
    static inline Engine::Color m_SkyTint;
    static inline int32_t m_InscatterAltitudeSample = 0;
    static inline int32_t m_TimeMode = 0;
    static inline float m_Timeline = 0, m_SunDirection = 0, m_SunEquatorOffset = 0, m_MoonDirectionOffset = 0,
                        m_MoonShadowAngle = 0, m_MoonShadowRotation = 0, m_Latitude = 0, m_Longitude = 0;
    static inline int32_t m_Day = 0, m_Month = 0, m_Year = 0, m_GMTOffset = 0;
};
