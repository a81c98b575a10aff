/*
 * Checks that a Task hands over what its function returned or threw, and that its destructor
 * leaves nothing running that could still use locals of the scope. A Job is the piece of work
 * beneath, which several sides may try to run.
 */
#include "engine/core/Task.h"

#include <gtest/gtest.h>
#include <latch>
#include <thread>

using namespace Engine;

TEST(Task, GivesWhatItsWorkGaveOrThrew)
{
    std::vector<std::unique_ptr<Task<int>>> tasks;
    for (int i = 0; i < 1000; ++i)
        tasks.push_back(
            std::make_unique<Task<int>>([i] { return i % 100 == 99 ? throw std::runtime_error("99") : i; }, i % 3));
    int sum = 0, thrown = 0;
    for (const auto &task : tasks)
    {
        try
        {
            sum += task->Result();
        }
        catch (const std::runtime_error &)
        {
            ++thrown;
        }
        EXPECT_TRUE(task->IsDone());
    }
    EXPECT_EQ(thrown, 10);
    // The sum of 0 to 999 without the ten that threw, 99, 199 up to 999: 499500 - 5490.
    EXPECT_EQ(sum, 999 * 500 - (99 + 999) * 5);
}

TEST(Task, NeverOutlivesItsScope)
{
    // The first latch holds the test until the work runs, the second holds the work, so the scope
    // may end while it is busy.
    std::latch begun(1), released(1);
    std::atomic<int> runs = 0;
    std::thread releasing(
        [&]
        {
            begun.wait();
            EXPECT_EQ(runs, 0);
            released.count_down();
        });
    {
        const Task<int> busy(
            [&]
            {
                begun.count_down();
                released.wait();
                return ++runs;
            });
        begun.wait();
    }
    EXPECT_EQ(runs, 1) << "what runs is waited for";
    releasing.join();

    for (int i = 0; i < 1000; ++i)
    {
        std::string alive(100, 'a'); // what it uses is still there, whenever it runs
        const Task<bool> dropped(
            [&]
            {
                EXPECT_EQ(alive.back(), 'a');
                return true;
            });
    }
}

TEST(Job, RunsOnceWhoeverComesFirst)
{
    for (int i = 0; i < 1000; ++i)
    {
        int runs = 0;
        const auto job = std::make_shared<Job>([&] { ++runs; });
        Job::Post(job, 0);
        // Must wait if another thread has begun the job, as runs is a plain int that is read right
        // after.
        job->Finish();
        job->Run();
        job->Drop();
        EXPECT_EQ(runs, 1);
    }
}
