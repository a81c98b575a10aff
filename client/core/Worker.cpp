/*
 * Wraps a job in a coroutine, BoxJob, that steps it and keeps its entry in mStatus for as long as
 * it runs. Cancelling just clears the flag there, which BoxJob reads after the next step.
 */
#include "client/core/Worker.h"

#include "engine/core/Describe.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Job
{
static const auto description =
    Describe<Worker, Component>("Quillmark.Job.Worker").Property<&Worker::Id, &Worker::SetId>();

int32_t Worker::RunningJobs() const
{
    return int32_t(std::ranges::count(mStatus, true, &decltype(mStatus)::value_type::second));
}

void Worker::DoJob(int32_t aJobId, Routine aJob) { Start(BoxJob(aJobId, std::move(aJob))); }

void Worker::QuitJob(int32_t aJobId)
{
    // The entry stays until the coroutine ends, so HasJob still finds a cancelled job. Unknown
    // numbers are let pass.
    if (const auto job = mStatus.find(aJobId); job != mStatus.end()) job->second = false;
}

Routine Worker::BoxJob(int32_t aJobId, Routine aJob)
{
    const struct Entry
    {
        Entry(std::map<int32_t, bool> &aStatus, int32_t aId) : Status(aStatus), Id(aId) { Status[Id] = true; }
        ~Entry() { Status.erase(Id); }

        std::map<int32_t, bool> &Status;
        int32_t Id;
    } entry(mStatus, aJobId); // goes however the job ends: also by an exception, or together with the worker

    while (aJob.Step() && mStatus[aJobId]) co_await aJob.Current();
}
}
