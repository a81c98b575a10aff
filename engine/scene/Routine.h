#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace Engine
{
/// Something that takes its time: a load, a web request. Whoever runs it sets the end.
class Operation
{
public:
    virtual ~Operation() = default;
    virtual bool IsDone() const = 0;
};

/// What a routine waits for. It goes on in the next frame at the earliest, but for the end of the frame in hand.
struct Wait
{
    enum class EFor : uint8_t
    {
        NEXT_FRAME,
        SECONDS,
        REAL_SECONDS,
        END_OF_FRAME,
        CONDITION,
    };

    EFor For = EFor::NEXT_FRAME;
    double Seconds = 0;
    std::function<bool()> Condition{};
};

inline Wait NextFrame() { return {}; }
/// Of game time.
inline Wait Seconds(double aSeconds) { return {Wait::EFor::SECONDS, aSeconds}; }
/// Whatever the speed of the game.
inline Wait RealSeconds(double aSeconds) { return {Wait::EFor::REAL_SECONDS, aSeconds}; }
/// After everything of this frame has been drawn.
inline Wait EndOfFrame() { return {Wait::EFor::END_OF_FRAME}; }
inline Wait Until(std::function<bool()> aCondition) { return {Wait::EFor::CONDITION, 0, std::move(aCondition)}; }

/// A function that can wait: it runs until a `co_await` and goes on from there later.
///
///   Routine Blink(Image &image)
///   {
///       for (;;) { image.Toggle(); co_await Seconds(0.5); }
///   }
///
/// It waits for a `Wait`, an `Operation`, or another routine: that one runs to its end first, and what it throws comes
/// out of the `co_await`.
///
/// `Component::Start` runs one. By hand: `Step` until it says no, minding `Current` between the steps. Parameters by
/// reference must outlive the routine; lambdas with captures must not be routines. A lambda that owns something, such
/// as a copied list, gets a variable before it stands in a `co_await`: GCC 12 would destroy what it owns twice.
class Routine
{
public:
    class Inner;
    struct promise_type
    {
        Wait Current;
        Routine *Inner = nullptr;
        std::exception_ptr Error;

        promise_type() = default; // without it, the compiler would fill the fields with the routine's arguments
        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { Error = std::current_exception(); }

        std::suspend_always await_transform(Wait aWait)
        {
            Current = std::move(aWait);
            return {};
        }
        std::suspend_always await_transform(std::shared_ptr<Operation> aOperation)
        {
            return await_transform(Until([operation = std::move(aOperation)] { return operation->IsDone(); }));
        }
        Routine::Inner await_transform(Routine aInner);
    };

    Routine(Routine &&aOther) noexcept : mHandle(std::exchange(aOther.mHandle, nullptr)) {}
    Routine &operator=(Routine &&aOther) noexcept
    {
        std::swap(mHandle, aOther.mHandle);
        return *this;
    }
    ~Routine()
    {
        if (mHandle) mHandle.destroy();
    }

    /// Runs to the next wait. False once the routine has come to its end; what it throws comes out here.
    bool Step();
    bool IsDone() const { return !mHandle || mHandle.done(); }
    /// What it waits for since the last step.
    const Wait &Current() const
    {
        const promise_type &promise = mHandle.promise();
        return promise.Inner ? promise.Inner->Current() : promise.Current;
    }

private:
    using Handle = std::coroutine_handle<promise_type>;

    explicit Routine(Handle aHandle) : mHandle(aHandle) {}

    /// As `Step`, but leaves what the routine throws in its promise.
    bool Advance();
    void Rethrow();

    Handle mHandle;
};

/// A routine that another one waits for: it lives in the other's frame until its end.
class Routine::Inner
{
public:
    explicit Inner(Routine aRoutine) : mRoutine(std::move(aRoutine)) {}

    bool await_ready() const noexcept { return false; }
    void await_suspend(Handle aOuter) noexcept { aOuter.promise().Inner = &mRoutine; }
    void await_resume() { mRoutine.Rethrow(); }

private:
    Routine mRoutine;
};

inline Routine::Inner Routine::promise_type::await_transform(Routine aInner)
{
    return Routine::Inner(std::move(aInner));
}
}
