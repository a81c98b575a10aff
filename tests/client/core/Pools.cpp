/*
 * Checks that pooled objects are handed to one user at a time, come back reset and are reused last
 * in, first out, also with several threads. Buoy passes through TypedPool and its callbacks, while
 * ObjectPool holds plain strings and a function that resets them.
 */
#include "client/core/TypedPool.h"

#include "tests/support/Console.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Quillmark::Pool;
using Engine::Value;

namespace
{
struct Buoy : IPoolObject, std::enable_shared_from_this<Buoy>
{
    void OnCreate(const Value &aState) override { State = aState; }
    void OnRecycle(const Value &aState) override
    {
        // Thrown before State is cleared, which stands for an object that can't be given back.
        if (aState == Value("stuck")) throw std::runtime_error("stuck");
        State = {};
    }
    // The pool needs shared ownership, which the object gets from shared_from_this, so it must
    // already be held by a shared_ptr.
    void Recycle(const Value &aState) override { TypedPool<Buoy>::Recycle(shared_from_this(), aState); }

    Value State;
};
}

TEST(Pools, HandOutEachObjectOnce)
{
    const auto first = TypedPool<Buoy>::Create(1), second = TypedPool<Buoy>::Create();
    EXPECT_EQ(first->State, Value(1));
    EXPECT_THROW(first->Recycle("stuck"), std::runtime_error); // it stays out
    first->Recycle({});
    second->Recycle({});
    {
        const ExpectedLine line("given back to its pool twice");
        first->Recycle({});
    }
    // The second came back last and goes out first. Had the double return added the first again,
    // the third Create would give it once more.
    EXPECT_EQ(TypedPool<Buoy>::Create(2), second);
    EXPECT_EQ(TypedPool<Buoy>::Create(), first);
    EXPECT_NE(TypedPool<Buoy>::Create(), first);
}

TEST(Pools, ServeAllThreads)
{
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back(
            [thread]
            {
                for (int i = 0; i < 2000; ++i)
                {
                    // The thread's number is the state, so a buoy handed to two threads at once
                    // could show the wrong number.
                    const auto buoy = TypedPool<Buoy>::Create(thread);
                    EXPECT_EQ(buoy->State, Value(thread));
                    buoy->Recycle({});
                }
            });
}

TEST(SharedObjectPool, HandsOutWhatCameBackLastWhoeverBringsIt)
{
    Quillmark::Framework::Core::ObjectPool<std::string> pool([](std::string &aText) { aText.clear(); });
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back(
            [&]
            {
                for (int round = 0; round < 2000; ++round)
                {
                    auto text = pool.New();
                    EXPECT_EQ(*text, "");
                    *text = "used";
                    pool.Restore(std::move(text));
                }
            });
    for (std::thread &thread : threads) thread.join();
    const auto free = [&]
    {
        std::vector<const std::string *> objects;
        pool.Each([&](const std::string &aText) { objects.push_back(&aText); });
        return objects;
    };
    // Each of the four threads holds one string at a time, so no more than four can ever be
    // needed.
    EXPECT_LE(free().size(), 4u);

    auto first = std::make_unique<std::string>(), second = std::make_unique<std::string>();
    // The addresses are taken before the pointers are moved into the pool, for comparison only.
    const std::string *last = second.get(), *before = first.get();
    pool.Restore(std::move(first));
    pool.Restore(std::move(second));
    EXPECT_EQ(free().at(0), last);
    EXPECT_EQ(free().at(1), before);
    // The pointer that New returns is a temporary, so the string is destroyed after this line and
    // doesn't go back to the pool.
    EXPECT_EQ(pool.New().get(), last);
    pool.Disable = true;
    pool.Restore(std::make_unique<std::string>());
    pool.Disable = false;
    pool.Clear();
    EXPECT_TRUE(free().empty());
}
