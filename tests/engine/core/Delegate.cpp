/*
 * Pins down how delegates run their entries in order, compare and remove them, pass over destroyed
 * targets and cope with changes or exceptions during a call. Most listeners append to the shared
 * text heard, which shows who ran and in which order; SetUp empties it for each test. The result
 * of a call is that of the last entry that ran.
 */
#include "Thing.h"

#include "engine/core/Console.h"

#include "tests/support/Console.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{
std::string heard;

void Hear(int aNumber) { heard += std::to_string(aNumber); }

struct Listener : Thing
{
    using Thing::Thing;
    int Add(int aNumber)
    {
        heard += Name();
        return aNumber + 1;
    }
    int Refuse(int) { throw std::runtime_error("not me"); }
};

// Adds no method, so &Child::Add is really Listener's, and binding it through either class must
// give equal entries.
struct Child : Listener
{
    using Listener::Listener;
};

/// As a script's function: it learns with the call what its arguments are.
class Doubler : public Callable
{
public:
    explicit Doubler(int aNumber) : mNumber(aNumber) {}
    // Arguments and result come as bare addresses, so the signature is checked before the casts; a
    // failed ASSERT returns and leaves the result unwritten.
    void Call(const Signature &aSignature, void *const *aArguments, void *aResult) const override
    {
        ASSERT_EQ(aSignature.Parameters.size(), 1u);
        ASSERT_EQ(aSignature.Parameters[0].Type, &TypeOf<int>());
        *static_cast<int *>(aResult) = *static_cast<int *>(aArguments[0]) * 2;
    }
    bool Equals(const Callable &aOther) const override
    {
        // The cast is unchecked: the caller must already know that both are Doublers.
        return static_cast<const Doubler &>(aOther).mNumber == mNumber;
    }

private:
    int mNumber;
};
}

class Delegates : public testing::Test
{
protected:
    void SetUp() override { heard.clear(); }
    void TearDown() override
    {
        // B may have ended during the test already, so this has to work on a destroyed object too.
        DestroyNow(A);
        DestroyNow(B);
        Objects::Sweep();
    }

    Ref<Child> A = New<Child>("a"), B = New<Child>("b");
    Delegate<int(int)> OnAdd;
};

TEST_F(Delegates, CallInOrderAndRemoveTheLastEqualEntry)
{
    const auto a = Bind(A.Get(), &Child::Add), b = Bind(B.Get(), &Child::Add);
    const Bound inherited = Bind(static_cast<Listener *>(A.Get()), &Listener::Add);
    OnAdd = a;
    ((OnAdd += b) += a) += b;
    const Delegate<int(int)> copy = OnAdd;
    // Takes the last a out of a b a b, which leaves a b b; b then answers with 1 + 1 = 2.
    OnAdd -= inherited;
    EXPECT_EQ(OnAdd(1), 2);
    EXPECT_EQ(heard, "abb");

    OnAdd -= copy; // no such run of entries
    // Removes a and b as one adjoining run, so a b b becomes b. Further down, removing b from the
    // empty delegate changes nothing.
    OnAdd -= Delegate<int(int)>(a) + b;
    EXPECT_TRUE(OnAdd == b);
    OnAdd -= b;
    OnAdd -= b;
    EXPECT_FALSE(OnAdd);
    EXPECT_TRUE(OnAdd == nullptr);
    heard.clear();
    copy(1);
    EXPECT_EQ(heard, "abab");
}

TEST_F(Delegates, AreEqualByWhatTheyCall)
{
    using Call = Delegate<void(int)>;
    int seen = 0;
    const Call lambda = [&seen](int aNumber) { seen = aNumber; };
    // Two lambdas of the same wording are still different, and the order of entries counts, so
    // each case equals itself alone.
    const Call cases[] = {Hear,    lambda,        [&seen](int aNumber) { seen = aNumber; },
                          nullptr, lambda + Hear, Hear + lambda};
    for (const Call &left : cases)
        for (const Call &right : cases) EXPECT_EQ(left == right, &left == &right);
    EXPECT_TRUE(Call(Hear) == Hear);
    EXPECT_TRUE(Call(lambda) == lambda);
}

TEST_F(Delegates, PassOverEndedTargets)
{
    OnAdd += Bind(A.Get(), &Child::Add);
    OnAdd += [this](int) { return DestroyNow(B), 5; };
    OnAdd += Bind(B.Get(), &Child::Add);
    EXPECT_EQ(OnAdd(1), 5); // the last one that still lives answers
    EXPECT_EQ(heard, "a");
    // With no living target left, the call gives the default value of its result type.
    EXPECT_EQ(Delegate<int(int)>(Bind(B.Get(), &Child::Add))(1), 0);
    EXPECT_EQ(Delegate<std::string()>()(), "");
}

TEST_F(Delegates, ChangesDuringACallCountFromTheNextOn)
{
    Delegate<void(int)> called;
    // The running call goes on with the old list: this entry and the old Hear give "11". The two
    // new entries are first heard in the next call, as "22".
    called = [&](int aNumber)
    {
        called = nullptr; // the entry that runs stays alive
        called += Hear;
        called += Hear;
        Hear(aNumber);
    };
    called += Hear;
    called(1);
    EXPECT_EQ(heard, "11");
    called(2);
    EXPECT_EQ(heard, "1122");
}

TEST_F(Delegates, EachLetsTheOthersRunWhenOneThrows)
{
    OnAdd += Bind(A.Get(), &Child::Refuse);
    OnAdd += Bind(B.Get(), &Child::Add);
    const ExpectedLine line("a listener: not me");
    OnAdd.Each([](auto &&aCall) { Guard("a listener", aCall); }, 1);
    EXPECT_EQ(heard, "b");
}

TEST_F(Delegates, TakeFunctionsThatLearnTheirArgumentsWithTheCall)
{
    const auto function = std::make_shared<Doubler>(1);
    OnAdd = function;
    EXPECT_EQ(OnAdd(21), 42);
    EXPECT_EQ(OnAdd.Function(), function);
    OnAdd += std::make_shared<Doubler>(2);
    EXPECT_EQ(OnAdd.Function(), nullptr);
    // A new object, yet it removes the first entry, because Equals compares the numbers and not
    // the addresses.
    OnAdd -= std::make_shared<Doubler>(1);
    EXPECT_TRUE(OnAdd == std::make_shared<Doubler>(2));
    // A null function makes an empty delegate, not an entry that would fail when called.
    EXPECT_FALSE(Delegate<int(int)>(std::shared_ptr<const Callable>()));
}
