#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"

namespace Engine
{
/// The routines of all components. Calls that are to come later are routines too: they stay while the object is
/// inactive.
class Routines
{
public:
    static int64_t Start(Component &aOwner, Routine aRoutine, bool aStays = false);
    static void Stop(int64_t aNumber);
    /// Stops all routines of the component; those that stay, only if it is ending.
    static void StopAllOf(Component &aOwner);

    /// Steps those whose waits have ended, in the order in which they did.
    static void Run();
    /// Steps those that wait for the end of the frame.
    static void RunAtFrameEnd();
};
}
