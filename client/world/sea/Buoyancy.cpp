/*
 * Sets the height of its object from the same sum of waves that the sea's shader draws. In every
 * update, the object's x and z and the time from SeaPlane go into each wave of the table, and the
 * heights are added up. Since SeaPlane's clock stands still when the sea is stopped, floating
 * things stop with it. The object's own height is not an input, so nothing builds up from frame to
 * frame.
 */
#include "client/world/sea/Buoyancy.h"

#include "client/world/sea/SeaPlane.h"
#include "engine/core/Describe.h"

#include <cmath>

using namespace Engine;
using Quillmark::ExRendering::SeaPlane;

static const auto description =
    Describe<Buoyancy, Component>("Buoyancy")
        .Members<&Buoyancy::_WaveLength, &Buoyancy::_Amplitude, &Buoyancy::_Steepness, &Buoyancy::_WaveSpeed,
                 &Buoyancy::_WindDirection, &Buoyancy::_NumberOfSummedWaves, &Buoyancy::MF_GerstnerWave_Combined>();

namespace
{
struct Wave
{
    float Length, Speed, Amplitude; // each times the component's field of that name
    Vector2 Direction;
};
/// The sea's shader has the same.
constexpr Wave WAVES[] = {{100, 1.24f, 15.9f, {0.7f, 0.7f}},  {70, 1.04f, 11.1f, {0.1f, 0.7f}},
                          {130, 1.42f, 20.6f, {0.75f, 0.2f}}, {85, 1.15f, 13.5f, {0.7f, 0.15f}},
                          {55, 2.9f, 8.7f, {0.6f, 0.8f}},     {39, 2.4f, 6.2f, {0.75f, 0.45f}},
                          {68, 3.2f, 10.8f, {0.4f, 0.85f}},   {47, 2.7f, 7.4f, {0.45f, 0.7f}}};
}

Vector2 Buoyancy::CustomRotator(const Vector2 &inputDir, const Vector2 &center, float windDir)
{
    // A positive angle turns x towards y: (1, 0) about the origin by a quarter circle becomes (0,
    // 1).
    const Vector2 way = inputDir - center;
    const float c = std::cos(windDir), s = std::sin(windDir);
    return Vector2(way.x * c - way.y * s, way.y * c + way.x * s) + center;
}

void Buoyancy::MF_GerstnerWave(float waveLength, float numWaves, float steepness, float windDir, float waveSpeed,
                               float amplitude, const Vector2 &direction, const Vector3 &worldPos,
                               Vector3 &Displacement, Vector3 &Normal)
{
    const Vector2 way = glm::normalize(CustomRotator(direction, {0, 0}, windDir));
    // With the default fields, the first wave is 12 * 100 = 1200 long and has the speed 100 * 1.24
    // = 124, so it repeats about every 9.7 seconds.
    const float k = 2 * PI / waveLength;
    // After hours, the phase is a large number: with a single's precision, ships would tremble.
    const double phase =
        double(k) * (double(waveSpeed) * double(SeaPlane::Seconds()) + double(way.y * worldPos.z + way.x * worldPos.x));
    const auto c = float(std::cos(phase)), s = float(std::sin(phase));
    const float slope = k * amplitude, sharpness = steepness / (slope * numWaves);
    Displacement = {sharpness * amplitude * way.x * c, amplitude * s, sharpness * amplitude * way.y * c};
    Normal = glm::normalize(Vector3(-slope * c * way.x, 1 - sharpness * slope * s, -slope * c * way.y));
}

float Buoyancy::MF_GerstnerWave_Combined(const Vector3 &worldPos) const
{
    float height = 0;
    for (const Wave &wave : WAVES)
    {
        Vector3 displacement, normal;
        MF_GerstnerWave(_WaveLength * wave.Length, _NumberOfSummedWaves, _Steepness, _WindDirection,
                        _WaveSpeed * wave.Speed, _Amplitude * wave.Amplitude, wave.Direction, worldPos, displacement,
                        normal);
        // Steepness and the number of waves shape just the sideways shift and the normal, which
        // are dropped here, so they don't change the height.
        height += displacement.y;
    }
    // The table's amplitudes add up to 94.2; times the default 0.8 and 0.01, the height stays
    // within about 0.75 units of zero.
    return height * 0.01f;
}

void Buoyancy::OnUpdate()
{
    const Vector3 place = Transform().Position();
    const float height = MF_GerstnerWave_Combined(place);
    if (std::isfinite(height)) Transform().SetPosition({place.x, height, place.z}); // no number if a wave has no length
}
