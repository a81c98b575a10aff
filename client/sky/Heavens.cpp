#include "client/sky/Heavens.h"

#include <cmath>
#include <numbers>

using namespace Engine;

// The usual short series of astronomers: elements of both paths that grow evenly, Kepler's equation, and for the moon
// the largest of what the sun does to it.

namespace
{
constexpr double DEGREE = std::numbers::pi / 180;

double Sin(double aDegrees) { return std::sin(aDegrees * DEGREE); }
double Cos(double aDegrees) { return std::cos(aDegrees * DEGREE); }

/// Days since the last one of 1999 began in Greenwich.
double DaysUntil(double aYear, double aMonth, double aDay)
{
    // January and February count to the year before, so that a leap day is a year's last.
    const double year = aYear - (aMonth < 3), month = aMonth + (aMonth < 3 ? 9 : -3);
    return 365 * year + std::floor(year / 4) - std::floor(year / 100) + std::floor(year / 400) +
           std::floor((306 * month + 5) / 10) + aDay - 730425;
}

/// How far along its ellipse, in degrees from where it is nearest, and how far away.
std::pair<double, double> Follow(double aMean, double aRoundness)
{
    double angle = aMean + aRoundness / DEGREE * Sin(aMean) * (1 + aRoundness * Cos(aMean));
    for (int i = 0; i < 3; ++i)
        angle -= (angle - aRoundness / DEGREE * Sin(angle) - aMean) / (1 - aRoundness * Cos(angle));
    const double x = Cos(angle) - aRoundness, y = std::sqrt(1 - aRoundness * aRoundness) * Sin(angle);
    return {std::atan2(y, x) / DEGREE, std::hypot(x, y)};
}

/// Turns a place in the plane in which the earth goes round into one among the stars.
Vector3 AmongStars(double aLongitude, double aLatitude, double aTilt)
{
    const double x = Cos(aLongitude) * Cos(aLatitude), y = Sin(aLongitude) * Cos(aLatitude), z = Sin(aLatitude);
    return {x, y * Cos(aTilt) - z * Sin(aTilt), y * Sin(aTilt) + z * Cos(aTilt)};
}
}

Heavens::Heavens(int32_t aYear, int32_t aMonth, int32_t aDay, float aHour, int32_t aHoursAhead, float aLatitude,
                 float aLongitude)
    : mLatitude(aLatitude)
{
    const double hour = double(aHour) - aHoursAhead, day = DaysUntil(aYear, aMonth, aDay) + hour / 24;
    const double tilt = 23.4393 - 3.563e-7 * day;

    const double nearestSun = 282.9404 + 4.70935e-5 * day, meanSun = 356.0470 + 0.9856002585 * day;
    const double sun = nearestSun + Follow(meanSun, 0.016709 - 1.151e-9 * day).first;
    mSun = AmongStars(sun, 0, tilt);
    mTurn = (nearestSun + meanSun + 180 + hour * 15 + double(aLongitude)) * DEGREE;

    const double node = 125.1228 - 0.0529538083 * day, nearest = 318.0634 + 0.1643573223 * day;
    const double mean = 115.3654 + 13.0649929509 * day, tiltOfPath = 5.1454;
    const double along = nearest + Follow(mean, 0.0549).first;
    double moon = node + std::atan2(Sin(along) * Cos(tiltOfPath), Cos(along)) / DEGREE;
    double height = std::asin(Sin(along) * Sin(tiltOfPath)) / DEGREE;
    const double apart = node + nearest + mean - nearestSun - meanSun, fromNode = nearest + mean;
    moon += -1.274 * Sin(mean - 2 * apart) + 0.658 * Sin(2 * apart) - 0.186 * Sin(meanSun) -
            0.059 * Sin(2 * mean - 2 * apart) - 0.057 * Sin(mean - 2 * apart + meanSun) +
            0.053 * Sin(mean + 2 * apart) + 0.046 * Sin(2 * apart - meanSun) + 0.041 * Sin(mean - meanSun) -
            0.035 * Sin(apart) - 0.031 * Sin(mean + meanSun);
    height += -0.173 * Sin(fromNode - 2 * apart) - 0.055 * Sin(mean - fromNode - 2 * apart) -
              0.046 * Sin(mean + fromNode - 2 * apart) + 0.033 * Sin(fromNode + 2 * apart);
    mMoon = AmongStars(moon, height, tilt);
    mMoonAngle = float(std::remainder(moon - sun - 180, 360));
}

Vector3 Heavens::FromGround(const Vector3 &aAmongStars) const
{
    const double x = std::cos(mTurn) * double(aAmongStars.x) + std::sin(mTurn) * double(aAmongStars.y);
    const double west = std::sin(mTurn) * double(aAmongStars.x) - std::cos(mTurn) * double(aAmongStars.y);
    const double z = double(aAmongStars.z), latitude = double(mLatitude);
    return {-west, x * Cos(latitude) + z * Sin(latitude), z * Cos(latitude) - x * Sin(latitude)};
}

Quaternion Heavens::StarRotation() const
{
    const Vector3 pole{0, float(Sin(double(mLatitude))), float(Cos(double(mLatitude)))};
    return glm::angleAxis(float(std::remainder(mTurn, 2 * std::numbers::pi)), pole);
}
