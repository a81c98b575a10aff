/*
 * Runs the list, queue, stack and ring through edits, walks and misuse, and compares each result
 * with a literal or with a standard container that gets the same steps. ElementsOf turns a walk by
 * Next into a vector, so order and count are checked at once. The random tests have fixed seeds,
 * so a failing run can be repeated.
 */
#include "client/containers/CList.h"
#include "client/containers/CLoopQueue.h"
#include "client/containers/CStack.h"
#include "client/containers/RingLinkedList.h"

#include <deque>
#include <gtest/gtest.h>
#include <random>

using namespace Quillmark::Generic;

namespace
{
template <class C>
std::vector<int> ElementsOf(const C &aContainer)
{
    std::vector<int> elements;
    Cursor cursor;
    for (int element; aContainer.Next(cursor, element);) elements.push_back(element);
    return elements;
}
}

TEST(Lists, AreLenientAboutPlaces)
{
    CList<int> list({1, 2, 3, 2});
    // Place 4 is the end, so 5 is appended; -1 is no place, and 6 goes to the end as well. The two
    // removals name no element of the seven and change nothing.
    list.Insert(4, 5);
    list.Insert(-1, 6);
    list.Insert(1, 7);
    list.RemoveAt(-1);
    list.RemoveAt(7);
    EXPECT_EQ(list.ToArray(), (std::vector{1, 7, 2, 3, 2, 5, 6}));
    EXPECT_TRUE(list.Remove(2));
    EXPECT_FALSE(list.Remove(8));
    EXPECT_EQ(ElementsOf(list), (std::vector{1, 7, 3, 2, 5, 6}));
    EXPECT_EQ(list.IndexOf(2), 3);

    // Six elements are left where seven were: place 6 is beyond the count but still readable,
    // while 7 throws.
    EXPECT_EQ(list.Item(6), 0); // room for later elements
    EXPECT_THROW(list.Item(7), std::out_of_range);
    EXPECT_THROW(list.Item(-1, 0), std::out_of_range);
    std::vector<int> array(7);
    list.CopyTo(array, 1);
    EXPECT_EQ(array, (std::vector{0, 1, 7, 3, 2, 5, 6}));
    // Six elements from place 2 would need eight places, and the array has seven.
    EXPECT_THROW(list.CopyTo(array, 2), std::out_of_range);

    EXPECT_EQ(list.ToString(), "[CList: Count=6, IsReadOnly=False]");
    list.Clear();
    // Clear leaves the room readable as zeros; after Release even place 0 throws.
    EXPECT_EQ(list.Item(0), 0);
    list.Release();
    EXPECT_THROW(list.Item(0), std::out_of_range);
    EXPECT_TRUE(CList<int>::IsNilOrEmpty(&list) && CList<int>::IsNilOrEmpty(nullptr));

    const CList<int> even([](int aLeft, int aRight) { return aLeft % 2 == aRight % 2; });
    CList<int> clone = even.Clone();
    clone.Add(4);
    // By parity 4 would equal 2, so the clone must compare by plain equality and not by the
    // comparer of its source.
    EXPECT_FALSE(clone.Contains(2));
}

TEST(Lists, SortWithAnyComparer)
{
    std::mt19937 random(9);
    std::vector<int> numbers(500);
    for (int &number : numbers) number = int(random() % 300);
    CList<int> list(numbers);
    list.Sort([](int aLeft, int aRight) { return aLeft - aRight; });
    std::ranges::sort(numbers);
    EXPECT_EQ(list.ToArray(), numbers);

    int calls = 0;
    // The hundredth comparison throws in the middle of the sort, after 99 answers that contradict
    // the order the list already has.
    EXPECT_THROW(list.Sort([&](int, int) { return ++calls < 100 ? 1 : throw std::runtime_error("enough"); }),
                 std::runtime_error);
    EXPECT_EQ(list.ToArray(), numbers); // nothing is lost
    // Answers of -1, 0 or 1 at random fit no order. std::sort would be undefined with them, so
    // only the count can be expected.
    list.Sort([&](int, int) { return int(random() % 3) - 1; });
    EXPECT_EQ(list.Count(), 500);
    EXPECT_THROW(list.Sort({}), std::invalid_argument);
}

TEST(Lists, QueuesDoAsTheStandardOnesDo)
{
    std::mt19937 random(10);
    CLoopQueue<int> queue;
    std::deque<int> model;
    for (int step = 1; step < 20000; ++step)
    {
        // The odds change every 1000 steps, so the queue grows for one stretch and shrinks in the
        // next, running empty at times.
        if (random() % 100 < (step / 1000 % 2 ? 40u : 60u))
        {
            queue.Enqueue(step);
            model.push_back(step);
        }
        else
        {
            ASSERT_EQ(queue.Peek(), model.empty() ? 0 : model.front());
            ASSERT_EQ(queue.Dequeue(), model.empty() ? 0 : model.front());
            if (!model.empty()) model.pop_front();
        }
        ASSERT_EQ(queue.Count(), int32_t(model.size()));
        if (model.empty()) continue;
        const size_t place = random() % model.size();
        ASSERT_EQ(queue.Item(int32_t(place)), model[place]);
        ASSERT_TRUE(queue.Contains(model[place]));
        // Steps go in rising order, so the number before the front has already left or was never
        // put in.
        ASSERT_FALSE(queue.Contains(model.front() - 1));
        if (step % 1000 != 0) continue;
        ASSERT_EQ(ElementsOf(queue), std::vector(model.begin(), model.end()));
    }
    EXPECT_THROW(queue.Item(queue.Count()), std::out_of_range);
    queue.Clear();
    EXPECT_THROW(queue.Item(0), std::out_of_range);
    queue.Enqueue(3);
    EXPECT_EQ(ElementsOf(queue), std::vector{3});
}

TEST(Lists, StacksGiveTheLastFirst)
{
    CStack<int> stack({1, 2});
    stack.Push(3);
    EXPECT_EQ(ElementsOf(stack), (std::vector{1, 2, 3}));
    EXPECT_EQ(stack.Peek(), 3);
    EXPECT_TRUE(stack.Contains(1));
    // The two pops beyond the last element give 0, whereas Peek on the empty stack throws.
    for (const int expected : {3, 2, 1, 0, 0}) EXPECT_EQ(stack.Pop(), expected);
    EXPECT_THROW(stack.Peek(), std::out_of_range);
}

TEST(Lists, RingsAreWalkedWhileTheyChange)
{
    RingLinkedList<int> ring;
    EXPECT_EQ(ring.NextEnumerator(), 0);
    for (const int data : {1, 2, 3}) ring.Push(data);
    EXPECT_EQ(ring.NextEnumerator(), 1);
    // Popping the element the walk stands on empties Peek, but the walk still goes on to 2 and
    // later reaches the 4 pushed meanwhile.
    EXPECT_EQ(ring.Pop(), 1); // under the cursor
    EXPECT_EQ(ring.Peek(), 0);
    EXPECT_EQ(ring.NextEnumerator(), 2);
    ring.Push(4);
    for (const int expected : {3, 4, 0, 0}) EXPECT_EQ(ring.NextEnumerator(), expected);
    // Steps beyond the end give 0 and leave the cursor on the last element.
    EXPECT_EQ(ring.Peek(), 4);
    ring.BeginEnumerator();
    EXPECT_EQ(ring.NextEnumerator(), 2);
    EXPECT_EQ(ring.Count(), 3);
    for (const int expected : {2, 3, 4, 0}) EXPECT_EQ(ring.Pop(), expected);
}
