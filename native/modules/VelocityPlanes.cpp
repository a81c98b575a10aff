#include "native/modules/VelocityPlanes.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <span>

namespace Native
{
namespace
{
using glm::dot;
using glm::dvec2;

/// Below this, lines count as parallel.
constexpr double PARALLEL = 1e-9;

/// What to come near to: a velocity, or one endlessly great in a direction.
struct Aim
{
    dvec2 Place;
    bool IsDirection;

    /// The best part of a line along the given direction of length 1.
    double On(const dvec2 &aDirection, double aLeast, double aGreatest) const
    {
        const double place = dot(Place, aDirection);
        if (IsDirection) return place > 0 ? aGreatest : aLeast;
        return std::clamp(place, aLeast, aGreatest);
    }
};

/// The best velocity on the border of the last plane that the others allow. False if there is none.
bool ChooseOnLast(std::span<const HalfPlane> aPlanes, const Aim &aAim, double aGreatestSpeed, dvec2 &aVelocity)
{
    const auto &[normal, offset] = aPlanes.back();
    const dvec2 along{-normal.y, normal.x};
    const double room = aGreatestSpeed * aGreatestSpeed - offset * offset;
    if (room < 0) return false;

    double greatest = std::sqrt(room), least = -greatest;
    for (const HalfPlane &plane : aPlanes.first(aPlanes.size() - 1))
    {
        // On the border, at t along it, the plane asks that slope * t >= rest.
        const double slope = dot(plane.Normal, along), rest = plane.Least - offset * dot(plane.Normal, normal);
        if (std::abs(slope) < PARALLEL)
        {
            if (rest > PARALLEL) return false;
            continue;
        }
        if (slope > 0) least = std::max(least, rest / slope);
        else greatest = std::min(greatest, rest / slope);
        if (least > greatest) return false;
    }
    aVelocity = offset * normal + aAim.On(along, least, greatest) * along;
    return true;
}

/// Takes in one plane after the other: where the best so far breaks one, the next best lies on its border. Gives the
/// place of the first plane that leaves nothing, with the best for those before it, or else the number of planes.
size_t ChooseIn(std::span<const HalfPlane> aPlanes, const Aim &aAim, double aGreatestSpeed, dvec2 &aVelocity)
{
    const double length = glm::length(aAim.Place);
    const bool isBeyond = aAim.IsDirection || length > aGreatestSpeed;
    aVelocity = isBeyond ? aAim.Place * (aGreatestSpeed / length) : aAim.Place;
    for (size_t i = 0; i < aPlanes.size(); ++i)
        if (dot(aPlanes[i].Normal, aVelocity) < aPlanes[i].Least &&
            !ChooseOnLast(aPlanes.first(i + 1), aAim, aGreatestSpeed, aVelocity))
            return i;
    return aPlanes.size();
}
}

void VelocityPlanes::Clear()
{
    mPlanes.clear();
    mDemands = 0;
}

void VelocityPlanes::Demand(const HalfPlane &aPlane)
{
    mPlanes.insert(mPlanes.begin() + long(mDemands), aPlane);
    ++mDemands;
}

void VelocityPlanes::Ask(const HalfPlane &aPlane) { mPlanes.push_back(aPlane); }

dvec2 VelocityPlanes::Choose(const dvec2 &aWanted, double aGreatestSpeed)
{
    dvec2 velocity;
    const size_t broken = ChooseIn(mPlanes, {aWanted, false}, aGreatestSpeed, velocity);
    if (broken == mPlanes.size()) return velocity;
    if (broken < mDemands) return {}; // by rounding alone, since standing still is allowed
    return Relax(broken, velocity, aGreatestSpeed);
}

/// The third dimension is by how much the worst plane is missed. Where a plane is missed by more than that, the best is
/// where it is missed by as much as another one.
dvec2 VelocityPlanes::Relax(size_t aFirstBroken, dvec2 aVelocity, double aGreatestSpeed)
{
    double worst = 0;
    for (size_t i = aFirstBroken; i < mPlanes.size(); ++i)
    {
        const HalfPlane &plane = mPlanes[i];
        if (plane.Least - dot(plane.Normal, aVelocity) <= worst) continue;

        mLevelled.assign(mPlanes.begin(), mPlanes.begin() + long(mDemands));
        for (size_t other = mDemands; other < i; ++other)
        {
            // Here the other plane is missed by no more than this one.
            const dvec2 normal = mPlanes[other].Normal - plane.Normal;
            const double length = glm::length(normal);
            if (length > PARALLEL)
                mLevelled.push_back({normal / length, (mPlanes[other].Least - plane.Least) / length});
        }
        dvec2 velocity;
        if (ChooseIn(mLevelled, {plane.Normal, true}, aGreatestSpeed, velocity) == mLevelled.size())
            aVelocity = velocity;
        worst = plane.Least - dot(plane.Normal, aVelocity);
    }
    return aVelocity;
}
}
