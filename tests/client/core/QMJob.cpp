/*
 * Starts coroutines as jobs, steps them with Frame::Run and checks how they are shared out among
 * Worker components. Count's routines write their progress into mSteps, and WorkerOf finds the
 * worker that holds a job id, so a test sees both what ran and where.
 */
#include "client/core/QMJob.h"

#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

#include "tests/support/Console.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::Job;

namespace
{
class QMJobs : public testing::Test
{
protected:
    ~QMJobs() override
    {
        // This also stops the routines while mSteps, to which they hold references, is still
        // there. What is counted after it has leaked.
        Application::End();
        EXPECT_EQ(Objects::Count(), 0u);
    }

    /// Counts its steps, one a frame.
    static Routine Count(int &aSteps, int aLast = INT32_MAX)
    {
        while (++aSteps < aLast) co_await NextFrame();
    }

    static Worker *WorkerOf(int32_t aJobId)
    {
        for (Component *worker : FindAll(ClassOf<Worker>()))
            if (static_cast<Worker *>(worker)->HasJob(aJobId)) return static_cast<Worker *>(worker);
        return nullptr;
    }

    int mSteps[5]{};
};
}

TEST_F(QMJobs, ShareWorkersByTwosThroughAllScenes)
{
    const int32_t first = QMJob::StartJob(Count(mSteps[0], 3));
    EXPECT_EQ(mSteps[0], 1) << "the first step runs at once";
    EXPECT_EQ(QMJob::StartJob(Count(mSteps[1])), first + 1);
    EXPECT_EQ(QMJob::StartJob(Count(mSteps[2])), first + 2);

    Worker *worker = WorkerOf(first), *next = WorkerOf(first + 2);
    EXPECT_EQ(WorkerOf(first + 1), worker);
    EXPECT_EQ(next->Id(), worker->Id() + 1);
    EXPECT_EQ(next->Name(), "Worker-" + std::to_string(next->Id()));
    EXPECT_EQ(next->Transform().Parent(), &QMJob::Root());
    EXPECT_EQ(next->Transform().Position(), Vector3(0, -100'000, 0));

    Scene::Load("Other", {});
    Frame::Run(0.1);
    // The first worker is still full, as its jobs have only made their second step; the other has
    // one job and so has room.
    EXPECT_EQ(QMJob::AllocWorker(), next);
    Frame::Run(0.1);
    EXPECT_EQ(mSteps[2], 3);
    EXPECT_EQ(WorkerOf(first), nullptr) << "it has come to its end";
    EXPECT_EQ(QMJob::AllocWorker(), worker) << "the first one with room, though the other has as much";
}

TEST_F(QMJobs, TakeOneMoreStepOnceCancelled)
{
    const int32_t job = QMJob::StartJob(Count(mSteps[0]));
    const Worker &worker = *WorkerOf(job);
    for (int32_t unknown : {-1, job + 100}) QMJob::CancelJob(unknown);
    EXPECT_EQ(worker.RunningJobs(), 1);
    // The second call must not lower the count again, or it would be -1.
    for (int i = 0; i < 2; ++i) QMJob::CancelJob(job);
    EXPECT_EQ(worker.RunningJobs(), 0);
    EXPECT_TRUE(worker.HasJob(job));
    for (int i = 0; i < 3; ++i) Frame::Run(0.1);
    // One step came from StartJob and one from the first frame after the cancelling; the later two
    // frames add none.
    EXPECT_EQ(mSteps[0], 2);
    EXPECT_FALSE(worker.HasJob(job));
}

TEST_F(QMJobs, MakeRoomHoweverTheyEnd)
{
    const auto fail = [](int aFrames) -> Routine
    {
        for (; aFrames > 0; --aFrames) co_await NextFrame();
        throw std::runtime_error("no answer");
    };
    Worker *worker = QMJob::CreateWorker();
    {
        const ExpectedLine line("no answer");
        // The job with 0 frames fails within StartJob and leaves its place free, so the other two
        // fit on this worker.
        for (int frames : {0, 1, 1}) QMJob::StartJob(fail(frames));
        EXPECT_EQ(worker->RunningJobs(), 2);
        Frame::Run(0.1);
    }
    EXPECT_EQ(worker->RunningJobs(), 0);

    QMJob::StartJob(Count(mSteps[0]));
    worker->Owner().SetActive(false);
    // Switching the object off ends its routines and switching it on doesn't bring them back, so
    // the count has to drop as well.
    worker->Owner().SetActive(true);
    EXPECT_EQ(worker->RunningJobs(), 0);

    QMJob::StartJob(Count(mSteps[1]));
    DestroyNow(&worker->Owner());
    const int32_t job = QMJob::StartJob(Count(mSteps[2]));
    ASSERT_NE(WorkerOf(job), nullptr) << "another worker takes its place";
    // The workers go with the root, so the next StartJob needs a new one of both.
    DestroyNow(&QMJob::Root().Owner());
    QMJob::StartJob(Count(mSteps[3]));
    Frame::Run(0.1);
    EXPECT_EQ(mSteps[1], 1);
    EXPECT_EQ(mSteps[3], 2);
}
