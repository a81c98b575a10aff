#pragma once

#include "engine/core/Maths.h"

/// Where sun and moon really stand, good to a fraction of a degree for some centuries. Directions are those of the
/// world: x is east, y up, z north.
class Heavens
{
public:
    /// The sky of a date and hour at a place, by the clock there, which is so many hours ahead of Greenwich. Degrees
    /// north and east.
    Heavens(int32_t aYear, int32_t aMonth, int32_t aDay, float aHour, int32_t aHoursAhead, float aLatitude,
            float aLongitude);

    Engine::Vector3 ToSun() const { return FromGround(mSun); }
    Engine::Vector3 ToMoon() const { return FromGround(mMoon); }
    /// How the stars have turned about the pole.
    Engine::Quaternion StarRotation() const;
    /// How far the moon is from being full: from -180 to 0 it grows, and then goes, in degrees.
    float MoonAngle() const { return mMoonAngle; }

private:
    /// Turns a place among the stars, x towards the point of spring and z to the pole, into a direction of the world.
    Engine::Vector3 FromGround(const Engine::Vector3 &aAmongStars) const;

    float mLatitude;
    double mTurn; // how far the sky is turned, in radians
    Engine::Vector3 mSun, mMoon;
    float mMoonAngle;
};
