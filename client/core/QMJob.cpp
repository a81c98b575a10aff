/*
 * Spreads jobs over worker components below one lasting object. `StartJob` takes the first living
 * worker with fewer than two jobs and makes a new one only if there is none; `CancelJob` asks the
 * workers in turn which of them has the number.
 */
#include "client/core/QMJob.h"

#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::Job
{
namespace
{
constexpr int32_t JOBS_EACH = 2;

int32_t allocJobId = 0;
std::vector<Ref<Worker>> workers; // also workers that have ended: their numbers never come again
Ref<Transform> root;
}

int32_t QMJob::StartJob(Routine aJob)
{
    const int32_t id = allocJobId++;
    Worker *worker = AllocWorker();
    if (!worker) worker = CreateWorker();
    worker->DoJob(id, std::move(aJob));
    return id;
}

void QMJob::CancelJob(int32_t aJobId)
{
    for (const Ref<Worker> &worker : workers)
        if (worker && worker->HasJob(aJobId)) return worker->QuitJob(aJobId);
}

Transform &QMJob::Root()
{
    if (!root)
    {
        SceneObject *object = SceneObject::Make("[Job]");
        object->Persist();
        object->Transform().SetPosition({0, -100'000, 0});
        root = &object->Transform();
    }
    return *root;
}

Worker *QMJob::AllocWorker()
{
    for (const Ref<Worker> &worker : workers)
        if (worker && worker->RunningJobs() < JOBS_EACH) return worker.Get();
    return nullptr;
}

Worker *QMJob::CreateWorker()
{
    // The list's length serves as the number, so entries must never be erased: after workers 0 and
    // 1 comes 2, even if 0 has ended.
    const auto id = int32_t(workers.size());
    auto *worker = SceneObject::Make("Worker-" + std::to_string(id), &Root())->Add<Worker>();
    worker->SetId(id);
    workers.push_back(worker);
    return worker;
}
}
