#pragma once

#include "native/modules/BoxTree.h"
#include "native/modules/Random.h"
#include "native/modules/Slots.h"
#include "native/modules/VelocityPlanes.h"

namespace Native
{
/// Agents on their way to their goals, who avoid each other and walls: by optimal reciprocal collision avoidance, as
/// van den Berg, Guy, Lin and Manocha published it. Each sees where the others go, and does half of what keeps them
/// apart. It takes no more than the arithmetic that is the same on every machine, and the same random numbers each
/// time.
class Crowd
{
public:
    struct Agent
    {
        glm::dvec2 Place, Goal;
        double Radius, GreatestSpeed;
        glm::dvec2 Velocity{};
        /// How much of its speed ahead the others took in the last step, from 0 to 1.
        double Delay = 0;
        /// Where it strays while it is held up, and for how many seconds yet.
        glm::dvec2 Whim{};
        double WhimLasts = 0;
    };
    struct Wall
    {
        glm::dvec2 From, To;
    };

    /// Agents avoid what they would run into within so many seconds.
    explicit Crowd(double aHorizon) : mHorizon(aHorizon) {}

    Slots<Agent> Agents;
    Slots<Wall> Walls;

    void Step(double aSeconds);

private:
    void PlantTrees();
    glm::dvec2 Choose(Agent &aAgent, double aSeconds);
    /// Those who block each other would stand still for good if each insisted on its way.
    glm::dvec2 TakeWhim(Agent &aAgent, double aSeconds);
    /// Gives the way to the goal, or round a wall that stands before it.
    glm::dvec2 AvoidWalls(const Agent &aAgent, double aSeconds);
    /// Gives whether another one is coming the opposite way.
    bool AvoidAgents(const Agent &aAgent, double aSeconds);

    double mHorizon;
    Random mRandom{0};
    double mGreatestSpeed = 0;
    BoxTree mAgentTree, mWallTree;
    VelocityPlanes mPlanes;
    std::vector<glm::dvec2> mVelocities;
};
}
