#include "engine/scene/GameEnd.h"

#include "engine/core/Console.h"

#include <array>
#include <vector>

namespace Engine
{
/// Other rooms may say theirs before this file's own statics are there.
static std::vector<void (*)()> &WorkOf(EGameEnd aPhase)
{
    static std::array<std::vector<void (*)()>, size_t(EGameEnd::COUNT)> work;
    return work.at(size_t(aPhase));
}

void GameEnd::On(EGameEnd aPhase, void (*aWork)()) { WorkOf(aPhase).push_back(aWork); }

void GameEnd::Run(EGameEnd aFirst, EGameEnd aLast)
{
    for (size_t phase = size_t(aFirst); phase <= size_t(aLast); ++phase)
        for (void (*work)() : WorkOf(EGameEnd(phase))) Guard("the end of a game", work);
}
}
