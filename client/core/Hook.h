#pragma once

#include "engine/core/Delegate.h"

#include <atomic>
#include <string>

namespace Quillmark
{
/// Says once in the console that nobody serves a hook.
void ReportUnserved(const char *aName);

template <class F>
class Hook;

/// A call into a part of the client that lies in a higher room, or that this build leaves out. Whoever serves it hangs
/// in a function when the program starts. As long as nobody does, it does nothing and gives a neutral result; the first
/// such call leaves a line in the log.
template <class R, class... Args>
class Hook<R(Args...)>
{
public:
    explicit constexpr Hook(const char *aName) : mName(aName) {}
    Hook(const Hook &) = delete;

    void operator=(Engine::Delegate<R(Args...)> aFunction) { mFunction = std::move(aFunction); }
    explicit operator bool() const { return bool(mFunction); }

    R operator()(Args... aArgs) const
    {
        if (!mFunction && !mReported.exchange(true)) ReportUnserved(mName);
        return mFunction(std::forward<Args>(aArgs)...);
    }

private:
    const char *mName;
    Engine::Delegate<R(Args...)> mFunction;
    mutable std::atomic<bool> mReported = false;
};
}
