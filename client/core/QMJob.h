#pragma once

#include "client/core/Worker.h"

namespace Quillmark::Job
{
/// Runs routines, called jobs here, for code that has no component of its own to run them on. They go on through all
/// scenes.
class QMJob
{
public:
    /// Runs the job's first step at once. Gives a number that is never used again.
    static int32_t StartJob(Engine::Routine aJob);
    /// The job takes one more step, and then no further one. Numbers of jobs that have ended are let pass.
    static void CancelJob(int32_t aJobId);

    /// The object that has the workers below it, far from anything to be seen.
    static Engine::Transform &Root();
    /// The first worker that has room for a job, or none.
    static Worker *AllocWorker();
    static Worker *CreateWorker();
};
}
