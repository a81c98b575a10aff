#include "native/modules/Crowd.h"

#include <array>
#include <cmath>
#include <limits>
#include <span>

namespace Native
{
namespace
{
using glm::dot;
using glm::dvec2;

constexpr size_t MOST_NEIGHBOURS = 10;
/// Walls stay where they are, so it is enough to avoid them later than agents.
constexpr double WALL_HORIZON = 0.25;
/// Agents can be pressed into each other by this part of their size: without it, dense crowds get stuck for good.
constexpr double SOFTNESS = 0.02;
/// How far agents who meet turn to the right, as a part of their way ahead.
constexpr double SIDESTEP = 1.5;
/// How far those whom others hold up completely stray, as a part of their way ahead. More would undo dense crowds.
constexpr double WHIM = 0.8;

dvec2 LeftOf(const dvec2 &aDirection) { return {-aDirection.y, aDirection.x}; }

/// What keeps an agent clear of another for some time, if the other does its half. Seen from the agent, the velocities
/// that lead to a collision form a cone with a round tip. The agent turns half as far as it takes to leave it.
HalfPlane Beside(const Crowd::Agent &aAgent, const Crowd::Agent &aOther, double aHorizon, double aSeconds)
{
    const dvec2 way = aOther.Place - aAgent.Place, velocity = aAgent.Velocity - aOther.Velocity;
    const double distance = glm::length(way), radius = aAgent.Radius + aOther.Radius;

    // Who overlaps is to part within this step.
    const double time = distance > radius ? aHorizon : aSeconds;
    const dvec2 fromTip = velocity - way / time;
    const double tipDistance = glm::length(fromTip);
    const auto half = [&](const dvec2 &aNormal, double aOutside) {
        return HalfPlane{aNormal, dot(aNormal, aAgent.Velocity) - aOutside / 2};
    };
    if (distance <= radius || dot(fromTip, way) <= -radius * tipDistance)
    {
        if (tipDistance > 0) return half(fromTip / tipDistance, tipDistance - radius / time);
        // On the very same spot, any direction serves, if only the other takes the opposite one.
        return half({&aAgent < &aOther ? 1 : -1, 0}, -radius / time);
    }
    const dvec2 ahead = way / distance;
    const double sine = radius / distance, cosine = std::sqrt(1 - sine * sine);
    const double side = dot(LeftOf(ahead), velocity) >= 0 ? 1 : -1;
    const dvec2 normal = LeftOf(ahead) * (side * cosine) - ahead * sine;
    return half(normal, dot(normal, velocity));
}

/// What keeps an agent clear of a wall for some time. The velocities that lead into it are a convex set; of the lines
/// that touch it, this is the one farthest from the present velocity.
HalfPlane Beside(const dvec2 &aFrom, const dvec2 &aTo, const Crowd::Agent &aAgent, double aHorizon)
{
    HalfPlane best{};
    double farthest = -std::numeric_limits<double>::infinity();
    const auto consider = [&](const dvec2 &aNormal)
    {
        const double reach = std::max(dot(aNormal, aFrom), dot(aNormal, aTo)) + aAgent.Radius;
        constexpr double ROUNDING = 1e-9;
        if (reach > ROUNDING * aAgent.Radius) return; // the set has no end in this direction
        const double outside = dot(aNormal, aAgent.Velocity) - reach / aHorizon;
        if (outside <= farthest) return;
        farthest = outside;
        best = {aNormal, reach / aHorizon};
    };
    for (const dvec2 &end : {aFrom, aTo})
    {
        const double distance = glm::length(end), sine = aAgent.Radius / distance, cosine = std::sqrt(1 - sine * sine);
        const dvec2 ahead = end / distance;
        consider(LeftOf(ahead) * cosine - ahead * sine);
        consider(LeftOf(ahead) * -cosine - ahead * sine);
        const dvec2 fromTip = aAgent.Velocity - end / aHorizon;
        if (dot(fromTip, fromTip) > 0) consider(glm::normalize(fromTip));
    }
    if (aFrom != aTo)
    {
        const dvec2 across = glm::normalize(LeftOf(aTo - aFrom));
        consider(dot(across, aFrom) < 0 ? across : -across);
    }
    return best;
}

/// Each of the two would have to go through the other. They would block each other for good if they met just head on.
bool AreMeeting(const Crowd::Agent &aOne, const Crowd::Agent &aOther)
{
    const dvec2 way = aOther.Place - aOne.Place;
    const double square = dot(way, way);
    return dot(way, aOne.Goal - aOne.Place) > square && -dot(way, aOther.Goal - aOther.Place) > square;
}

double Cross(const dvec2 &aOne, const dvec2 &aOther) { return aOne.x * aOther.y - aOne.y * aOther.x; }

/// An agent's way to its goal, or round the first wall before it.
struct Route
{
    dvec2 Goal, Way = Goal;
    /// The part of the straight way that no wall crosses.
    double Free = 1;

