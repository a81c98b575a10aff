/*
 * Times basic parts of the engine against their plain C++ counterparts: references beside
 * pointers, a delegate beside std::function, objects beside new and delete, a filtered console
 * line beside an empty call, and a stack trace beside bare addresses. Each function hands two
 * callables and an aim to Compare. Those that make objects end them with DestroyNow and then
 * Objects::Sweep. The exit code is 0 if all five reach their aims.
 */
#include "engine/core/Console.h"
#include "engine/core/Object.h"
#include "support/Compare.h"

#include <algorithm>
#include <execinfo.h>
#include <thread>

using namespace Engine;

namespace
{
constexpr int COUNT = 1000;

class Thing : public Object
{
public:
    const std::string &Name() const override { return mName; }
    void SetName(std::string aName) override { mName = std::move(aName); }
    void Add(int aNumber) { Sum += aNumber; }

    int Sum = 1;

private:
    std::string mName;
};

/// As much memory, and nothing that the engine knows of.
struct Bare
{
    // The virtual destructor brings a pointer to the virtual table, which is why Fields leaves out
    // the size of one: were a Thing 96 bytes, 88 of fields and 8 of pointer would match it.
    virtual ~Bare() = default;
    char Fields[sizeof(Thing) - sizeof(void *)]{};
};

// One loop for both kinds of pointer, so that the two timings differ by the cost of the arrow
// alone.
template <class Pointer>
void Follow(const std::vector<Pointer> &aThings)
{
    int sum = 0;
    for (const Pointer &thing : aThings) sum += thing->Sum;
    Keep(sum);
}

bool CompareReferences()
{
    std::vector<Thing *> pointers;
    for (int i = 0; i < COUNT; ++i) pointers.push_back(New<Thing>());
    const std::vector<Ref<Thing>> references(pointers.begin(), pointers.end());
    const bool reached = Compare({"a reference followed", [&] { Follow(references); }, "a pointer followed",
                                  [&] { Follow(pointers); }, 2, COUNT});
    // The references are still there when their things end; from here on they are destroyed but
    // not followed.
    for (Thing *thing : pointers) DestroyNow(thing);
    Objects::Sweep();
    return reached;
}

bool CompareDelegates()
{
    Thing *thing = New<Thing>();
    const Delegate<void(int)> ours = Bind(thing, &Thing::Add);
    const std::function<void(int)> bound = [thing](int aNumber) { thing->Add(aNumber); };
    auto call = [](const auto &aFunction)
    {
        for (int i = 0; i < COUNT; ++i) aFunction(i);
    };
    // What is called may change the delegate, so a call holds its entry. Those two atomic steps are most of this.
    const bool reached = Compare(
        {"a delegate of one method called", [&] { call(ours); }, "a std::function", [&] { call(bound); }, 10, COUNT});
    DestroyNow(thing);
    Objects::Sweep();
    return reached;
}

bool CompareLives()
{
    std::vector<Thing *> things(COUNT);
    std::vector<Bare *> bare(COUNT);
    return Compare({"an object made and ended",
                    [&]
                    {
                        // All are made before the first one ends, so both sides hold 1,000 at
                        // once. The vectors are filled in place and their own memory isn't timed.
                        for (Thing *&thing : things) thing = New<Thing>();
                        for (Thing *thing : things) DestroyNow(thing);
                        Objects::Sweep();
                    },
                    "new and delete",
                    [&]
                    {
                        for (Bare *&thing : bare) thing = new Bare;
                        for (Bare *thing : bare) delete thing;
                    },
                    3, COUNT});
}

// Inlined, it would leave no call in the loop to compare with.
[[gnu::noinline]] void DoNothing(std::string_view aText) { Keep(aText); }

bool CompareFilteredLines()
{
    // Info lies below this level. The filter isn't set back, so it also holds for the stack traces
    // after it.
    Console::Filter = ELine::ERROR;
    return Compare({"a line that is filtered out",
                    []
                    {
                        for (int i = 0; i < COUNT; ++i) Console::Info("a line");
                    },
                    "an empty call",
                    []
                    {
                        for (int i = 0; i < COUNT; ++i) DoNothing("a line");
                    },
                    3, COUNT});
}

/// Each warning and error has one.
bool CompareStackTraces()
{
    return Compare({"a stack trace with names", [] { Keep(Console::StackTrace()); }, "its bare addresses",
                    []
                    {
                        void *places[48];
                        Keep(backtrace(places, std::size(places)));
                    },
                    3});
}
}

int main()
{
    std::thread([] {}).join(); // with a single thread ever, shared pointers would be faster than in the game
    // An array and not a chain of &&, as every comparison has to run, and in this order, even
    // after one has missed its aim.
    const bool reached[] = {CompareReferences(), CompareDelegates(), CompareLives(), CompareFilteredLines(),
                            CompareStackTraces()};
    return std::ranges::all_of(reached, std::identity()) ? 0 : 1;
}
