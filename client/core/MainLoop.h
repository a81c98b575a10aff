#pragma once

#include "engine/core/Delegate.h"
#include "engine/scene/Component.h"

#include <mutex>

namespace Quillmark::Framework
{
/// Handlers that any thread may add and remove. A change counts from the next call on.
template <class F>
class Handlers
{
public:
    void operator+=(const Engine::Delegate<F> &aHandler)
    {
        std::lock_guard lock(mMutex);
        mList += aHandler;
    }
    /// Removes the handler that was added last, if several are equal.
    void operator-=(const Engine::Delegate<F> &aHandler)
    {
        std::lock_guard lock(mMutex);
        mList -= aHandler;
    }
    Engine::Delegate<F> List() const
    {
        std::lock_guard lock(mMutex);
        return mList;
    }

private:
    mutable std::mutex mMutex;
    Engine::Delegate<F> mList;
};

/// The frame loop as code without a scene object of its own takes part in it: by handlers, and by routines that it
/// starts on `Instance`. A handler that throws is logged, and the others go on.
class MainLoop : public Engine::Component
{
public:
    /// Made when it is first asked for; it stays through all scenes. None while the app quits.
    static MainLoop *Instance();

    /// Is called in each frame, with the game's seconds since the last one.
    static Handlers<void(float)> OnUpdateEvent;
    /// Is called when the app quits.
    static Handlers<void()> OnAppExit;

    void OnCreate() override;
    void OnUpdate() override;
    void OnQuit() override;

private:
    static Engine::Ref<MainLoop> sInstance;
};
}
