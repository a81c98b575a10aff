/*
 * Checks the queue through which any thread hands work to the main thread. Post takes a function
 * and perhaps a delay in seconds and returns a number for Cancel; Run, called here in place of a
 * frame, runs what is due. The tests note what ran as letters in one shared text, which is cleared
 * before each of them.
 */
#include "engine/core/MainThread.h"

#include "engine/core/Time.h"

#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <memory>
#include <thread>
#include <vector>

using namespace Engine;

namespace
{
std::string ran;

auto Note(char aWhat)
{
    return [aWhat] { ran += aWhat; };
}
}

class PostedWork : public testing::Test
{
protected:
    void SetUp() override { ran.clear(); }
};

TEST_F(PostedWork, RunsInOrder)
{
    MainThread::Post(Note('a'));
    const int64_t cancelled = MainThread::Post(Note('x'));
    // Captured by reference, because its number is known only after the work that cancels it has
    // been posted.
    int64_t late = 0;
    MainThread::Post(
        [&]
        {
            Note('b')();
            MainThread::Post(Note('d')); // for the next frame
            MainThread::Cancel(late);
        });
    late = MainThread::Post(Note('y'));
    // An exception ends only this piece of work: it is logged, and 'c' still runs in the same Run.
    MainThread::Post([] { throw std::runtime_error("it broke"); });
    MainThread::Post(Note('c'));
    MainThread::Cancel(cancelled);

    const ExpectedLine line("work posted to the main thread: it broke");
    MainThread::Run();
    EXPECT_EQ(ran, "abc");
    MainThread::Run();
    MainThread::Cancel(late);
    EXPECT_EQ(ran, "abcd");
}

TEST_F(PostedWork, WaitsForItsTime)
{
    const double start = Time::Real();
    double end = 0;
    MainThread::Post([&] { end = Time::Real(), Note('c')(); }, 0.5);
    MainThread::Post(Note('b'), 0.002);
    MainThread::Post(Note('a'));
    while (!end) MainThread::Run();
    EXPECT_EQ(ran, "abc");
    EXPECT_GE(end - start, 0.5);
}

TEST_F(PostedWork, MayPostWhenItEnds)
{
    // Posts from its destructor, thus while the queue lets go of work that ran or was cancelled.
    // The shared pointer makes that happen once, however often the function is copied.
    struct Last
    {
        ~Last() { MainThread::Post(Note('z')); }
    };
    MainThread::Post([last = std::make_shared<Last>()] {});
    MainThread::Run();
    MainThread::Cancel(MainThread::Post([last = std::make_shared<Last>()] {}));
    MainThread::Run();
    EXPECT_EQ(ran, "zz");
}

TEST_F(PostedWork, ComesFromManyThreads)
{
    constexpr int THREADS = 4, POSTS = 500;
    // Needs no lock, as only work run by the main thread touches it.
    std::vector<int> last(THREADS, 0);
    std::vector<std::thread> threads;
    for (int thread = 0; thread < THREADS; ++thread)
        threads.emplace_back(
            [&last, thread]
            {
                EXPECT_FALSE(MainThread::IsCurrent());
                for (int i = 1; i <= POSTS; ++i)
                {
                    MainThread::Post(
                        [&last, thread, i]
                        {
                            EXPECT_TRUE(MainThread::IsCurrent());
                            EXPECT_EQ(last[thread] + 1, i);
                            last[thread] = i;
                        });
                    MainThread::Cancel(MainThread::Post([] { ADD_FAILURE() << "cancelled"; }, 3600));
                }
            });
    while (last != std::vector<int>(THREADS, POSTS)) MainThread::Run();
    // A thread may still be busy with its last Cancel when the loop above ends.
    for (std::thread &thread : threads) thread.join();
}
