/*
 * Steps a chain of nested routines from the inside out: what an inner one throws waits in its
 * promise until the routine around it resumes.
 */
#include "engine/scene/Routine.h"

namespace Engine
{
bool Routine::Step()
{
    const bool goesOn = Advance();
    if (!goesOn) Rethrow();
    return goesOn;
}

bool Routine::Advance()
{
    if (IsDone()) return false;
    promise_type &promise = mHandle.promise();
    do
    {
        if (promise.Inner && promise.Inner->Advance()) return true;
        // Cleared before the resume, which destroys the ended inner routine and may set a new one.
        promise.Inner = nullptr;
        mHandle.resume();
    } while (promise.Inner); // an inner routine starts at once
    return !mHandle.done();
}

void Routine::Rethrow()
{
    if (mHandle && mHandle.promise().Error) std::rethrow_exception(std::exchange(mHandle.promise().Error, nullptr));
}
}
