/*
 * Turns values that are told again and again into calls that go out only on a change. Most setters
 * hand their value to Set, which compares it with the static field, stores it and then calls the
 * named events in order. The star setters differ: they write straight to the global shader values
 * and call nobody. The fields are static, so the whole program shares one set of them, and
 * listeners such as uNimbPro and uNimbLighting bind to the events when they are enabled.
 */
#include "client/sky/uNimbInternal.h"

#include "client/sky/values/HashDataCollect.h"
#include "engine/render/ShaderValues.h"

using namespace Engine;

namespace
{
using Event = uNimbInternal::Event;

// T is deduced from the field alone, because type_identity_t keeps aValue out of it; the value
// converts to the field's type.
template <class T, class... Events>
void Set(T &aField, const std::type_identity_t<T> &aValue, const Events &...aEvents)
{
    // The comparison is exact. A first value that equals the initial one calls nobody, as with
    // SetGMTOffset(0) at the start.
    if (aField == aValue) return;
    // Stored before the calls, so listeners read the new value, and one that tells the same value
    // again returns above instead of going round in circles.
    aField = aValue;
    (aEvents(), ...);
}

// References to the events themselves, not copies, so listeners bound later are called too.
constexpr Event &ATMOSPHERE = uNimbInternal::UpdateAtmosphereEvent, &TIMELINE = uNimbInternal::UpdateTimelineEvent,
                &CYCLE = uNimbInternal::UpdateCycleEvent, &LIGHTING = uNimbInternal::UpdateLightingEvent,
                &PRECOMPUTE = uNimbInternal::UpdatePrecomputeEvent, &PROBE = uNimbInternal::UpdateProbeEvent;
}

// Lighting is concerned as well, because uNimbLighting scales the scene's colours by a power of
// the exposure.
void uNimbInternal::SetExposure(float aValue) { Set(m_Exposure, aValue, ATMOSPHERE, LIGHTING); }

void uNimbInternal::SetMieScattering(float aValue) { Set(m_MieScattering, aValue, ATMOSPHERE); }
void uNimbInternal::SetSunAnisotropyFactor(float aValue) { Set(m_SunAnisotropyFactor, aValue, ATMOSPHERE); }
void uNimbInternal::SetSunSize(float aValue) { Set(m_SunSize, aValue, ATMOSPHERE); }
void uNimbInternal::SetNightZenithColor(const Color &aValue) { Set(m_NightZenithColor, aValue, ATMOSPHERE); }
void uNimbInternal::SetNightHorizonColor(const Color &aValue) { Set(m_NightHorizonColor, aValue, ATMOSPHERE); }
void uNimbInternal::SetOuterSpaceIntensity(float aValue) { Set(m_OuterSpaceIntensity, aValue, ATMOSPHERE); }
void uNimbInternal::SetMoonInnerCorona(const Color &aValue) { Set(m_MoonInnerCorona, aValue, ATMOSPHERE); }
void uNimbInternal::SetMoonOuterCorona(const Color &aValue) { Set(m_MoonOuterCorona, aValue, ATMOSPHERE); }
void uNimbInternal::SetMoonSize(float aValue) { Set(m_MoonSize, aValue, ATMOSPHERE); }
void uNimbInternal::SetGroundColor(const Color &aValue) { Set(m_GroundColor, aValue, ATMOSPHERE); }
void uNimbInternal::SetGroundOffset(float aValue) { Set(m_GroundOffset, aValue, ATMOSPHERE); }

void uNimbInternal::SetStarIntensity(float aValue)
{
    m_StarIntensity = aValue;
    // uNimbPro::Publish writes the same shader value with the same factor of 5; keep the two
    // equal, or they overwrite each other with different numbers.
    ShaderValues::Global.Floats.Set(HashDataCollect::UNimbStarIntensity, aValue * 5);
}

void uNimbInternal::SetNightSkyMode(int32_t aValue) { Set(m_NightSkyMode, aValue, TIMELINE, ATMOSPHERE); }
void uNimbInternal::SetHDRMode(bool aValue) { Set(m_HDRMode, aValue, PROBE); }

// The air comes before the probe, since what mirrors the sky depends on it.
void uNimbInternal::SetAtmosphereThickness(float aValue) { Set(m_AtmosphereThickness, aValue, PRECOMPUTE, PROBE); }
void uNimbInternal::SetWavelengths(const Vector3 &aValue) { Set(m_Wavelengths, aValue, PRECOMPUTE, PROBE); }
void uNimbInternal::SetSkyTint(const Color &aValue) { Set(m_SkyTint, aValue, PRECOMPUTE, PROBE); }
void uNimbInternal::SetInscatterAltitudeSample(int32_t aValue)
{
    Set(m_InscatterAltitudeSample, aValue, PRECOMPUTE, PROBE);
}

void uNimbInternal::SetTimeMode(int32_t aValue) { Set(m_TimeMode, aValue, TIMELINE); }
void uNimbInternal::SetTimeline(float aHour) { Set(m_Timeline, aHour, CYCLE, TIMELINE); }
void uNimbInternal::SetSunDirection(float aDegrees) { Set(m_SunDirection, aDegrees, TIMELINE); }
void uNimbInternal::SetSunEquatorOffset(float aDegrees) { Set(m_SunEquatorOffset, aDegrees, TIMELINE); }
void uNimbInternal::SetMoonDirection(float aDegrees) { Set(m_MoonDirectionOffset, aDegrees, TIMELINE); }
void uNimbInternal::SetMoonShadowAngle(float aDegrees) { Set(m_MoonShadowAngle, aDegrees, TIMELINE); }
void uNimbInternal::SetMoonShadowRotation(float aDegrees) { Set(m_MoonShadowRotation, aDegrees, TIMELINE); }
void uNimbInternal::SetLatitude(float aDegrees) { Set(m_Latitude, aDegrees, TIMELINE); }
void uNimbInternal::SetLongitude(float aDegrees) { Set(m_Longitude, aDegrees, TIMELINE); }
void uNimbInternal::SetDay(int32_t aValue) { Set(m_Day, aValue, TIMELINE); }
void uNimbInternal::SetMonth(int32_t aValue) { Set(m_Month, aValue, TIMELINE); }
void uNimbInternal::SetYear(int32_t aValue) { Set(m_Year, aValue, TIMELINE); }
void uNimbInternal::SetGMTOffset(int32_t aHours) { Set(m_GMTOffset, aHours, TIMELINE); }

void uNimbInternal::SetSpaceAndStarRotation(const Quaternion &aRotation)
{
    const Matrix rotation = glm::mat4_cast(aRotation);
    ShaderValues::Global.Matrices.Set(HashDataCollect::UNimbStarRotationMatrix, rotation);
    ShaderValues::Global.Matrices.Set(HashDataCollect::UNimbSpaceRotationMatrix, rotation);
}
