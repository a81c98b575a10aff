/*
 * Checks that a ByteBuilder doubles its room until the added bytes fit, and that an ObjectPool
 * shared by threads hands out cleared objects, the last one returned coming first.
 */
#include "client/util/ByteBuilder.h"

#include "client/core/ObjectPool.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Quillmark::Framework::Core;

TEST(ByteBuilder, GrowsUntilItFits)
{
    ByteBuilder builder;
    EXPECT_EQ(builder.Capcity(), 2048);
    builder.Append(std::string(2000, 'a'));
    // Takes two bytes from index 1, the 2 and the 3, so the 3 lands at 2001.
    builder.Append({1, 2, 3, 4}, 1, 2);
    EXPECT_EQ(builder.Length(), 2002);
    builder.Append(std::string(100, 'b'));
    EXPECT_EQ(builder.Capcity(), 4096);
    // 2102 and 9000 make 11102, too much for 8192 as well, so the room doubles twice, to 16384.
    builder.Append(std::string(9000, 'c'));
    EXPECT_EQ(builder.Length(), 11102);
    EXPECT_EQ(builder.FreeSpace(), 16384 - 11102);
    EXPECT_EQ(builder.Bytes()[2001], 3);
    EXPECT_EQ(builder.Bytes()[11101], 'c');
    builder.Remove(11101);
    EXPECT_EQ(builder.Length(), 1);
    // Taking off more than is left empties the builder instead of failing.
    builder.Remove(5);
    EXPECT_EQ(builder.Length(), 0);
    EXPECT_THROW(builder.Append({1, 2}, 1, 2), std::out_of_range);
    EXPECT_THROW(builder.SetLength(20000), std::out_of_range);
}

TEST(SharedObjectPool, HandsOutWhatCameBackLastWhoeverBringsIt)
{
    ObjectPool<std::string> pool([](std::string &aText) { aText.clear(); });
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
    // Each thread holds one object at a time, so the pool never needs more than four.
    EXPECT_LE(free().size(), 4u);

    auto first = std::make_unique<std::string>(), second = std::make_unique<std::string>();
    const std::string *last = second.get(), *before = first.get();
    pool.Restore(std::move(first));
    pool.Restore(std::move(second));
    // Each starts with the one that New will give next.
    EXPECT_EQ(free().at(0), last);
    EXPECT_EQ(free().at(1), before);
    EXPECT_EQ(pool.New().get(), last);
    pool.Disable = true;
    pool.Restore(std::make_unique<std::string>());
    pool.Disable = false;
    pool.Clear();
    EXPECT_TRUE(free().empty());
}
