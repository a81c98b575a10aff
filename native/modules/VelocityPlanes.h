#pragma once

#include <glm/vec2.hpp>
#include <vector>

namespace Native
{
/// Those velocities whose part along the normal, which has length 1, is no less than the least.
struct HalfPlane
{
    glm::dvec2 Normal;
    double Least;
};

/// Chooses an agent's velocity from what its neighbours and walls leave: linear programs in two and three dimensions.
class VelocityPlanes
{
public:
    void Clear();
    /// What has to hold, come what may. Standing still must be allowed.
    void Demand(const HalfPlane &aPlane);
    /// What is to hold if possible.
    void Ask(const HalfPlane &aPlane);

    /// The allowed velocity nearest to the wanted one. If there is none, the one that falls short of the worst of what
    /// was asked by the least.
    glm::dvec2 Choose(const glm::dvec2 &aWanted, double aGreatestSpeed);

private:
    glm::dvec2 Relax(size_t aFirstBroken, glm::dvec2 aVelocity, double aGreatestSpeed);

    std::vector<HalfPlane> mPlanes, mLevelled;
    size_t mDemands = 0;
};
}
