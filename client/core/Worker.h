#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"

#include <map>

namespace Quillmark::Job
{
/// Runs some of the jobs of `QMJob`.
class Worker : public Engine::Component
{
public:
    /// Counts from 0, in the order in which the workers were made.
    int32_t Id() const { return mId; }
    void SetId(int32_t aId) { mId = aId; }

    /// How many jobs run here, without those that are cancelled.
    int32_t RunningJobs() const;
    /// Whether the job is here and has not ended, be it cancelled or not.
    bool HasJob(int32_t aJobId) const { return mStatus.contains(aJobId); }

    /// Runs the job's first step at once.
    void DoJob(int32_t aJobId, Engine::Routine aJob);
    /// The job takes one more step, and then no further one.
    void QuitJob(int32_t aJobId);

private:
    Engine::Routine BoxJob(int32_t aJobId, Engine::Routine aJob);

    int32_t mId = 0;
    std::map<int32_t, bool> mStatus; // by job: false once it is cancelled
};
}
