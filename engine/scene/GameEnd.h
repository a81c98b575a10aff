#pragma once

#include <cstdint>

namespace Engine
{
/// What happens when a game ends, by a restart or with the app, in this order.
enum class EGameEnd : uint8_t
{
    TOLD,    // scripts still hear of what is cut off, such as a text that a player is writing
    PARTS,   // let go of what they have for the game: nothing comes in from outside any more, and copies are given back
    COPIES,  // those that are left, with their pools: nobody gives one back any more
    SCRIPTS, // all else that they could call has ended
    LEFT,    // what only scripts knew of
    SETTINGS, // as at the app's start: no script changes them any more
    PAGES,    // and their layers: no script can open one any more. Not with the app, which takes all of them along
    ASSETS,   // are given back by all who hold some for the game
    COUNT,
};

/// Each part of the program says itself what it does then, in its own source file:
///
///   const bool registered = (GameEnd::On(EGameEnd::PARTS, &EndAll), true);
class GameEnd
{
public:
    /// Within a phase, the work comes in any order. What it throws is logged, and the others go on.
    static void On(EGameEnd aPhase, void (*aWork)());
    /// The same for a part of which there is one. If the game hasn't used it, none is made for its end.
    template <auto Work>
    static void On(EGameEnd aPhase)
    {
        On(aPhase, [] { End(Work); });
    }
    /// Gives static fields that scripts can write the values with which the program has begun.
    template <auto *...Fields>
    static void Restore()
    {
        (RestoreOne<Fields>(), ...);
    }

    /// All from the first to the last phase.
    static void Run(EGameEnd aFirst, EGameEnd aLast);
    static void Run(EGameEnd aPhase) { Run(aPhase, aPhase); }

private:
    template <class Part>
    static void End(void (Part::*aWork)())
    {
        if (Part *part = Part::Existing()) (part->*aWork)();
    }
    template <auto *Field>
    static void RestoreOne()
    {
        static const auto first = *Field;
        On(EGameEnd::SETTINGS, [] { *Field = first; });
    }
};
}
