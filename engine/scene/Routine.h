#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>

namespace Engine
{
/// Something that takes its time: a load, a web request. Whoever runs it sets the end.
class Operation
{
public:
    virtual ~Operation() = default;
    virtual bool IsDone() const = 0;
};

class Routine;

/// What a routine waits for.
struct Wait
{
    enum class EFor : uint8_t
    {
        NEXT_FRAME,
        SECONDS,
        REAL_SECONDS,
        END_OF_FRAME,
        CONDITION,
        ROUTINE,
    };

    EFor For = EFor::NEXT_FRAME;
    double Seconds = 0;
    std::function<bool()> Condition{};
    std::shared_ptr<Routine> Inner{};
};

inline Wait NextFrame() { return {}; }
/// Of game time.
inline Wait Seconds(double aSeconds) { return {Wait::EFor::SECONDS, aSeconds}; }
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
/// `Component::Start` runs one. By hand: `Step` until it says no, minding `Current` between the steps. Parameters by
/// reference must outlive the routine; lambdas with captures must not be routines.
class Routine
{
public:
    struct promise_type
    {
        Wait Current;
        std::exception_ptr Error;

        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { Error = std::current_exception(); }

        std::suspend_always await_transform(Wait aWait);
        std::suspend_always await_transform(Routine aInner);
        std::suspend_always await_transform(std::shared_ptr<Operation> aOperation);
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
    const Wait &Current() const { return mHandle.promise().Current; }

private:
    using Handle = std::coroutine_handle<promise_type>;

    explicit Routine(Handle aHandle) : mHandle(aHandle) {}

    Handle mHandle;
};
}
