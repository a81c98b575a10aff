/*
 * Keeps one list of running routines, each with its owner and the wait that it is in, and steps
 * them once that wait is over. Start takes the first step at once; later ones come from the two
 * rounds, Run and RunAtFrameEnd. A stop only marks an entry and destroys its routine. Entries
 * leave after a round, so indices hold while steps start or stop others.
 */
#include "engine/scene/Routines.h"

#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine
{
namespace
{
struct Running
{
    int64_t Number;
    Ref<Component> Owner;
    Engine::Routine Routine; // moved away while it is stepped
    bool Stays;
    bool Stopped = false;
    Wait::EFor For = Wait::EFor::NEXT_FRAME;
    double Due = 0; // by the clock that it goes by
    int64_t Since = 0;
};

std::vector<Running> routines; // by number; the ended ones leave after each round
int64_t lastNumber = 0;

void Step(size_t aIndex)
{
    Component &owner = *routines[aIndex].Owner;
    Routine routine = std::move(routines[aIndex].Routine);
    bool goesOn = false;
    Guard([&] { return "a routine of " + owner.ToText(); },
          [&]
          {
              // A condition that is not met yet counts as a step, so it is asked again in the next
              // frame at the earliest. If the step throws, goesOn stays false and the routine
              // ends.
              const auto &condition = routine.Current().Condition;
              goesOn = (condition && !condition()) || routine.Step();
          });

    Running &running = routines[aIndex]; // the list may have moved meanwhile
    running.Stopped |= !goesOn;
    // Also set when the routine was stopped from within its own step: it is then destroyed here,
    // not put back.
    if (running.Stopped) return;
    running.For = routine.Current().For;
    running.Due =
        routine.Current().Seconds + (running.For == Wait::EFor::REAL_SECONDS ? Time::UnscaledNow() : Time::Now());
    running.Since = Time::Frame();
    running.Routine = std::move(routine);
}

/// How many seconds ago its wait ended; less than none if it goes on.
double Overdue(const Running &aRunning)
{
    constexpr double NOT_YET = -1;
    if (aRunning.Stopped || aRunning.Since == Time::Frame()) return NOT_YET;
    switch (aRunning.For)
    {
    // With Seconds(0.5) stepped at 10, Due is 10.5: at 10.75 it is 0.25 late, plus the tolerance,
    // and goes before those that return 0.
    case Wait::EFor::SECONDS: return Time::Now() - aRunning.Due + Time::TOLERANCE;
    case Wait::EFor::REAL_SECONDS: return Time::UnscaledNow() - aRunning.Due + Time::TOLERANCE;
    case Wait::EFor::END_OF_FRAME: return NOT_YET;
    default: return 0;
    }
}

void StopAt(size_t aIndex)
{
    routines[aIndex].Stopped = true;
    const Routine ended = std::move(routines[aIndex].Routine); // what it held may stop others
}

void RemoveStopped()
{
    std::erase_if(routines, [](const Running &aRunning) { return aRunning.Stopped; });
}
}

int64_t Routines::Start(Component &aOwner, Routine aRoutine, bool aStays)
{
    if (aOwner.IsEnding() || !(aStays || aOwner.Owner().IsActiveInScene()))
    {
        Console::Error(aOwner.ToText() + " is not active: its routine does not start");
        return 0;
    }
    aOwner.mHasRoutines = true;
    const int64_t number = ++lastNumber;
    routines.push_back({number, &aOwner, std::move(aRoutine), aStays});
    Step(routines.size() - 1);
    return number;
}

void Routines::Stop(int64_t aNumber)
{
    // Numbers only grow and entries are only appended, so the list is sorted. The 0 that Start
    // returns on failure matches none, as numbers begin at 1.
    const auto found = std::ranges::lower_bound(routines, aNumber, {}, &Running::Number);
    if (found != routines.end() && found->Number == aNumber) StopAt(size_t(found - routines.begin()));
}

void Routines::StopAllOf(Component &aOwner)
{
    if (!aOwner.mHasRoutines) return;
    const Ref<Component> owner = &aOwner;
    for (size_t i = 0; i < routines.size(); ++i)
        if (routines[i].Owner == owner && (!routines[i].Stays || aOwner.IsEnding())) StopAt(i);
}

void Routines::Run()
{
    std::vector<std::pair<double, size_t>> due;
    for (size_t i = 0; i < routines.size(); ++i)
        if (const double overdue = Overdue(routines[i]); overdue >= 0) due.emplace_back(overdue, i);
    std::stable_sort(due.begin(), due.end(),
                     [](const auto &aLeft, const auto &aRight) { return aLeft.first > aRight.first; });
    for (const auto &[overdue, index] : due)
        if (!routines[index].Stopped) Step(index);
    RemoveStopped();
}

void Routines::RunAtFrameEnd()
{
    // Routines started during this round wait for the next one, as the count is taken before.
    for (size_t i = 0, count = routines.size(); i < count; ++i)
        if (routines[i].For == Wait::EFor::END_OF_FRAME && !routines[i].Stopped) Step(i);
    RemoveStopped();
}
}
