#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/IReused.h"
#include "engine/scene/Routine.h"

namespace Engine
{
/// The routines of all components. Calls that are to come later are routines too: they stay while the object is
/// inactive.
class Routines
{
public:
    static int64_t Start(Component &aOwner, Routine aRoutine, bool aStays = false);
    /// A call that a script has asked for: once, or again and again.
    static int64_t StartCall(Component &aOwner, Routine aRoutine, bool aIsRepeated);
    static void Stop(int64_t aNumber);
    /// Stops all routines of the component; those that stay, only if it is ending.
    static void StopAllOf(Component &aOwner);
    /// Stops the calls that scripts have asked for. In a pool, the repeated ones stay.
    static void StopCallsOf(Component &aOwner, EReuse aWay);

    /// Steps those whose waits have ended, in the order in which they did.
    static void Run();
    /// Steps those that wait for the end of the frame.
    static void RunAtFrameEnd();
};
}
