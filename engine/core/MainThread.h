#pragma once

#include <cstdint>
#include <functional>

namespace Engine
{
/// The door to the main thread, which Lua, scenes and preferences belong to.
class MainThread
{
public:
    /// It is the one that started the program.
    static bool IsCurrent();

    /// Runs the function in the main thread's next frame, or when so many real seconds have gone by. From any thread.
    /// The number cancels it.
    static int64_t Post(std::function<void()> aFunction, double aDelay = 0);
    static void Cancel(int64_t aPosted);

    /// Runs what is due. Called by the frame loop; a call that waits on the main thread for posted work may call it
    /// too.
    static void Run();
};
}