    /// Goes round the end of the wall that makes for the smaller detour.
    void GoRound(const dvec2 &aFrom, const dvec2 &aTo, double aRadius)
    {
        const dvec2 along = aTo - aFrom, room = glm::normalize(along) * aRadius;
        const dvec2 from = aFrom - room, to = aTo + room;
        const double part = Cross(from, along) / Cross(Goal, along);
        const bool isCrossed = part > 0 && part < Free && Cross(Goal, from) * Cross(Goal, to) < 0;
        if (!isCrossed) return;
        const auto detour = [&](const dvec2 &aEnd) { return glm::length(aEnd) + glm::distance(aEnd, Goal); };
        Way = detour(from) < detour(to) ? from : to;
        Free = part;
    }
};

dvec2 NearestOn(const dvec2 &aFrom, const dvec2 &aTo)
{
    const dvec2 way = aTo - aFrom;
    const double square = dot(way, way);
    return square > 0 ? aFrom + way * std::clamp(-dot(aFrom, way) / square, 0.0, 1.0) : aFrom;
}
}

void Crowd::Step(double aSeconds)
{
    constexpr double SHORTEST = 1e-6; // speeds are lengths divided by it
    if (aSeconds < SHORTEST) return;
    PlantTrees();
    mVelocities.resize(Agents.Size());
    for (size_t i = 0; i < Agents.Size(); ++i)
        if (Agents[i]) mVelocities[i] = Choose(*Agents[i], aSeconds);
    for (size_t i = 0; i < Agents.Size(); ++i)
    {
        if (!Agents[i]) continue;
        Agents[i]->Velocity = mVelocities[i];
        Agents[i]->Place += mVelocities[i] * aSeconds;
    }
}

void Crowd::PlantTrees()
{
    mGreatestSpeed = 0;
    mAgentTree.Boxes.clear();
    for (size_t i = 0; i < Agents.Size(); ++i)
    {
        if (!Agents[i]) continue;
        const Agent &agent = *Agents[i];
        mGreatestSpeed = std::max(mGreatestSpeed, agent.GreatestSpeed);
        mAgentTree.Boxes.push_back({agent.Place - agent.Radius, agent.Place + agent.Radius, uint32_t(i)});
    }
    mAgentTree.Build();

    mWallTree.Boxes.clear();
    for (size_t i = 0; i < Walls.Size(); ++i)
        if (const auto &wall = Walls[i])
            mWallTree.Boxes.push_back({glm::min(wall->From, wall->To), glm::max(wall->From, wall->To), uint32_t(i)});
    mWallTree.Build();
}

dvec2 Crowd::Choose(Agent &aAgent, double aSeconds)
{
    mPlanes.Clear();
    const dvec2 ahead = AvoidWalls(aAgent, aSeconds) / aSeconds;
    const double speed = glm::length(ahead);
    const bool isMeeting = AvoidAgents(aAgent, aSeconds);
    dvec2 wanted = ahead + TakeWhim(aAgent, aSeconds) * (speed * aAgent.Delay);
    if (isMeeting) wanted -= LeftOf(wanted) * SIDESTEP;
    const dvec2 velocity = mPlanes.Choose(wanted, aAgent.GreatestSpeed);

    aAgent.Delay = 0;
    if (speed > 0)
        aAgent.Delay = std::clamp(1 - dot(velocity, ahead / speed) / std::min(speed, aAgent.GreatestSpeed), 0.0, 1.0);
    return velocity;
}

dvec2 Crowd::TakeWhim(Agent &aAgent, double aSeconds)
{
    aAgent.WhimLasts -= aSeconds;
    if (aAgent.WhimLasts <= 0)
    {
        const auto any = [this] { return WHIM * (mRandom.Fraction() * 2 - 1); };
        aAgent.Whim.x = any();
        aAgent.Whim.y = any();
        aAgent.WhimLasts = aAgent.Radius / aAgent.GreatestSpeed * (1 + 4 * mRandom.Fraction());
    }
    return aAgent.Whim;
}

dvec2 Crowd::AvoidWalls(const Agent &aAgent, double aSeconds)
{
    const double horizon = mHorizon * WALL_HORIZON;
    const double reach = aAgent.Radius + aAgent.GreatestSpeed * std::max(horizon, aSeconds);
    Route route{aAgent.Goal - aAgent.Place};
    mWallTree.Near(aAgent.Place, reach,
                   [&](uint32_t aWall)
                   {
                       const dvec2 from = Walls[aWall]->From - aAgent.Place, to = Walls[aWall]->To - aAgent.Place;
                       const dvec2 nearest = NearestOn(from, to);
                       const double distance = glm::length(nearest), gap = distance - aAgent.Radius;
                       // Nobody goes through a wall, however others push; who is in one already may leave it.
                       if (distance > 0) mPlanes.Demand({-nearest / distance, -std::max(gap, 0.0) / aSeconds});
                       if (gap > 0) mPlanes.Ask(Beside(from, to, aAgent, horizon));
                       if (from != to) route.GoRound(from, to, aAgent.Radius);
                   });
    return route.Way;
}

bool Crowd::AvoidAgents(const Agent &aAgent, double aSeconds)
{
    struct Neighbour
    {
        double Gap;
        const Agent *Who;
    };
    std::array<Neighbour, MOST_NEIGHBOURS> nearest;
    size_t count = 0;
    const double touch = 2 * aAgent.GreatestSpeed * aSeconds;
    double reach = aAgent.Radius + std::max(touch, mHorizon * (aAgent.GreatestSpeed + mGreatestSpeed));
    const auto meet = [&](uint32_t aOther)
    {
        const Agent &other = *Agents[aOther];
        if (&other == &aAgent) return;
        const dvec2 way = other.Place - aAgent.Place;
        const double distance = glm::length(way), radius = aAgent.Radius + other.Radius, gap = distance - radius;
        // Whatever else they do, neither takes more than half of what is between them.
        if (gap < touch && distance > 0)
            mPlanes.Demand({-way / distance, -std::max(gap + radius * SOFTNESS, 0.0) / (2 * aSeconds)});

        if (count == nearest.size() && gap >= nearest.back().Gap) return;
        size_t place = count < nearest.size() ? count++ : count - 1;
        for (; place > 0 && nearest[place - 1].Gap > gap; --place) nearest[place] = nearest[place - 1];
        nearest[place] = {gap, &other};
        if (count == nearest.size()) reach = aAgent.Radius + std::max(touch, nearest.back().Gap);
    };
    mAgentTree.Near(aAgent.Place, reach, meet);

    bool isMeeting = false;
    for (const auto &[gap, who] : std::span(nearest).first(count))
    {
        mPlanes.Ask(Beside(aAgent, *who, mHorizon, aSeconds));
        isMeeting = isMeeting || (gap < 2 * aAgent.Radius && AreMeeting(aAgent, *who));
    }
    return isMeeting;
}
}
