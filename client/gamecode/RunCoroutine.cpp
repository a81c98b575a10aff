/*
 * Keeps one component on a lasting scene object, through which routines can be started from
 * anywhere. The runner is found or made on demand, so a Run after Release simply gets a new one.
 */
#include "client/gamecode/RunCoroutine.h"

#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

static const auto description = Describe<RunCoroutine, Component>("RunCoroutine");

Ref<RunCoroutine> RunCoroutine::runCoroutine;

RunCoroutine &RunCoroutine::GetInst()
{
    constexpr const char *NAME = "CrtRunner";
    if (runCoroutine) return *runCoroutine;
    // An object that already has the name is taken over, not doubled.
    SceneObject *runner = SceneObject::Find(NAME);
    if (!runner) runner = SceneObject::Make(NAME);
    runner->Persist();
    runCoroutine = runner->GetOrAdd<RunCoroutine>();
    return *runCoroutine;
}

int64_t RunCoroutine::Run(Routine aRoutine) { return GetInst().Start(std::move(aRoutine)); }

void RunCoroutine::Stop(int64_t aHandle) { Component::Stop(aHandle); }

void RunCoroutine::Release()
{
    if (runCoroutine) DestroyNow(&runCoroutine->Owner());
}
