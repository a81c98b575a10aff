#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"

/// Runs routines for a game's native code that has no component of its own. They stay through all scenes.
class RunCoroutine : public Engine::Component
{
public:
    /// Gives a number that stops it.
    static int64_t Run(Engine::Routine aRoutine);
    static void Stop(int64_t aHandle);
    /// Ends all of them at once.
    static void Release();

    /// Made when it is first asked for.
    static RunCoroutine &GetInst();

private:
    static Engine::Ref<RunCoroutine> runCoroutine;
};
